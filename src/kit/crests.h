#pragma once

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/base/signal.h"
#include "engine/base/workers.h"
#include "engine/render/texture.h"
#include "kit/crest_image.h"

namespace kv {

class Engine;

// Crests by crest id and names of clans by clan id, for everything that shows them. Asking never
// waits: who gets nothing shows nothing, and asks again when `arrived` tells of it.
class Crests : public Object {
public:
    explicit Crests(Engine& engine);

    static constexpr std::string_view DIR = "user:/crests/v2/";
    static constexpr std::int64_t REQUEST_RETRY_MS = 30'000;
    static constexpr std::int64_t CLAN_NAME_TTL_MS = 600'000;

    // Null when there is none, or not yet. Crest 0 means "no crest", clan 0 "no clan".
    TexturePtr tex(std::int32_t crest_id, CrestOf whose = CrestOf::clan);
    std::string clan_name(std::int32_t clan_id);
    std::string ally_name(std::int32_t clan_id) const;  // once the clan's name is known

    // With the id of the crest or the clan, also when the crest turned out to have no picture.
    enum class News : char { clan_crest = 'p', ally_crest = 'a', clan_name = 'n' };
    Signal<News, std::int32_t> arrived;

    // --- for the program, which hears the server ---

    bool body_received(ByteView body);  // whether it was for the crests alone
    TexturePtr store(std::int32_t crest_id, ByteView picture, CrestOf whose);
    void set_clan_name(std::int32_t clan_id, std::string name, std::string ally);
    void reset();             // the player enters the world
    void wait_crest_saves();  // the player leaves it

private:
    struct Clan {
        std::string name, ally;
        std::int64_t stored_at;  // ms
    };

    bool may_ask(const std::string& key);

    Engine& engine_;
    std::unordered_map<std::string, TexturePtr> textures_;    // null: the server has no picture
    std::unordered_map<std::int32_t, Clan> clans_;            // by id
    std::unordered_map<std::string, std::int64_t> asked_at_;  // ms
    std::vector<Job> saves_;
};

}  // namespace kv
