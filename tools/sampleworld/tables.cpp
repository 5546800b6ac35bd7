/*
 * Builds each table of the sample world and writes it as JSON into the data folder: tables with
 * texts once per tongue, Russian under the plain name and English under en/, the others once.
 */
#include "sampleworld/tables.h"

#include "sampleworld/output.h"

namespace kv::sample {

void write_tables(const std::filesystem::path& folder) {
    const auto write = [&](const std::string& name, const Value::Map& table) {
        // The limit itself still counts as few: 2000 records are written plain, 2001 packed.
        constexpr std::size_t MANY = 2000;  // records
        write_json(folder / "data" / (name + ".json"), table,
                   table.size() > MANY ? Form::packed : Form::plain);
    };
    using Make = Value::Map (*)(Tongue);
    constexpr std::pair<const char*, Make> TRANSLATED[]{
        {"items", items},   {"skills", skills},       {"skills_index", skills_index},
        {"npcs", npcs},     {"quests", quests},       {"actions", actions},
        {"sysmsg", sysmsg}, {"sysstring", sysstring}, {"talents", talents}};
    for (const auto& [name, make] : TRANSLATED) {
        write(name, make(Tongue::russian));
        write(std::string("en/") + name, make(Tongue::english));
    }
    constexpr std::pair<const char*, Value::Map (*)()> PLAIN[]{
        {"npc_skills", npc_skills}, {"skill_anims", skill_anims},
        {"debuffs", debuffs},       {"pet_actions", pet_actions},
        {"henna", henna},           {"recipes", recipes}};
    for (const auto& [name, make] : PLAIN) write(name, make());
    // Nothing fills these two; they are written as empty tables, so that both files exist.
    for (const char* name : {"npc_skill_fx", "npc_skill_anims"}) write(name, {});
}

}  // namespace kv::sample
