#pragma once

#include <optional>

#include "pages/html_node.h"

namespace kv {

// A usual page that holds nothing but words and links, as one for phones: the words on a card, the
// links as a list beside it. Nothing for other pages.
std::optional<HtmlNode> card_page(const HtmlNode& page);

}  // namespace kv
