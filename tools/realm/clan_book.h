#pragma once

#include <list>
#include <map>
#include <memory>
#include <set>
#include <string>

#include "realm/world.h"
#include "social/clan_messages.h"

namespace kv::realm {

struct ClanMate {
    std::int32_t level{}, class_id{};
    bool online = true;
    std::int32_t unit = MAIN_UNIT, rank = 5;
    std::string sponsor{};
};

// Of the player's clan, for other features.
struct ClanSign {
    std::string name;
};

// A clan as all its members know it.
struct House {
    std::int32_t id{};
    std::string name, leader;
    ClanState state;
    std::map<std::string, ClanMate> mates;  // by name
    std::map<std::int32_t, std::string> units;
    std::map<std::int32_t, std::int32_t> rights;  // by rank
    std::set<std::string> enemies;                // clans on which it has declared war
};

// All clans of the realm. What a function changes, everybody concerned is told.
class ClanBook {
public:
    std::list<House> houses;
    std::map<std::int32_t, Bytes> crests;

    House* named(const std::string& name);  // null: there is none
    House* numbered(std::int32_t id);
    House* of(const std::string& player);
    House* led_by(const Actor& player);
    House* where_may(const Actor& player, std::int32_t rights);  // the player does that

    House& found(const std::string& name, const std::string& leader, ClanMate mate);
    void join(World& world, House& house, const Actor& player, std::int32_t unit = MAIN_UNIT);
    void part(World& world, const std::string& player);  // from his clan
    void renew(World& world, const House& house);
    void tell_members(World& world, Actor& player);
    void tell_wars(World& world, const House& house);
    std::int32_t keep_crest(const Bytes& picture);  // 0: it is none

private:
    void mark_enemies(World& world, const House& house, const Actor& player);

    std::int32_t last_id_ = 0;
};

template <class Wish>
void on(Scene& scene, const std::shared_ptr<ClanBook>& book,
        void (*act)(ClanBook&, World&, Actor&, const Wish&)) {
    scene.on<Wish>([book, act](World& world, Actor& player, const Wish& wish) {
        act(*book, world, player, wish);
    });
}

void add_alliances(Scene& scene, const std::shared_ptr<ClanBook>& book);

}  // namespace kv::realm
