/*
 * Offers a button with the current language and a list of the others that drops open below it.
 * ready() creates both once, and show_languages() fills them afresh whenever the list opens or
 * closes, so the flag, the arrow and the choices match the state. Picking a language applies it,
 * closes the list and then emits chosen.
 */
#include "login/language_chooser.h"

#include "core/i18n.h"
#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "engine/ui/ui.h"
#include "kit/lang_flag.h"
#include "kit/lobby_ui.h"
#include "login/login_look.h"

namespace kv {
namespace {

// A small arrow, down or up.
class Chevron : public Control {
public:
    explicit Chevron(bool up) : up_(up) {
        set_min_size({12, 7});
        set_sizing({Fill::centre, Fill::centre});
    }
    void draw(Canvas& canvas) override {
        // Canvas y grows downwards: for an arrow up the arms start at the full height and the tip
        // is at 0; for one down it is the reverse.
        const float open = up_ ? size().y : 0, tip = size().y - open;
        const Vec2 points[]{{0, open}, {size().x / 2, tip}, {size().x, open}};
        canvas.line(points, LobbyUi::GOLD, 2);
    }

private:
    const bool up_;
};

// Shared by the main button and the entries of the list. The row is returned so that the caller
// can append to it, as the main button does with its arrow.
Row& add_language(Control& button, std::string_view code) {
    auto& row = button.make<Row>(8);
    row.make<LangFlag>(std::string(code)).set_sizing({Fill::start, Fill::centre});
    row.make<Label>(as_is(text::upper(code)), 17, LobbyUi::TEXT);
    return row;
}

}  // namespace

void LanguageChooser::ready() {
    constexpr Colour NIGHT{0.05f, 0.055f, 0.08f, 0.92f};
    const Colour frame = LobbyUi::GOLD_DIM.with_alpha(0.55f);
    const Sides margins{12, 7, 12, 7};
    auto& main = make<Button>("", [this] { toggle(); });
    main.set_tooltip("Язык / Language");  // untranslated
    main.set_style(Box::normal, LoginLook::box({NIGHT, frame, 1, 18}, margins));
    for (const Box slot : {Box::hover, Box::pressed})
        main.set_style(slot, LoginLook::box({NIGHT, LobbyUi::GOLD, 1, 18}, margins));
    main_ = &main;
    list_ = &make<Panel>(LoginLook::box({NIGHT, frame}, 5));
    // Also fills the button for the first time, so main_ and list_ must both be set by now.
    close();
    ui().input.watchers.connect(*this, [this](const Event& event) {
        const auto* pointer = std::get_if<PointerEvent>(&event);
        if (!pointer || pointer->kind != PointerEvent::Kind::down || !is_open()) return;
        // The rectangle is that of the whole chooser, so a press on the main button or on an entry
        // is left to that button. Closing here on the main button would let toggle() open the list
        // again.
        if (!screen_rect().contains(pointer->screen)) close();
    });
}

void LanguageChooser::close() {
    list_->set_visible(false);
    show_languages();
}

void LanguageChooser::toggle() {
    list_->set_visible(!list_->visible());
    // Visibility is changed first because the arrow's direction is read from is_open().
    show_languages();
}

void LanguageChooser::show_languages() {
    auto& i18n = service<I18n>();
    main_->free_children();
    add_language(*main_, i18n.current()).make<Chevron>(is_open());

    list_->free_children();
    auto& column = list_->make<Column>(0);
    for (const Language& language : I18n::LANGUAGES) {
        // The language in use is already on the main button.
        if (language.code == i18n.current()) continue;
        auto& button = column.make<Button>("", [this, &i18n, code = language.code] {
            // Must come before close(), which rebuilds the button and the list from the current
            // language.
            i18n.set_language(code);
            close();
            chosen.emit();
        });
        const Sides margins{7, 7, 7, 7};
        button.set_style(Box::normal, LoginLook::box({CLEAR, CLEAR, 0}, margins));
        for (const Box slot : {Box::hover, Box::pressed})
            button.set_style(slot, LoginLook::box({WHITE.with_alpha(0.08f), CLEAR, 0}, margins));
        add_language(button, language.code);
    }
}

}  // namespace kv
