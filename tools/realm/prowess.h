#pragma once

#include "net/actor_info.h"

namespace kv::realm {

struct Actor;

// What people are capable of: the rules by which class, level and what they wear count.

void endow(UserInfo& who);   // with what his class begins with, and the life and mana of his level
void measure(Actor& actor);  // attack and defence anew, after any change

int blow(const Actor& actor, const Actor& foe);  // what it takes from him
// A spell of that power; below 0: it heals.
int spell(const Actor& actor, int power, const Actor& target);
int blow_ms(const Actor& actor);  // from one to the next

}  // namespace kv::realm
