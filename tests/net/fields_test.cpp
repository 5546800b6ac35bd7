/*
 * Checks that messages which list their fields once can be both written and read by that list. The
 * structs here cover the shapes a message can take: a branch, a list, an optional end, a two-byte
 * opcode, a rest of raw bytes and a count apart from its elements. Round trips compare the size as
 * well, since a width that is wrong on both sides would otherwise go unseen. The last tests feed
 * in values and lengths that must not be believed.
 */
#include "net/fields.h"

#include <gtest/gtest.h>

#include <limits>

namespace kv {
namespace {

struct TargetSelected {
    static constexpr Op op{0xA6};
    std::int32_t obj{};
    std::int16_t colour{};
    // The same function serves reading and writing, so the order here is the order on the wire for
    // both.
    void fields(auto& io) { io(obj, colour); }
    bool operator==(const TargetSelected&) const = default;
};

struct CreatureSay {
    static constexpr Op op{0x4A};
    static constexpr int SYSTEM = 11;
    std::int32_t speaker{}, type{}, message{};
    std::string name, text;
    void fields(auto& io) {
        // The type has to pass before the branch: in reading it is not known until then.
        io(speaker, type);
        if (type == SYSTEM)
            io.skip(4)(message);
        else
            io(name, text);
    }
    bool operator==(const CreatureSay&) const = default;
};

struct FriendList {
    static constexpr Op op{0xFA};
    struct Friend {
        std::string name;
        bool online{};
        std::int32_t obj{};
        // skip(4) stands for four bytes that no member keeps, and the flag takes four as well. A
        // friend named "a" is 4 + 4 + 4 + 4 = 16 bytes.
        void fields(auto& io) { io.skip(4)(name).flag(online, Width::d)(obj); }
        bool operator==(const Friend&) const = default;
    };
    std::vector<Friend> friends;
    void fields(auto& io) { io.list(friends, Width::d); }
    bool operator==(const FriendList&) const = default;
};

struct AskJoinParty {
    static constexpr Op op{0x39};
    std::string name;
    std::optional<std::int32_t> loot_mode;
    // An optional field belongs at the end: when the body stops before it, it is read as not
    // there.
    void fields(auto& io) { io(name, loot_mode); }
    bool operator==(const AskJoinParty&) const = default;
};

struct QuestMarks {
    static constexpr Op op{0xFE, 0x1A};
    enum class Kind : std::uint8_t { plain, urgent };
    Kind kind{};
    std::array<std::int16_t, 3> ids{};
    double share{};
    Bytes done;
    void fields(auto& io) { io(kind, ids, share).rest(done); }
    bool operator==(const QuestMarks&) const = default;
};

struct Scores {
    static constexpr Op op{0x10};
    std::string title;
    std::vector<std::int16_t> points;
    void fields(auto& io) {
        // In writing the count comes from the list. In reading the list is empty and io replaces
        // the count before elements() uses it, which lets the title stand between the two.
        auto count = static_cast<std::int32_t>(points.size());
        io(count, title).elements(points, count);
    }
    bool operator==(const Scores&) const = default;
};

template <class Message>
void expect_round_trip(const Message& message, std::size_t size) {
    const Packet packet = write(message);
    EXPECT_EQ(packet.data.size(), size);
    EXPECT_TRUE(read<Message>(packet.data) == message);
}

TEST(Fields, read_what_they_wrote) {
    expect_round_trip(TargetSelected{-5, 300}, 7);
    // Opcode and two numbers are 9 bytes. Text takes two bytes a letter and two for its end, so
    // "Анна" is 10 and "hi" is 6.
    expect_round_trip(CreatureSay{1, 0, 0, "Анна", "hi"}, 9 + 10 + 6);
    expect_round_trip(CreatureSay{1, CreatureSay::SYSTEM, 77, "", ""}, 17);
    expect_round_trip(FriendList{{{"a", true, 1}, {"", false, 2}}}, 5 + 16 + 14);
    expect_round_trip(AskJoinParty{"a", 2}, 9);
    expect_round_trip(AskJoinParty{"a", std::nullopt}, 5);
    // 3 for the opcode pair, 1 for the kind, 6 for the ids, 8 for the share and 2 for the rest.
    expect_round_trip(QuestMarks{QuestMarks::Kind::urgent, {1, -1, 3}, 0.5, {9, 8}}, 20);
    expect_round_trip(Scores{"a", {1, 2, 3}}, 15);
}

TEST(Fields, stand_on_the_wire_as_their_types_say) {
    EXPECT_EQ(write(TargetSelected{1, -1}).data, (Bytes{0xA6, 1, 0, 0, 0, 0xFF, 0xFF}));
    EXPECT_EQ(write(QuestMarks{}).data[1], 0x1A);
}

TEST(Fields, take_no_measure_that_a_float_cannot_hold) {
    // The share travels as a double, but 1e300 or 1e39 would become infinite as a float. Such
    // values, and those that are not finite, are read as 0.
    for (const double share : {1e300, -1e39, std::numeric_limits<double>::infinity(),
                               std::numeric_limits<double>::quiet_NaN()})
        EXPECT_EQ(read<QuestMarks>(write(QuestMarks{.share = share}).data).share, 0) << share;
}

TEST(Fields, end_a_list_where_the_body_ends) {
    Packet packet = write(FriendList{{{"a", true, 1}, {"b", true, 2}, {"c", true, 3}}});
    // A friend is 16 bytes, so 6 of the third are left. The count still says three, and the half
    // entry is dropped, not filled with zeros.
    packet.data.resize(packet.data.size() - 10);
    const auto cut = read<FriendList>(packet.data);
    EXPECT_EQ(cut.friends, (std::vector<FriendList::Friend>{{"a", true, 1}, {"b", true, 2}}));
    // The count stands right behind the opcode. A negative one gives an empty list.
    store<std::int32_t>(&packet.data[1], -1);
    EXPECT_TRUE(read<FriendList>(packet.data).friends.empty());
}

}  // namespace
}  // namespace kv
