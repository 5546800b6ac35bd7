#pragma once

#include "net/fields.h"

// Crests and names of clans, as the client asks for them and as they come.
namespace kv {

struct ClanCrestRequest {
    static constexpr Op op{0x68};
    std::int32_t crest_id{};
    void fields(auto& io) { io(crest_id); }
};
struct AllyCrestRequest : ClanCrestRequest {
    static constexpr Op op{0x88};
};

struct ClanCrest {
    static constexpr Op op{0x6C};
    std::int32_t crest_id{};
    Bytes picture;  // DDS or BMP; empty when there is none
    void fields(auto& io) { io(crest_id).list(picture, Width::d); }
};
struct AllyCrest : ClanCrest {
    static constexpr Op op{0xAE};
};

struct ClanNameRequest {
    static constexpr Op op{0x66};
    std::int32_t clan_id{};
    void fields(auto& io) { io(clan_id); }
};
struct ClanName {
    static constexpr Op op{0x83};
    std::int32_t clan_id{};
    std::string name;
    std::optional<std::string> ally;
    void fields(auto& io) { io(clan_id, name, ally); }
};

}  // namespace kv
