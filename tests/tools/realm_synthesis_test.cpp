#include "kit/bag_messages.h"
#include "kit/server_message.h"
#include "net/world_messages.h"
#include "support/realm_guest.h"
#include "support/realm_session.h"

namespace kv {
namespace {

TEST(RealmSynthesis, two_rings_and_a_gem_become_a_better_ring) {
    constexpr std::int32_t RING = 20, BETTER = 44, GEM = 2131;
    RealmSession anna(realm::with("bag", "synthesis"));
    ASSERT_TRUE(anna.reach_characters() && anna.enter_world());
    const auto owned = [&anna](std::int32_t kind) {
        anna.net.send(ItemListRequest{});
        const auto list = anna.hears<ItemList>([](const ItemList& all) {  // not that without rings
            return std::ranges::any_of(all.items, [](auto& item) { return item.id == BETTER; });
        });
        std::vector<std::int32_t> objects;
        for (const ItemRecord& item : list.value_or(ItemList()).items)
            if (item.id == kind) objects.push_back(item.obj);
        return objects;
    };
    const auto hears = [&anna](std::string_view text) {
        return anna.hears<ServerMessage>([text](const ServerMessage& message) {
            return !message.arguments.empty() && message.arguments[0].text == text;
        });
    };
    const auto rings = owned(RING);
    const std::size_t better = owned(BETTER).size();
    const std::int32_t gem = owned(GEM).at(0);
    const auto execute = [&] {
        anna.net.send(
            BypassRequest{fmt::format("_combine_execute_{}_{}_{}", rings.at(0), rings.at(1), gem)});
    };
    execute();
    EXPECT_TRUE(hears(fmt::format("CombineResult,success,{}", BETTER)));
    EXPECT_EQ(owned(RING).size(), rings.size() - 2);
    EXPECT_EQ(owned(BETTER).size(), better + 1);
    execute();
    EXPECT_TRUE(hears("CombineResult,fail"));
    EXPECT_EQ(owned(RING).size(), rings.size() - 2);
}

TEST(RealmSynthesis, says_why_a_worn_ring_does_not_fit) {
    constexpr std::int32_t RING = 20;
    realm::Place place{realm::with("bag", "synthesis")};
    realm::Guest rosa{place, "Rosa"};
    ItemRecord& ring = *rosa.thing(RING);
    ring.equipped = true;
    rosa.say(BypassRequest{fmt::format("_combine_item1_{}", ring.obj)});
    EXPECT_TRUE(rosa.hears<ServerMessage>([](const ServerMessage& said) {
        return !said.arguments.empty() && said.arguments[0].text == "Take the ring off first.";
    }));
}

}  // namespace
}  // namespace kv
