#include <gtest/gtest.h>

#include "activities/manor_messages.h"
#include "pages/page_messages.h"
#include "realm_guest.h"

// Whoever leaves in the middle of something finds it again, and loses nothing.
namespace kv::realm {
namespace {

constexpr int FLAX_SEEDS = 5017, FLAX = 5074;

TEST(RealmAbsence, what_was_sown_ripens_all_the_same) {
    Place place(with("bag", "manor"));
    Guest rosa(place, "Rosa");
    rosa.say(SeedBuyRequest{1, {{FLAX_SEEDS, 5}}});
    rosa.go();
    place.pass(60'000);
    rosa.come();
    place.pass(31'000);
    EXPECT_EQ(owned(*rosa.self, FLAX), 5);
}

}  // namespace
}  // namespace kv::realm
