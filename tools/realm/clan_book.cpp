/*
 * Keeps the clans of the realm in one list and brings their state to the clients. The searches
 * give a pointer into that list or null, and the other functions start from them. join and part
 * change who belongs to a clan and then call renew, which copies clan, crests and rights into the
 * info of those members who are found in the world. Wars go their own way, through tell_wars.
 * Whoever changes a House directly has to call renew afterwards, or its members keep the old
 * values.
 */
#include "realm/clan_book.h"

#include <algorithm>

namespace kv::realm {

// --- who is who ---

House* ClanBook::named(const std::string& name) {
    const auto found = std::ranges::find(houses, name, &House::name);
    // The clans lie in a std::list, so this pointer stays good when further clans are added.
    return found == houses.end() ? nullptr : &*found;
}

House* ClanBook::numbered(std::int32_t id) {
    const auto found = std::ranges::find(houses, id, &House::id);
    return found == houses.end() ? nullptr : &*found;
}

House* ClanBook::of(const std::string& player) {
    const auto found = std::ranges::find_if(
        houses, [&](const House& house) { return house.mates.contains(player); });
    return found == houses.end() ? nullptr : &*found;
}

House* ClanBook::led_by(const Actor& player) {
    const auto found = std::ranges::find(houses, player.info.name, &House::leader);
    return found == houses.end() ? nullptr : &*found;
}

House* ClanBook::where_may(const Actor& player, std::int32_t rights) {
    // Every bit asked for must be set. With rights 0 the test passes for everybody, and only
    // membership counts. The rights are those that renew last wrote, so a change in the house
    // counts from the next renew on.
    return (player.info.clan_privs & rights) == rights ? of(player.info.name) : nullptr;
}

// --- coming and going ---

House& ClanBook::found(const std::string& name, const std::string& leader, ClanMate mate) {
    constexpr std::int32_t GOOD_LEVEL = 5;  // for a crest and an alliance
    House& house = houses.emplace_back();
    // Clans and crests draw on the same counter: a clan found first gets 1, a crest kept after it
    // 2. Neither ever gets 0, which stands for none.
    house.id = ++last_id_;
    house.name = name;
    house.leader = leader;
    house.state.level = GOOD_LEVEL;
    house.state.reputation = 12'500;
    // Without this entry join would turn away everybody who comes to the main unit, and
    // tell_members would list nobody in it.
    house.units[MAIN_UNIT] = name;
    mate.rank = 1;
    house.mates[leader] = mate;
    // Nobody has been told yet; that is left to the caller.
    return house;
}

void ClanBook::join(World& world, House& house, const Actor& player, std::int32_t unit) {
    // Membership in this same clan counts too, so a second join can't reset a mate's rank or
    // sponsor.
    if (of(player.info.name) || !house.units.contains(unit)) return;
    house.mates[player.info.name] = {
        .level = player.info.level, .class_id = player.info.class_id, .unit = unit};
    player.say(ClanJoined{house.id});
    renew(world, house);
}

void ClanBook::part(World& world, const std::string& player) {
    House* house = of(player);
    // The leader can't go, so the house keeps the one member who has all rights.
    if (!house || house->leader == player) return;
    house->mates.erase(player);
    if (Actor* actor = world.find(std::string_view(player))) {
        UserInfo& info = actor->info;
        // renew reaches only those who are still among the mates, so his own info has to be
        // cleared here.
        info.clan_id = info.clan_crest = info.ally_id = info.ally_crest = info.clan_privs = 0;
        world.show(*actor);
    }
    renew(world, *house);
}

// --- what all see ---

void ClanBook::renew(World& world, const House& house) {
    for (const auto& [name, mate] : house.mates) {
        Actor* actor = world.find(std::string_view(name));
        if (!actor) continue;
        actor->extra<ClanSign>().name = house.name;
        UserInfo& info = actor->info;
        const auto rights = house.rights.find(mate.rank);
        info.clan_id = house.id;
        info.clan_crest = house.state.crest;
        info.ally_id = house.state.ally_id;
        info.ally_crest = house.state.ally_crest;
        // The leader has all rights whatever his rank; a rank without an entry has none.
        info.clan_privs = name == house.leader           ? std::int32_t{clan_right::ALL}
                          : rights == house.rights.end() ? 0
                                                         : rights->second;
        world.show(*actor);
        tell_members(world, *actor);
    }
}

void ClanBook::tell_members(World&, Actor& player) {
    const House* house = of(player.info.name);
    if (!house) return;
    player.say(ClanMembersCleared{});
    for (const auto& [unit, title] : house->units) {
        // One list goes out for each unit, even an empty one. A mate whose unit is not among the
        // house's units would appear in none.
        ClanMemberList list{house->id, unit, title, house->leader, house->state, {}};
        for (const auto& [name, mate] : house->mates)
            if (mate.unit == unit)
                list.members.push_back(
                    {name, mate.level, mate.class_id, mate.online, !mate.sponsor.empty()});
        player.say(list);
    }
}

void ClanBook::tell_wars(World& world, const House& house) {
    ClanWarList own{0, {}}, others{1, {}};
    for (const std::string& enemy : house.enemies) own.enemies.push_back({enemy});
    // A war is noted only with the clan that declared it, so those against this house must be
    // sought among all clans.
    for (const House& other : houses)
        if (other.enemies.contains(house.name)) others.enemies.push_back({other.name});
    for (const auto& [name, mate] : house.mates)
        if (const Actor* actor = world.find(std::string_view(name))) {
            actor->say(own);
            actor->say(others);
            mark_enemies(world, house, *actor);
        }
}

// A sign at their names tells the player who fights whom.
void ClanBook::mark_enemies(World& world, const House& house, const Actor& player) {
    // The index is the number of declarations between the two clans: none gives 0, one from either
    // side 0x10000, one from each side 0x8000.
    constexpr std::array<std::int32_t, 3> RELATIONS{0, 0x10000, 0x8000};  // by declared wars
    // Clans at peace are sent too, with 0, so the sign of a war that was stopped goes away. The
    // own clan is told by its address, so house must be the one in the list and not a copy.
    for (const House& other : houses)
        for (const auto& [name, mate] : other.mates)
            if (const Actor* actor = world.find(std::string_view(name)); actor && &other != &house)
                player.say(RelationChanged{
                    actor->obj_id,
                    RELATIONS[house.enemies.count(other.name) + other.enemies.count(house.name)], 0,
                    actor->info.karma, actor->info.pvp_flag});
}

std::int32_t ClanBook::keep_crest(const Bytes& picture) {
    constexpr std::size_t LARGEST = 256;
    // A picture of 256 bytes is still kept, one of 257 is not.
    if (picture.empty() || picture.size() > LARGEST) return 0;
    crests[++last_id_] = picture;
    return last_id_;
}

}  // namespace kv::realm
