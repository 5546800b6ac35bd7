#pragma once

#include <map>
#include <string>

#include "core/records.h"
#include "core/tables.h"
#include "engine/base/signal.h"
#include "engine/render/texture.h"

namespace kv {

class Engine;
class I18n;

// The game's static data in the player's language: what items, skills and people are called, how
// they look, and what the server's messages say. Main thread.
class GameData : public Object {
public:
    GameData(Engine& engine, Tables& tables, I18n& i18n);

    // Soon, when the tables in use have been read in that language: no frame waits for them.
    void change_language(std::string_view code);  // of I18n::LANGUAGES

    // --- records; empty when there is none ---

    ItemData item(int id);
    SkillData skill(int id, int level = 1);
    NpcData npc(int id);
    ActionData action(int id);

    // --- names for the player, never empty but for people ---

    std::string item_name(int id);
    std::string skill_name(int id, int level = 1);
    std::string npc_name(int id) { return npc(id).name; }

    int skill_max_level(int id);  // 1 when unknown
    // The way in which a skill above level 100 was enchanted; "" for others.
    std::string skill_enchant_route(int id, int level);

    // --- messages ---

    std::string sysstring(int id);  // "" when there is none
    std::string sysmsg(int id, const Value::List& parameters = {});
    SystemMessage chat_message(int id, Colour otherwise = Colour::hex(0xc9c2a8));
    bool is_product_message(int id);  // one of this product, which the game itself does not know

    // --- pictures; null when there is none, and loaded by a worker ---

    TexturePtr picture(const std::string& path);  // below the world's data
    TexturePtr icon_texture(const std::string& path) {
        return path.empty() ? nullptr : picture("icons/" + path);
    }
    TexturePtr item_icon(int id) { return icon_texture(item(id).icon); }
    TexturePtr skill_icon(int id, int level = 1) { return icon_texture(skill(id, level).icon); }

    // --- other tables; what they lack is null ---

    // Good until the language changes.
    const Value& table(const std::string& name);
    const Value& entry(const std::string& name, int id) { return table(name)[std::to_string(id)]; }
    std::string table_path(const std::string& name) const { return path_in(lang_, name); }

private:
    std::string path_in(std::string_view lang, const std::string& name) const;
    const PackedTable& packed(const std::string& name);
    void follow_language();

    Engine& engine_;
    Tables& tables_;
    I18n& i18n_;
    std::map<std::string, std::shared_ptr<const Value>> known_;
    std::map<std::string, std::shared_ptr<const PackedTable>> known_packed_;
    std::map<std::string, TexturePtr> pictures_;
    std::string lang_;  // of the tables
    std::string next_language_;
};

}  // namespace kv
