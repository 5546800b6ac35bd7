/*
 * Feeds the client made-up server messages about a clan, its alliance and a fellow member, then
 * photographs the clan window tab by tab and the world behind it. One ClanState is built at the
 * start and handed to the messages about both the player and the guest, so their crests agree.
 * Some messages wait until their tab is on show, because they stand for answers to what the window
 * asks there. A second, shorter flow just opens the window.
 */
#include "core/config.h"
#include "core/i18n.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "kit/module.h"
#include "kit/server_message.h"
#include "kit/shot.h"
#include "kit/ui_root.h"
#include "kit/widgets.h"
#include "net/world_messages.h"
#include "selftest/buttons.h"
#include "selftest/fake_players.h"
#include "selftest/self_test.h"
#include "social/clan_messages.h"
#include "world/entities.h"
#include "world/own_character.h"
#include "world/play_camera.h"
#include "world/world.h"

namespace kv {
namespace {

constexpr std::int32_t CLAN = 268'489'624, ALLIANCE = 268'724'838, GUEST = -777'001;
constexpr auto CLAN_NAME = "MidnightSwarms", ALLY_NAME = "Fjords", OTHER_CLAN = "GreyFerries",
               GUEST_NAME = "Sigrune";

// Takes the crest from the hook when that is set, so another one can be shown without a rebuild;
// an empty hook gives `otherwise`.
std::int32_t crest_of(const World& world, Hook hook, std::int32_t otherwise) {
    const std::string value = world.service<Config>().hook(hook);
    return value.empty() ? otherwise : saturated<std::int32_t>(leading_int(value));
}

ClanState clan_state(const World& world) {
    return {.crest = crest_of(world, "TYV_CLAN_CREST", 783'907'668),
            .level = 5,
            .castle = 3,
            .hall = 36,
            .place = 12,
            .reputation = 15'420,
            .ally_id = ALLIANCE,
            .ally_name = ALLY_NAME,
            .ally_crest = crest_of(world, "TYV_ALLY_CREST", 769'689'727),
            .at_war = 1};
}

// The player leads a clan that the server knows nothing of.
void tell_of_clan(const World& world, const ClanState& state) {
    // A copy of what is known of the character, so that the message changes the clan and alliance
    // fields and repeats the rest as it was.
    UserInfo own = world.service<OwnCharacter>().info;
    own.clan_id = CLAN, own.clan_crest = state.crest, own.clan_privs = clan_right::ALL;
    own.ally_id = ALLIANCE, own.ally_crest = state.ally_crest;
    feed(world, write(own));
    // GUEST_NAME is also the name of the figure that bring_guest sets before the player, so the
    // row and the person in the world belong together.
    feed(world, write(ClanMemberList{CLAN,
                                     MAIN_UNIT,
                                     CLAN_NAME,
                                     own.name,
                                     state,
                                     {{own.name, 40, 2, 1},
                                      {GUEST_NAME, 76, 88, 1},
                                      {"Torben", 74, 97, 1},
                                      {"Edric", 68, 57, 0},
                                      {"Maren", 62, 105, 0},
                                      {"Runa", 55, 46, 1},
                                      {"Ivo", 44, 103, 0},
                                      {"Hedwig", 33, 30, 0}}}));
    feed(world, write(ClanSkillList{{{370, 3}, {371, 2}, {374, 1}, {379, 3}}}));
    // BitterHoney stands in both lists and Gale999 just in the first, which gives the wars tab one
    // clan of each case.
    feed(world, write(ClanWarList{0, {{"Gale999"}, {"BitterHoney"}}}));
    feed(world, write(ClanWarList{1, {{"BitterHoney"}}}));
}

void tell_of_alliance(const World& world) {
    const std::string own = world.service<OwnCharacter>().info.name;
    // The order is the order of the lines in the answer. The figures agree with each other: 493
    // first says 9 and 21, the sums of 4 and 8 for the own clan and 5 and 13 for the other. The 4
    // and 8 also fit the member list, with eight rows of which four end in 1.
    const struct {
        std::int32_t id;
        std::vector<std::string> texts;
    } lines[]{{491, {}},          {492, {ALLY_NAME}}, {493, {"9", "21"}}, {494, {CLAN_NAME, own}},
              {495, {"2"}},       {496, {}},          {497, {CLAN_NAME}}, {498, {own}},
              {499, {"5"}},       {493, {"4", "8"}},  {500, {}},          {497, {OTHER_CLAN}},
              {498, {"Osberta"}}, {499, {"4"}},       {493, {"5", "13"}}, {500, {}},
              {490, {}}};
    for (const auto& [id, texts] : lines) {
        ServerMessage message{id};
        for (const std::string& text : texts)
            message.arguments.push_back({.kind = ServerMessage::Argument::TEXT, .text = text});
        feed(world, write(message));
    }
}

// Stands before the player, who has chosen him.
void bring_guest(const World& world, const ClanState& state) {
    constexpr float AWAY = 1.2f;
    PlayerInfo guest =
        demo_char_info(GUEST, GUEST_NAME, world.entities.own.at() + AWAY * world.view.forward());
    guest.title = "Lookouts";
    guest.clan_id = CLAN, guest.clan_crest = state.crest;
    guest.ally_id = ALLIANCE, guest.ally_crest = state.ally_crest;
    feed(world, write(guest));
    // Comes after the guest's own message, since this one carries nothing but his id.
    feed(world, write(TargetSelected{GUEST}));
}

Flow test_clan(World& world, std::string prefix) {
    // The place of a name here is the index given to the tabs, and it also numbers the picture, as
    // in "0_info.png".
    constexpr const char* TABS[]{"info", "members", "wars", "skills", "ally", "privs"};
    constexpr int MEMBERS_TAB = 1, ALLIANCE_TAB = 4, RIGHTS_TAB = 5;
    co_await seconds(3);
    co_await finished(world_shown(world));
    const ClanState state = clan_state(world);
    tell_of_clan(world, state);
    bring_guest(world, state);
    co_await seconds(2);
    // Toggled once here and once after the loop, so the window has to be closed when the test
    // begins.
    auto& window = *module<Module>(world, "65_clan");
    window.toggle();
    for (int i = 0; const char* tab : TABS) {
        window.find_below<Tabs>()->show(i);
        co_await frames(2);
        if (auto* first = window.find_below<ListRow>(); first && i == MEMBERS_TAB)
            first->press();  // the guest leads the list
        if (i == ALLIANCE_TAB) tell_of_alliance(world);
        if (i == RIGHTS_TAB) {
            feed(world, write(ClanRankList{{{1, 1}, {2, 3}, {5, 4}}}));
            if (Button* rank = find_button(window, world.service<I18n>().t("Звание %d", 2)))
                rank->press();
            // The loop only counts the answers: neither names its rank, and both carry the same
            // mask, 35886.
            for (int rank = 1; rank <= 2; ++rank)  // both have been asked for
                feed(world, write(RankRights{2 | 4 | 8 | 32 | 1024 | 2048 | 32768}));
        }
        co_await seconds(0.8);
        // The index moves on here and nowhere else, so the comparisons above still see the number
        // of the tab on show.
        co_await finished(shot(world, prefix + std::to_string(i++) + "_" + tab + ".png"));
    }
    window.toggle();
    close_npc_page(world);
    co_await seconds(0.5);
    co_await finished(shot(world, prefix + "5_world.png"));
    log::print("[clan] test done");
}

Flow open_clan(World& world, std::string) {
    co_await seconds(5);
    module<Module>(world, "65_clan")->toggle();
}

// The text handed to a flow begins the picture paths in test_clan; open_clan ignores it.
constexpr SelfTest TESTS[]{{"TYV_CLAN_TEST", test_clan}, {"TYV_CLAN_OPEN", open_clan}};

}  // namespace

const SelfTests CLAN_TESTS = TESTS;

}  // namespace kv
