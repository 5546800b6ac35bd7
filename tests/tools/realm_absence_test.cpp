/*
 * Plays guests who go away, or are moved elsewhere, while something is still under way, and checks
 * what they find afterwards. Each test builds a place from the parts of the realm that it needs,
 * lets a guest begin something, and moves the clock on by hand. Results are read from the messages
 * that the guest hears or straight from the actor and the bag in the world.
 */
#include <fmt/format.h>
#include <gtest/gtest.h>

#include <glm/geometric.hpp>

#include "activities/fishing_messages.h"
#include "activities/manor_messages.h"
#include "kit/bag_messages.h"
#include "net/effect_messages.h"
#include "net/world_messages.h"
#include "pages/page_messages.h"
#include "support/realm_guest.h"
#include "trade/trade_messages.h"

// Whoever leaves in the middle of something finds it again, and loses nothing.
namespace kv::realm {
namespace {

constexpr int FLAX_SEEDS = 5017, FLAX = 5074;

TEST(RealmAbsence, what_was_sown_ripens_all_the_same) {
    Place place(with("bag", "manor"));
    Guest rosa(place, "Rosa");
    rosa.say(SeedBuyRequest{1, {{FLAX_SEEDS, 5}}});
    rosa.go();
    // The seeds are in the ground for a minute without her, and for 31 s more once she is back;
    // the harvest must be whole, one flax for each of the five seeds.
    place.pass(60'000);
    rosa.come();
    place.pass(31'000);
    EXPECT_EQ(owned(*rosa.self, FLAX), 5);
}

TEST(RealmAbsence, who_leaves_the_ring_comes_back_where_he_was) {
    Place place(with("bag", "arena"));
    Guest rosa(place, "Rosa");
    const Vec3i before = place.world.place(*rosa.self);
    rosa.say(BypassRequest{"arena fight"});
    place.pass(12'000);
    // Without this the test would pass even if the fight had never taken her anywhere.
    ASSERT_NE(place.world.place(*rosa.self), before);
    rosa.go();
    rosa.come();
    // A few steps of difference are allowed, so the place is compared by distance and not for
    // equality.
    EXPECT_LT(glm::distance(Vec3(place.world.place(*rosa.self)), Vec3(before)), 100);
    EXPECT_FALSE(place.world.find("Orsolya"));
}

TEST(RealmAbsence, the_introduction_and_the_arrow_go_on) {
    constexpr int LESSONS = 6;
    Place place(with("bag", "people", "newcomers", "quests"));
    Guest rosa(place, "Rosa");
    // Lets 5 s go by before it looks, so that a page which comes with a delay is found, too.
    const auto reads = [&](const char* title) {
        place.pass(5000);
        return rosa
            .hears<TutorialPage>([title](const TutorialPage& page) {
                return page.html.find(title) != page.html.npos;
            })
            .has_value();
    };
    const auto returns = [&rosa] {
        rosa.go();
        rosa.come();
    };
    returns();  // before the first page
    EXPECT_TRUE(reads("Ashore"));
    rosa.say(TutorialLink{"next"});
    returns();
    EXPECT_TRUE(reads("A Look Around"));
    // One "next" has been said already, so these five make six, and the last page is the seventh.
    for (int i = 1; i < LESSONS; ++i) rosa.say(TutorialLink{"next"});
    EXPECT_TRUE(reads("The Rest Is Yours"));
    rosa.say(TutorialLink{"end"});
    place.pass(1000);
    returns();
    EXPECT_TRUE(rosa.hears<RadarControl>([](const RadarControl& radar) {
        return radar.show == RadarControl::ADD;
    })) << "to her first errand";
}

TEST(RealmAbsence, who_travels_leaves_his_line_and_his_trade_behind) {
    constexpr std::int32_t ROD = 6529, LURE = 6519;
    constexpr Vec3i BESIDE_THE_ANGLER{-280, 2800, 0};
    Place place(with("bag", "fishing", "trade"));
    Guest rosa(place, "Rosa"), otto(place, "Otto");
    place.world.teleport(*rosa.self, place.world.ground(VILLAGE + BESIDE_THE_ANGLER));
    for (const std::int32_t kind : {ROD, LURE})
        rosa.say(UseItem{give(place.world, *rosa.self, kind, 1).obj});
    rosa.say(SkillRequest{CAST_LINE});
    // Both the line and the trade must have begun before she travels, or there would be nothing to
    // end.
    ASSERT_TRUE(rosa.hears<FishingStart>());
    rosa.say(TradeRequest{otto.self->obj_id});
    otto.say(TradeAnswer{true});
    ASSERT_TRUE(otto.hears<TradeStart>());
    place.world.teleport(*rosa.self, VILLAGE);
    EXPECT_TRUE(rosa.hears<FishingEnd>());
    // Otto has not moved, but his side of the trade must close as well.
    EXPECT_TRUE(otto.hears<TradeEnd>());
}

TEST(RealmAbsence, the_auction_sells_meanwhile_or_afterwards) {
    constexpr std::int32_t POTION = 1060;
    Place place(with("bag", "auction"));
    Guest rosa(place, "Rosa");
    // Read before the offer, so whatever the offer itself costs has to be earned back, too.
    const std::int32_t money = purse(*rosa.self);
    rosa.say(BypassRequest{
        fmt::format("interface?auc_sellb {} 5 {} 1 50", rosa.thing(POTION)->obj, MONEY)});
    rosa.go();
    place.pass(70'000);
    rosa.come();
    // The lot may have been sold while she was away; if not, it has this time to find a buyer.
    place.pass(70'000);
    EXPECT_GT(purse(*rosa.self), money);
}

TEST(RealmAbsence, nobody_is_given_his_first_things_twice) {
    Place place(with("bag"));
    Guest rosa(place, "Rosa");
    // Starts from the first item each time, as removing changes what is being walked over. The
    // large count takes whole piles. Her bag is then as empty as a newcomer's, and must not be
    // taken for one.
    while (!rosa.self->extra<Bag>().items.empty())
        remove(*rosa.self, rosa.self->extra<Bag>().items.first()->key, 1'000'000);
    place.pass(1000);
    rosa.go();
    rosa.come();
    EXPECT_EQ(purse(*rosa.self), 0);
}

TEST(RealmAbsence, what_protects_is_still_seen_and_runs_out) {
    constexpr int WARD = 109, STANCE = 17;
    Place place(with("bag", "skills"));
    Guest rosa(place, "Rosa", 40, 25);
    const int plain = rosa.self->info.pdef;
    for (const int skill : {STANCE, WARD}) rosa.say(SkillRequest{skill});
    place.pass(2000);
    // Tells the size of the last update heard, or 0 if none has come since the last call. So the
    // two after her return must have been sent to her anew.
    const auto seen = [&rosa] {
        std::size_t effects = 0;
        while (const auto now = rosa.hears<AbnormalStatusUpdate>()) effects = now->effects.size();
        return effects;
    };
    EXPECT_EQ(seen(), 2);
    rosa.go();
    rosa.come();
    EXPECT_EQ(seen(), 2);
    EXPECT_GT(rosa.self->info.pdef, plain);
    place.pass(41'000);
    EXPECT_EQ(seen(), 1) << "the ward has run out";
    // Asking for the stance again ends it. With the ward gone as well, nothing may be left of the
    // protection.
    rosa.say(SkillRequest{STANCE});
    EXPECT_EQ(rosa.self->info.pdef, plain);
}

}  // namespace
}  // namespace kv::realm
