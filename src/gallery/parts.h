#pragma once

#include <functional>
#include <vector>

#include "engine/ui/button.h"
#include "engine/ui/containers.h"
#include "engine/ui/label.h"
#include "kit/palette.h"

// What the pages of the gallery share.
namespace kv {

inline constexpr Colour PALE_GOLD = Colour::hex(0xf6e3b4);

Column& section(Control& parent, std::string title);
Label& add_title(Control& parent, std::string text);
// Side by side, one of them on; `chosen` hears of the player's choice.
Row& add_tabs(Control& parent, const std::vector<std::string>& names,
              const std::function<void(int)>& chosen, int on = 0);
TexturePtr badge(int number);  // one of a few drawn shields

}  // namespace kv
