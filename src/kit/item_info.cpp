#include "kit/item_info.h"

#include "core/game_data.h"
#include "engine/base/tree.h"
#include "kit/items.h"
#include "kit/modal.h"
#include "kit/module.h"

namespace kv {

void show_item_info(Node& from, std::int32_t id, int enchant) {
    const ItemData item = from.service<GameData>().item(id);
    auto& info = module_of(from)->make<ModalWindow>(as_is(item_name(from, id, enchant)), 600);
    auto& row = info.box.make<Row>(12);
    row.make<IconSlot>(from.service<GameData>().item_icon(id), 64.0f);
    const Phrase text = item.desc.empty() ? Phrase("Описания нет.") : as_is(item.desc);
    expand(row.make<Paragraph>(text, 16, item.desc.empty() ? DIM : TEXT));
}

}  // namespace kv
