/*
 * Builds the settings page for signing in, refusals kept by the server, automatic use and the
 * deletion of the account. Options of saved accounts are changed through SavedAccounts, while
 * server settings go out as chat commands. Deleting runs through a chain: the player types the
 * login, it is compared with that of the last sign-in, a second box asks for consent, and then the
 * command is sent. A failed check ends the chain with a notice.
 */
#include "core/i18n.h"
#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "faces/saved_accounts.h"
#include "kit/forms.h"
#include "kit/palette.h"
#include "kit/settings_page.h"
#include "kit/settings_ui.h"
#include "kit/settings_window.h"
#include "kit/widgets.h"
#include "net/net.h"
#include "net/world_messages.h"

namespace kv {
namespace {

class GamePage : public SettingsPage {
public:
    void ready() override {
        // The service is looked up as a pointer because it may be absent; the page then does
        // without these rows.
        if (auto* accounts = tree().find_service<SavedAccounts>()) signing_in(*accounts);
        refusals();
        automatic_use();
        account();
    }

private:
    void signing_in(SavedAccounts& accounts) {
        const auto now = accounts.options();
        choice("Автовход при запуске", ON_OFF, now.autologin, [this, &accounts](const Value& on) {
            // Signing in by itself needs a stored password, so turning it on turns remembering on
            // too. From false and false, "on" gives true and true; "off" after that leaves
            // remembering true. The options are read afresh here, as the other row may have
            // changed them since the page was built.
            const bool remember = accounts.options().remember || on.as_bool();
            accounts.set_options({.remember = remember, .autologin = on.as_bool()});
            // One answer can change both options, so the other row may now show an old value.
            outdated.emit();
        });
        choice("Запоминать пароль", ON_OFF, now.remember, [this, &accounts](const Value& on) {
            // The same rule from the other side: forgetting passwords also ends automatic sign-in,
            // while remembering them again doesn't bring it back.
            const bool autologin = accounts.options().autologin && on.as_bool();
            accounts.set_options({.remember = on.as_bool(), .autologin = autologin});
            outdated.emit();
        });
        explain(
            "Аккаунты и пароли - на экране входа. Автовход: последний аккаунт с сохранённым "
            "паролем.");
    }

    // --- what the server keeps; it understands commands of the chat ---

    void command(const std::string& text) { service<Net>().send(Say2{text}); }

    void refusals() {
        refusal("Отказ от обмена", "block_trade", "blocktrade");
        refusal("Отказ от приглашений в группу", "block_party", "blockparty");
        line("Настройки сервера")
            .make<PushButton>(
                "Открыть .cfg",
                [this] {
                    // The window is closed first, so that it doesn't cover the one the server
                    // sends in answer. The page is still used for the command afterwards, so
                    // close() must not destroy it at once.
                    ancestor<SettingsWindow>()->close();
                    command(".cfg");
                },
                Vec2(240, 58));
        explain(
            "Отказы хранит сервер (команда .cfg): после выбора он покажет окно своих настроек с "
            "текущим состоянием.");
    }

    void refusal(const char* title, const char* key, const std::string& option) {
        auto& settings = service<SettingsUi>();
        // The handler outlives this call. The option is therefore copied as a string, while title
        // and key are copied as bare pointers and must point to literals or other lasting text.
        choice(title, ON_OFF, settings.value(key), [=, this, &settings](const Value& on) {
            settings.set_value(key, on);
            command(".cfg " + option + (on.as_bool() ? " on" : " of"));
        });
    }

    void automatic_use() {
        setting("Кнопка автоиспользования", "au_panel");
        setting("Авто CP ниже", "au_cp");
        setting("Авто HP ниже", "au_hp");
        setting("Авто MP ниже", "au_mp");
        explain(
            "Кнопка «Авто» над ярлыками (или Меню - Авто) открывает окно автоиспользования. "
            "Удержание ярлыка шота, банки или баффа - авто.");
    }

    // --- the end of the account ---

    void account() {
        section("Аккаунт");
        line("Удаление аккаунта")
            .make<PushButton>(
                "Удалить аккаунт", [this] { ask_login(); }, Vec2(300, 58))
            .set_style(Tone::text, BAD);
        explain(
            "Аккаунт и все его персонажи удаляются с сервера безвозвратно. Персонажи не должны "
            "состоять в клане: выйдите из клана, лидер - передайте лидерство или распустите "
            "клан.");
    }

    void ask_login() {
        ask_text(*this,
                 {.title = "Удаление аккаунта",
                  .placeholder = "Введите логин аккаунта для подтверждения"},
                 [this](const std::string& entered) { check_login(entered); });
    }

    void check_login(const std::string& entered) {
        const auto& last = service<Net>().last_login;
        const std::string login = last ? text::trim(last->user) : "";
        // The empty login is refused first: with no earlier sign-in, an empty entry would
        // otherwise count as equal to it. Letter case doesn't matter in the comparison.
        if (login.empty() || text::lower(entered) != text::lower(login))
            return tell("Логин не совпадает - аккаунт не удалён.");
        ask_yes_no(
            *this,
            {.text = service<I18n>().t(
                 "Аккаунт «%s» и все его персонажи будут удалены безвозвратно. Удалить?", login),
             .yes = "Удалить",
             .no = "Отмена",
             .title = "Удаление аккаунта"},
            [this, login](bool yes) {
                // The login is captured by value, so the name deleted is the one the question
                // showed, even if last_login changes while the box is open.
                if (yes) delete_account(login);
            });
    }

    void delete_account(const std::string& login) {
        // The connection may have been lost while the boxes were open. Without this return the
        // saved account would be forgotten although no command could reach the server.
        if (!service<Net>().in_world()) return tell("Нет связи с сервером - аккаунт не удалён.");
        command(".deleteaccount " + login);
        // The account is forgotten locally once the command is sent, without waiting for an
        // answer. Closing the window comes last because the steps before it work through this
        // page.
        if (auto* accounts = tree().find_service<SavedAccounts>()) accounts->forget(login);
        ancestor<SettingsWindow>()->close();
    }

    void tell(std::string text) {
        // The question box serves as a plain notice here, so both answers do nothing.
        ask_yes_no(*this, {.text = std::move(text), .yes = "OK", .no = "Закрыть"}, [](bool) {});
    }
};

}  // namespace

std::unique_ptr<SettingsPage> game_page() { return std::make_unique<GamePage>(); }

}  // namespace kv
