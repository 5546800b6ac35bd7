/*
 * Drives the main menu, the quick buttons in the corner and the ways out of the world through
 * taps, frames and server messages, with small fake modules in place of the real bag, mail and
 * party. The fixture enters a world first and opens a UiRoot with these modules after that, so a
 * test starts with the buttons already laid out. Tests change settings, features or the fakes'
 * fields, let a frame or some time pass, and then read captions, open states and the current
 * scene. Changes show only after that frame, which is why helpers such as tile() run one before
 * they look.
 */
#include "hud/main_menu.h"

#include <gmock/gmock.h>

#include "engine/base/scenes.h"
#include "engine/ui/text_field.h"
#include "faces/news.h"
#include "faces/party.h"
#include "faces/scene_names.h"
#include "kit/hud_element.h"
#include "kit/settings_window.h"
#include "kit/ui_root.h"
#include "kit/widgets.h"
#include "kit/window_module.h"
#include "support/test_session.h"
#include "support/world_files.h"
#include "world/own_character.h"

namespace kv {
namespace {

using testing::ElementsAre;

struct BagWindow : WindowModule {
    static constexpr std::string_view MODULE = "40_inventory";

    BagWindow() : WindowModule("Bag") {}
    // The quick list refers to a window by the name registered here, so "inventory" yields the
    // button "q_inventory".
    void ready() override { register_window("inventory"); }
};
struct Mail : WindowModule, NewsFace {
    static constexpr std::string_view MODULE = "89_mail";

    Mail() : WindowModule("Mail") {}
    void ready() override { register_window("mail"); }
    // News is always waiting, so the mail tile carries its dot as soon as the tile is visible.
    bool has_news() const override { return true; }
};
// Keeps one loot mode for both the present group and the next one, and remembers the last invited
// name so that tests can compare it.
struct Party : Module, PartyFace {
    bool in_party() const override { return together; }
    std::vector<PartyMember> members() const override { return {}; }
    std::int32_t leader() const override { return 7; }
    void invite(const std::string& name) override { invited = name; }
    void leave() override { together = false; }
    int loot() const override { return way; }
    int invite_loot() const override { return way; }
    // Wraps the mode into 0 and 1: from 0 a step to 1 gives "случайно", and a further step to 2
    // lands on 0 again, "нашедшему".
    void set_invite_loot(int next) override { way = next % 2; }
    std::string loot_name(int mode) const override { return mode ? "случайно" : "нашедшему"; }

    bool together = false;
    int way = 0;
    std::string invited;
};

const Modules MODULES = modules_of<BagWindow, Party, Mail, MainMenu>();

// The interface of the world, without the world.
class MainMenuTest : public testing::Test, protected TestSession {
protected:
    MainMenuTest() {
        // Empty scenes under the real names give the exits somewhere to go, and current_name()
        // then tells which one was taken.
        for (const char* name : {scene::LOGIN, scene::CHARACTERS})
            scenes.add(name, [] { return std::make_unique<Node>(); });
        WorldFiles content(files);
        content.write("characters/items_index.json", "{}");
        // Fixes the scale at 1, because an unset value counts as 0.9 and the screen coordinates
        // tapped below would no longer fit.
        kit.settings.set_value("ui_scale", 1.0);
        enter_world();
        tree.root().make<OwnCharacter>();
        root = &open<UiRoot>(MODULES);
        frame();
    }

    template <class T>
    T& get(std::string_view name) {
        return *module<T>(*root, name);
    }
    // From the top right corner to the left, column by column.
    std::vector<std::string> corner() {
        std::vector<std::string> parts;
        // Follows the order of the group and skips elements without a part name, so the result
        // holds the buttons alone.
        for (Node* node : tree.group(HUD_GROUP))
            if (const auto& mark = *node->extra<HudElement>(); !mark.part.empty())
                parts.push_back(mark.part);
        return parts;
    }
    void open_menu() {
        // Closes first, so that the tap on the corner button opens the menu whatever state it was
        // in; the wait lets it finish opening.
        menu().close();
        tap({1280 - 50, 50});
        advance(300);
    }
    MainMenu& menu() { return get<MainMenu>("90_menu"); }
    // Finds a row by the beginning of its caption, so "Почта" also matches "Почта •". Labels
    // outside a ListRow are passed over, and the result is null when no row fits. A hidden tile is
    // still found, so visibility has to be asked separately.
    Control* tile(std::string_view caption) {
        frame();
        for (Label* label : labels(*root))
            if (label->text().starts_with(caption) && label->ancestor<ListRow>())
                return label->ancestor<ListRow>();
        return nullptr;
    }
    // Walks depth first, a label before whatever lies below it, so tile() gets the first match in
    // tree order. The node passed in is not examined itself.
    std::vector<Label*> labels(const Node& below) {
        std::vector<Label*> found;
        for (const auto& child : below.children()) {
            if (auto* label = dynamic_cast<Label*>(child.get())) found.push_back(label);
            std::ranges::copy(labels(*child), std::back_inserter(found));
        }
        return found;
    }

    UiRoot* root;
};

TEST_F(MainMenuTest, shows_chosen_windows_that_exist_in_columns) {
    EXPECT_THAT(corner(), ElementsAre("menu", "q_inventory"));  // there is no "board"
    // Three of the six entries drop out: the blank one, the second "settings" and "map", for which
    // there is no module. The others keep their order.
    kit.settings.set_quick_list({"settings", "", "inventory", "settings", "map", "party"});
    frame();
    EXPECT_THAT(corner(), ElementsAre("menu", "q_settings", "q_inventory", "q_party"));

    std::vector<std::string> many;
    for (int i = 0; i < 10; ++i) {
        many.push_back("w" + std::to_string(i));
        // One bag window takes ten more names, which is enough for "w0" to "w9" to count as
        // existing windows.
        get<BagWindow>("40_inventory").register_window(many.back());
    }
    kit.settings.set_quick_list(many);
    kit.settings.set_value("ui_scale", 0.9);
    frame();
    // The order is by place and not by list: "w9", the last one chosen, stands between "w3" and
    // "w4".
    EXPECT_THAT(corner(), ElementsAre("menu", "q_w0", "q_w1", "q_w2", "q_w3", "q_w9", "q_w4",
                                      "q_w5", "q_w6", "q_w7", "q_w8"));
    kit.settings.set_quick_list({"w0", "w1", "w2", "w3"});
    kit.settings.set_value("ui_scale", 1.25);
    frame();
    float lowest = 0;
    // The cast takes it that whatever is in the group is a Control; a plain Node there would make
    // it invalid.
    for (Node* node : tree.group(HUD_GROUP))
        lowest = std::max(lowest, static_cast<Control&>(*node).screen_rect().end().y);
    EXPECT_LT(lowest, 0.56f * ui.size().y) << "below that one fights";
}

TEST_F(MainMenuTest, opens_windows_and_closes_itself) {
    open_menu();
    ASSERT_TRUE(menu().is_open());
    press("Инвентарь");
    EXPECT_FALSE(menu().is_open());
    EXPECT_TRUE(get<BagWindow>("40_inventory").is_open());

    open_menu();
    tap(*tile("Карта"));  // has no module
    EXPECT_TRUE(menu().is_open());
    press("Настройки");
    // The settings window is a child of the menu, not a module, so it is looked up below the menu.
    // Opening the menu again closes it.
    EXPECT_TRUE(menu().child<SettingsWindow>()->is_open());
    open_menu();
    EXPECT_FALSE(menu().child<SettingsWindow>()->is_open());
    tap({100, 400});  // beside it
    EXPECT_FALSE(menu().is_open());
    open_menu();
    EXPECT_TRUE(root->on_go_back());
    EXPECT_FALSE(menu().is_open());
}

TEST_F(MainMenuTest, always_opens_at_its_top) {
    open_menu();
    const Vec2 first = tile("Инвентарь")->screen_rect().at;
    // The wheel turns over the open menu and scrolls it. The new position must differ first, or
    // the comparison after reopening would prove nothing.
    ui.input.push(
        PointerEvent{.kind = PointerEvent::Kind::wheel, .screen = {1000, 400}, .amount = -5});
    EXPECT_NE(tile("Инвентарь")->screen_rect().at, first);
    open_menu();
    EXPECT_EQ(tile("Инвентарь")->screen_rect().at, first);
}

TEST_F(MainMenuTest, follows_what_the_server_offers_and_what_waits) {
    open_menu();
    // Without the feature the tile exists but is hidden, hence visible() and not a null check.
    EXPECT_FALSE(tile("Почта")->visible());
    core.config.build.meta_extensions = true;
    kit.features.parse("FEATURES:mail=1");
    // Opens twice on purpose: a dot added at every opening would show up as "Почта • •" the second
    // time.
    for (int i = 0; i < 2; ++i) open_menu();
    EXPECT_TRUE(tile("Почта •")->visible());
    EXPECT_FALSE(tile("Почта • •"));
    kit.features.parse("FEATURES:mail=0");
    EXPECT_FALSE(tile("Почта")->visible()) << "also while the menu is open";
}

TEST_F(MainMenuTest, invites_people) {
    auto& party = get<Party>("60_party");
    menu().open_window("party");
    frame();
    auto& name = *root->find_below<TextField>();
    tap(*button("Пригласить"));
    // With nothing typed the name stays empty; later " Boris " arrives without its blanks.
    EXPECT_EQ(party.invited, "");
    tap(*button("Добыча новой группы: нашедшему"));
    tap(*button("Добыча новой группы: случайно"));
    EXPECT_TRUE(button("Добыча новой группы: нашедшему"));
    name.set_text(" Boris ");
    tap(*button("Пригласить"));
    EXPECT_EQ(party.invited, "Boris");

    party.together = true;
    // Opened again after the change, so that the window shows the group instead of the invitation.
    // The loot mode can then only be read, as its button is disabled.
    menu().open_window("party");
    frame();
    EXPECT_TRUE(button("Добыча группы: нашедшему")->disabled());
    tap(*button("Выйти из группы"));
    EXPECT_FALSE(party.together);
}

TEST_F(MainMenuTest, leads_to_the_characters_when_the_server_agrees) {
    menu().open_window("restart");
    EXPECT_EQ(heard<RequestRestart>().size(), 1u);
    say(RestartResponse{0});
    // Longer than the wait after which a silent server counts as lost, so a refusal must end that
    // wait: the connection stays open and the scene does not change.
    advance(7000);
    EXPECT_TRUE(net.game()->connection().is_open());
    EXPECT_EQ(scenes.current_name(), "");

    menu().open_window("restart");
    // The same consent arrives twice. The first one leads to the characters, and the second must
    // not remain in the backlog.
    lines.back().say(write(RestartResponse{1}));
    say(RestartResponse{1});
    frame();
    EXPECT_EQ(scenes.current_name(), scene::CHARACTERS);
    EXPECT_TRUE(net.backlog.empty()) << "said twice, it must not end the next stay as well";
    EXPECT_EQ(net.me.obj_id, 0);
    EXPECT_FALSE(net.world_ready());
    EXPECT_TRUE(net.game());
}

TEST_F(MainMenuTest, tells_of_a_silent_server) {
    menu().open_window("restart");
    std::string lost;
    net.connection_lost.connect(net, [&](const std::string& reason) { lost = reason; });
    // Brackets the limit: nothing is reported at 5900, and the loss is reported by 6100.
    advance(5900);
    EXPECT_EQ(lost, "");
    advance(200);
    EXPECT_EQ(lost, "сервер не отвечает");
}

TEST_F(MainMenuTest, leads_out_of_the_game) {
    menu().open_window("exit");
    frame();
    tap(*button("Отмена"));
    menu().open_window("exit");
    frame();
    // Taken before leaving, because net.game() is gone afterwards while the line still holds what
    // was sent.
    auto& server = lines.back();
    tap(*button("На экран входа"));
    frame();
    EXPECT_EQ(scenes.current_name(), scene::LOGIN);
    EXPECT_FALSE(net.game());
    EXPECT_TRUE(net.last_login);
    EXPECT_EQ(server.heard().back()[0], Logout::op.code);
}

TEST_F(MainMenuTest, keeps_the_keyboard_off_what_is_written) {
    process.answers.keyboard = {.present = true, .height = 300};
    // Builds the interface anew with the keyboard already present. The old pointer is invalid
    // until the next line replaces it.
    root->free_now();
    root = &open<UiRoot>(MODULES);
    auto& bag = get<BagWindow>("40_inventory");
    auto& field = bag.make<TextField>();
    // Docked at the lower edge, where the keyboard would cover it.
    field.dock({0.5f, 1}, {0, 40});
    frame();
    const float bottom = field.screen_rect().end().y;
    field.grab_focus();
    advance(1500);
    // The field ends 14 above the keyboard: 720 - 300 - 14 = 406.
    EXPECT_NEAR(field.screen_rect().end().y, 720 - 300 - 14, 0.5f);

    auto& other = get<Party>("60_party").make<TextField>();  // stands high enough
    frame();
    other.grab_focus();
    frame();
    // Focus moved to another module, so the bag returns to its old place, and the party, whose
    // field is not covered, does not move at all.
    EXPECT_EQ(field.screen_rect().end().y, bottom);
    EXPECT_EQ(get<Party>("60_party").shift.y, 0);
}

TEST_F(MainMenuTest, makes_the_interface_smaller_at_first) {
    kit.settings.set_value("ui_scale", {});  // never chosen
    EXPECT_EQ(kit.settings.value("ui_scale"), 0.9);
    EXPECT_FLOAT_EQ(ui.content_scale(), 0.9f);
    kit.settings.set_value("ui_scale", 1.25);
    EXPECT_FLOAT_EQ(ui.content_scale(), 1.25f);
}

}  // namespace
}  // namespace kv
