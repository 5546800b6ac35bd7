#include "kit/items.h"

#include <algorithm>

#include "core/game_data.h"
#include "core/i18n.h"
#include "engine/base/tree.h"
#include "engine/ui/label.h"
#include "kit/forms.h"
#include "kit/module.h"

namespace kv {
namespace {

struct Special {
    std::int32_t id;
    const char* name;
};
constexpr Special SPECIAL_ITEM_NAMES[]{
    {-100, "Очки PC-клуба"}, {-200, "Репутация клана"}, {-300, "Слава"}};

}  // namespace

std::string item_name(const Node& from, std::int32_t id, int enchant) {
    const auto* special = std::ranges::find(SPECIAL_ITEM_NAMES, id, &Special::id);
    if (special != std::end(SPECIAL_ITEM_NAMES)) return from.service<I18n>().t(special->name);
    const std::string name = from.service<GameData>().item_name(id);
    return enchant > 0 ? fill("+%d %s", enchant, name) : name;
}

const Items& inventory(const Node& from) {
    static const Items NONE;
    const auto* bag = module<InventoryFace>(from, "40_inventory");
    return bag ? bag->items() : NONE;
}

std::int64_t count_owned(const Items& items, std::int32_t id) {
    std::int64_t count = 0;
    for (const auto& [obj, item] : items)
        if (item.id == id && !item.equipped) count += item.count;
    return count;
}

ListRow& make_item_row(Node& parent, const ItemLine& item, std::function<void()> when_pressed) {
    auto& row = parent.make<ListRow>(std::move(when_pressed));
    row.content.make<IconSlot>(row.service<GameData>().item_icon(item.id), 52);
    auto& texts = expand(row.content.make<Column>(0, Align::centre));
    texts.make<Label>(item_name(row, item.id, item.enchant), 18, TEXT).set_ellipsis(true);
    if (!item.note.empty()) texts.make<Label>(item.note, 15, item.note_colour);
    if (!item.right.empty()) row.content.make<Label>(item.right, 18, GOLD);
    return row;
}

void ask_count(Node& from, const ItemRecord& item, const std::string& title,
               std::function<void(std::int64_t)> on_done, std::int64_t start) {
    if (item.count <= 1) return on_done(1);
    const auto& i18n = from.service<I18n>();
    const std::string question =
        i18n.t("%s\n%s (есть %s)", i18n.t(title), item_name(from, item.id, item.enchant),
               group_digits(item.count));
    start = start < 0 ? item.count : std::clamp<std::int64_t>(start, 1, item.count);
    number_form(from, question, {{"Кол-во", start, item.count}},
                [on_done = std::move(on_done)](const auto& numbers) {
                    if (numbers[0] > 0) on_done(numbers[0]);
                });
}

}  // namespace kv
