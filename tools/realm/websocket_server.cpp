/*
 * Runs a TLS server on one thread, with a coroutine for each acceptor, for each connection and for
 * the tick. A connection starts with plain HTTP requests, which `Service` answers, until one asks
 * for an upgrade and is admitted; from then on it carries WebSocket messages to its `Receiver`.
 * Other threads hold only `Client` handles, whose calls are posted to the server's thread, so the
 * state of a connection needs no lock.
 */
#include "realm/websocket_server.h"

#include <boost/asio.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/beast/http.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>

#include <algorithm>
#include <deque>
#include <thread>

namespace kv::realm {
namespace {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
namespace websocket = beast::websocket;
using asio::use_awaitable;
using asio::ip::tcp;

using PlainRequest = http::request<http::string_body>;

// HTTP header names ignore case, so they are stored in lower case for plain lookups. If a name
// occurs more than once, the last value stays.
Request readable(const PlainRequest& from) {
    Request request{std::string(from.method_string()), std::string(from.target()), {}, from.body()};
    for (const auto& field : from) {
        std::string name(field.name_string());
        std::ranges::transform(name, name.begin(), [](unsigned char c) { return std::tolower(c); });
        request.headers[name] = std::string(field.value());
    }
    return request;
}

// Throws if the PEM texts cannot be read, and so does the constructor of the server.
asio::ssl::context load(const Certificate& certificate) {
    asio::ssl::context context(asio::ssl::context::tls_server);
    context.use_certificate(asio::buffer(certificate.certificate), asio::ssl::context::pem);
    context.use_private_key(asio::buffer(certificate.key), asio::ssl::context::pem);
    return context;
}

}  // namespace

// All of it belongs to the server's thread.
struct Client::State : std::enable_shared_from_this<State> {
    // Closing waits in the same queue as the messages, which keeps it behind what was sent before.
    // A code of 0 marks a message, so it cannot serve as a code to close with.
    struct Leaving {
        Bytes data;
        bool text;
        int close_code;  // not 0: this is the end
    };

    State(tcp::socket socket, asio::ssl::context& context) : stream(std::move(socket), context) {}

    void send(Leaving message) {
        leaving.push_back(std::move(message));
        // A stream allows one write at a time. If the queue was not empty, send_all() is running
        // and will come to this message; before the handshake, messages just gather until
        // converse() starts them.
        if (open && leaving.size() == 1) start_sending();
    }

    void start_sending() {
        asio::co_spawn(stream.get_executor(), send_all(shared_from_this()), asio::detached);
    }

    // The shared pointer in the coroutine keeps the stream alive while a write is under way. An
    // error ends the coroutine and leaves its message in the queue, so send() starts no further
    // write.
    static asio::awaitable<void> send_all(std::shared_ptr<State> self) {
        while (!self->leaving.empty()) {
            const Leaving& next = self->leaving.front();
            if (next.close_code) {
                co_await self->stream.async_close(
                    static_cast<websocket::close_code>(next.close_code), use_awaitable);
            } else {
                self->stream.text(next.text);
                co_await self->stream.async_write(asio::buffer(next.data), use_awaitable);
            }
            // Removed only after the write: until then the buffer lies in this entry, and the
            // filled queue tells send() that somebody is writing.
            self->leaving.pop_front();
        }
    }

    websocket::stream<asio::ssl::stream<tcp::socket>> stream;
    bool open = false;
    std::deque<Leaving> leaving;
};

template <class Task>
void Client::post(Task task) const {
    // The handle does not keep a connection alive, but the posted task does until it has run. If
    // the client is gone, the task is dropped.
    if (auto state = state_.lock()) {
        const auto executor = state->stream.get_executor();
        asio::post(executor, [state = std::move(state), task] { task(*state); });
    }
}

void Client::send(Bytes message, bool text) const {
    post([=](State& state) { state.send({message, text, 0}); });
}
void Client::close(int code) const {
    post([=](State& state) { state.send({{}, false, code}); });
}
void Client::drop() const {
    post([](State& state) {
        boost::system::error_code ignored;
        // Closing the socket makes pending reads and writes fail, which ends their coroutines and
        // frees the client.
        beast::get_lowest_layer(state.stream).close(ignored);
    });
}

struct WebSocketServer::State {
    State(const Certificate& certificate, Service s, int hosts, int wanted_port)
        : service(std::move(s)), context(load(certificate)) {
        for (int host = 0; host < hosts; ++host) {
            const asio::ip::address_v4 address(asio::ip::address_v4::loopback().to_uint() + host);
            acceptors.emplace_back(io, tcp::endpoint(address, host ? port() : wanted_port));
        }
        for (tcp::acceptor& acceptor : acceptors)
            asio::co_spawn(io, accept(acceptor), asio::detached);
        asio::co_spawn(io, tick(), asio::detached);
        // Last, because the coroutines use the members above as soon as the thread runs.
        thread = std::thread([this] { io.run(); });
    }

    ~State() {
        // Must not happen on the server's own thread, which cannot join itself. Coroutines still
        // waiting are destroyed along with `io`, before `service`, which is declared ahead of it.
        io.stop();
        thread.join();
    }

    std::uint16_t port() const { return acceptors.front().local_endpoint().port(); }

    asio::awaitable<void> tick() {
        asio::steady_timer timer(io);
        while (true) {
            // Counted from the end of the last tick, so a slow one delays the next instead of
            // letting them pile up.
            timer.expires_after(std::chrono::milliseconds(10));
            co_await timer.async_wait(use_awaitable);
            service.tick();
        }
    }

    asio::awaitable<void> accept(tcp::acceptor& acceptor) {
        while (true) {
            auto socket = co_await acceptor.async_accept(use_awaitable);
            boost::system::error_code ignored;
            socket.set_option(tcp::no_delay(true), ignored);
            auto client = std::make_shared<Client::State>(std::move(socket), context);
            // A coroutine of its own, so that a slow handshake keeps nobody else waiting.
            asio::co_spawn(io, serve(std::move(client)), asio::detached);
        }
    }

    // Whatever goes wrong with a client ends its coroutine by an exception, and thereby the client.
    asio::awaitable<void> serve(std::shared_ptr<Client::State> client) {
        auto& secured = client->stream.next_layer();
        co_await secured.async_handshake(asio::ssl::stream_base::server, use_awaitable);
        // Kept across requests, as a read may already take in the start of the next one.
        beast::flat_buffer buffer;
        while (true) {
            PlainRequest request;
            co_await http::async_read(secured, buffer, request, use_awaitable);
            // Stays the answer when admit() gives no receiver; the connection remains open for
            // further requests.
            std::string answer = "HTTP/1.1 403 Forbidden\r\nContent-Length: 0\r\n\r\n";
            if (!websocket::is_upgrade(request))
                answer = service.answer(readable(request));
            else if (const auto receive = service.admit(readable(request), Client(client)))
                co_return co_await converse(*client, request, receive);
            co_await asio::async_write(secured, asio::buffer(answer), use_awaitable);
        }
    }

    // The references stay valid because serve() waits for this with its own frame intact. It ends
    // only by an exception, such as when the client closes.
    static asio::awaitable<void> converse(Client::State& client, const PlainRequest& upgrade,
                                          const Receiver& receive) {
        co_await client.stream.async_accept(upgrade, use_awaitable);
        client.open = true;
        // What admit() or others sent before the handshake was finished goes out now.
        if (!client.leaving.empty()) client.start_sending();
        beast::flat_buffer buffer;
        while (true) {
            co_await client.stream.async_read(buffer, use_awaitable);
            const auto* data = static_cast<const std::uint8_t*>(buffer.data().data());
            receive(Bytes(data, data + buffer.size()), client.stream.got_text());
            buffer.clear();
        }
    }

    const Service service;
    asio::io_context io{1};
    asio::ssl::context context;
    std::deque<tcp::acceptor> acceptors;
    std::thread thread;
};

WebSocketServer::WebSocketServer(const Certificate& certificate, Service service, int hosts,
                                 int port)
    : state_(std::make_unique<State>(certificate, std::move(service), hosts, port)) {}

WebSocketServer::~WebSocketServer() = default;

int WebSocketServer::port() const { return state_->port(); }

}  // namespace kv::realm
