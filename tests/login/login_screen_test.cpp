/*
 * Runs the whole login screen against the realm by taps, keys and passing time. Accounts travel
 * through the file: a test writes them before it opens the screen and reads them back with a fresh
 * object, so it sees what was saved and not what the screen holds. A login has come through when
 * the scene of the characters is the current one, which is an empty control here. Opening the
 * screen again within a test stays in the same run, which matters for the automatic login.
 */
#include "login/login_screen.h"

#include <gmock/gmock.h>

#include "boot/updates.h"
#include "engine/ui/check_box.h"
#include "faces/scene_names.h"
#include "kit/forms.h"
#include "kit/modal.h"
#include "kit/settings_window.h"
#include "login/accounts_panel.h"
#include "login/choice_panel.h"
#include "login/developer_panel.h"
#include "login/fallback_screen.h"
#include "login/language_chooser.h"
#include "login/login_form.h"
#include "login/realm_picker.h"
#include "net/game_session.h"
#include "support/realm_session.h"
#include "support/shown_texts.h"

namespace kv {
namespace {

using testing::StartsWith;

class LoginScreenTest : public testing::Test, protected RealmSession {
protected:
    LoginScreenTest() {
        scenes.add(scene::LOGIN, [] { return std::make_unique<LoginScreen>(); });
        scenes.add(scene::CHARACTERS, [] { return std::make_unique<Control>(); });
        core.config.deployment.guest = {};
    }

    void open_screen() {
        scenes.change(scene::LOGIN);
        frame();
        frame();
    }
    void save_account(const std::string& login, const std::string& password = "lantern") {
        // The file is loaded first, so that a second account joins the first instead of replacing
        // it.
        Accounts accounts(*this);
        accounts.load_file();
        accounts.remember_login(
            {.login = login, .sid = LoginServers::MAIN_REALM_ID, .password = password});
    }
    void want_autologin() {
        Accounts accounts = saved();
        accounts.autologin = true;
        accounts.save_file();
    }
    Accounts saved() {
        Accounts accounts(*this);
        accounts.load_file();
        return accounts;
    }

    // The part must be in the tree, as the result is used unchecked. A reference to it does not
    // outlive its screen, so it has to be asked for again after the screen is reopened.
    template <class T>
    T& part() {
        return *tree.root().find_below<T>();
    }
    template <class T>
    bool shown() {
        return part<T>().shown();
    }
    LoginRoad& road() { return part<LoginRoad>(); }
    std::string login() { return part<LoginForm>().login_field().text(); }
    Button* button_with(const std::string& name) {
        return find_label(tree.root(), name)->ancestor<Button>();
    }
    bool offers_choice() {
        return until([&] { return shown<ChoicePanel>() && net.login() && net.login()->waiting; });
    }
};

TEST_F(LoginScreenTest, a_guest_enters_with_one_press) {
    core.config.deployment.guest = {"anna", "lantern"};
    open_screen();
    tap(*button("Войти"));
    EXPECT_TRUE(button("Войти")->disabled());
    ASSERT_TRUE(until([&] { return scenes.current_name() == scene::CHARACTERS; }));
}

TEST_F(LoginScreenTest, leads_over_the_choices_to_the_characters_and_knows_the_account_then) {
    save_account("anna");
    open_screen();
    tap(*button("Войти"));
    ASSERT_TRUE(offers_choice());
    EXPECT_FALSE(shown<LoginForm>());
    tap(*button("Играть"));
    ASSERT_TRUE(until([&] { return road().choice().kind == ServerChoice::PROXY; }));
    tap(*button("Играть"));
    ASSERT_TRUE(until([&] { return scenes.current_name() == scene::CHARACTERS; }));

    net.close();
    open_screen();
    EXPECT_EQ(login(), "anna");
    EXPECT_FALSE(button("Войти")->disabled());
    EXPECT_TRUE(button_with("Korvane · 1"));
}

TEST_F(LoginScreenTest, the_back_key_closes_what_is_open_and_then_leads_to_the_realms) {
    save_account("anna");
    open_screen();
    auto& screen = part<LoginScreen>();
    tap(*button_with("Настройки"));
    EXPECT_TRUE(shown<SettingsWindow>());
    // A step back must close the question without answering it, so its handler fails the test. The
    // settings behind it need a step of their own.
    ask_yes_no(screen, {"Докачать?"}, [](bool) { FAIL() << "he has not answered"; });
    EXPECT_TRUE(screen.on_go_back());
    EXPECT_FALSE(open_question(screen));
    EXPECT_TRUE(shown<SettingsWindow>()) << "it lies behind the question";
    EXPECT_TRUE(screen.on_go_back());
    EXPECT_FALSE(shown<SettingsWindow>());

    tap(*button("Войти"));
    ASSERT_TRUE(offers_choice());
    EXPECT_TRUE(screen.on_go_back());
    EXPECT_TRUE(shown<LoginForm>());
    EXPECT_TRUE(screen.on_go_back());
    EXPECT_TRUE(shown<RealmPicker>());
    EXPECT_FALSE(shown<AccountsPanel>());
    // False tells the caller that nothing was left to close: the realms are the last stop.
    EXPECT_FALSE(screen.on_go_back());
    advance(500);
    picture("login_realms");
    tap(*button("Выбрать"));
    EXPECT_TRUE(shown<LoginForm>());
    EXPECT_EQ(saved().server, LoginServers::MAIN_REALM_ID);
}

TEST_F(LoginScreenTest, options_agree_with_each_other_and_with_the_file) {
    save_account("anna");
    open_screen();
    const auto box = [&](const char* text) { return static_cast<CheckBox*>(button(text)); };
    // The password leaves the file as soon as the box is off. Autologin needs a saved password, so
    // switching it on switches this box on too, and switching this box off takes autologin away.
    tap(*box("Запомнить пароль"));
    EXPECT_EQ(saved().list.front().password, "");
    EXPECT_FALSE(saved().remember);
    tap(*box("Автовход"));
    EXPECT_TRUE(box("Запомнить пароль")->is_on());
    EXPECT_TRUE(saved().remember && saved().autologin);
    tap(*box("Запомнить пароль"));
    EXPECT_FALSE(box("Автовход")->is_on());
    EXPECT_FALSE(saved().autologin);
}

TEST_F(LoginScreenTest, tells_when_the_passwords_are_still_on_the_disk) {
    save_account("anna");
    open_screen();
    files.remove(Accounts::PATH);
    // A folder under the file's own name makes the write fail, and the file has to go first to
    // make room for it. The writing is finished before the frame, so that the screen can learn of
    // the failure and show it.
    files.make_folders(std::string(Accounts::PATH) + "/in the way");
    tap(*button("Запомнить пароль"));
    files.finish_writing();
    frame();
    EXPECT_TRUE(find_label(tree.root(), "Не удалось записать аккаунты на диск"));
}

TEST_F(LoginScreenTest, logs_in_by_itself_once_in_a_run) {
    save_account("anna");
    want_autologin();
    open_screen();
    EXPECT_TRUE(shown<Autologin>());
    // Of three seconds 1900 ms are left, shown rounded up as 2 s. Another 2000 ms lead past the
    // end, and the login begins.
    advance(1100);
    EXPECT_FALSE(road().busy());
    EXPECT_EQ(part<Autologin>().find_below<Label>()->text(), "Автовход: anna через 2 с");
    advance(2000);
    EXPECT_TRUE(road().busy());
    ASSERT_TRUE(until([&] { return scenes.current_name() == scene::CHARACTERS; }));

    // The run is still the same, so autologin does not start again, though nothing has switched it
    // off in the file.
    open_screen();
    EXPECT_FALSE(shown<Autologin>());
    EXPECT_EQ(login(), "anna");
}

TEST_F(LoginScreenTest, nobody_is_logged_in_while_he_types_another_account) {
    save_account("anna");
    want_autologin();
    open_screen();
    part<LoginForm>().login_field().grab_focus();
    type("b");
    EXPECT_FALSE(shown<Autologin>());
    advance(3100);
    EXPECT_FALSE(road().busy());
}

TEST_F(LoginScreenTest, who_comes_back_is_not_logged_in_again) {
    save_account("anna");
    open_screen();
    // Autologin is switched on only now, and the login is made by hand. The reopened screen must
    // not take that for a reason to log in by itself.
    tap(*button("Автовход"));
    tap(*button("Войти"));
    ASSERT_TRUE(offers_choice());
    net.close();
    open_screen();
    EXPECT_FALSE(shown<Autologin>());
}

TEST_F(LoginScreenTest, an_account_logs_in_or_asks_for_its_password) {
    save_account("newcomer", "");
    save_account("anna");
    open_screen();
    button_with("anna")->press();
    EXPECT_TRUE(road().busy());
    button_with("newcomer")->press();  // while the other one is being logged in
    // The login of anna is given up even though the other account has no password to log in with.
    // The focus reaches the password field some frames later.
    EXPECT_FALSE(road().busy());
    EXPECT_EQ(road().status(), "Введите пароль");
    frame();
    frame();
    EXPECT_TRUE(part<LoginForm>().password_field().has_focus());
}

TEST_F(LoginScreenTest, removing_an_account_takes_two_presses_within_three_seconds) {
    save_account("anna");
    open_screen();
    // Looks the button up at each call, because the row may have been built anew after a press. It
    // is the last child beside the account's own button.
    const auto trash = [this] {
        return static_cast<Button*>(button_with("anna")->parent()->children().back().get());
    };
    trash()->press();
    EXPECT_EQ(trash()->text(), "Удалить?");
    // This outlasts the three seconds, so the question is gone and the next press only asks again;
    // the one after it removes the account.
    advance(3100);
    EXPECT_EQ(trash()->text(), "");
    trash()->press();
    trash()->press();
    EXPECT_TRUE(saved().list.empty());
    EXPECT_EQ(saved().last, "");
}

TEST_F(LoginScreenTest, another_language_ends_a_login_unless_there_is_a_choice) {
    save_account("anna");
    open_screen();
    tap(*button("Войти"));
    core.i18n.set_language("en");
    // The signal is sent by hand once the language is set. A login still on its way is ended by
    // it, while one that has reached a choice goes on.
    part<LanguageChooser>().chosen.emit();
    EXPECT_FALSE(road().busy());
    EXPECT_EQ(login(), "anna");
    tap(*button("Войти"));
    ASSERT_TRUE(offers_choice());
    part<LanguageChooser>().chosen.emit();
    EXPECT_TRUE(road().busy());
}

TEST_F(LoginScreenTest, a_press_elsewhere_closes_the_languages) {
    open_screen();
    auto& languages = part<LanguageChooser>();
    const Vec2 main = languages.screen_rect().centre();
    tap(main);
    frame();
    EXPECT_TRUE(languages.is_open());
    advance(500);
    picture("login_languages");
    tap(main);
    EXPECT_FALSE(languages.is_open());
    tap(main);
    tap(Vec2(640, 20));
    EXPECT_FALSE(languages.is_open());
}

TEST_F(LoginScreenTest, a_long_press_on_the_logo_opens_the_developer_panel) {
    open_screen();
    const Vec2 logo{640, 120};
    const auto hold = [&](double ms) {
        down(logo);
        advance(ms);
        up();
    };
    // One second is too short and three are enough. Opening the panel also saves the debug mark,
    // and another hold at the end of the test takes the mark away.
    hold(1000);
    EXPECT_FALSE(shown<DeveloperPanel>());
    hold(3000);
    EXPECT_TRUE(shown<DeveloperPanel>());
    EXPECT_TRUE(saved().debug);
    tap(*button("Игровой путь: авто"));
    EXPECT_TRUE(button("Игровой путь: через Edge"));
    // The chosen way has to survive the change of language; only its words are new.
    core.i18n.set_language("en");
    frame();
    EXPECT_TRUE(button("Way to the game: via Edge"));
    core.i18n.set_language("ru");
    tap(*button("Диагностика устройства"));
    frame();
    press(Key::escape);
    EXPECT_TRUE(shown<LoginForm>()) << "it closes the dialog, not what lies behind";
    frame();
    tap(*button("Последний адрес"));
    EXPECT_EQ(road().status(), "Входа ещё не было - адреса нет");
    hold(1300);
    EXPECT_FALSE(saved().debug);
}

TEST_F(LoginScreenTest, the_size_of_the_interface_in_the_world_does_not_count_here) {
    ui.set_content_scale(1.25f);
    open_screen();
    EXPECT_EQ(part<LoginScreen>().size(), Vec2(1280, 720));
}

TEST_F(LoginScreenTest, keys_alone_are_enough_to_log_in) {
    open_screen();
    part<LoginForm>().login_field().grab_focus();
    type("anna");
    press(Key::tab);
    type("lantern");
    press(Key::enter);
    EXPECT_TRUE(road().busy());
    EXPECT_EQ(road().login(), "anna");
}

TEST_F(LoginScreenTest, a_typed_password_takes_the_place_of_the_saved_one) {
    save_account("anna");
    for (const bool by_key : {true, false}) {
        open_screen();
        auto& password = part<LoginForm>().password_field();
        ASSERT_EQ(password.text(), "lantern");
        part<LoginForm>().login_field().grab_focus();
        // Both ways into the field must select the saved password, so that the first letter
        // replaces it. Otherwise the field would read "lanterncandle".
        by_key ? press(Key::tab) : tap(password);
        type("candle");
        EXPECT_EQ(password.text(), "candle");
    }
}

TEST_F(LoginScreenTest, a_held_or_repeated_enter_logs_in_once) {
    save_account("anna");
    open_screen();
    part<LoginForm>().login_field().grab_focus();
    const auto enter = [&](bool repeat) {
        ui.input.push(KeyEvent{.key = Key::enter, .pressed = true, .repeat = repeat});
    };
    // The first press leads from the login to the password, and its repeat must do nothing there.
    // The next real press logs in. After that neither a repeat nor a new press may begin again
    // with the same password, which the unchanged id shows; a changed password has to open a new
    // connection.
    enter(false);
    enter(true);
    EXPECT_FALSE(road().busy()) << "it has only led to the password";
    enter(false);
    ASSERT_TRUE(net.login());
    const Id first = net.login()->id();
    enter(true);
    enter(false);
    EXPECT_EQ(net.login()->id(), first);
    type("x");  // he has noticed that it is another password
    enter(false);
    EXPECT_NE(net.login()->id(), first);
}

TEST_F(LoginScreenTest, goes_up_when_the_keyboard_covers_a_field) {
    open_screen();
    advance(500);  // it has appeared
    auto& field = part<LoginForm>().password_field();
    // The frame has to clear the keyboard, not just the field inside it: its lower edge comes to
    // 720 - 300 - 14 = 406, which is 14 above the keyboard.
    const auto& frame_around = *field.ancestor<FramedField>();
    const float bottom = field.screen_rect().end().y;
    process.answers.keyboard = {.present = true, .height = 300};
    field.grab_focus();
    advance(1500);
    EXPECT_NEAR(frame_around.screen_rect().end().y, 720 - 300 - 14, 0.5f);
    process.answers.keyboard.height = 0;
    advance(1500);
    EXPECT_FLOAT_EQ(field.screen_rect().end().y, bottom);
}

TEST_F(LoginScreenTest, notches_leave_the_accounts_beside_the_form) {
    process.answers.machine.system = "Android";
    // The safe area is 1080 wide and begins at 100, so it ends at 1180 and both sides lose 100.
    // The accounts must fit between the left notch and the form.
    process.answers.safe_area = {{100, 0}, {1080, 720}};
    open_screen();
    advance(600);
    const Rect accounts = part<AccountsPanel>().screen_rect();
    EXPECT_GE(accounts.at.x, 100);
    EXPECT_LT(accounts.end().x, part<LoginForm>().screen_rect().at.x);
}

TEST_F(LoginScreenTest, hooks_log_in_without_leaving_a_trace) {
    environment.variables = {{"TYV_LOGIN", "anna"}, {"TYV_PASS", "lantern"}, {"TYV_SERVER", "2"}};
    // A host without a port gets 2106, and one with a port keeps its 7000. The world comes from
    // the variables too, so no choice needs a tap. Even a full login must not create the accounts
    // file.
    for (const auto& [host, port] : {std::pair{"127.0.0.3", 2106}, {"127.0.0.2:7000", 7000}}) {
        environment.variables["TYV_HOST"] = host;
        open_screen();
        ASSERT_TRUE(until([&] { return scenes.current_name() == scene::CHARACTERS; }));
        EXPECT_EQ(net.last_login->port, port);
        EXPECT_EQ(net.game()->session.server_id, 2);
        EXPECT_FALSE(files.exists(Accounts::PATH));
        net.close();
    }
}

TEST_F(LoginScreenTest, pages_about_accounts_open_in_the_browser) {
    core.config.build.register_url = "https://new.example/{lang}";
    core.config.deployment.account_site = "https://korvane.example";
    open_screen();
    EXPECT_FALSE(button("Забыли пароль?")->visible());
    button("Новый аккаунт")->press();
    button("Cambiar contraseña")->press();
    EXPECT_THAT(process.links,
                testing::ElementsAre("https://new.example/ru",
                                     "https://korvane.example/accounts.php#formChangePass"));

    core.config.build.register_url = "";
    // A site without https is not used. One button stays in the tree but is hidden and the other
    // is not found at all, so the two checks differ.
    core.config.deployment.account_site = "http://korvane.example";
    open_screen();
    EXPECT_FALSE(button("Новый аккаунт")->shown());
    EXPECT_FALSE(button("Cambiar contraseña"));
}

TEST_F(LoginScreenTest, asks_before_a_login_with_missing_files) {
    core.config.build.remote_updates = true;
    environment.variables["TYV_PACK_CHECK"] = environment.variables["TYV_UPDATE"] = "1";
    save_account("anna");
    open_screen();
    auto& check = part<PackCheck>();
    // The state of the check is set by hand and its signal emitted below. While it is pending, a
    // login waits and says so.
    check.pending = true;
    tap(*button("Войти"));
    EXPECT_EQ(road().status(), "Проверка файлов игры...");
    check.pending = false;
    check.missing = 3;
    check.missing_bytes = 5 << 20;
    check.done.emit();
    EXPECT_THAT(road().status(), StartsWith("Скачаны не все файлы игры (3)"));
    frame();
    // Of the three ways to close the question, only going in without the files starts the login;
    // fetching them or pressing escape does not.
    button("Докачать")->press();
    EXPECT_FALSE(road().busy());
    tap(*button("Войти"));
    frame();
    press(Key::escape);
    EXPECT_FALSE(road().busy()) << "he has only closed the question";
    tap(*button("Войти"));
    frame();
    button("Войти без них")->press();
    EXPECT_TRUE(road().busy());
}

TEST_F(LoginScreenTest, an_automatic_login_that_waited_for_the_files_needs_no_choices) {
    core.config.build.remote_updates = true;
    environment.variables["TYV_PACK_CHECK"] = environment.variables["TYV_UPDATE"] = "1";
    save_account("anna");
    want_autologin();
    open_screen();
    auto& check = part<PackCheck>();
    check.pending = true;
    advance(3100);
    EXPECT_EQ(road().status(), "Проверка файлов игры...");
    // Nothing has been set as missing, so the signal lets the waiting login go on. It must still
    // know that it was automatic, or it would stop at a choice that nobody answers here.
    check.pending = false;
    check.done.emit();
    EXPECT_TRUE(until([&] { return scenes.current_name() == scene::CHARACTERS; }));
}

TEST_F(LoginScreenTest, a_screen_that_nobody_can_see_is_explained) {
    scenes.change(scene::LOGIN);
    frame();
    away(5000);  // the way here took its time, and the screen is still to appear
    advance(1000);
    EXPECT_FALSE(tree.root().find_below<FallbackScreen>());
    // Hides the control two levels above the form, so the scene goes on with the form out of
    // sight. The 4100 ms after it are enough for the explanation to appear.
    part<LoginForm>().parent_control()->parent_control()->set_visible(false);
    advance(4100);
    ASSERT_TRUE(shown<FallbackScreen>());
    button("Попробовать снова")->press();
    frame();
    frame();
    EXPECT_FALSE(tree.root().find_below<FallbackScreen>());
    // As long as it took before: once the screen is back, the explanation must stay away.
    advance(4100);
    EXPECT_FALSE(tree.root().find_below<FallbackScreen>());
}

}  // namespace
}  // namespace kv
