/*
 * Puts the login screen together and turns what the player does there into calls to the LoginRoad.
 * ready loads the accounts, builds the parts, connects their signals and only then starts, since a
 * login may begin at once. The form, the choice of servers and the realm picker take turns through
 * show_view; the road's changed signal switches to the choice and back. Logins from the form, a
 * saved account, the autologin, the developer panel and the hooks all pass through start_login.
 * realm_id_ is the realm they use, and a change of it has to reach the form and the list of
 * accounts through fill_accounts.
 */
#include "login/login_screen.h"

#include <fmt/format.h>

#include <algorithm>

#include "boot/updates.h"
#include "core/config.h"
#include "core/device.h"
#include "core/i18n.h"
#include "core/platform.h"
#include "core/support.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/engine.h"
#include "faces/scene_names.h"
#include "faces/sound.h"
#include "kit/keyboard_room.h"
#include "kit/lobby_ui.h"
#include "kit/modal.h"
#include "kit/settings_window.h"
#include "kit/ui_style.h"
#include "login/accounts_panel.h"
#include "login/choice_panel.h"
#include "login/content_gate.h"
#include "login/developer_panel.h"
#include "login/fallback_screen.h"
#include "login/language_chooser.h"
#include "login/login_backdrop.h"
#include "login/login_form.h"
#include "login/realm_picker.h"
#include "net/handover.h"
#include "net/net.h"

namespace kv {
namespace {

// On a screen of 1280 x 720.
constexpr float WIDTH = 440, TOP = 236, MARGIN = 16, EDGE = 24;

// Who comes back to the login wants to stay there.
struct LoginSeen {};

// Position and size in whole numbers: a window of 1280 x 720 at the origin gives "0 0 1280 720".
std::string written(const Rect& area) {
    return fmt::format("{:.0f} {:.0f} {:.0f} {:.0f}", area.at.x, area.at.y, area.size.x,
                       area.size.y);
}

// In the place of another panel.
void appear(Control& panel) {
    constexpr double SECONDS = 0.22;
    // Grows from a point near the upper edge, so the top of the panel hardly moves whatever its
    // height.
    panel.pivot = {panel.size().x / 2, 40};
    panel.scale = Vec2(0.97f);
    fade_in(panel, SECONDS);
    Tween(panel).to(panel.scale, Vec2(1), {SECONDS});
}

}  // namespace

// --- building ---

void LoginScreen::ready() {
    // Set going before anything is built; it reads root_ only after its waits, when build has long
    // set it.
    self_check();
    ui().set_content_scale(1);  // the player's choice is for the world
    fill_parent();
    set_theme(service<LobbyUi>().theme());
    accounts_.emplace(service<Engine>());
    accounts_->load_file();
    // A saved realm that is no longer listed gives way to the default, because the rest of the
    // screen looks the realm up by this id.
    const bool listed = service<LoginServers>().is_listed_realm(accounts_->server);
    realm_id_ = listed ? accounts_->server : LoginServers::DEFAULT;
    road_ = &make<LoginRoad>(*accounts_);
    service<Engine>().unsaved.connect(*this, [this](const std::string& path) {
        if (path == Accounts::PATH) road_->set_status("Не удалось записать аккаунты на диск");
    });
    build();
    connect_parts();
    fade_in(*root_, 0.35);
    set_updating(true);
    start();
    note_places();
    if (auto* sounds = tree().find_service<SoundBoard>()) sounds->play_theme("login");
}

void LoginScreen::build() {
    backdrop_ = &make<LoginBackdrop>();
    // Carries what has to keep clear of notches, fade in and rise with the keyboard. The backdrop
    // and the settings window are made beside it and take no part in that.
    root_ = &make<Control>();
    service<Platform>().fit_safe(*root_);
    follow_presses(*root_);

    // Lies over the logo that the backdrop draws and catches the long press for it.
    logo_ = &root_->make<Control>();
    logo_->catches = Catch::stop;
    logo_->set_anchors({0.5f, 0, 0.5f, 0});
    logo_->set_offsets(LoginBackdrop::LOGO);
    panels_ = &root_->make<Control>();
    // Both panels reach 220 to either side of the middle. With bottom 0 the two edges meet at TOP
    // and the height is left to the content; with 1 the panel stretches down to MARGIN above the
    // lower edge.
    const auto centre = [this](auto& panel, float bottom) {
        panel.set_anchors({0.5f, 0, 0.5f, bottom});
        panel.set_offsets({-WIDTH / 2, TOP, WIDTH / 2, bottom == 0 ? TOP : -MARGIN});
        return &panel;
    };
    form_ = centre(panels_->make<LoginForm>(*road_, *accounts_), 0);
    choice_ = centre(panels_->make<ChoicePanel>(*road_), 1);
    saved_ = &panels_->make<AccountsPanel>(*accounts_);
    saved_->set_anchors({0, 0, 0, 1});
    realms_ = &root_->make<RealmPicker>(*road_);
    realms_->dock({0.5f, 0.5f}, {0, 90});
    build_tools();
    build_corner();

    settings_ = &make<SettingsWindow>(std::vector{SettingsWindow::GRAPHICS, SettingsWindow::SOUND});
    // Overrides the lobby theme that ready has set for this whole screen.
    settings_->set_theme(service<UiStyle>().theme());

    constexpr float MOST_LIFT = 520;
    // Lifts root_ as a whole, by 520 at most, and goes by the frame around the field, not by the
    // bare text field.
    const auto& keyboard = make<KeyboardRoom>([this](const Control& field) {
        return KeyboardRoom::Lifted{root_, MOST_LIFT, field.ancestor<FramedField>()};
    });
    if (keyboard.fake_height() <= 0) return;
    make<FakeKeyboard>(keyboard.fake_height());
    next_frame([this] { form_->login_field().grab_focus(); });
}

void LoginScreen::build_tools() {
    constexpr Colour ORANGE = Colour::hex(0xf0a040), INK = Colour::hex(0x1c1508);
    tools_ = &root_->make<DeveloperPanel>(*road_, *accounts_);
    tools_->dock({1, 0}, {EDGE, 76});
    tools_->set_min_size({320, 0});
    auto& badge = root_->make<Panel>(LoginLook::box({ORANGE, CLEAR, 0, 12}, {14, 2, 14, 3}));
    badge.make<Label>("ОТЛАДКА", 15, INK);
    // Lets presses through to what lies below the badge.
    badge.catches = Catch::ignore;
    badge.dock({0.5f, 0}, {0, 6});
    badge_ = &badge;
    // The tools are built in any case and merely hidden, so other methods can use tools_ without a
    // check.
    show_tools(accounts_->debug || !service<Config>().hook("TYV_LOGIN_DEBUG").empty());
}

void LoginScreen::build_corner() {
    auto& product = root_->make<Label>(as_is("Korvane"), 17, LoginLook::TEXT_MUTED);
    product.dock({1, 0}, {EDGE + 130, 28});
    languages_ = &root_->make<LanguageChooser>();
    languages_->dock({1, 0}, {EDGE, 20});

    auto& corner = root_->make<Column>(8);
    corner.dock({1, 1}, Vec2(EDGE));
    if (service<Config>().build.remote_updates) build_updates(corner);
    add_corner_button(corner, LineIcon::GEAR, "Настройки", [this] { settings_->open(); });
    add_corner_button(corner, LineIcon::HELP, "Тех. поддержка",
                      [this] { service<Support>().open(*this); });
    if (service<Platform>().can_quit())
        add_corner_button(corner, LineIcon::DOOR, "Выйти из игры", [this] {
            service<Net>().close();
            service<Engine>().quit();
        });
}

void LoginScreen::add_corner_button(Column& corner, LineIcon::Kind icon, const char* text,
                                    Task action) {
    corner.make<IconButton>(icon, text, [this, action = std::move(action)] {
        // Comes before the action, or the countdown could start a login behind the window that the
        // button opens.
        form_->autologin().cancel();
        action();
    });
}

void LoginScreen::build_updates(Column& corner) {
    const auto& config = service<Config>();
    // Phones have these parts without being told; elsewhere a hook with a value brings them. Where
    // they are not wanted, gate_ and news_ stay null, and their users have to check.
    const auto wanted = [&, phone = service<Platform>().is_mobile()](Hook hook) {
        return phone || !config.hook(hook).empty();
    };
    if (wanted("TYV_PACK_CHECK")) {
        gate_ = &make<ContentGate>(*this, *road_);
        if (wanted("TYV_UPDATE"))
            corner.make<IconButton>(LineIcon::REFRESH, "Обновления",
                                    [this] { gate_->start_update(); });
    }
    // A login given by the hooks runs without news in its way.
    if (!wanted("TYV_ANNOUNCE_URL") || !config.hook("TYV_LOGIN").empty()) return;
    news_ = &make<Announce>();
    news_->shown.connect(*this, [this] { form_->autologin().cancel(); });
}

void LoginScreen::connect_parts() {
    road_->done.connect(*this, [this] { service<Scenes>().change(scene::CHARACTERS); });
    // Comes often, not just when the view has to change. The realm picker is left alone as long as
    // there is no choice to show, as when opening it abandons a login.
    road_->changed.connect(*this, [this] {
        if (road_->choosing())
            show_view(View::choice);
        else if (view_ == View::choice)
            show_view(View::form);
    });

    form_->submitted.connect(*this, [this] { start_login(); });
    form_->realm_asked.connect(*this, &LoginScreen::open_realm_picker);
    form_->passwords_forgotten.connect(*this, &LoginScreen::fill_accounts);
    // The countdown starts the login with auto_world, so it enters the last world without asking
    // if that is up.
    form_->autologin().ended.connect(*this, [this] { start_login({}, true); });
    saved_->chosen.connect(*this, &LoginScreen::take_account);
    saved_->removed.connect(*this, &LoginScreen::remove_account);
    realms_->picked.connect(*this, &LoginScreen::pick_realm);
    tools_->used.connect(*this, [this] { form_->autologin().cancel(); });
    tools_->address_picked.connect(*this,
                                   [this](const LoginAddress& address) { start_login(address); });
    languages_->chosen.connect(*this, [this] {
        form_->autologin().cancel();
        // A choice on show outlives the change of language; a login that has not come so far is
        // dropped.
        if (!road_->choosing()) road_->abandon();
        fill_accounts();
    });

    logo_->input.connect(*this, [this](PointerEvent& event) {
        constexpr double LONG_PRESS = 1.2;  // seconds
        // Further fingers neither start nor stop the timer. Lifting the first one before 1.2
        // seconds are over stops it.
        if (event.pointer != PointerEvent::FIRST) return;
        if (event.kind == PointerEvent::Kind::down)
            long_press_ = after(LONG_PRESS, [this] { toggle_debug(); });
        else if (event.kind == PointerEvent::Kind::up)
            long_press_.stop();
    });

    root_->resized.connect(*this, &LoginScreen::place_parts);
    form_->resized.connect(*this, &LoginScreen::place_parts);
    // The signals tell of later changes; the sizes of now need a call of their own.
    place_parts();
}

// Taller screens have the middle further down. A form that is too long for them goes up. Notches
// at the sides make the accounts narrower.
void LoginScreen::place_parts() {
    const float width = root_->size().x, height = root_->size().y;
    // At a width of 1280 the right edge is min(354, 404) = 354; at 1100 it is 314, which leaves
    // MARGIN between the list and the form.
    saved_->set_offsets({EDGE, TOP, std::min(EDGE + 330, (width - WIDTH) / 2 - MARGIN), -64});
    const float lowered = std::max(0.0f, (height - 720) / 2);
    logo_->shift.y = lowered;
    panels_->fill_parent({0, lowered, 0, 0});
    const float top = TOP + lowered, fitting = height - MARGIN - form_->size().y;
    // The shift counts from top, where the lowered panels_ already puts the form. At a height of
    // 720, a form of 500 fits at 204 and moves by -32; one of 700 would fit at 4 and is held at
    // MARGIN, a shift of -220.
    form_->shift.y = std::max(MARGIN, std::min(top, fitting)) - top;
}

// The backdrop is not below root_, so it has to be told each frame how far the logo was lowered
// and the screen lifted. At a height of 800, with root_ shifted by -100, that is 40 - 100 = -60.
void LoginScreen::update(double) { backdrop_->content_shift = logo_->shift.y + root_->shift.y; }

// --- views ---

void LoginScreen::show_view(View view) {
    // The road reports changes while the same view stays; without this the panel would play its
    // appearance again each time.
    if (view == view_) return;
    view_ = view;
    panels_->set_visible(view != View::realms);
    form_->set_visible(view == View::form);
    choice_->set_visible(view == View::choice);
    realms_->set_visible(view == View::realms);
    if (view == View::form) appear(*form_);
    if (view == View::choice) appear(*choice_);
    if (view == View::realms) realms_->open(realm_id_);
}

void LoginScreen::fill_accounts() {
    const auto realm = service<LoginServers>().realm_by_id(realm_id_);
    form_->set_realm(realm->name);
    saved_->fill_accounts(*realm);
}

void LoginScreen::open_realm_picker() {
    // Otherwise the login could go on behind the picker and bring up a choice or the next scene.
    road_->abandon();
    show_view(View::realms);
}

void LoginScreen::pick_realm(const std::string& id) {
    const bool other = id != realm_id_;
    realm_id_ = accounts_->server = id;
    accounts_->save_file();
    fill_accounts();
    show_view(View::form);
    // Picking the same realm again keeps what was typed. Another realm brings its first account,
    // or empty fields if it has none.
    if (!other) return;
    const auto accounts = accounts_->of_server(id);
    form_->fill_from_account(accounts.empty() ? AccountRecord{} : accounts.front());
}

// Closes what lies on top first: a question, the news, settings, languages, and only then the view
// itself. The form leads to the realm picker; from there the answer is false, and the step back is
// left to the caller.
bool LoginScreen::on_go_back() {
    if (auto* question = open_question(*this)) {
        question->close();  // "no" may be a deed, too: to go on without some files
    } else if (news_ && news_->is_open()) {
        news_->close();
    } else if (settings_->is_open()) {
        settings_->close();
    } else if (languages_->is_open()) {
        languages_->close();
    } else if (view_ == View::choice) {
        road_->leave_choice();
    } else if (view_ == View::form) {
        form_->autologin().cancel();
        open_realm_picker();
    } else {
        return false;
    }
    return true;
}

// --- accounts ---

void LoginScreen::take_account(const std::string& key) {
    const AccountRecord account = accounts_->find(key).value();
    form_->autologin().cancel();
    // Needed even when no login follows: an account without a password only fills the form, and
    // the earlier login must not go on behind it.
    road_->abandon();
    form_->fill_from_account(account);
    if (!account.password.empty()) start_login();
}

void LoginScreen::remove_account(const std::string& key) {
    form_->autologin().cancel();
    accounts_->remove(key);
    fill_accounts();
}

// --- logging in ---

void LoginScreen::start() {
    fill_accounts();
    show_view(View::form);
    Node& program = tree().root();
    // The mark sits on the root of the tree, which outlives this screen. So the autologin runs on
    // the first visit alone, and someone who comes back is not logged in again at once.
    const bool first_time = !program.extra<LoginSeen>();
    program.set_extra(LoginSeen{});
    // If either takes over, neither the saved account nor the guest is put into the form.
    if (go_on(service<Net>()) || start_by_hooks()) return;
    const auto last = accounts_->last_account();
    // The guest account is offered only while no account has been used yet.
    if (const auto& guest = service<Config>().deployment.guest; !last && !guest.login.empty())
        form_->fill_from_account({.login = guest.login, .password = guest.password});
    if (!last || last->sid != realm_id_) return;
    form_->fill_from_account(*last);
    if (first_time && accounts_->autologin && !last->password.empty())
        form_->autologin().start(last->login);
}

bool LoginScreen::start_by_hooks() {
    const auto& config = service<Config>();
    // Set before the check for a login, so the world also applies when the player types one. A
    // value that is no number gives -1, and one too large for an int is held at its limit.
    road_->env_world = saturated<int>(strict_int(config.hook("TYV_SERVER")).value_or(-1));
    const std::string login = config.hook("TYV_LOGIN");
    if (login.empty()) return false;
    constexpr int LOGIN_PORT = 2106;
    env_login_ = true;
    form_->login_field().set_text(login);
    form_->password_field().set_text(config.hook("TYV_PASS"));
    const auto target = LoginAddress::of(text::trim(config.hook("TYV_HOST")), LOGIN_PORT);
    // Put off by a frame, as this still runs within ready. target is captured by value because the
    // function has returned by then.
    next_frame([this, target] { start_login(target); });
    return true;
}

void LoginScreen::start_login(std::optional<LoginAddress> target, bool auto_world) {
    // Until the gate admits the login, it holds this same call to repeat. The repeated call asks
    // again and reads the fields only then, so it takes what stands in the form at that time.
    // Logins by the hooks pass it by.
    if (gate_ && !env_login_ &&
        !gate_->admits([this, target, auto_world] { start_login(target, auto_world); }))
        return;
    const auto& config = service<Config>();
    PendingLogin wanted{.login = form_->login_field().text(),
                        .password = form_->password_field().text(),
                        .sid = realm_id_,
                        .target = std::move(target)};
    if (env_login_) {
        wanted.keep = PendingLogin::Keep::nothing;
        // A login by the hooks leaves world and proxy to the login client, unless a world is given
        // or the choice is asked for. With TYV_SERVER at 2, manual is true and the road enters
        // world 2 itself.
        wanted.manual = road_->env_world >= 0 || !config.hook("TYV_PICK_SERVER").empty();
    } else {  // guests need not know the worlds
        const auto& guest = config.deployment.guest.login;
        wanted.auto_world = auto_world || (!guest.empty() && wanted.login == guest);
    }
    road_->start_login(std::move(wanted));
}

// --- for those who help ---

void LoginScreen::toggle_debug() {
    constexpr int BUZZ_MS = 40;
    // Goes by what is visible, not by the saved flag: tools brought up by the hook alone are
    // hidden by the first long press.
    accounts_->debug = !tools_->visible();
    accounts_->save_file();
    service<Process>().vibrate(BUZZ_MS);
    show_tools(accounts_->debug);
    road_->set_status(accounts_->debug ? "Отладка включена" : "Отладка выключена");
}

void LoginScreen::show_tools(bool on) {
    tools_->set_visible(on);
    badge_->set_visible(on);
}

// Whatever has gone wrong, the player sees something that he can send.
Flow LoginScreen::self_check() {
    constexpr double SETTLED_AFTER = 4;  // seconds
    constexpr float LEAST_WIDTH = 300, LEAST_OPACITY = 0.5f;
    co_await frames_drawn(2);  // the way from the world may have taken longer than that
    co_await seconds(SETTLED_AFTER);
    const Rect place = root_->screen_rect(), screen{{0, 0}, ui().size()};
    // All four must hold, and by now the fade-in of 0.35 seconds is long over. Otherwise a
    // fallback screen shows the measured places, so that there is something to report.
    if (root_->shown() && root_->tint.a > LEAST_OPACITY && place.overlaps(screen) &&
        place.size.x > LEAST_WIDTH)
        co_return;
    make<FallbackScreen>(fmt::format("интерфейс: {}, окно {}", written(place), written(screen)));
}

// Phones have their notches where nobody expects them.
void LoginScreen::note_places() {
    constexpr double SETTLED_AFTER = 2.5;  // seconds
    if (!service<Platform>().is_mobile()) return;
    // The places are read within the callback, when the layout has had time to settle.
    after(SETTLED_AFTER, [this] {
        service<Device>().note(fmt::format(
            "экран входа: окно {}, безопасная зона {}, интерфейс {}", written({{}, ui().pixels()}),
            written(service<Process>().safe_area()), written(root_->screen_rect())));
    });
}

}  // namespace kv
