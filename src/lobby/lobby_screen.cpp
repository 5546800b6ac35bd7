/*
 * Runs the screen on which a player chooses, creates, deletes or restores a character and enters
 * the world. The selection view and the creation form take turns over one stage. Lists from the
 * network go through take_list(), which serves a reconnection, a finished order and a new
 * character before it replaces list_; single packets go through take_packet(). selected_ is a
 * place in list_, and refresh() derives the buttons and details from it and from whatever is under
 * way. Status texts that end in "..." mean work in progress and are cleared by end_order().
 */
#include "lobby/lobby_screen.h"

#include <algorithm>

#include "core/config.h"
#include "core/device.h"
#include "core/game_data.h"
#include "core/i18n.h"
#include "core/platform.h"
#include "core/support.h"
#include "core/tables.h"
#include "engine/base/scenes.h"
#include "engine/base/workers.h"
#include "engine/ui/scroll_area.h"
#include "engine/ui/ui.h"
#include "faces/scene_names.h"
#include "faces/sound.h"
#include "kit/forms.h"
#include "kit/keyboard_room.h"
#include "kit/loading_cover.h"
#include "kit/lobby_ui.h"
#include "kit/modal.h"
#include "kit/peoples.h"
#include "lobby/character_views.h"
#include "lobby/creation_form.h"
#include "lobby/lobby_stage.h"
#include "lobby/world_entry.h"
#include "net/game_client.h"
#include "net/net.h"

namespace kv {
namespace {

constexpr std::size_t MAX_CHARACTERS = 7;
constexpr double PATIENCE = 20;  // seconds, with the server's answer
constexpr float EDGE = 24, LIST_WIDTH = 396, DETAILS_WIDTH = 380, LOGO = 64;

// The tallest people fit below the logo.
constexpr LobbyStage::Framing SELECTING{{-0.02f, 0.035f}, 1.7f}, CREATING{{-0.09f, 0.04f}, 1.75f};

struct CharacterDeleteFail {
    static constexpr Op op{0x24};
    std::int32_t code{};
    void fields(auto& io) { io(code); }
};

// What the server answers here. The world must not hear it again.
bool is_of_lobby(ByteView packet) {
    // This answer has no branch in take_packet(); it is listed so that it is removed from the
    // backlog with the others.
    constexpr std::uint8_t NEW_CHARACTER_ANSWER = 0x17;
    return is<CharacterCreated>(packet) || is<CharacterCreateFail>(packet) ||
           is<CharacterDeleted>(packet) || is<CharacterDeleteFail>(packet) ||
           packet[0] == NEW_CHARACTER_ANSWER;
}

}  // namespace

// --- building ---

void LobbyScreen::ready() {
    ui().set_content_scale(1);  // the player's choice is for the world
    fill_parent();
    set_theme(service<LobbyUi>().theme());
    // The stage comes first because the form is built with a reference to it.
    build_stage();
    auto& safe = make<Control>();
    service<Platform>().fit_safe(safe);
    select_view_ = &build_select_view(safe);
    form_ = &safe.make<CreationForm>(*stage_);
    build_status(safe);
    make<KeyboardRoom>([&safe](const Control&) {
        constexpr float MOST = 520;
        return KeyboardRoom::Lifted{&safe, MOST};
    });
    entry_ = &make<WorldEntry>();
    // The order from here on matters: the list can be filled only when the form, the entry and all
    // buttons exist, since refresh() reads or sets them.
    connect_parts();
    listen_to_game();
    fill_list(first_list());
    show_view(View::select);
    // Tried after the selection view is up, so that a full account, which show_view() refuses,
    // still has a view to stay in.
    if (service<Config>().hook("TYV_LOBBY") == "create") show_view(View::create);
    read_ahead();
    enter_by_hooks();
    test();
}

// The first frames of the world name skills and items already.
void LobbyScreen::read_ahead() {
    // The paths are looked up here, before the job starts, so the worker is left with the tables
    // alone. reading_ is handed over when the scene changes to the world.
    const auto read = [&tables = service<Tables>(),
                       skills = service<GameData>().table_path("skills"),
                       items = service<GameData>().table_path("items")](StopFlag) {
        tables.packed(items);
        tables.packed(skills);
    };
    reading_ = service<Workers>().run("tyv first tables", Priority::normal, read);
}

void LobbyScreen::build_stage() {
    constexpr float TURN = 0.012f;  // radians for each unit of a drag
    stage_ = &make<LobbyStage>();
    auto& curtain = make<ColourRect>(LobbyUi::BG_COLOR);
    curtain.fill_parent();
    // The curtain hides the stage until it can be shown, then fades in 0.4 seconds and frees
    // itself.
    stage_->presentable.connect(curtain, [&curtain] {
        Tween(curtain).to(curtain.tint.a, 0, {0.4}).then([&curtain] { curtain.free(); });
    });
    // Catches drags over the whole screen, beyond the safe area too. A drag of 100 units to the
    // side turns the figure by 1.2 radians; up and down do nothing.
    auto& drags = make<Control>();
    drags.fill_parent();
    drags.catches = Catch::stop;
    drags.input.connect(*this, [this](PointerEvent& event) {
        if (event.kind == PointerEvent::Kind::move)
            stage_->figure().turn += event.relative.x * TURN;
    });
    make<EdgeShade>(EdgeShade::Edge::left, 0.42f, 0.8f);
    make<EdgeShade>(EdgeShade::Edge::right, 0.42f, 0.8f);
    make<EdgeShade>(EdgeShade::Edge::bottom, 0.35f, 0.5f);
}

void LobbyScreen::build_status(Control& parent) {
    auto& column = parent.make<Column>(8, Align::start);
    column.set_anchors({0.5f, 0, 0.5f, 0});
    column.set_offsets({-220, 12, 220, 12});
    service<LobbyUi>().logo(column, LOGO);
    status_ = &column.make<OutlinedLabel>("", 19, LobbyLook::PALE_GOLD);
    status_->set_wrap(true);
    status_->set_align(Align::centre);
    status_->set_translates(false);
    support_ = &column.make<GhostButton>(
        "Скопировать лог и написать в поддержку", [this] { copy_report(); }, 44, 17);
    support_->set_visible(false);
}

Control& LobbyScreen::build_select_view(Control& parent) {
    auto& view = parent.make<Control>();
    view.fill_parent();

    auto& column = view.make<Column>(12);
    // Bound to the left edge over the whole height: from 24 to 24 + 396 = 420 across.
    column.set_anchors({0, 0, 0, 1});
    column.set_offsets({EDGE, EDGE, EDGE + LIST_WIDTH, -EDGE});
    auto& back = column.make<GhostButton>(
        "‹  " + service<I18n>().t("Сервер"), [this] { leave(); }, 44, 18);
    back.set_translates(false);
    back.set_sizing({.x = Fill::start});
    auto& heading = column.make<Row>();
    expand(heading.make<OutlinedLabel>("Персонажи", 26, LobbyUi::GOLD));
    count_ = &heading.make<OutlinedLabel>("", 20, LobbyLook::TEXT_MUTED);
    // The list takes the spare height and scrolls, which keeps the buttons below it in sight.
    rows_ = &expand(column.make<ScrollArea>(), 0, 1).make<CharacterList>();
    auto& buttons = column.make<Row>(10);
    create_ = &expand(buttons.make<GhostButton>(
        "+  " + peoples::sysstring_or(*this, 162, "Создать"), [this] { show_view(View::create); }));
    create_->set_translates(false);
    delete_ = &expand(buttons.make<GhostButton>("Удалить", [this] { press_delete(); }));

    auto& corner = view.make<Column>(14);
    corner.dock({1, 1}, Vec2(EDGE));
    corner.set_min_size({DETAILS_WIDTH, 0});
    details_ = &corner.make<CharacterDetails>();
    play_ = &corner.make<GoldButton>(
        "Играть", [this] { play(); }, 76, 30);
    return view;
}

void LobbyScreen::connect_parts() {
    auto& net = service<Net>();
    net.status.connect(*this, &LobbyScreen::show_status);
    net.failed.connect(*this, &LobbyScreen::take_failure);
    net.characters.connect(*this, &LobbyScreen::take_list);
    net.entered.connect(*this, [this](const Me&) {
        // The entry has done its work and is stopped before the scene changes, with the tables
        // that are still being read passed along.
        entry_->stop();
        change_scene_covered(*this, scene::WORLD, reading_);
    });
    entry_->status.connect(*this, &LobbyScreen::show_status);
    entry_->failed.connect(*this, [this](const std::string& text) {
        // Kept for copy_report(), as the status text may change meanwhile.
        failure_ = text;
        show_status(text);
        // Has to follow show_status(), which hides this button.
        support_->set_visible(true);
        refresh();
    });
    // Leaving the form does not cancel a request. show_view() clears the status, so the progress
    // text is set after it.
    form_->left.connect(*this, [this] {
        show_view(View::select);
        if (form_->waiting()) show_status(service<I18n>().t("Создание персонажа..."));
    });
    // The form shows failures in its own hint, so the status is needed only in the selection view.
    // The refresh is needed in both, since the buttons were disabled while the form waited.
    form_->failed.connect(*this, [this](const std::string& text) {
        if (select_view_->visible()) show_status(text);
        refresh();
    });
    rows_->chosen.connect(*this, &LobbyScreen::select);
}

// Switches views and clears the status, so callers that have something to say must do it
// afterwards. A full account is refused before anything changes.
void LobbyScreen::show_view(View view) {
    if (view == View::create && list_.size() >= MAX_CHARACTERS)
        return show_status(service<I18n>().t("На аккаунте уже %d персонажей.", MAX_CHARACTERS));
    select_view_->set_visible(view == View::select);
    form_->set_visible(view == View::create);
    show_status("");
    stage_->framing = view == View::create ? CREATING : SELECTING;
    if (view == View::create) return form_->open();
    if (auto* sounds = tree().find_service<SoundBoard>()) sounds->play_theme("charselect");
    stage_->focus_select_spot();
    // Both views use the same figure, so the chosen character has to be put back after the form
    // has shown its own.
    select(selected_);
}

void LobbyScreen::show_status(const std::string& text) {
    status_->set_text(text);
    // The offer of support belongs to a failed entry; any later message takes it away.
    support_->set_visible(false);
}

// Answers true when a question was open and has been dismissed, and false when there was nothing
// to close here.
bool LobbyScreen::on_go_back() {
    auto* question = open_question(*this);
    if (question) question->dismiss();
    return question;
}

void LobbyScreen::reconnected() {
    entry_->stop();
    show_view(View::select);
}

// --- the characters ---

const CharacterSummary* LobbyScreen::chosen() const {
    // Null for an empty list or a place past its end. The pointer leads into list_ and must not be
    // kept across fill_list().
    return selected_ < std::ssize(list_) ? &list_[selected_] : nullptr;
}

void LobbyScreen::fill_list(const std::vector<CharacterSummary>& list) {
    // Copied before list_ is replaced, because chosen() points into the old one.
    const std::string name = chosen() ? chosen()->name : "";
    list_ = list;
    // The choice follows the name, since places shift: when someone before the chosen one at place
    // 3 disappears, he is found again at 2. If he is gone himself, his place is kept while it
    // exists, else it becomes 0.
    const auto same = std::ranges::find(list_, name, &CharacterSummary::name);
    if (same != list_.end()) selected_ = static_cast<int>(same - list_.begin());
    if (!chosen()) selected_ = 0;
    // The flag is spent on the first list that has characters. An empty one leaves it set, thanks
    // to the order of the conditions.
    if (!list.empty() && std::exchange(picks_last_used_, false))
        for (int place = 0; place < std::ssize(list); ++place)
            if (list[place].last_used == 1) selected_ = place;
    rows_->fill(list);
    count_->set_text(fill("%d / %d", list.size(), MAX_CHARACTERS));
    refresh();
}

// Also serves an empty list: refresh() shows nobody, and the figure is cleared.
void LobbyScreen::select(int place) {
    selected_ = place;
    refresh();
    const CharacterSummary* who = chosen();
    if (!who) return stage_->figure().clear();
    const PlayerLook look{
        .model = service<Appearance>().player_model(who->race, who->sex, who->base_class),
        .items = paperdoll_slots(who->paperdoll),
        .hair_style = who->hair_style,
        .hair_color = who->hair_color,
        .face = who->face};
    stage_->figure().turn = 0;
    // The name is part of the key, so two characters who look the same still have different ones.
    stage_->figure().show(look, "sel:" + who->name + ":" + look.key());
}

void LobbyScreen::refresh() {
    const CharacterSummary* who = chosen();
    // An entry, a creation and a delete or restore order exclude each other; while one runs, the
    // buttons that would start another are disabled.
    const bool busy = entry_->under_way() || form_->waiting() || order_.running();
    rows_->mark(selected_);
    details_->show(who);
    // A character marked for deletion cannot play, but the delete button stays usable for him and
    // offers to restore.
    play_->set_disabled(!who || busy || who->delete_timer != 0);
    delete_->set_disabled(!who || busy);
    delete_->set_text(who && who->delete_timer > 0 ? "Восстановить" : "Удалить");
    create_->set_disabled(busy || list_.size() >= MAX_CHARACTERS);
}

void LobbyScreen::take_list(const std::vector<CharacterSummary>& list) {
    // The list may come from a new connection, whose packets nobody here hears yet.
    listen_to_game();
    if (entry_->reconnecting()) {
        // During a reconnection the entry decides who goes on. If it names no place, its status is
        // cleared and the present choice stays.
        const auto place = entry_->resume(list);
        fill_list(list);
        if (!place) show_status("");
        return select(place.value_or(selected_));
    }
    entry_->stop();  // the server has asked him to choose anew
    end_order();
    // Compares the old list with the new one, so it must come before fill_list() overwrites list_.
    const auto created = form_->find_created(list_, list);
    fill_list(list);
    if (created) {
        // Set before show_view(), which selects this place; the message comes after it, because it
        // clears the status.
        selected_ = *created;
        show_view(View::select);
        show_status(service<I18n>().t("Персонаж %s создан.", list[*created].name));
    } else if (select_view_->visible()) {
        // While the form is open the figure belongs to it, so the selected character is not drawn
        // over the one being made.
        select(selected_);
    }
}

// --- the server ---

void LobbyScreen::listen_to_game() {
    GameClient* game = service<Net>().game();
    // Connects once for each new game client: the exchange stores its id and tells whether it was
    // already the last one heard. Without this, repeated lists would make one packet arrive
    // several times.
    if (!game || std::exchange(heard_game_, game->id()) == game->id()) return;
    game->packet.connect(*this, &LobbyScreen::take_packet);
}

void LobbyScreen::take_packet(ByteView packet) {
    auto& backlog = service<Net>().backlog;
    if (entry_->inspect(packet)) {
        // What the entry has taken is removed from the backlog by comparing bytes, as the backlog
        // holds its own copies.
        std::erase_if(backlog, [&](const Bytes& held) { return std::ranges::equal(held, packet); });
        return;
    }
    if (!is_of_lobby(packet)) return;
    std::erase_if(backlog, is_of_lobby);
    const auto& i18n = service<I18n>();
    if (is<CharacterCreated>(packet)) {
        form_->confirm();
    } else if (is<CharacterCreateFail>(packet)) {
        form_->fail(read<CharacterCreateFail>(packet).code);
    } else if (is<CharacterDeleted>(packet)) {
        // The order goes on until the new list arrives or the patience ends, for the places in
        // list_ are still the old ones. This text does not end in "...", so end_order() will leave
        // it standing.
        show_status(i18n.t("Персонаж помечен на удаление."));
    } else if (is<CharacterDeleteFail>(packet)) {
        const int code = read<CharacterDeleteFail>(packet).code;
        // Comes before the new status, since it may clear the old one.
        end_order();
        const char* known = peoples::delete_failure(code);
        show_status(known ? i18n.t(known) : i18n.t("Не удалось удалить (код %d).", code));
    }
}

void LobbyScreen::take_failure(const std::string& text) {
    // While an entry is under way it deals with lost connections itself. Otherwise the form and a
    // running order are ended, so that the buttons come back.
    if (entry_->under_way()) return entry_->connection_failed(text);
    if (form_->waiting()) form_->fail(text);
    end_order();
    show_status(text);
}

bool LobbyScreen::has_server() {
    const GameClient* game = service<Net>().game();
    if (game && game->connection().is_open()) return true;
    show_status(service<I18n>().t("Нет соединения с игровым сервером."));
    return false;
}

// --- what the player does ---

void LobbyScreen::play() {
    const CharacterSummary* who = chosen();
    if (!who || entry_->under_way()) return;
    if (auto* sounds = tree().find_service<SoundBoard>()) sounds->click();
    // Cleared before begin(), whose own status messages would otherwise be lost.
    show_status("");
    entry_->begin(selected_, who->name);
    refresh();
}

void LobbyScreen::press_delete() {
    const CharacterSummary* who = chosen();
    if (!who || !has_server()) return;
    const auto& i18n = service<I18n>();
    if (who->delete_timer > 0) {
        // Restoring is sent at once, by place; only deletion asks first.
        service<Net>().send(CharacterRestore{selected_});
        return begin_order(i18n.t("Восстановление персонажа %s...", who->name));
    }
    // Another list may come before the answer.
    const auto on_answer = [this, obj_id = who->obj_id](bool yes) {
        if (yes) delete_character(obj_id);
    };
    ask_yes_no(*this,
               {.text = i18n.t("Удалить персонажа %s (ур. %d)?\nПерсонаж будет удалён через сутки; "
                               "до этого его можно восстановить.",
                               who->name, who->level),
                .yes = peoples::sysstring_or(*this, 184, "Да"),
                .no = peoples::sysstring_or(*this, 185, "Нет")},
               on_answer);
}

void LobbyScreen::delete_character(std::int32_t obj_id) {
    // Looks the place up again at the moment of sending, because the list may have changed while
    // the question was open. If the character is no longer there, nothing is sent.
    const auto doomed = std::ranges::find(list_, obj_id, &CharacterSummary::obj_id);
    if (doomed == list_.end() || !has_server()) return;
    service<Net>().send(CharacterDelete{static_cast<int>(doomed - list_.begin())});
    begin_order(service<I18n>().t("Удаление персонажа %s...", doomed->name));
}

// The server knows characters by their places, which the answer may change.
void LobbyScreen::begin_order(const std::string& text) {
    // The text has to end in "...", in its translations too, or end_order() will not clear it.
    show_status(text);
    order_ = after(PATIENCE, [this] { end_order(); });
    // Must follow the start of order_, which is what makes refresh() disable the buttons.
    refresh();
}

// Called for a finished, failed or overdue order, and harmless when none runs. The timer is
// stopped first, so that refresh() finds the screen free again; final messages survive, as they
// lack the three dots.
void LobbyScreen::end_order() {
    order_.stop();
    if (status_->text().ends_with("...")) show_status("");
    refresh();
}

void LobbyScreen::copy_report() {
    service<Support>().copy_report_and_open(failure_);
    // Written directly, because show_status() would hide the support button that was just pressed.
    status_->set_text(failure_ + "\n" +
                      service<I18n>().t("Лог ошибки скопирован. Вставьте его в чат поддержки и "
                                        "отправьте."));
}

void LobbyScreen::leave() {
    service<Device>().note("выход: «Назад» на выборе персонажа - экран входа");
    entry_->stop();
    auto& net = service<Net>();
    net.close();
    // first_list() reads this when the screen is built again, so without clearing it the next
    // login would begin with the old characters.
    net.char_list.clear();
    service<Scenes>().change(scene::LOGIN);
}

}  // namespace kv
