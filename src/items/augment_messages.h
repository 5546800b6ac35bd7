/*
 * Lays out the packets of a dialogue in which the client proposes one object after the other and
 * the server answers before the next. A struct pairs an opcode with a `fields` that hands its
 * members to `io` in wire order, so that order and the skips are the protocol. The server's
 * messages begin with 0xFE, the client's with 0xD0. An augmentation goes from item to stone to
 * gems to request; a removal from the item straight to the request.
 */
#pragma once

#include "net/fields.h"

// An item gets two options, or loses them. The server has each choice of the player confirmed: an
// `answer` of 1 accepts it.
namespace kv {

struct AugmentOpen {
    static constexpr Op op{0xFE, 0x50};
    void fields(auto&) {}
};

struct AugmentRemovalOpen {
    static constexpr Op op{0xFE, 0x51};
    void fields(auto&) {}
};

struct AugmentItemAnswer {
    static constexpr Op op{0xFE, 0x52};
    std::int32_t item{}, answer{};
    void fields(auto& io) { io(item).skip(4)(answer); }
};

struct LifeStoneAnswer {
    static constexpr Op op{0xFE, 0x53};
    std::int32_t stone{}, stone_kind{}, gem_kind{}, gems{}, answer{};  // so many gems are needed
    void fields(auto& io) { io(stone, stone_kind, gem_kind, gems, answer); }
};

struct GemstonesAnswer {
    static constexpr Op op{0xFE, 0x54};
    std::int32_t pile{}, gems{}, answer{};
    // Two values of four bytes lie between the pile and the number of gems; without the skip
    // `gems` and `answer` would take their contents.
    void fields(auto& io) { io(pile).skip(2 * 4)(gems, answer); }
};

struct AugmentResult {
    static constexpr Op op{0xFE, 0x55};
    std::array<std::int32_t, 2> options{};
    std::int32_t answer{};
    void fields(auto& io) { io(options, answer); }
};

struct AugmentRemovalAnswer {
    static constexpr Op op{0xFE, 0x56};
    std::int32_t item{};
    std::array<std::int32_t, 2> options{};
    std::int32_t price{}, answer{};
    void fields(auto& io) { io(item).skip(4)(options, price).skip(4)(answer); }
};

struct AugmentRemovalResult {
    static constexpr Op op{0xFE, 0x57};
    std::int32_t answer{};
    void fields(auto& io) { io.skip(4)(answer); }
};

// --- from the client ---

struct ConfirmAugmentItem {
    static constexpr Op op{0xD0, 0x29};
    std::int32_t item{};
    void fields(auto& io) { io(item); }
};

struct ConfirmLifeStone {
    static constexpr Op op{0xD0, 0x2A};
    std::int32_t item{}, stone{};
    void fields(auto& io) { io(item, stone); }
};

struct ConfirmGemstones {
    static constexpr Op op{0xD0, 0x2B};
    std::int32_t item{}, stone{}, pile{}, gems{};
    void fields(auto& io) { io(item, stone, pile, gems); }
};

struct AugmentRequest {
    static constexpr Op op{0xD0, 0x2C};
    std::int32_t item{}, stone{}, pile{}, gems{};
    // The same four fields as in ConfirmGemstones: the opcode alone tells the question from the
    // deed.
    void fields(auto& io) { io(item, stone, pile, gems); }
};

struct ConfirmAugmentRemoval {
    static constexpr Op op{0xD0, 0x2D};
    std::int32_t item{};
    void fields(auto& io) { io(item); }
};

struct AugmentRemoval {
    static constexpr Op op{0xD0, 0x2E};
    std::int32_t item{};
    void fields(auto& io) { io(item); }
};

}  // namespace kv
