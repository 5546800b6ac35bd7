#pragma once

#include "net/fields.h"

// The player's quests.
namespace kv {

struct QuestList {
    static constexpr Op op{0x80};
    struct Quest {
        std::int32_t id{}, step{};
        void fields(auto& io) { io(id, step); }
    };
    std::vector<Quest> quests;  // in progress
    Bytes done;                 // a bit for each quest that has ended, 128 bytes at most
    void fields(auto& io) { io.list(quests, Width::h).rest(done); }
};
// The server wants the journal opened.
struct QuestInfoShown {
    static constexpr Op op{0xFE, 0x19};
    void fields(auto&) {}
};
struct QuestMarked {
    static constexpr Op op{0xFE, 0x1A};
    std::optional<std::int32_t> id;  // something is new there
    void fields(auto& io) { io(id); }
};

// --- from the client ---

struct QuestListRequest {
    static constexpr Op op{0x63};
    void fields(auto&) {}
};
struct QuestAbort {
    static constexpr Op op{0x64};
    std::int32_t id{};
    void fields(auto& io) { io(id); }
};

}  // namespace kv
