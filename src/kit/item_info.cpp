/*
 * Shows what is known of an item. write_item_info() puts its texts below each other in a column,
 * and show_item_info() opens a modal window, fills such a column inside a scroll area and then
 * fits the height to the texts.
 */
#include "kit/item_info.h"

#include <algorithm>

#include "core/game_data.h"
#include "engine/base/tree.h"
#include "engine/ui/label.h"
#include "engine/ui/rich_text.h"
#include "engine/ui/ui.h"
#include "kit/item_texts.h"
#include "kit/items.h"
#include "kit/modal.h"
#include "kit/module.h"

namespace kv {

void write_item_info(Node& column, std::int32_t id) {
    // The worn items go in as well, since the texts on bonuses depend on them.
    const ItemTexts texts = item_texts(column, id, worn_items(inventory(column)));
    const auto add = [&column](const std::string& text, float size, Colour colour) {
        // An empty text gets no paragraph, so it leaves no gap in the column.
        if (!text.empty()) column.make<Paragraph>(as_is(text), size, colour);
    };
    add(texts.facts, 16, DIM);
    add(texts.stats, 18, GOLD);
    if (!texts.bonuses.empty()) column.make<RichText>().append(texts.bonuses);
    add(texts.story, 16, TEXT);
    if (texts.empty()) column.make<Paragraph>("Описания нет.", 16, DIM);
}

void show_item_info(Node& from, std::int32_t id, int enchant) {
    constexpr float WIDTH = 500, ABOVE_AND_BELOW = 200;
    auto& info = module_of(from)->make<ModalWindow>(as_is(item_name(from, id, enchant)), 600.0f);
    info.input.connect(info, [&info](PointerEvent& event) {  // beside the window
        // Closes on release, and not if the press was cancelled on the way.
        if (event.kind == PointerEvent::Kind::up && !event.cancelled) info.dismiss();
    });
    auto& row = info.box.make<Row>(12);
    row.make<IconSlot>(from.service<GameData>().item_icon(id), 64.0f)
        .set_sizing({.y = Fill::start});
    auto& area = row.make<ScrollArea>();
    auto& lines = area.make<Column>(4);
    write_item_info(lines, id);
    // Measured only now that the column is filled. On a screen 720 high at most 520 is used: texts
    // of 300 get an area of 300, texts of 800 get 520 and scroll.
    const float most = info.ui().size().y - ABOVE_AND_BELOW;
    area.set_min_size({WIDTH, std::min(lines.measure(WIDTH).y, most)});
}

}  // namespace kv
