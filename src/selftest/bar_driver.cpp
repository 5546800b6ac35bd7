/*
 * Gives the self-tests a hand on the shortcut bar: it finds cells and items, moves a finger over
 * them and reads back what the bar holds. A cell is a place on the screen and a slot is an entry
 * in Shortcuts; the page that a row shows ties one to the other. The flows wait for frames,
 * conditions or a time limit between their steps, so a caller awaits them to the end before it
 * looks at the result.
 */
#include "selftest/bar_driver.h"

#include <algorithm>

#include "core/i18n.h"
#include "engine/base/log.h"
#include "engine/ui/scroll_area.h"
#include "faces/go_back.h"
#include "faces/item.h"
#include "faces/questions.h"
#include "faces/shortcuts.h"
#include "items/item_place.h"
#include "kit/hud_element.h"
#include "kit/shot.h"
#include "selftest/buttons.h"
#include "selftest/finger.h"
#include "skills/auto_supplies.h"
#include "skills/slot_menu.h"
#include "world/world.h"

namespace kv {
namespace {

// Searches the tree depth first and gives null if no place holds the item, which is also the case
// while the bag has not built its places yet.
ItemPlace* find_place(const Node& below, std::int32_t obj) {
    for (const auto& child : below.children()) {
        auto* place = dynamic_cast<ItemPlace*>(child.get());
        if (place && place->obj() == obj) return place;
        if (auto* found = find_place(*child, obj)) return found;
    }
    return nullptr;
}

}  // namespace

ShortcutBar& shown_bar(const World& world) { return *module<ShortcutBar>(world); }
BarModel& bar_of(const World& world) { return shown_bar(world).model(); }

std::string describe(const Shortcut* shortcut) {
    return shortcut ? fmt::format("{}:{}", shortcut->type, shortcut->id) : "нет";
}

std::string describe_slots(const World& world, int first, int second) {
    const Shortcuts& shortcuts = bar_of(world).shortcuts;
    return fmt::format("слот {} = {}, слот {} = {}", first, describe(shortcuts.at(first)), second,
                       describe(shortcuts.at(second)));
}

// The name must belong to some node of the group, as the search result is dereferenced directly,
// and the nodes of the group must carry a HudElement.
Control& bar_part(const World& world, std::string_view name) {
    const std::vector<Node*> all = world.tree().group(HUD_GROUP);
    return static_cast<Control&>(**std::ranges::find_if(
        all, [name](const Node* node) { return node->extra<HudElement>()->part == name; }));
}

ShortcutCell& find_cell(const World& world, int index) {
    // The cells are named by their index from zero, so cell 11 is "c11".
    return static_cast<ShortcutCell&>(bar_part(world, "c" + std::to_string(index)));
}

std::vector<std::optional<Shortcut>> held_shortcuts(const World& world, int first, int count) {
    std::vector<std::optional<Shortcut>> held;
    for (int slot = first; slot < first + count; ++slot) {
        const Shortcut* shortcut = bar_of(world).shortcuts.at(slot);
        // An empty slot gets an entry too, so that entry i stands for slot first + i, as put_back
        // expects.
        held.push_back(shortcut ? std::optional(*shortcut) : std::nullopt);
    }
    return held;
}

void put_back(const World& world, int first,
              const std::vector<std::optional<Shortcut>>& shortcuts) {
    // The slot moves on past empty entries as well. With first = 24 and the second of three
    // entries empty, slots 24 and 26 are written, and slot 25 keeps whatever it holds by then.
    for (int slot = first; const auto& shortcut : shortcuts) {
        if (shortcut) bar_of(world).shortcuts.put(slot, *shortcut);
        ++slot;
    }
}

int free_cell(const World& world, int from, int to, int but) {
    // Both ends are included. An empty cell that is hidden does not count, since no finger could
    // reach it.
    for (int cell = from; cell <= to; ++cell)
        if (cell != but && !bar_of(world).shortcut_of(cell) && find_cell(world, cell).shown())
            return cell;
    return -1;
}

const ItemRecord* find_consumable(const World& world) {
    constexpr std::uint16_t QUEST_ITEM = 3;
    const ItemRecord* found = nullptr;
    // Pairs compare from the left: a known supply comes before anything else, and the count
    // decides only within the same group. Two potions from the supplies thus beat 500 pieces of an
    // unlisted item.
    const auto worth = [](const ItemRecord& item) {
        return std::pair(supply_of(item.id) != nullptr, item.count);
    };
    for (const auto& [obj, item] : inventory(world)) {
        const Supply* supply = supply_of(item.id);
        // An item that is no known supply may pass, but a known supply must be a potion.
        const bool fits = !item.equipped && item.body == 0 && item.id != MONEY &&
                          item.type2 != QUEST_ITEM && (!supply || supply->is_potion());
        if (fits && (!found || worth(item) > worth(*found))) found = &item;
    }
    return found;
}

bool is_menu_open(const World& world) {
    return find_module(world, ShortcutsFace::MODULE)->find_below<SlotMenu>() != nullptr;
}

// Takes the id of the object in the bag, not of its kind, and gives 0 once the last piece is gone.
std::int64_t count_of(const World& world, std::int32_t item) {
    const ItemRecord* found = inventory(world).find(item);
    return found ? found->count : 0;
}

Flow hold(World& world, int cell) {
    constexpr std::int64_t LONGEST = 3000;  // ms
    Finger finger(world);
    co_await finger.down(find_cell(world, cell).screen_rect().centre());
    // Waits for the menu itself rather than a fixed time. If the limit passes first, the finger is
    // lifted all the same, and choose then logs that no menu is open.
    co_await until([&world] { return is_menu_open(world); }, LONGEST);
    finger.up();
    co_await frames(1);
}

void choose(const World& world, const char* text) {
    const auto* menu = find_module(world, ShortcutsFace::MODULE)->find_below<SlotMenu>();
    if (!menu) return log::print("SC2_TEST FAIL: меню не открыто для «{}»", text);
    Button* choice = find_button(*menu, "=" + world.service<I18n>().t(text));
    if (!choice) return log::print("SC2_TEST FAIL: нет пункта «{}»", text);
    choice->press();
}

Flow drag(World& world, Vec2 from, Vec2 to, std::string picture, std::string lead) {
    constexpr double REST = 0.8;  // a long press, also where frames are slow
    constexpr int STEPS = 6;
    Finger finger(world, PointerEvent::FIRST);
    co_await finger.down(from);
    co_await seconds(REST);
    for (int i = 1; i <= STEPS; ++i) {
        // Each point is reckoned from the start, so rounding does not add up and the last step has
        // the factor 1. From x = 100 to x = 400 the finger passes 150, 200, 250, 300, 350 and 400,
        // one frame apart.
        finger.move(from + (to - from) * (static_cast<float>(i) / STEPS));
        co_await frames(1);
    }
    if (!picture.empty()) co_await finished(shot(world, picture, lead));
    finger.up();
    co_await seconds(1.2);
}

Flow drag_to_cell(World& world, std::int32_t item, int cell, std::string picture,
                  std::string lead) {
    constexpr std::int64_t LONGEST = 3000;  // ms
    auto& bag = *module<Module>(world, InventoryFace::MODULE);
    // toggle would close a bag that is already open.
    if (!bag.is_open()) bag.toggle();
    // Searched anew at each use, because the bag may rebuild its places between frames and an old
    // pointer would dangle.
    const auto place = [&bag, item] { return find_place(bag, item); };
    // A place may exist before it has been laid out; an empty rectangle gives no point to press.
    co_await until([place] { return place() && !place()->screen_rect().empty(); }, LONGEST);
    if (Control* lies = place())
        if (auto* area = lies->ancestor<ScrollArea>()) area->show_child(*lies);
    co_await frames(2);  // it has settled
    auto* questions = module<GoBack>(world, QuestionsFace::MODULE);
    while (questions && questions->on_go_back()) co_await frames(1);  // they lie above the bag
    // Both positions are read only now, after the scrolling and after the questions have gone. If
    // the item never turned up, there is no drag, but the bag is still closed.
    if (place())
        co_await finished(drag(world, place()->screen_rect().centre(),
                               find_cell(world, cell).screen_rect().centre(), picture, lead));
    bag.close();
}

Flow told_to_server(World& world) {
    constexpr std::int64_t LONGEST = 10'000;  // ms
    co_await until([&world] { return bar_of(world).shortcuts.known_to_server(); }, LONGEST);
    co_await seconds(0.5);
}

}  // namespace kv
