/*
 * Builds the settings page for the interface: language, names and chat, chat translation, quick
 * buttons, what stands in the corners, the service board and window positions. Plain rows are
 * bound to settings by key. The state of the translation is kept with the connection and each
 * change is also told to the server, while the list of quick buttons lives in SettingsUi and is
 * read again before it is changed. A change of language or a reset of the layout declares the page
 * out of date.
 */
#include <algorithm>

#include "core/game_data.h"
#include "core/i18n.h"
#include "engine/base/tree.h"
#include "engine/ui/label.h"
#include "faces/chat.h"
#include "kit/forms.h"
#include "kit/menu_icons.h"
#include "kit/palette.h"
#include "kit/settings_page.h"
#include "kit/settings_ui.h"
#include "kit/ui_features.h"
#include "kit/widgets.h"
#include "net/net.h"
#include "net/world_messages.h"

namespace kv {
namespace {

// Pairs a language code with the language's name for itself. show_language() searches the table by
// code.
struct LanguageTitle {
    std::string_view code;
    const char* title;
};
// Others have the name that the server gives them. Untranslated.
constexpr LanguageTitle LANGUAGE_TITLES[]{
    {"ru", "Русский"},  {"en", "English"},   {"uk", "Українська"},
    {"es", "Español"},  {"pt", "Português"}, {"de", "Deutsch"},
    {"fr", "Français"}, {"pl", "Polski"},    {"tr", "Türkçe"}};

class InterfacePage : public SettingsPage {
public:
    void ready() override {
        language();
        names_and_chat();
        // Translation is done by the server, so its rows need both the feature switched on and a
        // game connection. Without them language_ stays null, which is harmless as long as the
        // functions using it are reached from those rows alone.
        if (service<UiFeatures>().enabled("tr") && service<Net>().game()) translation();
        quick_buttons();
        corners();
        service_board();
        window_places();
    }

private:
    void language() {
        auto& i18n = service<I18n>();
        Options languages;
        for (const Language& language : I18n::LANGUAGES)
            languages.push_back({std::string(language.name), language.code});
        choice("Язык / Language", languages, i18n.current(),  // untranslated
               [this](const Value& code) { service<GameData>().change_language(code.text()); });
        // The handler of the choice doesn't refresh the page itself. Listening to the signal means
        // that a change of language made elsewhere refreshes it too.
        i18n.changed.connect(*this, [this] { outdated.emit(); });
        explain(
            "Часть окон обновится при следующем открытии, полностью - после выхода к выбору "
            "персонажа.");
        setting("Размер интерфейса", "ui_scale");
    }

    void names_and_chat() {
        setting("Имена над персонажами", "names");
        setting("Показывать своё имя", "self_name");
        setting("Фон чата", "chat_alpha");
        setting("Системные сообщения", "sys_msgs");
        explain(
            "Как окно системных сообщений ПК-клиента: отдельная полоса снизу по центру, только "
            "вкладка «Система» в чате или вперемешку с чатом.");
    }

    // --- translation of the chat, by the server ---

    ChatTranslation& translated() {
        auto& net = service<Net>();
        // There is no state until it is first asked for, and a default one is then stored. As it
        // belongs to the connection and not to this page, it is still there when the page is
        // opened again. The handlers call this function anew instead of keeping the reference.
        auto* known = net.extra<ChatTranslation>();
        return known ? *known : net.set_extra(ChatTranslation{});
    }

    void tell_server(const std::string& command) {
        // Commands travel as a bypass with a common prefix: turning translation on sends "_tr auto
        // 1", and choosing English sends "_tr lang en".
        service<Net>().send(BypassRequest{"_tr " + command});
    }

    void translation() {
        choice("Автоперевод чата", ON_OFF, translated().on, [this](const Value& on) {
            translated().on = on.as_bool();
            tell_server(on.as_bool() ? "auto 1" : "auto 0");
        });
        // The arrows make sense only when the server has offered languages. The check also keeps
        // show_language() from reading the first entry of an empty list.
        if (!translated().offered.empty()) {
            Row& row = line("Язык перевода");
            row.make<PushButton>(
                "◀", [this] { step_language(-1); }, Vec2(64, 58), 22);
            language_ = &row.make<Label>("", 21, GOLD);
            language_->set_min_size({190, 56});
            language_->set_align(Align::centre);
            row.make<PushButton>(
                "▶", [this] { step_language(1); }, Vec2(64, 58), 22);
            show_language();
        }
        explain(
            "Сообщения игроков переводятся на выбранный язык, перед переводом - метка языка "
            "оригинала. Касание имени автора - «Перевести» или «Показать оригинал».");
    }

    int chosen_language() {  // -1: none of those that the server offers
        const auto& offered = translated().offered;
        const auto found =
            std::ranges::find(offered, translated().language, &ChatTranslation::Language::code);
        return found == offered.end() ? -1 : static_cast<int>(found - offered.begin());
    }

    void show_language() {
        // With no known choice the index is -1, and the first offered language is shown in its
        // place. The list must not be empty here; both callers check that beforehand.
        const auto at = static_cast<std::size_t>(std::max(0, chosen_language()));
        const auto& [code, name] = translated().offered[at];
        // A code missing from the table isn't an error: the name sent by the server is shown
        // instead.
        const auto* known = std::ranges::find(LANGUAGE_TITLES, code, &LanguageTitle::code);
        language_->set_text(known == std::end(LANGUAGE_TITLES) ? name : known->title);
    }

    void step_language(int step) {
        auto& state = translated();
        const auto count = static_cast<int>(state.offered.size());
        if (count == 0) return;  // any more
        // Adding count before the remainder makes the steps go round. Of three languages, a step
        // back from 0 gives (0 - 1 + 3) % 3 = 2, where plain -1 % 3 would stay -1; a step forward
        // from 2 gives 0. When none is chosen yet, a step forward gives 0, the language already
        // shown.
        const int next = (chosen_language() + step + count) % count;
        state.language = state.offered[static_cast<std::size_t>(next)].code;
        show_language();
        tell_server("lang " + state.language);
    }

    // --- quick buttons ---

    void quick_buttons() {
        make<Label>("Быстрые кнопки", 21, TEXT).set_min_size({0, 40});
        auto& buttons = make<Wrap>();
        // Entries without an id are passed over, as there would be nothing to put into the list.
        for (const auto& [id, title] : SettingsUi::quick())
            if (!id.empty()) add_quick(buttons, std::string(id));
        make<Label>("Порядок (касание - левее):", 18, DIM);
        // The container is made once and must exist before show_order(), which empties and fills
        // it again after each change.
        order_ = &make<Wrap>();
        show_order();
        explain(
            "Быстрые кнопки - под кнопкой меню справа вверху (по 4 в колонке). Остальные окна "
            "открываются из меню.");
    }

    void add_quick(Wrap& parent, const std::string& id) {
        const std::string title = service<I18n>().t(SettingsUi::quick_title(id));
        // The title is captured by value because the press handler keeps a copy of this function
        // long after the local is gone.
        const auto text = [title](bool on) { return (on ? "✓ " : "") + title; };
        const auto ids = service<SettingsUi>().quick_list();
        const bool on = std::ranges::find(ids, id) != ids.end();
        auto& button = parent.make<PushButton>(text(on), nullptr, Vec2(150, 58), 19);
        button.set_toggle(true);
        button.set_on(on);
        // Connected after the initial state is set, so that setting it can't run the handler and
        // rewrite the list.
        button.pressed.connect(*this, [this, &button, id, text] {
            // The list is read at the moment of the press, since the order may have changed after
            // the button was made. The id is erased first in either case, so it can't appear
            // twice. With a and b in the list, turning c on gives a, b, c; turning a off leaves b.
            auto wanted = service<SettingsUi>().quick_list();
            std::erase(wanted, id);
            if (button.is_on()) wanted.push_back(id);
            button.set_text(text(button.is_on()));
            put_order(wanted);
        });
    }

    void show_order() {
        // The row is rebuilt whole because the number in a caption and the index in its handler
        // both depend on the position. An index holds until the next rebuild.
        order_->free_children();
        const auto ids = service<SettingsUi>().quick_list();
        if (ids.empty()) order_->make<Label>("нет", 18, DIM);
        for (int at = 0; const std::string& id : ids) {
            const auto& i18n = service<I18n>();
            order_->make<PushButton>(
                fill("%d. %s", at + 1, i18n.t(SettingsUi::quick_title(id))),
                [this, at] { move_left(at); }, Vec2(150, 56), 18);
            ++at;
        }
    }

    void move_left(int at) {
        // The first button has no left neighbour; at - 1 would turn into a huge index when cast.
        if (at == 0) return;
        auto ids = service<SettingsUi>().quick_list();
        // With a, b, c and at = 2 the list becomes a, c, b.
        std::swap(ids[static_cast<std::size_t>(at)], ids[static_cast<std::size_t>(at - 1)]);
        // This redraws the row, including the button whose press is being handled, so nothing that
        // belongs to that button may be used afterwards.
        put_order(ids);
    }

    void put_order(const std::vector<std::string>& ids) {
        // Storing comes first, because show_order() takes the list from SettingsUi and would
        // otherwise draw the old one.
        service<SettingsUi>().set_quick_list(ids);
        show_order();
    }

    // --- what the screen shows beside them ---

    void corners() {
        setting("Строка состояния", "status_bar");
        explain("Строка состояния - заряд батареи, пинг и FPS мелко у верхнего края справа.");
        setting("Миникарта", "minimap");
        explain(
            "Миникарта - круг карты вокруг персонажа справа сверху; касание открывает карту "
            "мира.");
        // Without classic icons there is no style to choose. Anything added below this line would
        // vanish along with that row, so other settings belong above it.
        if (!service<MenuIcons>().has_classic_ones()) return;
        setting("Значки меню", "menu_icon_style");
        explain(
            "Новые - золотые знаки. Классические - прежние значки из клиента, как до "
            "обновления.");
    }

    void service_board() {
        setting("Сервис (Alt+B)", "board_mobile");
        explain(
            "Мобильный - крупные плитки и списки под палец. Классический - страницы как в "
            "ПК-клиенте (вид ниже). Действует со следующего открытия.");
        setting("Классический вид", "board_new");
        explain(
            "Новое - разделы вкладками сверху и в меню «☰», без картинок, страница на всю "
            "ширину. Старое - как в ПК-клиенте.");
    }

    void window_places() {
        line("Положение окон")
            .make<PushButton>(
                "Сброс настроек интерфейса", [this] { ask_to_reset(); }, Vec2(360, 58));
        explain(
            "Окна перетаскиваются пальцем за заголовок, положение запоминается. Сброс возвращает "
            "окна на места по умолчанию и быстрые кнопки - как при первом запуске.");
        explain(
            "Сброс возвращает и раскладку HUD (место и размер элементов, вкладка HUD) и руку - "
            "правша.");
    }

    void ask_to_reset() {
        ask_yes_no(*this,
                   {.text = "Вернуть положение всех окон и быстрые кнопки по умолчанию?",
                    .yes = "Сбросить",
                    .no = "Отмена"},
                   [this](bool yes) {
                       if (!yes) return;
                       service<SettingsUi>().reset_layout();
                       // The quick buttons and their order on this page were built from the values
                       // just reset, so they have to be drawn anew.
                       outdated.emit();
                   });
    }

    Label* language_ = nullptr;  // of the translation
    // Null until quick_buttons() makes it; show_order() uses it without a check.
    Wrap* order_ = nullptr;
};

}  // namespace

std::unique_ptr<SettingsPage> interface_page() { return std::make_unique<InterfacePage>(); }

}  // namespace kv
