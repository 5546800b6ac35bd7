/*
 * Shakes a whole interface with random acts of player and program, and looks for buttons that stay
 * pressed and for drawing that is out of date. Turmoil owns the TestUi, a seeded source of chance
 * and references to the controls it made. Its happen() picks one act, which may make, change or
 * free controls while fingers are still down on them. After each hundred acts the test lifts the
 * fingers, counts the held buttons and compares the picture with one drawn entirely anew.
 */
#include "engine/ui/ui.h"

#include <algorithm>

#include "engine/ui/check_box.h"
#include "engine/ui/default_theme.h"
#include "engine/ui/label.h"
#include "engine/ui/option_list.h"
#include "engine/ui/progress_bar.h"
#include "engine/ui/rich_text.h"
#include "engine/ui/scroll_area.h"
#include "engine/ui/slider.h"
#include "engine/ui/text_area.h"
#include "engine/ui/text_field.h"
#include "support/test_ui.h"

namespace kv {
namespace {

// Does at random what players and programs do, in an order that nobody thinks of.
class Turmoil {
public:
    // The seed fixes the choices, and the test prints it on failure, so that a bad run can be
    // repeated.
    explicit Turmoil(std::uint64_t seed) {
        chance_.seed(seed);
        fill_default_theme(*ui.ui.theme);
        for (int i = 0; i < 40; ++i) make_control();
    }

    void happen() {
        // Press, move and the passing of time stand here twice, so each has 2 chances in 14 and
        // the others 1.
        static constexpr void (Turmoil::*ALL[])(){
            &Turmoil::press,     &Turmoil::press,          &Turmoil::move,
            &Turmoil::move,      &Turmoil::let_go,         &Turmoil::type,
            &Turmoil::press_key, &Turmoil::hover,          &Turmoil::make_control,
            &Turmoil::free,      &Turmoil::change_control, &Turmoil::change_text,
            &Turmoil::pass_time, &Turmoil::pass_time};
        (this->*ALL[below(std::size(ALL))])();
    }

    void end_all_presses() {
        for (int finger = 0; finger < FINGERS; ++finger)
            if (ui.ui.input.is_down(finger)) ui.up(finger);
        ui.frame();
    }

    // Counted after the fingers are lifted, this must be 0, even if a button was moved, hidden or
    // disabled during its press.
    std::size_t held() {
        return std::ranges::count_if(controls(), [](const Control* control) {
            const auto* button = dynamic_cast<const Button*>(control);
            return button && button->held();
        });
    }

    // Where everything lies that the last frame shows, and in which colour.
    std::vector<std::pair<Rect, Colour>> picture() const {
        std::vector<std::pair<Rect, Colour>> all;
        for (const auto& shown : ui.graphics.canvas.shown())
            all.emplace_back(shown.area, shown.colour);
        return all;
    }

    // Declared before made_, so at the end the references are destroyed first and then the tree
    // they point into.
    TestUi ui;

private:
    static constexpr int FINGERS = 3;

    int below(std::size_t end) {
        // The end must be at least 1, as the numbers run from 0 to end - 1; below(2) is 0 or 1.
        return static_cast<int>(chance_.whole(0, static_cast<std::int64_t>(end) - 1));
    }
    // Braces evaluate from left to right, so x takes its random number before y and a seed keeps
    // its meaning.
    Vec2 point() { return {below(1280), below(720)}; }
    std::string words() {
        constexpr const char* ALL[]{"", "a", "Привет, мир", "250", "two\nlines", "日本語 🐉"};
        return ALL[below(std::size(ALL))];
    }

    std::vector<Control*> controls() {
        // Controls also vanish together with a parent, so references that have become empty are
        // dropped before any is used.
        std::erase_if(made_, [](const Ref<Control>& control) { return !control; });
        std::vector<Control*> all;
        for (const auto& control : made_) all.push_back(control.get());
        return all;
    }
    Control* any() {
        const auto all = controls();
        // With no control left below(0) would have no number to give, hence the null, which
        // callers must expect.
        return all.empty() ? nullptr : all[below(all.size())];
    }

    // --- the player ---

    void press() {
        const int finger = below(FINGERS);
        // A finger that is down already is left alone, as are raised ones in move and let_go, so
        // the events stay in a possible order.
        if (!ui.ui.input.is_down(finger)) ui.down(point(), finger);
    }
    void move() {
        const int finger = below(FINGERS);
        if (ui.ui.input.is_down(finger)) ui.move(point(), finger);
    }
    void let_go() {
        const int finger = below(FINGERS);
        if (ui.ui.input.is_down(finger)) ui.up(finger);
    }
    void hover() { ui.ui.input.push(PointerEvent{.screen = point()}); }
    void type() { ui.type(words()); }
    void press_key() {
        constexpr Key ALL[]{Key::left, Key::up, Key::home, Key::backspace, Key::enter, Key::escape};
        ui.press(ALL[below(std::size(ALL))], {.ctrl = below(2) > 0, .shift = below(2) > 0});
    }
    void pass_time() { ui.frame(below(200)); }

    // --- the program ---

    void make_control() {
        Control* above = any();
        // The call to any() has just dropped the dead references, so the size counts living
        // controls. Nothing is put into a text area, so the constructor may make fewer than 40.
        if (made_.size() > 100 || dynamic_cast<TextArea*>(above)) return;
        Node& parent = above ? *above : ui.tree.root();
        // The return type is spelled out because a lambda would otherwise return a copy instead of
        // the control in the tree.
        const std::function<Control&()> ALL[]{
            [&]() -> Control& { return parent.make<Row>(); },
            [&]() -> Control& { return parent.make<Column>(); },
            [&]() -> Control& { return parent.make<Panel>(); },
            [&]() -> Control& { return parent.make<ScrollArea>(); },
            [&]() -> Control& { return parent.make<Label>(words()); },
            [&]() -> Control& { return parent.make<Button>(words()); },
            [&]() -> Control& { return parent.make<CheckBox>(words()); },
            [&]() -> Control& { return parent.make<Slider>(); },
            [&]() -> Control& { return parent.make<ProgressBar>(); },
            [&]() -> Control& { return parent.make<TextField>(words()); },
            [&]() -> Control& { return parent.make<TextArea>(words()); },
            [&]() -> Control& {
                return parent.make<OptionList>(std::vector{words(), words()});
            },
            [&]() -> Control& {
                auto& text = parent.make<RichText>();
                text.append(TextRun{.text = words(), .link = "link"});
                return text;
            }};
        Control& made = ALL[below(std::size(ALL))]();
        if (below(2) > 0) made.set_size(point() / 2.0f);
        if (below(2) > 0) made.set_position(point() / 2.0f);
        made_.emplace_back(made);
    }
    void free() {
        // Only one draw in four frees, since a control takes its children along and the tree would
        // soon be empty.
        if (Control* control = any(); control && below(4) == 0) control->free();
    }
    void change_control() {
        Control* control = any();
        if (!control) return;
        const std::function<void()> ALL[]{
            [&] { control->set_visible(below(3) > 0); },
            [&] { control->set_overlay({.shift = point() / 9.0f, .hidden = below(4) == 0}); },
            [&] { control->set_min_size(point() / 5.0f); },
            [&] { control->set_style(Measure::font_size, 10.0f + static_cast<float>(below(20))); },
            [&] { control->set_style(Tone::text, below(2) > 0 ? WHITE : BLACK); },
            [&] { control->raise(); },
        };
        ALL[below(std::size(ALL))]();
    }
    void change_text() {
        Control* control = any();
        // A cast of null gives null, so this needs no check for a missing control.
        if (auto* label = dynamic_cast<Label*>(control)) label->set_text(words());
        if (auto* entry = dynamic_cast<TextEntry*>(control)) entry->set_read_only(below(2) > 0);
        if (auto* button = dynamic_cast<Button*>(control)) button->set_disabled(below(2) > 0);
    }

    Chance chance_;
    std::vector<Ref<Control>> made_;
};

TEST(Ui, in_any_turmoil_every_press_ends_and_nothing_is_forgotten_to_be_drawn) {
    for (std::uint64_t seed = 1; seed <= 20; ++seed) {
        Turmoil turmoil(seed);
        for (int round = 0; round < 10; ++round) {
            for (int i = 0; i < 100; ++i) turmoil.happen();
            turmoil.end_all_presses();
            ASSERT_EQ(turmoil.held(), 0u) << seed;

            turmoil.ui.frame();
            const auto picture = turmoil.picture();
            // If the second picture differs, some change since the last full drawing did not ask
            // to be drawn.
            turmoil.ui.ui.theme->changed();  // everything is measured and drawn anew
            turmoil.ui.frame();
            ASSERT_TRUE(turmoil.picture() == picture) << seed;
        }
    }
}

}  // namespace
}  // namespace kv
