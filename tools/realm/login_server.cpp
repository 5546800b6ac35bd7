/*
 * Takes a client from the greeting to the keys for a world. The constructor sends the session id
 * and the cipher key; after that, receive answers by packet type, and both the list and the choice
 * of a server need an account that has logged in and its login keys. enter then either offers a
 * second list, of proxies, or gives out play keys. The choices and both pairs of keys stay in the
 * shared Account.
 */
#include "realm/login_server.h"

#include <algorithm>

#include "engine/base/crypto.h"
#include "net/crypto/login_cipher.h"

namespace kv::realm {
namespace {

constexpr int BAD_CREDENTIALS = 3, SERVER_FULL = 15;
constexpr std::uint8_t PROXIED_WORLD = 1, FIRST_PROXY = 11;

const CredentialsKey& credentials_key() {
    static const CredentialsKey KEY;  // takes its time to make
    return KEY;
}

template <class T>
T random() {
    return load<T>(crypto::random_bytes(sizeof(T)).data());
}

ServerEntry server(std::uint8_t id, std::uint16_t online) {
    return {
        .id = id, .host = {127, 0, 0, 1}, .port = 7777, .online = online, .max = 3000, .state = 1};
}

}  // namespace

LoginServer::LoginServer(Line line, std::vector<Account>& accounts)
    : Session(std::move(line)), accounts_(accounts), session_id_(random<std::int32_t>()) {
    LoginInit init{.session_id = session_id_,
                   .blowfish_key = random<std::array<std::uint8_t, 16>>()};
    std::ranges::copy(credentials_key().scrambled_modulus(), init.modulus.begin());
    line_.cipher = login_cipher({init.blowfish_key.begin(), init.blowfish_key.end()});
    say(init);
}

void LoginServer::receive(ByteView packet) {
    if (is<RequestGuardAuth>(packet)) {
        if (read<RequestGuardAuth>(packet).session_id == session_id_) say(GuardAuth{});
    } else if (packet[0] == RequestAuthLogin::op.code) {
        check_credentials(packet);
    } else if (account_ && is<RequestServerList>(packet)) {
        const auto request = read<RequestServerList>(packet);
        if (account_->login_keys == LoginOk{request.login1, request.login2})
            say(ServerList{account_->last_world, {server(PROXIED_WORLD, 812), server(2, 77)}});
    } else if (account_ && is<RequestServerLogin>(packet)) {
        const auto request = read<RequestServerLogin>(packet);
        if (account_->login_keys == LoginOk{request.login1, request.login2})
            enter(request.server_id);
    }
}

// Two blocks come from those with long logins.
void LoginServer::check_credentials(ByteView packet) {
    constexpr std::size_t BLOCK = 128, REST = 27;
    // A packet must be longer than 283 bytes to count as two blocks: 284 give 256 bytes to open,
    // 283 give 128. Below 156 there is not even one block with its rest, and no answer is sent.
    const std::size_t size = packet.size() > 2 * BLOCK + REST ? 2 * BLOCK : BLOCK;
    if (packet.size() < 1 + size + REST) return;
    const auto given = credentials_key().open(packet.subspan(1, size));
    const auto known = std::ranges::find(accounts_, given.login, &Account::login);
    if (known == accounts_.end() || known->password != given.password)
        return say(LoginFail{BAD_CREDENTIALS});
    if (known->refusal) return say(LoginFail{known->refusal});
    // Points into the accounts vector, which therefore must not grow or shrink while this session
    // lives.
    account_ = &*known;
    account_->login_keys = {random<std::int32_t>(), random<std::int32_t>()};
    say(account_->login_keys);
}

void LoginServer::enter(std::uint8_t id) {
    if (account_->full) return say(PlayFail{{SERVER_FULL}});
    // World 1 is remembered as last_world and answered with proxies 11 and 12; choosing 11 then
    // sets last_proxy and makes the play keys. World 2 has no second list, so its id goes into
    // both fields at once.
    if (id < FIRST_PROXY) account_->last_world = id;
    if (id == PROXIED_WORLD)
        return say(ServerList{account_->last_proxy,
                              {server(FIRST_PROXY, 400), server(FIRST_PROXY + 1, 412)}});
    account_->last_proxy = id;
    account_->play_keys = {random<std::int32_t>(), random<std::int32_t>()};
    say(account_->play_keys);
}

}  // namespace kv::realm
