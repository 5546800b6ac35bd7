/*
 * Builds one row inside the caller's node: a caption with a least width of 30, then a stat bar
 * that takes the remaining width.
 */
#include "hud/named_bar.h"

#include "engine/ui/containers.h"
#include "engine/ui/label.h"
#include "kit/palette.h"

namespace kv {

StatBar& make_named_bar(Node& lines, const char* caption, Colour colour) {
    auto& line = lines.make<Row>();
    auto& label = line.make<Label>(caption, 13, GOLD.with_alpha(0.9f));
    label.set_min_size({30, 0});
    label.set_translates(false);
    auto& bar = line.make<StatBar>(colour);
    bar.set_sizing({.y = Fill::centre, .expand_x = 1});
    return bar;
}

}  // namespace kv
