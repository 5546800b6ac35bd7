/*
 * Drives the settings window through the texts of its buttons and checks that a press reaches the
 * settings, the device, the sound player or the server at once. The fixture keeps one window and
 * opens it on the wanted tab; opening again rebuilds what depends on the device. Labels show what
 * the player sees, and the settings store shows what was kept. The last group deletes an account,
 * where the window asks for the login, asks once more, and then tells the server and the saved
 * accounts.
 */
#include "kit/settings_window.h"

#include <gmock/gmock.h>

#include "engine/render/counting_gpu.h"
#include "engine/ui/label.h"
#include "engine/ui/scroll_area.h"
#include "engine/ui/slider.h"
#include "engine/ui/text_field.h"
#include "faces/chat.h"
#include "faces/saved_accounts.h"
#include "faces/sound.h"
#include "net/world_messages.h"
#include "support/shown_texts.h"
#include "support/test_session.h"

namespace kv {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class SettingsWindowTest : public testing::Test {
protected:
    // The window is made at the first call and used again afterwards, so a later call also shows
    // that a tab reads the current state.
    void open(SettingsWindow::Tab tab) {
        if (!window) window = client.open<SettingsWindow>();
        window->open(tab);
        client.frame();
    }
    // Also what would have to be scrolled to.
    void press(const char* text) {
        Button* button = client.button(text);
        ASSERT_NE(button, nullptr) << text;
        for (const auto kind : {PointerEvent::Kind::down, PointerEvent::Kind::up}) {
            PointerEvent event{.kind = kind, .pointer = 0, .local = button->area().centre()};
            button->feed(event);
        }
        client.frame();
    }
    // The button must be on the page: it is not checked for null.
    bool is_on(const char* text) { return client.button(text)->is_on(); }
    Label* label(const char* text) { return find_label(client.tree.root(), text); }

    TestSession client;
    SettingsUi& settings = client.kit.settings;
    Ref<SettingsWindow> window;
};

TEST_F(SettingsWindowTest, a_choice_is_stored_and_counts_at_once) {
    // Stored as a real number, while the option offers a whole one.
    settings.set_value("fps", 30.0);
    open(SettingsWindow::GRAPHICS);
    EXPECT_TRUE(is_on("30")) << "a whole number and a real one are the same to the player";
    press("120");
    EXPECT_EQ(settings.value("fps"), 120);
    // The limit is in force without closing the window or starting anew.
    EXPECT_EQ(client.core.power.fps_limit(), 120);
    EXPECT_TRUE(is_on("120"));
    EXPECT_FALSE(is_on("30"));
}

TEST_F(SettingsWindowTest, opens_the_first_tab_in_place_of_one_that_it_lacks) {
    auto& lobby =
        client.open<SettingsWindow>(std::vector{SettingsWindow::GRAPHICS, SettingsWindow::SOUND});
    lobby.open(SettingsWindow::GAME);
    client.frame();
    EXPECT_NE(label("Качество графики"), nullptr);
    EXPECT_EQ(client.button("Игра"), nullptr);
    press("Звук");
    lobby.close();
    EXPECT_FALSE(lobby.is_open());
    // Without a tab it returns to the one shown last. No sound player is provided here, hence the
    // message.
    lobby.open();
    client.frame();
    EXPECT_NE(label("Звук недоступен (нет звуковых данных)."), nullptr) << "the last one";
}

TEST_F(SettingsWindowTest, each_hand_shows_its_own_sizes) {
    // The left hand alone is changed. The page shows the hand in use, so 150% appears after the
    // switch to the left.
    settings.set_hud_data(Hand::left, {{"joystick", {.scale = 1.5f}}});
    open(SettingsWindow::CONTROLS);
    EXPECT_FALSE(label("150%"));
    press("Левша");
    EXPECT_TRUE(label("150%"));
}

TEST_F(SettingsWindowTest, presets_leave_nothing_of_what_was_chosen) {
    open(SettingsWindow::GRAPHICS);
    press("Экономия батареи");
    // The preset must set each of these itself, whatever was chosen before; range 1 is the button
    // checked below.
    const std::pair<const char*, Value> SAVING[]{{"fps", 30},     {"res3d", 85},
                                                 {"glow", false}, {"weather", false},
                                                 {"range", 1},    {"shadows", false}};
    for (const auto& [key, value] : SAVING) EXPECT_EQ(settings.value(key), value) << key;
    EXPECT_TRUE(is_on("Средняя"));
    press("Для этого телефона");
    EXPECT_EQ(settings.value("fps"), 60);
    EXPECT_EQ(settings.value("range"), 2);
    EXPECT_EQ(settings.value("res3d"), 100);
    // llvmpipe is Mesa's renderer on the processor. The name changes while the window is open, so
    // the preset must look at it when pressed, and it then lowers the 3D resolution from 100 to
    // 75.
    dynamic_cast<CountingGpu&>(*client.gpu).facts_.adapter = "llvmpipe (LLVM 15.0.6, 256 bits)";
    press("Для этого телефона");
    EXPECT_EQ(settings.value("res3d"), 75) << "the processor draws";
}

TEST_F(SettingsWindowTest, phones_have_rows_of_their_own) {
    open(SettingsWindow::GRAPHICS);
    EXPECT_EQ(label("Разрешение 3D"), nullptr);
    client.process.answers.machine.system = "Android";
    // Opened a second time because the rows for phones are decided when the page is built.
    open(SettingsWindow::GRAPHICS);
    press("75%");
    EXPECT_EQ(settings.value("res3d"), 75);
    press("Vulkan");
    // The choice is noted as the next renderer, not put in place of the current one.
    EXPECT_EQ(client.core.device.renderers().next, Renderers::VULKAN);

    // This change is still waiting for its delayed write. Clearing the cache must save it first,
    // so the file is read right after the press.
    settings.set_value("fps", 30);
    press("Очистить кэш");
    press("Очистить");
    ConfigFile file;
    file.load(client.files, SettingsUi::PATH);
    EXPECT_EQ(file.get("ui", "fps"), 30) << "nothing is lost when the program ends at once";
}

TEST_F(SettingsWindowTest, the_picture_goes_back_to_normal) {
    // Below what the page offers: the stored 10 is shown as 30%.
    settings.set_value("pic_sat", 10);
    settings.set_value("pic_gamma", 150);
    open(SettingsWindow::GRAPHICS);
    EXPECT_NE(label("30%"), nullptr) << "the world is never shown with less";
    auto& page = *window->find_below<ScrollArea>();
    // The reset builds the page anew, which would otherwise jump back to the top.
    page.scroll_to({0, 300});
    press("Как по умолчанию");
    client.frame();
    EXPECT_EQ(page.offset().y, 300) << "he goes on with these very settings";
    EXPECT_EQ(settings.value("pic_sat"), 115);
    EXPECT_EQ(settings.value("pic_gamma"), 100);
    EXPECT_EQ(label("30%"), nullptr);
}

TEST_F(SettingsWindowTest, volumes_go_to_whoever_plays) {
    // Stands in for the sound player. It keeps shares from 0 to 1, which the sliders show as 0 to
    // 100.
    struct Player final : Volumes {
        float music = 0.6f, sfx = 0.8f;
        float music_volume() const override { return music; }
        float sfx_volume() const override { return sfx; }
        void set_music_volume(float share) override { music = share; }
        void set_sfx_volume(float share) override { sfx = share; }
    } volumes;
    client.tree.provide<Volumes>(volumes);
    open(SettingsWindow::SOUND);
    auto& slider = *window->find_below<Slider>();
    EXPECT_EQ(slider.value(), 60);
    volumes.sfx = 0.3f;  // set elsewhere meanwhile
    client.frame(300);
    // Two pixels from the left end sets the music to 0. The effects must keep the 0.3 set
    // elsewhere: writing back both sliders as they stood at opening would restore 0.8.
    client.tap(slider.screen_rect().at + Vec2(2, 30));
    EXPECT_EQ(volumes.music, 0);
    EXPECT_FLOAT_EQ(volumes.sfx, 0.3f);
}

TEST_F(SettingsWindowTest, the_player_moves_by_stick_by_touch_or_by_both) {
    struct Case {
        const char* way;
        bool joystick, tap_move;
    };
    // Two switches make one choice of three, so each press has to set both. Opening again checks
    // the way back, from the switches to the button.
    for (const auto& [way, joystick, tap_move] :
         {Case{"Джойстик", true, false}, {"Касание", false, true}, {"Оба", true, true}}) {
        open(SettingsWindow::CONTROLS);
        press(way);
        EXPECT_EQ(settings.value("joystick"), joystick) << way;
        EXPECT_EQ(settings.value("tap_move"), tap_move) << way;
        open(SettingsWindow::CONTROLS);
        EXPECT_TRUE(is_on(way));
    }
}

TEST_F(SettingsWindowTest, quick_buttons_are_chosen_and_ordered) {
    settings.set_quick_list({"map", "inventory"});
    open(SettingsWindow::INTERFACE);
    // Pressing a button in the ordered list moves it one place forward. The first has nowhere to
    // go, so the second press changes nothing.
    press("2. Инвентарь");
    EXPECT_THAT(settings.quick_list(), ElementsAre("inventory", "map"));
    press("1. Инвентарь");
    EXPECT_THAT(settings.quick_list(), ElementsAre("inventory", "map"));
    // The checked buttons take an entry out, and the unchecked "Клан" below puts one in. An empty
    // list is allowed and shown as "нет".
    press("✓ Инвентарь");
    press("✓ Карта");
    EXPECT_THAT(settings.quick_list(), IsEmpty());
    EXPECT_NE(label("нет"), nullptr);
    press("Клан");
    EXPECT_THAT(settings.quick_list(), ElementsAre("clan"));
}

TEST_F(SettingsWindowTest, the_language_of_the_chat_is_one_that_the_server_offers) {
    client.enter_world();
    // The row for languages depends on this feature of the server.
    client.kit.features.parse("FEATURES:tr=1");
    // A name that just repeats its code is replaced by a proper one, so "en" is shown as English;
    // "Xish" is shown as sent.
    client.net.set_extra(ChatTranslation{.offered = {{"en", "en"}, {"xx", "Xish"}, {"de", "de"}}});
    // Empties what was sent so far, so that the commands at the end come from the three presses.
    client.heard<BypassRequest>();
    open(SettingsWindow::INTERFACE);
    EXPECT_NE(label("English"), nullptr);
    press("◀");
    EXPECT_NE(label("Xish"), nullptr);
    press("▶");
    // Forward follows the order of the offer, from xx to de, and from the last one round to en.
    press("▶");
    EXPECT_NE(label("English"), nullptr);
    std::vector<std::string> commands;
    for (const auto& request : client.heard<BypassRequest>()) commands.push_back(request.command);
    EXPECT_THAT(commands, ElementsAre("_tr lang xx", "_tr lang de", "_tr lang en"));
}

TEST_F(SettingsWindowTest, languages_that_are_no_longer_offered_cannot_be_chosen) {
    client.enter_world();
    client.kit.features.parse("FEATURES:tr=1");
    client.net.set_extra(ChatTranslation{true, "en", {{"en", "English"}, {"pl", "Polski"}}});
    open(SettingsWindow::INTERFACE);
    // The window still shows the row it was built with while the offer is already empty. The press
    // must look at the current offer and leave the language alone.
    client.net.set_extra(ChatTranslation{true, "en", {}});
    press("▶");
    EXPECT_EQ(client.net.extra<ChatTranslation>()->language, "en");
}

TEST_F(SettingsWindowTest, every_option_can_be_reached_in_a_large_interface) {
    // At 1.25 the same row needs more room, and its last button must still end inside the window.
    client.ui.set_content_scale(1.25f);
    open(SettingsWindow::HUD);
    window->set_theme(client.kit.style.theme());
    client.frame();
    EXPECT_LT(client.button("Три кнопки")->screen_rect().end().x, window->screen_rect().end().x);
    client.picture("settings_hud");
}

TEST_F(SettingsWindowTest, the_hud_goes_back_for_one_hand_after_a_second_press) {
    settings.set_hud_data(Hand::left, {{"chat", {.scale = 2}}});
    settings.set_hud_data(Hand::right, {{"chat", {.scale = 2}}});
    open(SettingsWindow::HUD);
    press("По умолчанию");
    // The first press turned the button into a question. This one comes at once, as a double tap
    // would, and is ignored; after 600 ms the same press is accepted.
    press("Точно сбросить?");
    EXPECT_FALSE(settings.hud_data(Hand::right).empty()) << "a quick one means the question";
    client.advance(600);
    press("Точно сбросить?");
    EXPECT_TRUE(settings.hud_data(Hand::right).empty());
    // The reset is for the hand in use. The button has its first text again, so another reset
    // needs two presses as well.
    EXPECT_FALSE(settings.hud_data(Hand::left).empty());
    EXPECT_NE(client.button("По умолчанию"), nullptr);
}

// --- the end of an account ---

class DeletingTheAccount : public SettingsWindowTest {
protected:
    // Records which login was forgotten; the options do not matter here.
    struct Accounts final : SavedAccounts {
        Options options() override { return {}; }
        void set_options(const Options&) override {}
        void forget(const std::string& login) override { forgotten = login; }
        std::string forgotten;
    };

    // Goes as far as the typed login. The accounts are provided before the window opens, and the
    // last login has blanks around it that must not count when the two are compared.
    void ask(std::string login) {
        client.tree.provide<SavedAccounts>(accounts);
        client.net.last_login->user = " Anna ";
        open(SettingsWindow::GAME);
        press("Удалить аккаунт");
        client.type(std::move(login));
        press("OK");
    }
    // What was said to the server since the last look; the deletion goes out as a chat command.
    std::vector<std::string> commands() {
        std::vector<std::string> commands;
        for (const auto& line : client.heard<Say2>()) commands.push_back(line.text);
        return commands;
    }

    Accounts accounts;
};

TEST_F(DeletingTheAccount, takes_its_login_in_any_letter_case) {
    client.enter_world();
    ask("aNNa");
    press("Удалить");
    // The command has the login of the session, trimmed and in its own letter case, and not what
    // the player typed.
    EXPECT_THAT(commands(), ElementsAre(".deleteaccount Anna"));
    EXPECT_EQ(accounts.forgotten, "Anna");
    EXPECT_FALSE(window->is_open());
}

TEST_F(DeletingTheAccount, does_nothing_with_another_login) {
    client.enter_world();
    ask("Ann");
    // A wrong login does not even lead to the last question.
    EXPECT_EQ(client.button("Удалить"), nullptr);
    EXPECT_NE(label("Логин не совпадает - аккаунт не удалён."), nullptr);
    EXPECT_THAT(commands(), IsEmpty());
    EXPECT_EQ(accounts.forgotten, "");
}

TEST_F(DeletingTheAccount, keeps_it_on_this_device_while_the_server_cannot_hear) {
    client.enter_world();
    ask("Anna");
    // The connection ends between the question and the answer, so it has to be looked at again on
    // the final press. Forgetting the login here would leave the player without it while the
    // account still exists.
    client.net.close();
    press("Удалить");
    EXPECT_EQ(accounts.forgotten, "");
    EXPECT_NE(label("Нет связи с сервером - аккаунт не удалён."), nullptr);
}

}  // namespace
}  // namespace kv
