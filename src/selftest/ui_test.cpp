/*
 * Drives the game's windows from scripts and saves pictures of them. Each script is a coroutine
 * that waits for loading, opens a window, works it with an imitated finger, direct presses or fed
 * packets, and takes shots between the steps. The helpers act on whichever window is on top, so a
 * script has to finish one step before it starts the next. Nothing is judged here: the results are
 * the pictures and the log lines, and the table at the end ties each script to its hook.
 */
#include "selftest/self_test.h"

#include <fmt/format.h>

#include <ranges>

#include "core/config.h"
#include "core/power.h"
#include "engine/base/log.h"
#include "engine/engine.h"
#include "faces/petition.h"
#include "items/augment_messages.h"
#include "items/augment_window.h"
#include "items/inventory_window.h"
#include "items/item_card.h"
#include "items/item_choice.h"
#include "kit/armour_sets.h"
#include "kit/bag_messages.h"
#include "kit/game_window.h"
#include "kit/settings_ui.h"
#include "kit/shot.h"
#include "kit/ui_root.h"
#include "kit/widgets.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "selftest/finger.h"
#include "skills/actions_window.h"
#include "skills/shortcut_bar.h"
#include "skills/skill_learn_window.h"
#include "skills/skill_messages.h"
#include "skills/skills_window.h"
#include "world/world.h"

namespace kv {
namespace {

// The last shown window in the order of the group counts as the top one; null when none is shown.
GameWindow* top_window(const World& world) {
    for (Node* node : world.tree().group(GameWindow::GROUP) | std::views::reverse)
        if (auto* window = static_cast<GameWindow*>(node); window->shown()) return window;
    return nullptr;
}

// The place of the finger in the window: its title bar, or the middle of what it shows.
enum class Grip { title, content };

// Spreads the way evenly over the moves, one a frame. With {-120, 40} and 10 moves, the fifth
// stands at {-60, 20} from the start and the tenth at the full way. Without a shown window it ends
// and touches nothing.
Flow drag(World& world, Grip grip, Vec2 way, int moves = 10) {
    const GameWindow* window = top_window(world);
    if (!window) co_return;
    const Control& held = grip == Grip::title ? static_cast<const Control&>(window->bar.title)
                                              : static_cast<const Control&>(window->body);
    Finger finger(world);
    // Measured once, before the first wait: a window dragged by its title moves along with the
    // finger, and a start read again on the way would add that movement twice.
    const Vec2 from = held.screen_rect().centre();
    co_await finger.down(from);
    for (int i = 1; i <= moves; ++i) {
        co_await frames(1);
        finger.move(from + way * (static_cast<float>(i) / static_cast<float>(moves)));
    }
    finger.up();
    co_await seconds(1);  // it may scroll on
}

// The tests call open_window again with the same id to close what they have opened; those calls
// skip this check.
bool open(World& world, const char* id) {
    const bool opened = world.ui.open_window(id);
    if (!opened) log::print("ui test: no window \"{}\"", id);
    return opened;
}

void tell_offset(const World& world) {
    if (const GameWindow* window = top_window(world))
        log::print("ui test: dragged by {:+} {:+}", window->shift.x, window->shift.y);
}

// As if the server had put things into the bag, or taken them from it.
void change_bag(const World& world, std::span<const ItemRecord> things,
                ItemUpdate::Entry::Change how) {
    // One packet for each thing, so every update holds a single entry.
    for (const ItemRecord& thing : things) feed(world, write(ItemUpdate{{{how, thing}}}));
}

// Two parts of a set that the player does not have, one of them worn.
Flow test_set_card(World& world, std::string path) {
    // Made-up object ids. The removal at the end sends the same records, so it finds the things by
    // these ids.
    constexpr std::int32_t CHEST = -1, LEGS = -2;
    // Needs a first set with at least two parts, each listing at least one item.
    const auto& parts = ARMOUR_SETS.front().parts;
    const ItemRecord things[]{
        {.obj = CHEST, .id = parts[0].front(), .type2 = 1, .equipped = true, .body = 0x400},
        {.obj = LEGS, .id = parts[1].front(), .type2 = 1, .body = 0x800}};
    auto& bag = *module<InventoryWindow>(world);
    auto& card = *bag.find_below<ItemCard>();
    // Lasts until the function returns, so it covers the removal of the things as well as their
    // arrival.
    const Silence silence(world);
    change_bag(world, things, ItemUpdate::Entry::ADDED);
    card.show(LEGS);
    co_await seconds(0.5);
    co_await finished(shot(bag, path));
    // Hidden before its thing leaves the bag, so that the card is never left showing something
    // that is gone.
    card.set_visible(false);
    change_bag(world, things, ItemUpdate::Entry::REMOVED);
}

// The card is pictured while the window still stands where it opened; the drags come after.
// Closing at the end matters, because the next test looks for the top window again.
Flow test_inventory(World& world, std::string prefix) {
    if (!open(world, "inventory")) co_return;
    co_await seconds(0.5);  // its pictures arrive
    co_await finished(shot(world, prefix + "_inv_open.png"));
    co_await finished(test_set_card(world, prefix + "_inv_card_set.png"));
    co_await finished(drag(world, Grip::title, {-120, 40}));
    co_await finished(shot(world, prefix + "_inv_dragged.png"));
    tell_offset(world);
    co_await finished(drag(world, Grip::content, {0, -200}));
    co_await finished(shot(world, prefix + "_inv_scrolled.png"));
    world.ui.open_window("inventory");
}

// Checks that the offset of a dragged window outlives closing and opening, and that a reset of the
// layout undoes it. The log has the offset after the drag and again after the reset, to be
// compared by eye.
Flow test_skills(World& world, std::string prefix) {
    if (!open(world, "skills")) co_return;
    co_await finished(drag(world, Grip::title, {90, 60}));
    tell_offset(world);
    world.ui.open_window("skills");
    co_await seconds(0.5);
    world.ui.open_window("skills");
    co_await finished(shot(world, prefix + "_skills_reopened.png"));
    world.service<SettingsUi>().reset_layout();
    co_await finished(shot(world, prefix + "_skills_reset.png"));
    tell_offset(world);
    world.ui.open_window("skills");
}

Flow test_board(World& world, std::string prefix) {
    if (!open(world, "board")) co_return;
    co_await seconds(2);  // the server sends its page
    co_await finished(shot(world, prefix + "_board_top.png"));
    // The same way at two speeds: 150 over 30 moves is 5 a frame, while the 4 moves below make
    // 37.5 a frame, quick enough to show how the content runs on after the finger lifts.
    co_await finished(drag(world, Grip::content, {0, -150}, 30));
    co_await finished(shot(world, prefix + "_board_scrolled.png"));
    co_await finished(drag(world, Grip::content, {0, -150}, 4));
    co_await finished(shot(world, prefix + "_board_fling.png"));
}

// Strictly one after another, since all three share the one finger and the top window. The program
// quits only when the last picture is finished.
Flow test_windows(World& world, std::string prefix) {
    co_await seconds(9);
    co_await finished(world_shown(world));
    co_await finished(test_inventory(world, prefix));
    co_await finished(test_skills(world, prefix));
    co_await finished(test_board(world, prefix));
    world.service<Engine>().quit();
}

Flow test_petition(World& world, std::string path) {
    co_await seconds(6);
    module<PetitionFace>(world)->report("Проверка окна петиции");  // untranslated
    co_await seconds(0.5);
    co_await finished(shot(world, path));
}

// What the window says of the price.
void tell_gems(const World& world, std::int32_t needed) {
    // Tied to the layout of the augment window: the first child of the body holds the things, and
    // the last of those has the paragraph with the price. That window must be on top.
    const Node& things = *top_window(world)->body.children().front();
    log::print("[augment test] самоцветы: {} нужно {}",
               things.children().back()->find_below<Paragraph>()->text(), needed);
}

// With things that the server knows nothing of, and with answers in its place.
Flow test_augmentation(World& world, std::string prefix) {
    constexpr std::int32_t SWORD = -1, STONES = -2, GEMS = -3, AUGMENTED = -4;
    constexpr std::int32_t STONE = 8723, GEM = 2131, NEEDED = 20, OPTION = 1;
    const ItemRecord things[]{{.obj = SWORD, .id = 48, .body = 0x80},
                              {.obj = STONES, .id = STONE, .count = 3, .type2 = 5},
                              {.obj = GEMS, .id = GEM, .count = 30'000, .type2 = 5},
                              {.obj = AUGMENTED, .id = 72, .body = 0x80, .aug1 = OPTION}};
    // The stages build on each other and keep their order: "_ready" goes on with the sword put in
    // by "_stone", and "_result" answers what "_ready" has prepared. A `chosen` of 0 means that
    // the player picks nothing; the made-up ids are negative, so they count as a choice.
    const struct {
        const char* name;
        std::vector<Packet> said;
        std::int32_t chosen = 0;  // by the player, when the first of them has opened the window
    } stages[]{
        {"_stone", {write(AugmentOpen{}), write(AugmentItemAnswer{SWORD, 1})}, SWORD},
        {"_ready",
         {write(LifeStoneAnswer{STONES, STONE, GEM, NEEDED, 1}),
          write(GemstonesAnswer{GEMS, NEEDED, 1})}},
        {"_result", {write(AugmentResult{{OPTION}, 1})}},
        {"_removal",
         {write(AugmentRemovalOpen{}), write(AugmentRemovalAnswer{AUGMENTED, {OPTION}, 95'000, 1})},
         AUGMENTED}};
    co_await seconds(6);
    const auto& choice = *module<AugmentWindow>(world)->find_below<ItemChoice>();
    const Silence silence(world);
    change_bag(world, things, ItemUpdate::Entry::ADDED);
    for (const auto& [name, said, chosen] : stages) {
        for (const Packet& packet : said) {
            feed(world, packet);
            // Between the first packet and the second: the first opens the window, and the second
            // is the answer to this very choice. For "_stone" that gives AugmentOpen, the pick of
            // -1, then AugmentItemAnswer for -1.
            if (chosen && &packet == &said.front()) choice.chosen.emit(chosen);
        }
        co_await seconds(0.5);
        tell_gems(world, NEEDED);
        co_await finished(shot(world, prefix + name + ".png"));
    }
    change_bag(world, things, ItemUpdate::Entry::REMOVED);
    // Without this second hook the program runs on after the last picture.
    if (!world.service<Config>().hook("TYV_AUGMENT_QUIT").empty()) world.service<Engine>().quit();
}

// --- skills, actions and lessons ---

Orders& orders_of(const World& world) { return module<ShortcutBar>(world)->model().orders; }

// Looks every half second whether the world is still covered, so the wait may begin up to that
// much late.
Flow after_loading(World& world, double wait) {
    while (world.service<Power>().world.covered) co_await seconds(0.5);
    co_await seconds(wait);
}

// An index past the end does nothing, so a short or empty list is no error. The rows must be
// buttons, as the cast is unchecked.
void press_row(const Node& rows, std::size_t index) {
    if (index < rows.children().size()) static_cast<Button&>(*rows.children()[index]).press();
}

// Uses a skill, and tells what the server says to that.
Flow use_skill(World& world, std::int32_t skill) {
    // Shared, because the handler and this coroutine both use it and either may be the last to go.
    const auto answers = std::make_shared<std::string>();
    // Owns the connection, so that freeing it below ends the listening.
    Node& listener = world.make<Node>();
    auto& net = world.service<Net>();
    // Notes the first byte of each packet in hex, so 0x1F becomes " op1F"; a cast by the player's
    // own character adds its skill number. Packets that have nothing to do with the skill are
    // noted too if they come within the two seconds.
    net.packet.connect(listener, [answers, &net](ByteView body) {
        *answers += fmt::format(" op{:X}", body[0]);
        if (!is<MagicSkillUse>(body)) return;
        const auto cast = read<MagicSkillUse>(body);
        if (cast.caster == net.player_obj_id()) *answers += fmt::format(" {}", cast.skill);
    });
    // Sent only once the handler is connected, or a quick answer would be missed.
    orders_of(world).cast(skill);
    co_await seconds(2);
    listener.free();
    log::print("skills test: использовать {} -> ответ{}", skill, *answers);
}

Flow test_skill_tabs(World& world, std::string folder) {
    constexpr int TABS = 3;
    co_await finished(after_loading(world, 2));
    auto& window = *module<SkillsWindow>(world);
    window.open();
    for (int tab = 0; tab < TABS; ++tab) {
        window.find_below<Tabs>()->show(tab);
        co_await seconds(1.5);
        // The fourth entry, if there are that many. The skill itself is used after the picture,
        // and only from the first tab.
        if (tab == 0) press_row(*window.find_below<Grid>(), 3);
        co_await finished(shot(world, fmt::format("{}/skills_{}.png", folder, tab)));
        const auto active = window.active_skills();
        if (tab == 0 && !active.empty()) co_await finished(use_skill(world, active[0].id));
    }
    log::print("skills test: done");
}

Flow test_actions(World& world, std::string path) {
    // Counted from zero: the third tab of the window.
    constexpr int EMOTES = 2;
    co_await finished(after_loading(world, 2));
    auto& window = *module<ActionsWindow>(world);
    window.open();
    co_await seconds(1);
    co_await finished(shot(world, path));
    window.find_below<Tabs>()->show(EMOTES);
    co_await seconds(0.5);
    // Puts the suffix before the extension: "a/act.png" gives "a/act_social.png".
    co_await finished(shot(world, path.substr(0, path.rfind('.')) + "_social.png"));
}

// With skills that nobody teaches.
Flow test_learning(World& world, std::string prefix) {
    constexpr std::int32_t GEM = 2131;
    co_await finished(after_loading(world, 2));
    auto& window = *module<SkillLearnWindow>(world);
    // Looks the list up at each call, as it serves both the learning and the enchanting lists.
    const auto choose_first = [&] { press_row(window.find_below<List>()->rows, 0); };
    {
        const Silence silence(world);
        // The list goes first, then the press on its first row, then the details for that same
        // skill: 1, 5 and 800 appear in both packets. The enchanting half repeats this order with
        // its own numbers.
        feed(world, write(LearnableSkills{0,
                                          {{1, 5, 40, 800},
                                           {2, 3, 40, 500},
                                           {3, 9, 40, 2000},
                                           {4, 1, 40, 90},
                                           {6, 7, 40, 1100}}}));
        choose_first();
        feed(world, write(LearnableSkill{1, 5, 800, {{GEM, 3}}}));
        co_await seconds(0.6);
        co_await finished(shot(world, prefix + "_learn.png"));
        feed(world,
             write(EnchantableSkills{{{1, 101, 40'000, 900'000}, {2, 142, 60'000, 1'200'000}}}));
        choose_first();
        feed(world, write(EnchantableSkill{1, 101, 40'000, 900'000, 82, {{GEM, 10}}}));
        co_await seconds(0.6);
        co_await finished(shot(world, prefix + "_enchant.png"));
    }
    if (!world.service<Config>().hook("TYV_SKILL_LEARN_QUIT").empty())
        world.service<Engine>().quit();
}

// The string given to a test differs: a prefix for the windows, augmentation and learning, a whole
// path for the petition and actions, a folder for the skill tabs.
constexpr SelfTest TESTS[]{
    {"TYV_UI_TEST", test_windows},           {"TYV_PETITION_SHOT", test_petition},
    {"TYV_AUGMENT_TEST", test_augmentation}, {"TYV_SKILLS_TEST", test_skill_tabs},
    {"TYV_TEST_ACTIONS", test_actions},      {"TYV_SKILL_LEARN_TEST", test_learning}};

}  // namespace

const SelfTests UI_TESTS = TESTS;

}  // namespace kv
