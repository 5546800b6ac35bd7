/*
 * Takes one connection from its first packet into the world and back. The stage shows in what is
 * already set: the cipher after the greeting, the account after signing in, the player once in the
 * world. Each packet is read for its stage, and one that doesn't fit is passed over. What a
 * character gains in the world is written back to the account on leaving, so that must come before
 * the characters are listed again. An account points to the session that plays it, and a new one
 * turns the old one out.
 */
#include "realm/game_server.h"

#include <algorithm>
#include <utility>

#include "engine/base/crypto.h"
#include "net/world_messages.h"
#include "realm/residents.h"

namespace kv::realm {
namespace {

constexpr int PROTOCOL = 747;
constexpr std::uint8_t SERVER_CLOSE = 0x26, LEAVE_WORLD = 0x7E;
constexpr std::uint8_t PING = 0xD3, PING_ANSWER = 0xA8, PROBE = 0x9D, PROBE_ANSWER = 0xC1;
constexpr int PING_MS = 5000, MAX_UNANSWERED = 6;

}  // namespace

GameServer::~GameServer() {
    leave_world();
    // A later session may have taken the account over already, and its mark must stay.
    if (account_ && account_->playing == this) account_->playing = nullptr;
}

void GameServer::receive(ByteView packet) {
    if (!line_.cipher) {
        if (is<ProtocolVersion>(packet)) greet(read<ProtocolVersion>(packet));
    } else if (!account_) {
        if (is<AuthLogin>(packet)) sign_in(read<AuthLogin>(packet));
    } else if (packet[0] == PING_ANSWER) {
        pings_unanswered_ = 0;
    } else if (packet[0] == PROBE) {
        line_.send(Packet(PROBE_ANSWER));
    } else if (is<Logout>(packet)) {
        // The player isn't taken out of the world here; the destructor does that.
        line_.send(Packet(LEAVE_WORLD));
        line_.close();
    } else if (player_) {
        receive_from_world(packet);
    } else {
        receive_from_lobby(packet);
    }
}

void GameServer::tick() {
    if (!account_ || clock_.ms() < next_ping_ms_) return;
    next_ping_ms_ = clock_.ms() + PING_MS;
    // Six pings may stay open, five seconds apart; the seventh time drops the line, 30 seconds
    // after the first that got no answer.
    if (++pings_unanswered_ > MAX_UNANSWERED) return line_.drop();
    line_.send(Packet(PING).d(pings_unanswered_));
}

// --- the way to the characters ---

void GameServer::greet(const ProtocolVersion& version) {
    const Bytes key = new_game_key();
    // The key has to go out before the cipher is set, as the client can't read anything enciphered
    // without it. Another protocol is told so in the same packet.
    say(KeyPacket{version.protocol == PROTOCOL, key});
    line_.cipher = game_cipher(key);
}

void GameServer::sign_in(const AuthLogin& proof) {
    constexpr int NOT_LET_IN = 1;
    const auto account = std::ranges::find(accounts_, proof.account, &Account::login);
    // Both pairs of keys from the login must match. After a failure no account is set, so the
    // client may try again.
    if (account == accounts_.end() || account->login_keys != LoginOk{proof.login1, proof.login2} ||
        account->play_keys != PlayOk{proof.play1, proof.play2})
        return say(AuthLoginFail{NOT_LET_IN});
    account_ = &*account;
    // The old session writes its character back while it is turned out, so the list that follows
    // shows the latest state.
    if (GameServer* before = std::exchange(account_->playing, this)) before->turn_out();
    list_characters();
}

// Somebody else has signed in with the account.
void GameServer::turn_out() {
    leave_world();
    line_.send(Packet(SERVER_CLOSE));
    line_.close();
}

// --- the characters ---

void GameServer::receive_from_lobby(ByteView packet) {
    constexpr int DAY = 24 * 3600;
    if (is<CharacterCreate>(packet))
        create(read<CharacterCreate>(packet));
    else if (is<CharacterDelete>(packet))
        mark_for_deletion(read<CharacterDelete>(packet).slot, DAY);
    else if (is<CharacterRestore>(packet))
        mark_for_deletion(read<CharacterRestore>(packet).slot, 0);
    else if (is<CharacterSelect>(packet))
        select(read<CharacterSelect>(packet).slot);
    else if (is<EnterWorld>(packet) && chosen_)
        enter_world();
}

// The pointer leads into the account's characters and holds until one is added or erased.
CharacterSummary* GameServer::character(int slot) {
    auto& characters = account_->characters;
    return slot >= 0 && slot < std::ssize(characters) ? &characters[slot] : nullptr;
}

int GameServer::seconds_since_count() const {
    const std::int64_t now = world_.now_ms();
    // Before the first count there is no time to compare with, and the result is 0.
    return static_cast<int>((now - account_->counted_ms.value_or(now)) / 1000);
}

// Who is to be deleted has less and less time left, and then is gone.
void GameServer::count_down() {
    // Must be taken before the time of the count is renewed, or it would be 0.
    const int passed = seconds_since_count();
    account_->counted_ms = world_.now_ms();
    std::erase_if(account_->characters, [passed](CharacterSummary& character) {
        // A timer of 0 means not marked, and such a character stays. With 100 seconds left and 100
        // passed, it goes.
        return character.delete_timer > 0 && (character.delete_timer -= passed) <= 0;
    });
}

void GameServer::list_characters() {
    count_down();
    for (CharacterSummary& character : account_->characters) {
        // An object number is given once and kept, as the world and the way back from it both go
        // by it.
        if (!character.obj_id) character.obj_id = world_.new_obj_id();
        world_.characters[character.name] = character.obj_id;
    }
    CharSelectionInfo list{account_->characters};
    for (CharacterSummary& character : list.characters) character.pos = VILLAGE;
    say(list);
}

void GameServer::create(const CharacterCreate& wanted) {
    constexpr int TOO_MANY = 1, NAME_TAKEN = 2, MOST = 7;
    if (std::ssize(account_->characters) >= MOST) return say(CharacterCreateFail{TOO_MANY});
    // Names are unique over all accounts and the villagers, not just within this account.
    for (const Account& account : accounts_)
        for (const CharacterSummary& character : account.characters)
            if (same_name(character.name, wanted.name)) return say(CharacterCreateFail{NAME_TAKEN});
    if (lives_here(world_, wanted.name)) return say(CharacterCreateFail{NAME_TAKEN});
    account_->characters.push_back(make_character(wanted));
    say(CharacterCreated{});
    list_characters();
}

void GameServer::mark_for_deletion(int slot, int seconds) {
    CharacterSummary* marked = character(slot);
    if (!marked) return;
    // The listing below counts down at once, so the time since the last count is added first. If
    // that was 40 seconds ago, a day is set as 86440 and shown as 86400.
    marked->delete_timer = seconds > 0 ? seconds + seconds_since_count() : 0;
    if (seconds > 0) say(CharacterDeleted{});
    list_characters();
}

void GameServer::select(int slot) {
    const CharacterSummary* wanted = character(slot);
    // Who is marked for deletion must be restored before he can be chosen.
    if (!wanted || wanted->delete_timer) return say(ActionRefused{});
    for (CharacterSummary& other : account_->characters) other.last_used = &other == wanted;
    // A copy, so it stays whole when the list of characters changes.
    chosen_ = *wanted;
    say(CharSelected{wanted->name, wanted->obj_id});
}

// --- the world ---

void GameServer::receive_from_world(ByteView packet) {
    if (!is<RequestRestart>(packet)) return world_.receive(*player_, packet);
    // Leaving comes first, so the list shows what was gained in the world.
    leave_world();
    say(RestartResponse{1});
    list_characters();
}

void GameServer::enter_world() {
    player_ = &world_.enter(*chosen_, line_);
    for (const CharacterSummary& other : account_->characters)
        if (other.obj_id != chosen_->obj_id && !other.delete_timer)
            player_->siblings.emplace_back(other.obj_id, other.name);
}

void GameServer::leave_world() {
    // May be called at any stage and more than once: without a player it does nothing.
    if (!player_) return;
    const UserInfo& now = player_->info;
    for (CharacterSummary& known : account_->characters) {
        // Found by object, since places in the list shift when a character is erased.
        if (known.obj_id != now.obj_id) continue;
        known.level = now.level;
        known.exp = now.exp;
        known.sp = now.sp;
        known.hp = now.hp;
        known.mp = now.mp;
        known.max_hp = now.max_hp;
        known.max_mp = now.max_mp;
        known.paperdoll = now.paperdoll;
    }
    // Comes last, after everything has been read from the player. The pointer is cleared before
    // the world lets him go.
    world_.leave(*std::exchange(player_, nullptr));
}

}  // namespace kv::realm
