/*
 * Gives the login and game clients a replaceable connection and a common way to report. connect()
 * dials a wire, wraps it in a ServerConnection and routes its three signals to the derived
 * client's handlers; update() then polls it and runs check_time() until finished_ is set.
 * connect() has to come before update() or end(), which use the connection without a null check.
 */
#include "net/server_client.h"

#include <fmt/format.h>

#include "core/device.h"
#include "core/i18n.h"
#include "engine/base/fill.h"
#include "engine/base/tree.h"

namespace kv {

ServerClient::ServerClient(Tree& tree, Dialler& dialler, std::string title)
    : clock_(tree.clock()),
      i18n_(tree.service<I18n>()),
      device_note_(
          [&device = tree.service<Device>()](const std::string& text) { device.note(text); }),
      dialler_(dialler),
      title_(std::move(title)),
      started_ms_(clock_.ms()) {
    set_updating(true);
}

void ServerClient::connect(const std::string& route, const std::string& host,
                           std::shared_ptr<ReceivePolicy> policy) {
    if (connection_) connection_->free();
    host_ = host;
    connection_ = &make<ServerConnection>(
        dialler_.dial({.tag = route, .policy = std::move(policy), .note = device_note_}, host));
    connection_->connected.connect(*this, &ServerClient::connected);
    connection_->body_received.connect(*this, &ServerClient::received);
    connection_->disconnected.connect(*this, &ServerClient::disconnected);
}

void ServerClient::update(double) {
    connection_->poll();
    // Read after the poll, since a handler run by it may have called fail(); check_time() is then
    // skipped in the same frame.
    if (!finished_) check_time();
}

void ServerClient::tell(const std::string& progress) const { status.emit(i18n_.t(progress)); }

void ServerClient::fail(const std::string& reason) {
    finished_ = true;
    failed.emit(reason);
}

void ServerClient::end(const std::string& reason, const std::string& close_reason) {
    fail(reason);
    // Closing an open connection emits disconnected at once, so that handler runs inside this call
    // and finds finished_ already set.
    connection_->close(close_reason);
}

void ServerClient::note(const std::string& step) const {
    device_note_(fmt::format("{}: {}, {} мс", title_, step, clock_.ms() - started_ms_));
}

std::string ServerClient::translated(const EndReason& reason) const {
    return reason.player.say([this](const std::string& text) { return i18n_.t(text); });
}

}  // namespace kv
