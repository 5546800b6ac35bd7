/*
 * Carries a connection's bytes over one WebSocket. `open` starts it and `poll` drives it,
 * gathering messages in `received_` until `receive` takes them, while `send` passes on one chunk
 * at a time. Failures found in `open` and `poll` go through `fail`, which drops the socket and
 * keeps the reason for `detail`. An open tunnel has to be closed before `open` is called again.
 */
#include "net/tunnel/kv_tunnel.h"

#include <algorithm>
#include <cassert>
#include <utility>

#include "net/tunnel/auth.h"

namespace kv {

const EndReason KvTunnel::WRONG_TIME{
    "No se pudo autenticar el túnel de Korvane. Revisá la fecha y hora del dispositivo.",
    "неверная дата на устройстве"};

bool KvTunnel::open(const std::string& host, std::string_view route) {
    assert(!socket_);
    if (route != "login" && route != "game") {
        fail("Ruta KV inválida: se requiere login o game.");
        return false;
    }
    // The comparison is exact: a backup written in another case leads to the primary gateway.
    const bool is_backup = std::ranges::count(settings_.backups, host) > 0;
    const std::string& gateway = is_backup ? host : settings_.primary;
    const std::string path = "/" + std::string(route);
    if (const char* key = auth::unusable_key(settings_)) {
        constexpr auto TEXT = "в файле подключения нет годного ключа %s";
        fail({TEXT, TEXT, key});
        return false;
    }
    // Made anew at each opening, since they depend on the gateway, the path and the time. Getting
    // none is taken for a wrong clock.
    auto headers = auth::build_headers(settings_, gateway, path,
                                       static_cast<std::int64_t>(clock_.unix_time()));
    if (headers.empty()) {
        fail(WRONG_TIME);
        return false;
    }
    socket_.emplace(clock_, resolver_,
                    WebSocket::Options{gateway, path, settings_.port, std::move(headers),
                                       settings_.trust_anchor});
    if (socket_->end() == WebSocket::End::not_started) {
        // The socket is asked for its error before `fail` resets it.
        fail({"No se pudo iniciar el túnel de Korvane: %s", "не удалось начать соединение (%s)",
              socket_->error()});
        return false;
    }
    status_ = Status::connecting;
    detail_ = {};
    return true;
}

Peer::Status KvTunnel::poll() {
    if (!socket_) return status_;
    socket_->poll();
    const auto state = socket_->state();
    if (state == WebSocket::State::connecting) return status_;
    // A socket that ended before it opened also comes through here: it counts as connected until
    // the loop below finds no message and fails in the same call. The first heartbeat is timed
    // from here.
    if (status_ == Status::connecting) {
        status_ = Status::connected;
        sent_at_ = clock_.ms();
    }
    for (int taken = 0; taken < MESSAGES_A_POLL; ++taken) {
        const auto message = socket_->receive();
        if (!message) {
            // A closed socket is no failure yet while bytes wait in `received_`, because `fail`
            // would clear them.
            if (state == WebSocket::State::open)
                keep_alive();
            else if (received_.empty())
                return fail(reason_of_end());
            break;
        }
        if (message->text)
            return fail({"El túnel de Korvane devolvió un mensaje de datos no binario.",
                         "неверный ответ сервера"});
        // Exactly the limit is allowed: with 16,777,000 bytes waiting, a message of 216 still fits
        // and one of 217 ends the connection.
        if (received_.size() + message->data.size() > MAX_RX_BYTES)
            return fail({"La cola de recepción del túnel de Korvane superó el límite de memoria.",
                         "сервер прислал слишком много сразу"});
        received_.insert(received_.end(), message->data.begin(), message->data.end());
    }
    return status_;
}

void KvTunnel::keep_alive() {
    const auto now = clock_.ms();
    if (now - sent_at_ < HEARTBEAT_MS) return;
    // When the heartbeat is not accepted the time stays as it was, so a later `poll` tries again.
    if (socket_->send(bytes_of("KVHB"), true) == WebSocket::Sent::ok) sent_at_ = now;
}

EndReason KvTunnel::reason_of_end() const {
    using End = WebSocket::End;
    switch (socket_->end()) {
        case End::timed_out:
            return {
                "El túnel de Korvane no respondió en %d segundos. Revisá conexión, DNS y "
                "fecha/hora.",
                "сервер не ответил за %d с", WebSocket::LIMIT_MS / 1000};
        case End::wrong_time:
            return WRONG_TIME;
        case End::not_opened:
            return {
                "No se completó WSS con el túnel de Korvane. Revisá DNS, acceso HTTPS, "
                "fecha/hora y autorización del túnel.",
                "защищённое соединение не открылось: сервер недоступен или на устройстве неверны "
                "дата и время"};
        case End::send_failed:
            return {"Error al enviar datos al túnel de Korvane: %s",
                    "не удалось отправить данные (%s)", socket_->error()};
        case End::receive_failed:
            return {"Error al recibir datos del túnel de Korvane.", "не удалось принять данные"};
        default:
            return {"La conexión del túnel de Korvane terminó (código %d).",
                    "сервер закрыл соединение (код %d)", socket_->close_code()};
    }
}

Peer::Status KvTunnel::fail(EndReason reason) {
    // Has to come first: it sets the status to none and clears the bytes received, and the error
    // is then written over that.
    close();
    detail_ = std::move(reason);
    return status_ = Status::error;
}

void KvTunnel::receive(Bytes& to) {
    // An empty buffer is exchanged for the full one, which saves copying; otherwise the bytes go
    // behind those that the caller still holds.
    if (to.empty()) return to.swap(received_);
    to.insert(to.end(), received_.begin(), received_.end());
    received_.clear();
}

// Once the gateway has closed, `poll` tells so as soon as everything received has been taken.
std::optional<std::size_t> KvTunnel::send(ByteView bytes) {
    if (!socket_) return std::nullopt;
    if (bytes.empty()) return 0;
    // The caller has to offer the rest again: 100,000 bytes take four calls, three of 32,768 and
    // one of 1,696.
    const auto chunk = bytes.first(std::min(bytes.size(), FRAME_CHUNK));
    if (socket_->send(chunk) != WebSocket::Sent::ok) return 0;
    sent_at_ = clock_.ms();
    return chunk.size();
}

// Leaves `detail_` alone, so the reason of a failure can still be read afterwards.
void KvTunnel::close() {
    socket_.reset();
    received_.clear();
    status_ = Status::none;
}

}  // namespace kv
