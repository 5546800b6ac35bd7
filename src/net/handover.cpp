/*
 * Packs the last login and the player into one string and unpacks it in the next run. There
 * `take_over` leaves a marker on Net, which `go_on` uses up to report a lost connection once.
 */
#include "net/handover.h"

#include "core/i18n.h"
#include "engine/base/tree.h"
#include "net/fields.h"
#include "net/net.h"

namespace kv {
namespace {

struct Session {
    static constexpr Op op{0};
    LastLogin login;
    Me me;
    void fields(auto& io) { io(login.host, login.port, login.user, login.pass, me); }
};

struct TakenOver {};

}  // namespace

std::string session_of(const Net& net) {
    // A session just taken over has no game client yet, but its `me` still lets it be handed on
    // again.
    const bool plays = net.game() || net.me.obj_id != 0;
    if (!net.last_login || !plays) return {};
    const Bytes session = write(Session{*net.last_login, net.me}).data;
    return {session.begin(), session.end()};
}

void take_over(Net& net, std::string_view session) {
    if (session.empty()) return;
    const auto before = read<Session>(bytes_of(session));
    net.last_login = before.login;
    net.me = before.me;
    net.set_extra(TakenOver{});
}

bool go_on(Net& net) {
    if (!net.extra<TakenOver>()) return false;
    // Dropped before the signal, so a listener that calls `go_on` again gets false.
    net.drop_extra<TakenOver>();
    net.connection_lost.emit(
        net.service<I18n>().t("Видеокарта потеряла все картинки, и игра запустилась заново."));
    return true;
}

}  // namespace kv
