/*
 * Fills the skills tab of the clan window: every fill() rebuilds the list from the shared clan
 * records, while names, descriptions and icons come from GameData by skill id and level. Nothing
 * is asked of the server here.
 */
#include "core/game_data.h"
#include "engine/base/fill.h"
#include "engine/base/tree.h"
#include "social/clan_tabs.h"

namespace kv {
namespace {

class ClanSkills : public ClanTab {
public:
    using ClanTab::ClanTab;

    void fill() override {
        list_.when_empty = clan.exists() ? "Клановых умений нет" : "Вы не состоите в клане";
        list_.renew(clan.skills, [this](const ClanSkill& skill) { add_row(skill); });
    }

private:
    void add_row(const ClanSkill& skill) {
        auto& data = service<GameData>();
        const SkillData known = data.skill(skill.id, skill.level);
        // A skill without a known name is shown by its number, so id 370 reads "#370". The kv:: is
        // needed because the member fill() hides the free function.
        const std::string name = known.name.empty() ? kv::fill("#%d", skill.id) : known.name;
        auto& row = list_.rows.make<Row>(12);
        row.make<IconSlot>(data.skill_icon(skill.id, skill.level), 48);
        auto& lines = expand(row.make<Column>(2, Align::centre));
        lines.make<Label>(Phrase("%s  ур. %d", name, skill.level), 20, GOLD).set_ellipsis(true);
        if (!known.desc.empty()) lines.make<Paragraph>(as_is(known.desc), 16, DIM);
    }

    List& list_ = make<List>();
};

}  // namespace

ClanTab& make_clan_skills(Node& parent, ClanRecords& records) {
    return parent.make<ClanSkills>(records);
}

}  // namespace kv
