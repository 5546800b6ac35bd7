#pragma once

#include <string>
#include <vector>

#include "pages/page_sheet.h"

namespace kv {

// What the first page of the server below a node says, piece by piece; its links and buttons are
// among the `shown_texts`.
inline std::vector<std::string> page_texts(const Node& below) {
    std::vector<std::string> texts;
    if (const auto* sheet = below.find_below<PageSheet>())
        for (const PageItem& item : sheet->page().items)
            if (item.kind == PageItem::Kind::text && !item.node) texts.push_back(item.text);
    return texts;
}

}  // namespace kv
