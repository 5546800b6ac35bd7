/*
 * Frames and enciphers packets on their way to one client, cuts incoming bytes back into packets,
 * and spoils the outgoing ones when a fault asks for it. What send builds gathers in out_;
 * transmit empties it, either at once or, for faults that hold data back, when tick is called.
 * Without ticks those bytes stay where they are until close.
 */
#include "realm/line.h"

#include <algorithm>

namespace kv::realm {

Fault::Kind Line::trouble() const {
    return place_.find(fault_.where) == std::string::npos ? Fault::NONE : fault_.kind;
}

Fault::Kind Line::next_trouble() {
    const Fault::Kind kind = trouble();
    if (kind == Fault::NONE) return kind;
    if (fault_.after > 0) {
        --fault_.after;
        return Fault::NONE;
    }
    ++fault_.harmed;
    return kind;
}

void Line::send(const Packet& packet) {
    const Fault::Kind kind = next_trouble();
    if (kind == Fault::SILENCE) return;
    if (kind == Fault::DROP) return client_.drop();

    Bytes body = packet.data;
    if (kind == Fault::TRUNCATED) body.resize((body.size() + 1) / 2);
    if (cipher) body = cipher->encrypt(std::move(body));
    const std::size_t length = kind == Fault::WRONG_LENGTH ? fault_.amount : body.size() + 2;
    const Bytes frame = Packet().h(length).b(body).data;
    // Only the oldest waiting packet starts the count, so later ones do not put off a delay.
    if (out_.empty()) held_since_ms_ = clock_.ms();
    out_.insert(out_.end(), frame.begin(), frame.end());
    if (kind < Fault::PIECES) transmit(out_.size());
}

void Line::tick() {
    const std::int64_t held_ms = clock_.ms() - held_since_ms_;
    switch (trouble()) {
        case Fault::PIECES:
            while (!out_.empty()) transmit(fault_.amount);
            break;
        case Fault::DELAY:
            if (held_ms >= fault_.amount) transmit(out_.size());
            break;
        case Fault::SLOW:
            transmit(held_ms * fault_.amount / 1000);
            break;
        default:
            transmit(out_.size());
    }
}

void Line::transmit(std::size_t bytes) {
    const auto end = out_.begin() + static_cast<std::ptrdiff_t>(std::min(bytes, out_.size()));
    // Returning before the time is reset matters for SLOW: at 5 bytes a second, 100 ms make 0
    // bytes, and the time must run on to 200 ms to earn 1.
    if (end == out_.begin()) return;
    client_.send({out_.begin(), end});
    out_.erase(out_.begin(), end);
    held_since_ms_ = clock_.ms();
}

std::vector<Bytes> Line::receive(ByteView message) {
    in_.insert(in_.end(), message.begin(), message.end());
    std::vector<Bytes> packets;
    std::size_t at = 0;
    while (in_.size() - at >= 2) {
        // A stated length of 0 or 1 counts as 2, so the loop moves on and the packet's end never
        // lies before its start.
        const std::size_t length = std::max<std::size_t>(2, load<std::uint16_t>(&in_[at]));
        if (in_.size() - at < length) break;
        const auto start = in_.begin() + static_cast<std::ptrdiff_t>(at);
        Bytes packet(start + 2, start + static_cast<std::ptrdiff_t>(length));
        packets.push_back(cipher ? cipher->decrypt(std::move(packet)) : std::move(packet));
        at += length;
    }
    in_.erase(in_.begin(), in_.begin() + static_cast<std::ptrdiff_t>(at));
    return packets;
}

void Line::close() {
    if (trouble() == Fault::SILENCE) return;  // not even its end is heard
    transmit(out_.size());
    client_.close();
}

}  // namespace kv::realm
