/*
 * Turns the reason of a failed login into a text for the player by adding at most one hint on what
 * to try. The hint is chosen from the reason's wording, the state of the login and game clients
 * and the kind of network. A wrong password is also reported as a flag, so callers need not look
 * into the text.
 */
#include "login/login_failure.h"

#include "core/config.h"
#include "core/i18n.h"
#include "core/network_text.h"
#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "engine/platform/process.h"
#include "net/game_client.h"
#include "net/login_client.h"
#include "net/net.h"
#include "net/tunnel/auth.h"
#include "net/tunnel/kv_tunnel.h"

namespace kv {
namespace {

const char* network_hint(const Process& process) {
    switch (network_kind(process)) {
        case NetworkKind::mobile:
            return "Похоже, мобильный оператор блокирует соединение с сервером. Подключитесь к "
                   "Wi-Fi и попробуйте снова.";
        case NetworkKind::wifi:
            return "Сервер входа недоступен из этой сети. Попробуйте мобильный интернет или другую "
                   "сеть Wi-Fi.";
        case NetworkKind::unknown:
            break;
    }
    return "Сервер входа недоступен из этой сети. Попробуйте другую сеть (Wi-Fi или мобильный "
           "интернет).";
}

// A login without an underscore, such as "name", most likely lacks its prefix. One like "ab_name",
// or an empty one, gets the advice to compare it with the account page.
const char* password_hint(const std::string& login) {
    if (!text::trim(login).empty() && login.find('_') == login.npos)
        return "Логин в игре - с префиксом из письма или личного кабинета, например ab_name";
    return "Сверьте логин с личным кабинетом на сайте: префикс и буквы l, i, 1, o, 0 легко спутать";
}

}  // namespace

bool login_unreached(const Net& net) {
    const LoginClient* client = net.login();
    // Without a login client the answer is false: nothing is known to have failed there.
    return client && (!client->reached() || client->dropped_early);
}

LoginFailure explain_failure(const Node& from, const std::string& reason,
                             const std::string& login) {
    const auto& i18n = from.service<I18n>();
    const auto& net = from.service<Net>();
    // Compares translated texts, so the reason must come in the language that is current now.
    const bool wrong_password = reason == i18n.t("Неверный логин или пароль");
    // The first match wins, from the most certain cause to the vaguest. The game route counts only
    // when no login client is there, and the advice to change networks is kept back when the
    // gateway's key is unusable, as another network would not cure that. If nothing matches, the
    // reason stands alone.
    const char* hint = nullptr;
    if (wrong_password)
        hint = password_hint(login);
    else if (!net.login() && net.game() && net.game()->route_failed)
        hint =
            "Игровой сервер недоступен из вашей сети. Попробуйте другую прокси или другую сеть "
            "(Wi-Fi или мобильный интернет).";
    else if (reason.find(i18n.t(KvTunnel::WRONG_TIME.player.text())) != reason.npos)
        hint = "Исправьте дату и время и попробуйте снова.";
    else if (login_unreached(net) && !auth::unusable_key(from.service<Config>().deployment.gateway))
        hint = network_hint(from.service<Process>());
    return {hint ? reason + "\n" + i18n.t(hint) : reason, wrong_password};
}

}  // namespace kv
