#include "kit/server_message.h"
#include "net/world_messages.h"
#include "skills/skill_messages.h"
#include "support/realm_session.h"

namespace kv {
namespace {

TEST(RealmTeacher, teaches_and_enchants_for_points_of_skill) {
    RealmSession session(realm::with("bag", "skills", "teacher"));
    ASSERT_TRUE(session.reach_characters());
    ASSERT_TRUE(session.enter_world());
    const auto any = [](const auto&) { return true; };
    const auto hears_level = [&](std::int32_t id, std::int32_t level) {
        return session.hears<SkillList>([&](const SkillList& list) {
            const auto skill = std::ranges::find(list.skills, id, &SkillList::Skill::id);
            return skill != list.skills.end() && skill->level == level;
        });
    };
    ASSERT_TRUE(hears_level(3, 1));

    session.net.send(BypassRequest{"teacher learn"});
    const auto lessons = session.hears<LearnableSkills>(any);
    ASSERT_TRUE(lessons);
    const auto flame = std::ranges::find(lessons->skills, 3, &LearnableSkills::Skill::id);
    ASSERT_NE(flame, lessons->skills.end());
    EXPECT_EQ(flame->level, 2);
    session.net.send(LearnRequest{3, 3});
    EXPECT_TRUE(session.hears<ActionRefused>(any)) << "one after the other";
    session.net.send(LearnRequest{3, 2});
    EXPECT_TRUE(hears_level(3, 2));

    session.net.send(BypassRequest{"teacher enchant"});
    const auto ways = session.hears<EnchantableSkills>(any);
    ASSERT_TRUE(ways);
    EXPECT_EQ(ways->skills.size(), 2) << "they work by themselves, so none gets cheaper";
    session.net.send(EnchantableSkillRequest{19, 101});
    EXPECT_TRUE(
        session.hears<EnchantableSkill>([](const auto& price) { return price.chance == 90; }));
    session.net.send(SkillEnchantRequest{19, 101});
    EXPECT_TRUE(session.hears<ServerMessage>(
        [](const ServerMessage& said) { return said.id == 1440 || said.id == 1441; }));
}

}  // namespace
}  // namespace kv
