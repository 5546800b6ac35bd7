// Any packet of the login and game servers, and the security channel.

#include "net/channel/security_channel.h"
#include "net/game_messages.h"
#include "net/login_messages.h"

namespace kv {
namespace {

// What was read can be written, and reads as the same again.
template <class... Messages>
void read_as(ByteView packet) {
    const auto check = [](const Packet& first, auto again) {
        if (write(again).data != first.data) std::abort();
    };
    ((check(write(read<Messages>(packet)), read<Messages>(write(read<Messages>(packet)).data))),
     ...);
}

void talk_on_channel(ByteView messages) {
    static const ChannelSecrets SECRETS{Bytes(32), {}};
    SecurityChannel channel(SECRETS, nullptr, [](ByteView) {});
    PacketReader in(messages, 0);
    while (in.remaining() > 0) {
        Packet packet(0x8D);
        channel.handle(packet.d(0x3153564B).b(in.rb(in.rc())).data);
    }
}

}  // namespace
}  // namespace kv

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const kv::ByteView input(data, size);
    kv::read_as<kv::LoginOk, kv::ServerList, kv::PlayOk, kv::LoginFail, kv::KeyPacket,
                kv::CharSelectionInfo, kv::CharSelected, kv::Me, kv::TeleportNotice>(input);
    kv::talk_on_channel(input);
    return 0;
}
