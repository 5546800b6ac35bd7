#pragma once

#include <cassert>
#include <cmath>
#include <optional>
#include <vector>

#include "net/packet.h"

// A message is described once, and the same list of fields reads and writes it:
//
//     struct FriendList {
//         static constexpr Op op{0xFA};
//         struct Friend {
//             std::string name;
//             bool online{};
//             std::int32_t obj{};
//             void fields(auto& io) { io.skip(4)(name).flag(online, Width::d)(obj); }
//         };
//         std::vector<Friend> friends;
//         void fields(auto& io) { io.list(friends, Width::d); }
//     };
//
//     if (is<FriendList>(body)) show(read<FriendList>(body).friends);
//     net.send(write(FriendList{...}));
//
// The type of a field is its form on the wire: numbers and enumerations as they are, std::string as
// UTF-16 with its end, std::array element by element, a record by its own `fields`, std::optional
// as something that a shorter message lacks. A field may depend on those before it:
// `if (kind == 11) io(id); else io(name, text);`
namespace kv {

struct Op {
    std::uint8_t code;
    int sub = -1;  // of an extended packet: 0xFE from the server, 0xD0 from the client
};

enum class Width { c, h, d };  // as in Packet

// What the reader and the writer of fields share.
template <class Io>
class Fields {
public:
    Io& operator()(auto&... fields) {
        (field(fields), ...);
        return io();
    }

protected:
    template <class T>
    void field(T& value) {
        if constexpr (requires { value.fields(io()); })
            value.fields(io());
        else if constexpr (requires { std::tuple_size<T>::value; })
            for (auto& element : value) field(element);
        else
            io().value(value);
    }

private:
    Io& io() { return static_cast<Io&>(*this); }
};

class FieldWriter : public Fields<FieldWriter> {
public:
    explicit FieldWriter(Packet& out) : out_(out) {}

    template <class T>
    void value(T number) {
        out_.put(number);
    }
    void value(std::string& text) { out_.s(text); }
    template <class T>
    void value(std::optional<T>& tail) {
        if (tail) field(*tail);
    }

    FieldWriter& text(std::string& text, int max_units) { return (*this)(text); }
    FieldWriter& flag(bool& on, Width width) { return number(on, width); }
    FieldWriter& skip(int bytes) {
        out_.b(Bytes(bytes));
        return *this;
    }
    FieldWriter& rest(Bytes& bytes) {
        out_.b(bytes);
        return *this;
    }

    template <class T>
    FieldWriter& list(std::vector<T>& items, Width count, int max = 65536) {
        assert(static_cast<int>(items.size()) <= max);
        return number(static_cast<int>(items.size()), count).elements(items);
    }
    template <class T>
    FieldWriter& elements(std::vector<T>& items, int /*count*/ = 0) {
        for (T& item : items) field(item);
        return *this;
    }

private:
    FieldWriter& number(int value, Width width) {
        if (width == Width::c) out_.c(value);
        if (width == Width::h) out_.h(value);
        if (width == Width::d) out_.d(value);
        return *this;
    }

    Packet& out_;
};

// The fewest bytes that a value takes: those of an empty one.
template <class T>
int min_size() {
    static const int SIZE = [] {
        Packet packet(0);
        T empty{};
        FieldWriter io(packet);
        io(empty);
        return static_cast<int>(packet.data.size()) - 1;
    }();
    return SIZE;
}

class FieldReader : public Fields<FieldReader> {
public:
    explicit FieldReader(PacketReader& in) : in_(in) {}

    template <class T>
    void value(T& number) {
        number = in_.get<T>();
    }
    // What no float can hold is no measure: it would spoil every place that it touches.
    void value(double& number) {
        const double now = in_.rf();
        number = std::isfinite(static_cast<float>(now)) ? now : 0;
    }
    void value(bool& on) {
        const bool now = in_.rc() != 0;
        if (!in_.overrun()) on = now;
    }
    void value(std::string& text) { text = in_.rs(); }
    template <class T>
    void value(std::optional<T>& tail) {
        if (in_.remaining() < std::max(1, min_size<T>())) return tail.reset();
        tail = T();  // clang finds no emplace() for a struct within another
        field(*tail);
    }

    FieldReader& text(std::string& text, int max_units) {
        text = in_.rs(max_units);
        return *this;
    }
    FieldReader& flag(bool& on, Width width) {
        on = width == Width::c ? in_.rc() : width == Width::h ? in_.rh() : in_.rd();
        return *this;
    }
    FieldReader& skip(int bytes) {
        in_.rb(bytes);
        return *this;
    }
    FieldReader& rest(Bytes& bytes) {
        const ByteView left = in_.rb(static_cast<std::int32_t>(in_.remaining()));
        bytes.assign(left.begin(), left.end());
        return *this;
    }

    // Ends early where the next element would not fit.
    template <class T>
    FieldReader& list(std::vector<T>& items, Width width, int max = 65536) {
        const std::int32_t count = width == Width::c   ? in_.rc()
                                   : width == Width::h ? in_.rh()
                                                       : in_.rd();
        return elements(items, count, max);
    }
    // As many as a field further ahead has told.
    template <class T>
    FieldReader& elements(std::vector<T>& items, std::int32_t count, int max = 65536) {
        const int min = min_size<T>();
        count = in_.clamped(count, min, max);
        items.reserve(count);
        while (count-- > 0 && in_.remaining() >= min) field(items.emplace_back());
        return *this;
    }

private:
    PacketReader& in_;
};

template <class Message>
bool is(ByteView body) {
    constexpr Op OP = Message::op;
    if (body.empty() || body[0] != OP.code) return false;
    return OP.sub < 0 || (body.size() >= 3 && load<std::uint16_t>(&body[1]) == OP.sub);
}

template <class Message>
Message read(PacketReader& in) {
    Message message;
    FieldReader io(in);
    io(message);
    return message;
}

// What the body lacks is zero or empty; flags stay as they were.
template <class Message>
Message read(ByteView body) {
    PacketReader in(body, Message::op.sub < 0 ? 1 : 3);
    return read<Message>(in);
}

template <class Message>
Packet write(Message message) {
    Packet packet(Message::op.code);
    if (Message::op.sub >= 0) packet.h(Message::op.sub);
    FieldWriter io(packet);
    io(message);
    return packet;
}

}  // namespace kv
