/*
 * Acts out the talk between the synthesis window and the server: tell plays the server's texts,
 * and asked collects the commands that the window sends back. Two things and a catalyst go in one
 * after the other, each followed by the server's answer, and a press then fills a bar before the
 * command to execute goes out. The tests follow that order, then break it with late answers,
 * refusals, a closed window and things taken out again. The InventoryWindow is there as well, and
 * own sets what the bag holds.
 */
#include "items/synthesis_window.h"

#include <gmock/gmock.h>

#include "items/inventory_window.h"
#include "items/item_choice.h"
#include "kit/bag_messages.h"
#include "kit/server_message.h"
#include "net/world_messages.h"
#include "support/window_test.h"
#include "support/world_files.h"

namespace kv {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;

constexpr std::int32_t RING = 858, STONE = 2006, CROWN = 2003;

struct SynthesisOffer : WindowTest<SynthesisWindow, InventoryWindow> {
    // The build flag has to be set before the window opens, as without it the window stays shut.
    // The list of what can go in comes last, when the window is there to take it.
    SynthesisOffer() {
        core.config.build.meta_extensions = true;
        files.write("data/items.json", R"({"858": {"name": "Кольцо", "type": "armor"},
            "2006": {"name": "Камень", "type": "etc"}, "2003": {"name": "Венец", "type": "armor"}})");
        own({11, 12, 13, 14});
        window().open();
        tell("CombineUiAB,858, 900");
    }
    // Replaces the whole bag, so rings not named are gone; the five stones stay as object 20.
    void own(std::initializer_list<std::int32_t> rings) {
        ItemList list{{{.obj = 20, .id = STONE, .count = 5, .type2 = 5}}};
        for (const std::int32_t obj : rings) list.items.push_back({.obj = obj, .id = RING});
        say(list);
        frame();
    }
    void tell(const std::string& text) {
        say(ServerMessage{1983, {{.kind = ServerMessage::Argument::TEXT, .text = text}}});
        frame();
        frame();
    }
    // Takes the commands away as it reads them. Called for nothing, it clears what earlier steps
    // have sent.
    std::vector<std::string> asked() {
        std::vector<std::string> commands;
        for (auto& request : heard<BypassRequest>()) commands.push_back(request.command);
        return commands;
    }
    void put_in(std::int32_t obj) {
        frame();
        synthesis().offer(obj);
        frame();
    }
    // A full round, in the order in which the server is expected to answer: the list for the next
    // place comes before the ok for the last one. In the preview it is the sixth value, 70, that
    // is shown as the chance, not the 50.
    void fill_all() {
        put_in(11);
        tell("CombineUiB,858");
        tell("Combine1,ok");
        put_in(12);
        tell("CombineUiC,2006");
        tell("Combine2,ok");
        put_in(20);
        tell("CombinePreview,2003,50,0,0,0,70,0");
        tell("Combine3,ok");
    }
    Synthesis& synthesis() { return *window().find_below<Synthesis>(); }
    WorldFiles files{TestSession::files};
};

TEST_F(SynthesisOffer, makes_one_of_two_and_does_it_again) {
    fill_all();
    EXPECT_THAT(shown(), Contains("Шанс: 70%"));
    asked();
    press("Синтез");
    // The bar takes between 1400 and 1600 ms: nothing is sent before it is full, then one command
    // names all three objects.
    advance(1400);
    EXPECT_THAT(asked(), IsEmpty());
    advance(200);
    EXPECT_THAT(asked(), ElementsAre("_combine_execute_11_12_20"));
    tell("CombineResult,success,2003");
    EXPECT_THAT(shown(), Contains("Синтез удался! Получено: Венец"));

    // The rings used up are gone, so the repeat has to find others of the same kind: 13 and 14
    // take the places of 11 and 12.
    own({13, 14});
    press("Повторить");
    EXPECT_THAT(asked(), ElementsAre("_combine_item1_13"));
    tell("CombineUiB,858");
    tell("Combine1,ok");
    EXPECT_THAT(asked(), ElementsAre("_combine_item2_14"));
    // The third command needs both this ok and the list of catalysts. Here the list comes last, so
    // it is the list that sets off the request.
    tell("Combine2,ok");
    EXPECT_THAT(asked(), IsEmpty()) << "what goes with both is not known yet";
    tell("CombineUiC,2006");
    EXPECT_THAT(asked(), ElementsAre("_combine_item3_20"));
}

TEST_F(SynthesisOffer, asks_for_a_catalyst_however_late_the_list_of_them_comes) {
    put_in(11);
    tell("CombineUiB,858");
    tell("Combine1,ok");
    put_in(12);
    // The ok comes before the list, the reverse of fill_all, and the prompt for a catalyst must
    // still appear.
    tell("Combine2,ok");
    tell("CombineUiC,2006");
    EXPECT_THAT(shown(), Contains(testing::StartsWith("Положите катализатор")));
}

TEST_F(SynthesisOffer, what_he_wears_comes_last_and_only_when_he_chooses_it) {
    // Object 11 comes first in the bag but is worn, so it is offered after 12.
    say(ItemList{{{.obj = 11, .id = RING, .equipped = true}, {.obj = 12, .id = RING}}});
    frame();
    picture("synthesis_worn");
    std::vector<std::int32_t> offered;
    for (const auto& place : window().find_below<Wrap>()->children())
        if (static_cast<Control&>(*place).visible())
            offered.push_back(static_cast<ItemPlace&>(*place).obj());
    EXPECT_THAT(offered, ElementsAre(12, 11));

    fill_all();
    press("Синтез");
    advance(1600);
    tell("CombineResult,success,2003");
    // Only the worn ring is left. It could be put in by hand, as fill_all did, but a repeat
    // doesn't take it by itself and reports a lack.
    say(ItemList{{{.obj = 11, .id = RING, .equipped = true}}});
    press("Повторить");
    EXPECT_THAT(shown(), Contains("Не хватает предметов: Кольцо"));
}

TEST_F(SynthesisOffer, a_refusal_is_no_failure) {
    fill_all();
    press("Синтез");
    advance(1600);
    tell("CombineResult,fail");
    // A text right after the fail is the server's reason and is shown in place of the failure. The
    // second try gets no such text, and after 600 ms it counts as a real failure.
    tell("Сначала снимите кольцо.");
    advance(600);
    EXPECT_THAT(shown(), Contains("Сначала снимите кольцо."));
    press("Синтез");
    advance(1600);
    tell("CombineResult,fail");
    advance(600);
    EXPECT_THAT(shown(), Contains("Синтез не удался."));
    // One ring is enough for the first place but not for the second, so the lack shows only after
    // the first ok.
    own({13});
    press("Повторить");
    tell("CombineUiB,858");
    tell("Combine1,ok");
    EXPECT_THAT(shown(), Contains("Не хватает предметов: Кольцо"));
}

TEST_F(SynthesisOffer, a_result_is_gone_when_he_begins_with_other_things) {
    fill_all();
    press("Синтез");
    advance(1600);
    tell("CombineResult,success,2003");
    // A preview that comes after the result must not replace the product: 858 is ignored and the
    // crown stays.
    tell("CombinePreview,858,50");  // too late
    EXPECT_EQ(synthesis().product(), CROWN);
    synthesis().clear(Synthesis::FIRST);
    EXPECT_EQ(synthesis().product(), 0);
}

TEST_F(SynthesisOffer, a_closed_window_asks_for_nothing) {
    fill_all();
    press("Синтез");
    advance(1000);
    // Closing has to stop the running bar. Otherwise it would have run 2000 ms by the end of the
    // second wait and sent its command, while the new bar has had only 1000.
    window().close();
    window().open();
    asked();
    fill_all();
    asked();
    press("Синтез");
    advance(1000);
    EXPECT_THAT(asked(), IsEmpty()) << "the first bar would be full by now";
    window().close();
    tell("CombineUiAB,858");
    window().toggle();
    frame();
    EXPECT_THAT(shown(), Contains("Загрузка...")) << "that list came to a closed window";
}

TEST_F(SynthesisOffer, what_is_taken_out_is_looked_at_anew) {
    fill_all();
    asked();
    // With the second thing out, the server is asked about the first one again. The late ok for
    // the second changes nothing, and the no for the first empties the choice back to FIRST.
    synthesis().clear(Synthesis::SECOND);
    frame();
    EXPECT_THAT(asked(), ElementsAre("_combine_item1_11"));
    EXPECT_THAT(shown(), Not(Contains("Проверка...")));
    tell("Combine2,ok");
    tell("Combine1,no");
    EXPECT_THAT(shown(), Contains("Выберите предметы заново."));
    EXPECT_EQ(synthesis().next(), Synthesis::FIRST);
}

TEST_F(SynthesisOffer, is_there_only_where_servers_offer_it) {
    window().close();
    asked();
    core.config.build.meta_extensions = false;
    window().toggle();
    EXPECT_FALSE(window().is_open());
    EXPECT_THAT(asked(), IsEmpty());
}

TEST_F(SynthesisOffer, looks_like_this) {
    picture("synthesis");
    fill_all();
    picture("synthesis_ready");
    press("Синтез");
    // The first picture falls in the middle of the bar; 900 ms more bring it to 1600, past its
    // end, before the fail is told.
    advance(700);
    picture("synthesis_going");
    advance(900);
    tell("CombineResult,fail");
    advance(600);
    picture("synthesis_failed");
}

}  // namespace
}  // namespace kv
