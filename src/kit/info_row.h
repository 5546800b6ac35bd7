#pragma once

#include "engine/ui/containers.h"
#include "engine/ui/label.h"
#include "kit/palette.h"

namespace kv {

// What something is called, and beside it how it stands: "Победы   12". Rows of one width stand
// exactly below each other.
class InfoRow : public Row {
public:
    static constexpr float NAME_WIDTH = 330;
    InfoRow(Phrase name, Phrase value, Colour colour = TEXT, float name_width = NAME_WIDTH);

    Paragraph& value;
};

}  // namespace kv
