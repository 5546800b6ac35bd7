/*
 * Lays out the messages about letters. Each has an op and a fields() that hands its members to io
 * in the order in which they travel, so reordering those arguments changes the protocol, while
 * reordering the declarations does not. MailWindow takes in those whose op starts with 0xFE and
 * sends those with 0xD0. Where skip() stands, the message has a part that is not kept.
 */
#pragma once

#include "faces/item.h"
#include "net/fields.h"

// Letters between players, which may bring things along. Times are seconds of Unix, by the server's
// clock.
namespace kv {

// A letter in a list.
struct LetterHead {
    std::int32_t id{};
    std::string topic, who;  // the other one
    std::int32_t asks_money{}, expires{}, unread{}, has_items{};
    std::int32_t kind{};  // 0: from a player, who can be answered
    // Here the topic comes before the name, in the opened letters after it. Both are strings, so a
    // swap would compile and show them in each other's place.
    void fields(auto& io) { io(id, topic, who, asks_money, expires, unread).skip(4)(has_items); }
};

struct Inbox {
    static constexpr Op op{0xFE, 0xAA};
    // Adds the kind, which lists of sent letters lack; there it stays 0.
    struct Entry : LetterHead {
        void fields(auto& io) {
            LetterHead::fields(io);
            io.skip(4)(kind).skip(4);
        }
    };
    std::int32_t now{};
    std::vector<Entry> letters;
    void fields(auto& io) { io(now).list(letters, Width::d); }
};

struct Outbox {
    static constexpr Op op{0xFE, 0xAC};
    std::int32_t now{};
    std::vector<LetterHead> letters;
    void fields(auto& io) { io(now).list(letters, Width::d); }
};

// Has no fields() of its own, because received and sent letters skip different amounts and just
// the received ones bring a kind.
struct Letter {
    struct Item : ItemRecord {
        void fields(auto& io) {
            ItemRecord::fields(io);
            io.skip(4);
        }
    };
    std::int32_t id{};
    std::string who, topic, text;
    std::vector<Item> items;
    std::int64_t price{};  // for the items; 0: none
    std::int32_t kind{};   // as in `LetterHead`
};

struct ReceivedLetter : Letter {
    static constexpr Op op{0xFE, 0xAB};
    void fields(auto& io) {
        io(id).skip(8)(who, topic, text).list(items, Width::d)(price).skip(4)(kind);
    }
};

struct SentLetter : Letter {
    static constexpr Op op{0xFE, 0xAD};
    void fields(auto& io) { io(id).skip(4)(who, topic, text).list(items, Width::d)(price); }
};

struct MailArrived {
    static constexpr Op op{0xFE, 0xA9};
    void fields(auto& io) { io.skip(4); }
};

struct SendableItems {
    static constexpr Op op{0xFE, 0xB2};
    std::vector<ItemRecord> items;
    void fields(auto& io) { io.list(items, Width::d); }
};

struct LettersRead {
    static constexpr Op op{0xFE, 0xB3};
    struct Entry {
        std::int32_t id{};
        void fields(auto& io) { io(id).skip(4); }
    };
    std::int32_t received{};  // else they are sent ones
    std::vector<Entry> letters;
    void fields(auto& io) { io(received).list(letters, Width::d); }
};

struct LetterOutcome {
    static constexpr Op op{0xFE, 0xB4};
    // MailWindow takes 1 for success.
    std::int32_t sent{};
    void fields(auto& io) { io(sent); }
};

// --- what the player asks for ---

struct LetterRequest {
    static constexpr Op op{0xD0, 0x63};
    struct Item {
        std::int32_t obj{}, count{};
        void fields(auto& io) { io(obj, count); }
    };
    std::string to, topic, text;
    std::vector<Item> items;
    std::int64_t price{};
    // Whether money is asked follows from the price, and the price itself travels only behind a
    // list that is not empty. Two items for 500 give the flag 1 and a closing 500; a plain letter
    // gives 0 and ends with its empty list. A price without items would set the flag and send no
    // sum, so the caller leaves it at 0 then.
    void fields(auto& io) {
        std::int32_t asks_money = price > 0;
        io(to, asks_money, topic, text).list(items, Width::d);
        if (!items.empty()) io(price);
    }
};

// Has no body: the second byte of the op is the whole request, and it makes each alias a type of
// its own.
template <std::uint8_t SUB>
struct MailRequest {
    static constexpr Op op{0xD0, SUB};
    void fields(auto&) {}
};
using SendableItemsRequest = MailRequest<0x62>;
using InboxRequest = MailRequest<0x64>;
using OutboxRequest = MailRequest<0x69>;

// The shared shape lets MailWindow::finish() build any of these from an id alone.
template <std::uint8_t SUB>
struct LetterWish {
    static constexpr Op op{0xD0, SUB};
    std::int32_t letter{};
    void fields(auto& io) { io(letter); }
};
using ReceivedLetterRequest = LetterWish<0x66>;
using SentLetterRequest = LetterWish<0x6B>;
using ItemsTake = LetterWish<0x67>;     // for the price
using LetterReturn = LetterWish<0x68>;  // to its sender, with all that is in it
using LetterRecall = LetterWish<0x6C>;  // a sent one, whose items come back

template <std::uint8_t SUB>
struct LetterRemoval {
    static constexpr Op op{0xD0, SUB};
    std::vector<std::int32_t> letters;
    void fields(auto& io) { io.list(letters, Width::d); }
};
using ReceivedLetterRemoval = LetterRemoval<0x65>;
using SentLetterRemoval = LetterRemoval<0x6A>;

}  // namespace kv
