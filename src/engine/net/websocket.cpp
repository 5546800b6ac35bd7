/*
 * Carries a WebSocket over TLS on an `io_context` that runs only inside `poll`, so all handlers
 * run on the caller's thread and need no lock. The way leads from the look-up through TCP
 * attempts, the TLS handshake and the upgrade to a loop of reads that fills `messages`, from which
 * `receive` takes. `finish` is where each way ends: it records the reason and closes the socket,
 * and completion handlers that still arrive leave the outcome alone.
 */
#include "engine/net/websocket.h"

#include <boost/asio.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>

#include <deque>
#include <list>

#include "engine/base/crypto.h"

namespace kv {
namespace {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace websocket = beast::websocket;
using asio::ip::tcp;
using boost::system::error_code;

constexpr int HEAD_START_MS = 250;  // of each address before the next one is tried as well

}  // namespace

// Handlers capture `this`, so a Link must stay at one address; `WebSocket` holds it by pointer.
struct WebSocket::Link {
    Link(const Clock& c, Resolver& resolver, Options o)
        : clock(c), options(std::move(o)), lookup(resolver.resolve(options.host)) {
        error_code failed;
        prepare(failed);
        // All members exist by now, so `finish` may run here; the WebSocket is then `closed` from
        // the start and `poll` does nothing.
        if (failed) finish(End::not_started, failed);
    }

    // Wipes the headers of a connection that ended before its upgrade.
    ~Link() { forget_headers(); }

    void prepare(error_code& failed) {
        auto& secured = stream.next_layer();
        // The stream copied its settings from `trust` when it was made, so these go to its own
        // handle.
        SSL_set_min_proto_version(secured.native_handle(), TLS1_2_VERSION);
        // The TLS server name extension allows host names only, no numeric addresses.
        if (!is_numeric_address(options.host))
            SSL_set_tlsext_host_name(secured.native_handle(), options.host.c_str());
        secured.set_verify_mode(asio::ssl::verify_peer);
        // Certificates must be valid at the time that `clock` tells on creation, whatever the
        // system's clock says.
        X509_VERIFY_PARAM_set_time(SSL_get0_param(secured.native_handle()),
                                   static_cast<std::time_t>(clock.unix_time()));
        secured.set_verify_callback(asio::ssl::host_name_verification(options.host));
        // Adding authorities after the stream was made is early enough: it shares the certificate
        // store of `trust` and searches it during the handshake.
        trust.set_default_verify_paths(failed);
        if (!failed && !options.trust_anchor.empty())
            trust.add_certificate_authority(asio::buffer(options.trust_anchor), failed);

        stream.read_message_max(MOST_WAITING);
        stream.auto_fragment(false);
        stream.write_buffer_bytes(32 << 10);
        stream.set_option(websocket::stream_base::decorator([this](websocket::request_type& r) {
            for (const auto& [name, value] : options.headers) r.set(name, value);
        }));
        // The peer takes its leave: nothing can be sent from now on.
        stream.control_callback([this](websocket::frame_type type, beast::string_view) {
            // Entering the state also restarts `since`, so the rest of the closing gets a full
            // LIMIT_MS.
            if (type == websocket::frame_type::close) enter(State::closing);
        });
    }

    // Handlers of one step that lead to the next one, or to the end.
    template <class Next>
    auto then(Next next) {
        return [this, next](error_code failed, auto&&...) {
            if (state == State::closed) return;
            failed ? finish(End::not_opened, failed) : next();
        };
    }

    // One address after the other, without waiting long for any: the first that answers counts.
    void connect_next() {
        if (untried.empty()) return;
        error_code unreadable;
        const auto address = asio::ip::make_address(untried.front(), unreadable);
        untried.pop_front();
        // An attempt begun at 1000 ms leaves the next address waiting until 1250 ms, then both go
        // on side by side.
        next_address_at = clock.ms() + HEAD_START_MS;
        tcp::socket& socket = dialling.emplace_back(io);
        socket.async_connect({address, static_cast<std::uint16_t>(options.port)},
                             [this, &socket](error_code failed) {
                                 // An empty list means that another attempt has won or that all is
                                 // over. The aborted attempts still report, but their `socket` is
                                 // gone and must not be touched.
                                 if (!dialling.empty()) connected(socket, failed);
                             });
    }

    void connected(tcp::socket& socket, error_code failed) {
        if (!failed) {
            // The winner has to move out before `clear` destroys the list and with it the slower
            // attempts.
            beast::get_lowest_layer(stream) = std::move(socket);
            dialling.clear();
            return secure();
        }
        dialling.remove_if([&](const tcp::socket& one) { return &one == &socket; });
        // A refusal brings on the next address at once, without the rest of the head start. Only
        // when no attempt is left does the last error end the connection.
        connect_next();
        if (dialling.empty()) finish(End::not_opened, failed);
    }

    void secure() {
        error_code ignored;
        // Without this, small messages could be held back to be sent together; a failure leaves
        // the connection usable.
        beast::get_lowest_layer(stream).set_option(tcp::no_delay(true), ignored);
        stream.next_layer().async_handshake(
            asio::ssl::stream_base::client, [this](error_code failed) {
                if (state == State::closed) return;
                if (!failed) return upgrade();
                finish(is_valid_now() ? End::not_opened : End::wrong_time, failed);
            });
    }

    // Asked after a failed handshake: OpenSSL keeps its verdict on the certificates, so a fault in
    // their dates can be told from an unknown issuer, which ends as `not_opened`.
    bool is_valid_now() {
        const long fault = SSL_get_verify_result(stream.next_layer().native_handle());
        return fault != X509_V_ERR_CERT_NOT_YET_VALID && fault != X509_V_ERR_CERT_HAS_EXPIRED;
    }

    void upgrade() {
        // The default port is left out of the Host header; port 8443 adds ":8443".
        const auto port = options.port == 443 ? "" : ":" + std::to_string(options.port);
        stream.async_handshake(options.host + port, options.path, then([this] {
                                   enter(State::open);
                                   read();
                               }));
        // `async_handshake` has already built the request and run the decorator, which copied the
        // headers, so they needn't wait for the answer.
        forget_headers();
    }

    void forget_headers() {
        for (auto& [name, value] : options.headers) crypto::wipe(value);
        options.headers.clear();
    }

    void read() {
        // Beast allows one pending read per stream; the flag keeps `poll` from starting a second.
        reading = true;
        stream.async_read(incoming, [this](error_code failed, std::size_t) {
            reading = false;
            if (state == State::closed) return;
            if (failed) return finish_reading(failed);
            const auto* data = static_cast<const std::uint8_t*>(incoming.data().data());
            messages.push_back({Bytes(data, data + incoming.size()), stream.got_text()});
            waiting += weight(messages.back());
            incoming.clear();
            // A read may start just below 4 MiB and bring another 4 MiB, so nearly 8 MiB can wait.
            // During a pause, pings and the peer's close go unnoticed too, as Beast handles them
            // while reading.
            if (waiting < MOST_WAITING) read();
        });
    }

    void finish_reading(error_code failed) {
        // A malformed or oversized message gives an error of Beast's WebSocket category and counts
        // as `receive_failed`; a reset connection has another category and counts as `closed`.
        const bool broke_the_rules =
            state == State::open && failed != websocket::error::closed &&
            failed.category() == error_code(websocket::error::closed).category();
        finish(broke_the_rules ? End::receive_failed : End::closed, failed);
    }

    Sent send(ByteView data, bool text) {
        if (state != State::open) return Sent::closed;
        if (sending) return Sent::busy;
        if (data.size() > MOST_SENT) return Sent::too_big;
        // The write reads from this buffer until its handler runs, so the data is copied, and
        // `sending` keeps the next message from overwriting it. `ok` therefore means accepted, not
        // delivered.
        outgoing.assign(data.begin(), data.end());
        sending = true;
        stream.text(text);
        stream.async_write(asio::buffer(outgoing), [this](error_code failed, std::size_t) {
            sending = false;
            // While closing, a failed write decides nothing: the read, the close or the time limit
            // ends the connection.
            if (failed && state == State::open) finish(End::send_failed, failed);
        });
        return Sent::ok;
    }

    std::optional<Message> receive() {
        if (messages.empty()) return std::nullopt;
        Message next = std::move(messages.front());
        messages.pop_front();
        // Takes off what `read` added; once below the limit, the next `poll` reads on.
        waiting -= weight(next);
        return next;
    }

    // Empty messages take memory too.
    static std::size_t weight(const Message& m) { return m.data.size() + sizeof m; }

    void poll() {
        if (state == State::closed) return;
        if (!looked_up && lookup.done()) {
            looked_up = true;
            const auto addresses = lookup.addresses();
            if (addresses.empty()) return finish(End::not_opened, asio::error::host_not_found);
            untried.assign(addresses.begin(), addresses.end());
            connect_next();
        }
        if (!dialling.empty() && clock.ms() >= next_address_at) connect_next();
        // An `io_context` that ran out of work stays stopped, and `poll` would run no handler
        // without this.
        io.restart();
        io.poll();
        // `since` starts anew with each state, so connecting and closing have 20 s each. If a
        // handler has just closed the connection, `since` is fresh and the limit can't replace the
        // recorded end.
        if (state == State::open) {
            if (!reading && waiting < MOST_WAITING) read();
        } else if (clock.ms() - since > LIMIT_MS) {
            finish(state == State::connecting ? End::timed_out : End::closed,
                   asio::error::timed_out);
        }
    }

    void close(int code) {
        // Before the upgrade there is nothing to shake hands about: a call while connecting has no
        // effect.
        if (state != State::open) return;
        enter(State::closing);
        stream.async_close(static_cast<websocket::close_code>(code), [this](error_code failed) {
            // The pending read may fail first and settle the end; this handler then finds
            // `closed`.
            if (state != State::closed) finish(End::closed, failed);
        });
    }

    void enter(State next) {
        state = next;
        since = clock.ms();
    }

    // Emptying `dialling` silences the attempts, and closing the socket makes pending operations
    // return. `messages` stays, for `receive` to empty.
    void finish(End how, error_code why) {
        enter(State::closed);
        end = how;
        error = why.message();
        dialling.clear();
        error_code ignored;
        beast::get_lowest_layer(stream).close(ignored);
    }

    // The order of the members counts: `lookup` is made from `options`, `since` from `clock`, and
    // `stream` from `io` and `trust`, which must also outlive it.
    const Clock& clock;
    Options options;
    Lookup lookup;
    bool looked_up = false;

    asio::io_context io{1};
    asio::ssl::context trust{asio::ssl::context::tls_client};
    websocket::stream<asio::ssl::stream<tcp::socket>> stream{io, trust};

    std::deque<std::string> untried;  // addresses
    // A list, because handlers hold references to their sockets while others come and go.
    std::list<tcp::socket> dialling;
    std::int64_t next_address_at = 0;  // ms

    State state = State::connecting;
    std::int64_t since = clock.ms();  // when the state began
    End end = End::none;
    std::string error;

    beast::flat_buffer incoming;
    bool reading = false;
    std::deque<Message> messages;
    std::size_t waiting = 0;  // their weight
    Bytes outgoing;
    bool sending = false;
};

WebSocket::WebSocket(const Clock& clock, Resolver& resolver, Options options)
    : link_(std::make_unique<Link>(clock, resolver, std::move(options))) {}

WebSocket::~WebSocket() = default;

void WebSocket::poll() { link_->poll(); }
WebSocket::State WebSocket::state() const { return link_->state; }
WebSocket::End WebSocket::end() const { return link_->end; }
const std::string& WebSocket::error() const { return link_->error; }

int WebSocket::close_code() const {
    // Beast keeps 0 here until the peer's close frame brings a code.
    const int code = link_->stream.reason().code;
    return code ? code : int{websocket::close_code::abnormal};
}

WebSocket::Sent WebSocket::send(ByteView data, bool text) { return link_->send(data, text); }
std::optional<WebSocket::Message> WebSocket::receive() { return link_->receive(); }
void WebSocket::close(int code) { link_->close(code); }

}  // namespace kv
