/*
 * Builds the view for choosing a realm: a title, a row of cards and the login's status lines
 * below. The cards are made anew from the realm list on each opening, with the current choice
 * highlighted. A press on a card, or on the button inside it, runs the same callback, which emits
 * the realm's id through the picker's signal; hiding the view is left to whoever listens.
 */
#include "login/realm_picker.h"

#include "core/login_servers.h"
#include "engine/base/tree.h"
#include "kit/lobby_ui.h"
#include "kit/recipe.h"
#include "login/login_look.h"
#include "login/status_lines.h"

namespace kv {
namespace {

constexpr float WIDTH = 460;

// Pressed anywhere, not only at its button.
class RealmCard : public Button {
public:
    RealmCard(const RealmEntry& realm, bool chosen, const std::function<void()>& picked)
        : Button("", picked), column_(make<Column>(8)) {
        dress(chosen);
        const bool main = realm.id == LoginServers::MAIN_REALM_ID;
        // Names of realms and worlds are shown just as the list has them, so translation is turned
        // off for these labels.
        add_line(realm.name, 32, main ? LobbyUi::GOLD : LobbyUi::TEXT).set_translates(false);
        add_line(realm.kind, 17, LoginLook::TEXT_MUTED);
        auto& chip = column_.make<Panel>(LoginLook::box(
            {BLACK.with_alpha(0.3f), LobbyUi::GOLD_DIM.with_alpha(0.5f), 1, 12}, {14, 3, 14, 4}));
        // Lets a press on the chip through to the card beneath, which would otherwise have a dead
        // spot there.
        chip.catches = Catch::ignore;
        chip.set_sizing({.x = Fill::centre});
        chip.make<Label>(realm.platforms, 16, LobbyUi::TEXT);
        add_divider(column_);
        for (const std::string& world : realm.worlds)
            add_line(world, 20, LobbyUi::TEXT).set_translates(false);
        if (!realm.note.empty()) add_line(realm.note, 16, LoginLook::TEXT_MUTED);
        if (chosen)
            column_.make<GoldButton>("Выбрать", picked);
        else
            column_.make<Button>("Выбрать", picked).set_min_size({0, 52});
        set_min_size({330, 0});
    }

private:
    // The chosen one looks like a window where the look has any.
    void dress(bool chosen) {
        constexpr Colour DARK{0.045f, 0.05f, 0.075f, 0.92f};
        const Sides margins{30, 26, 30, 26};
        const auto box =
            chosen ? LoginLook::glowing_box({DARK, LobbyUi::GOLD, 2, 10}, margins)
                   : LoginLook::box({DARK, LobbyUi::GOLD_DIM.with_alpha(0.4f), 1, 10}, margins);
        if (chosen) box->note = Recipe(WindowBox{0.95f});
        // One box serves all three states, so hovering or pressing does not change the card's
        // frame.
        for (const Box slot : {Box::normal, Box::hover, Box::pressed}) set_style(slot, box);
    }

    Label& add_line(const std::string& text, float size, Colour colour) {
        auto& label = column_.make<Label>(text, size, colour);
        label.set_align(Align::centre);
        return label;
    }

    Column& column_;
};

}  // namespace

RealmPicker::RealmPicker(LoginRoad& road) : Column(24, Align::centre) {
    auto& title = make<TitleRow>("Выберите сервер");
    cards_ = &make<Row>(20.0f, Align::centre);
    auto& status = make<StatusLines>(road);
    // Only the title and the status get the fixed least width; the row is left out because its
    // width depends on the number of cards.
    for (Control* line : {static_cast<Control*>(&title), static_cast<Control*>(&status)}) {
        line->set_min_size({WIDTH, 0});
        line->set_sizing({.x = Fill::centre});
    }
}

void RealmPicker::open(const std::string& chosen) {
    // Without this, a second opening would add the same realms again after the old cards.
    cards_->free_children();
    for (const RealmEntry& realm : service<LoginServers>().listed())
        cards_->make<RealmCard>(realm, realm.id == chosen,
                                [this, id = realm.id] { picked.emit(id); });
    set_visible(true);
    fade_in(*this);
}

}  // namespace kv
