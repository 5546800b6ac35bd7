/*
 * Pins down the binary layout of the messages by writing them and comparing lengths and bytes,
 * with no connection. Sizes include the leading code byte or bytes.
 */
#include <gtest/gtest.h>

#include "net/actor_info.h"
#include "net/game_messages.h"
#include "net/login_messages.h"
#include "net/world_messages.h"

namespace kv {
namespace {

// Messages of fixed length need no argument; those with lists or blocks are passed with one filled
// in. The type's name tells which of the many calls failed.
template <class Message>
void expect_size(std::size_t size, const Message& message = {}) {
    EXPECT_EQ(write(message).data.size(), size) << typeid(Message).name();
}

// A field that is missing or has the wrong width would move all that follow.
TEST(Messages, are_as_long_as_the_servers_have_them) {
    // One entry adds 21 bytes to the 3 of an empty list.
    expect_size<ServerList>(3 + 21, {.servers = {{}}});
    expect_size<RequestGuardAuth>(21);
    expect_size<RequestAuthLogin>(1 + 128 + 27, {.credentials = Bytes(128)});
    expect_size<RequestServerList>(10);
    expect_size<RequestServerLogin>(10);
    expect_size<CharSelectionInfo>(5 + 301, {{{}}});
    expect_size<Me>(87);
    expect_size<AuthLogin>(23);
    expect_size<CharacterSelect>(19);
    expect_size<CharacterCreate>(51);
    expect_size<EnterWorld>(105);
    expect_size<MoveRequest>(29);
    expect_size<UserInfo>(548);
    expect_size<NpcInfo>(180);
    expect_size<PlayerInfo>(327);
    expect_size<AttackHits>(28);
}

TEST(Messages, keep_their_order) {
    // The trailing 1 is no argument of the message; writing adds it.
    EXPECT_EQ(write(AuthLogin{"a", 1, 2, 3, 4}).data,
              Packet(0x08).s("a").d(1).d(2).d(3).d(4).d(1).data);
    const ServerEntry entry{
        .id = 7, .host = {10, 0, 0, 1}, .port = 7777, .online = 300, .state = 1};
    const auto list = read<ServerList>(write(ServerList{5, {entry}}).data);
    EXPECT_EQ(list.last_server_id, 5);
    ASSERT_EQ(list.servers.size(), 1u);
    // A value of 300 would not survive in a field of one byte.
    EXPECT_EQ(list.servers[0].online, 300);
    EXPECT_TRUE(list.servers[0].up());
}

}  // namespace
}  // namespace kv
