#pragma once

#include "engine/files/files.h"

namespace kv {

// Puts small files of a test's own into `world:/`, in place of those of the sample world.
class WorldFiles {
public:
    explicit WorldFiles(Files& files) : files_(files) {
        files.make_folders("user:/world");
        files.mount("user:/world", Files::Mounting::replace);
    }
    void write(const std::string& path, std::string_view text) {
        const std::string whole = "user:/world/" + path;
        files_.make_folders(whole.substr(0, whole.rfind('/')));
        files_.write_whole(whole, bytes_of(text));
    }
    // Those that the scene of the world asks for, with nothing in them.
    void write_tables() {
        for (const char* table :
             {"data/debuffs", "data/sysmsg", "data/sysstring", "data/npcs", "data/skill_anims",
              "data/npc_skills", "data/npc_skill_fx", "data/npc_skill_anims", "data/actions",
              "data/pet_actions", "data/henna", "data/recipes", "data/skills_index", "data/quests",
              "characters/players_index", "characters/npc_index", "characters/items_index"})
            write(table + std::string(".json"), "{}");
    }

private:
    Files& files_;
};

}  // namespace kv
