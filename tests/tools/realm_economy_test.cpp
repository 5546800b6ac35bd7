#include <gtest/gtest.h>

#include "kit/bag_messages.h"
#include "kit/server_message.h"
#include "realm/skills.h"
#include "realm_guest.h"

// Nobody gets rich for nothing, again and again.
namespace kv::realm {
namespace {

TEST(RealmEconomy, gemstones_are_worth_no_more_than_what_was_broken_for_them) {
    constexpr std::int32_t GLOVES = 397, MAIL = 398, FIRST_GEM = 2130, LAST_GEM = 2134;
    Place place(with("bag", "skills", "enchanting"));
    Guest rosa(place, "Rosa");
    for (const std::int32_t kind : {GLOVES, MAIL}) {
        const std::int32_t obj = give(place.world, *rosa.self, kind).obj;
        rosa.say(CrystallizeItem{obj});
        std::int64_t gems = 0;
        for (std::int32_t gem = FIRST_GEM; gem <= LAST_GEM; ++gem)
            gems += owned(*rosa.self, gem) * price_of(gem);
        EXPECT_LE(gems, price_of(kind)) << kind;
        EXPECT_EQ(gems == 0, rosa.thing(kind) != nullptr)
            << "she keeps it, or has something for it";
    }
    EXPECT_TRUE(rosa.hears<ServerMessage>([](const auto& said) { return said.id == 114; }))
        << "why it was refused";
}

}  // namespace
}  // namespace kv::realm
