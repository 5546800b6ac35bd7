#pragma once

#include <algorithm>
#include <concepts>

#include "core/i18n.h"
#include "kit/widgets.h"

namespace kv {

// In place of `List::renew` for a list that changes while the player is pressing its rows: only
// those that have come, gone or changed are made anew. `add` makes one row for each, from its value
// alone, in the player's language.
template <std::equality_comparable T, class Add>
void change_rows(List& list, const std::vector<T>& shown, Add add) {
    constexpr std::size_t MOST = 40;  // at once
    struct Before {
        std::vector<T> shown;
        std::string_view language;
    };
    const auto language = list.service<I18n>().current();
    const auto* before = list.extra<Before>();
    if (before && before->language != language) before = nullptr;
    const auto& rows = list.rows.children();
    const std::size_t least = before ? std::min(before->shown.size(), shown.size()) : 0;
    std::size_t first = 0, last = 0;  // how many stay at each end
    while (first < least && before->shown[first] == shown[first]) ++first;
    while (last < least - first && before->shown.rbegin()[last] == shown.rbegin()[last]) ++last;
    const std::size_t others = shown.size() - first - last;
    if (least == 0 || others > MOST || rows.size() < before->shown.size()) {
        list.renew(shown, std::move(add));
    } else {
        for (std::size_t gone = before->shown.size() - first - last; gone > 0; --gone) {
            auto& row = static_cast<Control&>(*rows[first]);
            row.set_visible(false);
            row.raise();  // behind those that stay
            row.free();   // later: it may be the one that was pressed
        }
        for (std::size_t i = first; i < first + others; ++i) {
            add(shown[i]);
            rows.back()->move_to(static_cast<int>(i));
        }
    }
    list.set_extra(Before{shown, language});
}

}  // namespace kv
