/*
 * Drives a list, an area that takes part of the screen, translated labels and a count shortener
 * through a TestClient. The list tests share one open List and a callback that counts the rows it
 * builds, so they set the count to zero before the step they measure. Long fillings are spread
 * over frames, and rows that have gone linger until a frame has run, hence the calls to frame and
 * advance before a result is read.
 */
#include "kit/widgets.h"

#include <cmath>
#include <numeric>

#include "core/i18n.h"
#include "kit/fitting_area.h"
#include "kit/items.h"
#include "kit/steady_rows.h"
#include "support/test_client.h"

namespace kv {
namespace {

class ListTest : public testing::Test, public TestClient {
protected:
    ListTest() { list.set_size({400, 300}); }
    static std::vector<int> numbers(int count) {
        std::vector<int> numbers(count);
        std::iota(numbers.begin(), numbers.end(), 0);
        return numbers;
    }
    // Captures this, so it touches list and made only when it is called, after both of these later
    // members exist.
    std::function<void(int)> row = [this](int number) {
        list.rows.make<Label>(std::to_string(number)).set_min_size({0, 20});
        ++made;
    };

    List& list = open<List>("Nobody has written");
    int made = 0;
};

TEST_F(ListTest, fills_what_can_be_seen_at_once_and_the_rest_over_frames) {
    list.fill(numbers(1000), row);
    // Rows 20 high cover the 300 high list with 300 / 20 = 15 of them before any frame has run.
    EXPECT_GE(made, 15);
    EXPECT_LT(made, 100);
    advance(2000);
    EXPECT_EQ(made, 1000);
    EXPECT_EQ(list.rows.children().size(), 1000);
}

TEST_F(ListTest, a_new_filling_ends_the_one_before_and_begins_at_the_top) {
    list.fill(numbers(1000), row);
    advance(2000);
    list.scroll_to({0, 5000});
    list.renew(numbers(900), row);
    frame();
    EXPECT_EQ(list.offset().y, 5000) << "the same list, changed";
    // Only one frame has passed since renew, so some of its 900 rows may still be due; exactly 50
    // from here on shows that they were dropped.
    made = 0;
    list.fill(numbers(50), row);
    advance(500);
    EXPECT_EQ(made, 50);
    EXPECT_EQ(list.offset().y, 0);
}

// Cells stand several in a row, and some rows are higher than others.
TEST_F(ListTest, renewed_rows_leave_the_player_where_he_is) {
    // Every sixth number opens a Row that the next five join through back(), so the numbers must
    // come in order. As 300 is divisible by 6, no row mixes heights: 50 low rows come before 117
    // high ones.
    const auto cell = [this](int number) {
        constexpr int IN_A_ROW = 6;
        if (number % IN_A_ROW == 0) list.rows.make<Row>();
        const float height = number < 300 ? 20.0f : 50.0f;
        list.rows.children().back()->make<Control>().set_min_size({20, height});
    };
    for (const auto& add : {std::function<void(int)>(cell), row}) {
        list.fill(numbers(1000), add);
        advance(2000);
        for (const float part : {0.3f, 0.621f, 0.8f, 1.0f}) {
            const float place = std::round(list.greatest_offset().y * part);
            list.scroll_to({0, place});
            list.defer([&] { list.renew(numbers(1000), add); });
            frame();
            EXPECT_EQ(list.offset().y, place);
            // Completes the list, so that greatest_offset is that of all rows when the next place
            // is worked out.
            advance(2000);
        }
    }
}

TEST_F(ListTest, makes_only_those_rows_anew_that_have_changed) {
    change_rows(list, std::vector{1, 2, 3, 4, 5}, row);
    frame();
    made = 0;
    // The cases build on each other, so their order matters. The second value is the most rows
    // that may be built: putting 30 for 3 costs one, dropping 1 costs none and adding 6 costs one.
    const std::pair<std::vector<int>, int> CASES[]{{{1, 2, 30, 4, 5}, 1}, {{1, 2, 30, 4, 5}, 0},
                                                   {{2, 30, 4, 5}, 0},    {{2, 30, 4, 5, 6}, 1},
                                                   {{2, 2, 30, 4}, 3},    {{7, 30, 8}, 3}};
    for (const auto& [numbers, most] : CASES) {
        change_rows(list, numbers, row);
        change_rows(list, numbers, row);  // the rows that have gone are still there
        EXPECT_LE(std::exchange(made, 0), most);
        frame();
        std::vector<std::string> texts;
        for (const int number : numbers) texts.push_back(std::to_string(number));
        EXPECT_EQ(shown(), texts);
    }
    change_rows(list, std::vector<int>(), row);
    frame();
    EXPECT_EQ(shown(), std::vector<std::string>{"Nobody has written"});
    change_rows(list, std::vector{1}, row);
    frame();
    EXPECT_EQ(shown(), std::vector<std::string>{"1"});
}

TEST_F(ListTest, makes_its_rows_anew_in_another_language) {
    change_rows(list, std::vector{1, 2}, row);
    core.i18n.set_language("en");
    made = 0;
    change_rows(list, std::vector{1, 2}, row);
    EXPECT_EQ(made, 2) << "they hold names from the tables of the other language";
}

TEST_F(ListTest, says_what_it_is_for_when_it_is_empty) {
    list.fill(numbers(0), row);
    frame();
    EXPECT_EQ(shown(), std::vector<std::string>{"Nobody has written"});
    list.fill(numbers(1), row);
    frame();
    EXPECT_EQ(shown(), std::vector<std::string>{"0"});
}

TEST(FittingArea, takes_its_part_of_every_screen) {
    TestClient client;
    auto& area = client.open<FittingArea>(0.5f);
    // Higher than half of either screen, 360 or 480, so the content must not stretch the area.
    area.make<Column>().set_min_size({100, 2000});
    for (const float height : {720.0f, 960.0f, 720.0f}) {
        client.resize({1280, height});
        client.frame();
        EXPECT_EQ(area.size().y, height / 2);
    }
}

TEST(Phrases, follow_the_language_but_names_stay) {
    TestClient client;
    auto& column = client.open<Column>();
    column.make<Label>("Группа");
    column.make<Label>(as_is("Группа"));
    column.make<Label>().set_text("Ур. %d", 24);
    client.frame();
    EXPECT_EQ(client.shown(), (std::vector<std::string>{"Группа", "Группа", "Ур. 24"}));
    client.core.i18n.set_language("en");
    client.frame();
    EXPECT_EQ(client.shown(), (std::vector<std::string>{"Party", "Группа", "Lv. 24"}));
}

TEST(ShortCount, needs_five_signs_at_most) {
    // Thousands are cut off, not rounded: 9'999'999 gives 9999k, where rounding up would give
    // 10000k and a sixth sign.
    const std::pair<std::int64_t, const char*> CASES[]{
        {1, "1"}, {99'999, "99999"}, {100'000, "100k"}, {9'999'999, "9999k"}, {12'345'678, "12kk"}};
    for (const auto& [count, text] : CASES) EXPECT_EQ(short_count(count), text);
}

}  // namespace
}  // namespace kv
