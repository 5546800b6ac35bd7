/*
 * Checks the number pad that opens beside a number field, and how the field itself reads typed and
 * pasted amounts. Tapping the field opens the pad, its keys edit the field, and OK submits the
 * value and closes it. The fixture goes through real taps with a frame after each, because the pad
 * is found again by the texts of its buttons. The NumberField tests use a plain client and write
 * into the field directly.
 */
#include "kit/num_pad.h"

#include <gtest/gtest.h>

#include "kit/number_field.h"
#include "support/test_client.h"

namespace kv {
namespace {

class NumPadTest : public testing::Test {
protected:
    // The pad depends on this answer of the platform; with false the field opens none.
    NumPadTest() { client.process.answers.keyboard.present = true; }

    // The frame before the tap gives the field its place on the screen, which the tap needs. The
    // field begins with 250.
    NumberField& open_field(Vec2 at) {
        auto& field = client.open<NumberField>(250);
        field.dock({0, 0}, at);
        field.set_size({100, 40});
        client.frame();
        tap(field);
        return field;
    }
    void tap(const Control& control) {
        client.tap(control);
        client.frame();
    }
    void press(std::string_view keys) {
        // Each character is the text of one button, "<" included.
        for (const char key : keys) tap(*client.button(std::string(1, key)));
    }
    bool is_open() { return client.button("OK"); }

    TestClient client;
};

TEST_F(NumPadTest, types_into_its_field) {
    NumberField& field = open_field({100, 100});
    int submitted = 0;
    field.submitted.connect(field, [&] { ++submitted; });
    // The first key replaces the 250 instead of adding to it.
    press("70");
    EXPECT_EQ(field.text(), "70");
    press("<");
    EXPECT_EQ(field.text(), "7");
    tap(field);
    press("<");
    EXPECT_EQ(field.text(), "");
    // Leading zeros disappear, so the text is 5 and not 005.
    press("005");
    EXPECT_EQ(field.text(), "5");
    tap(*client.button("OK"));
    EXPECT_EQ(submitted, 1);
    EXPECT_FALSE(is_open());
}

TEST(NumberField, takes_pasted_amounts_as_people_write_them) {
    TestClient client;
    auto& field = client.open<NumberField>();
    // A separator followed by exactly three digits groups thousands: 12.500 is 12 500. With one,
    // two or four digits behind it, it begins a fraction, which is cut off, so 12.5 and 12.5000
    // are both 12. In 12,500.75 both kinds occur.
    for (const auto& [pasted, value] :
         std::initializer_list<std::pair<const char*, int>>{{"12.500", 12'500},
                                                            {"1.250.000", 1'250'000},
                                                            {"12 500", 12'500},
                                                            {"12,500.75", 12'500},
                                                            {"12.5", 12},
                                                            {"12,50", 12},
                                                            {"12.5000", 12}}) {
        field.grab_focus();
        // With everything selected, the pasted text replaces the amount of the round before.
        field.select_all();
        client.type(pasted);
        client.frame();
        EXPECT_EQ(field.value(), value) << pasted;
    }
}

TEST_F(NumPadTest, goes_when_the_player_turns_elsewhere) {
    NumberField& field = open_field({100, 100});
    client.tap({1000, 700});
    client.frame();
    EXPECT_FALSE(is_open());
    tap(field);
    EXPECT_TRUE(is_open());
    // The pad must also go when its field is hidden without a tap elsewhere.
    field.set_visible(false);
    client.frame();
    EXPECT_FALSE(is_open());
}

TEST_F(NumPadTest, lies_beside_its_field_on_the_screen) {
    // Near the top, the right and the bottom edge of the 1280 by 720 screen, where a fixed side
    // for the pad would not do.
    for (const Vec2 at : {Vec2(100, 0), Vec2(1100, 300), Vec2(600, 680)}) {
        NumberField& field = open_field(at);
        const Rect pad = client.button("1")->parent_control()->screen_rect();
        EXPECT_FALSE(pad.overlaps(field.screen_rect()));
        // A rectangle that clamping leaves unchanged lies wholly on the screen.
        EXPECT_EQ(pad.clamped_into({{0, 0}, {1280, 720}}), pad);
        // The next round finds its pad by the button "1" alone, so the old one must not linger.
        field.free_now();
    }
}

TEST_F(NumPadTest, is_not_for_those_who_have_keys) {
    client.process.answers.keyboard.present = false;
    NumberField& field = open_field({100, 100});
    EXPECT_FALSE(is_open());
    // The system is still asked for a keyboard with numbers.
    EXPECT_EQ(field.keyboard, TextInput::number);
}

TEST(NumberField, takes_a_copied_price_as_it_is_written_and_no_letters) {
    TestClient client;
    auto& field = client.open<NumberField>(250);
    field.grab_focus();
    // A letter is dropped and does not wipe out the 250.
    client.type("x");
    EXPECT_EQ(field.value(), 250);
    field.select_all();
    client.process.copied = "1 250 000 000";
    client.press(Key{'v'}, {.ctrl = true});
    EXPECT_EQ(field.text(), "1250000000");
    client.press(Key::home);
    // A minus at the very front is refused as well, so amounts stay without a sign.
    client.type("-");
    EXPECT_EQ(field.value(), 1'250'000'000);
}

}  // namespace
}  // namespace kv
