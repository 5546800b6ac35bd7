/*
 * Sets a dim name of a given least width beside a text that takes the remaining room.
 */
#include "kit/info_row.h"

namespace kv {

// The comma operator makes the name first, then binds `value` to the text.
InfoRow::InfoRow(Phrase name, Phrase text, Colour colour, float name_width)
    : Row(12),
      value((make<Paragraph>(std::move(name), 18, DIM).set_min_size({name_width, 0}),
             expand(make<Paragraph>(std::move(text), 18, colour)))) {}

}  // namespace kv
