#include "kit/ui_root.h"

#include <gtest/gtest.h>

#include "engine/ui/text_field.h"
#include "kit/forms.h"
#include "kit/modal.h"
#include "kit/window_module.h"
#include "support/test_client.h"

namespace kv {
namespace {

// Registers its window under a name in ready(), and makes the window member public for the tests.
struct Bag : WindowModule {
    static constexpr std::string_view MODULE = "40_inventory";

    Bag() : WindowModule("Bag") {}
    void ready() override { register_window("inventory"); }
    using WindowModule::window;
};

// One without a window of the kit.
struct Map : Module {
    static constexpr std::string_view MODULE = "73_map";

    // The root learns the state only through the overrides below, so a test can set these flags
    // directly to show the map.
    bool shown = false, in_front = false;
    bool is_open() const override { return shown; }
    bool stays_in_front() const override { return in_front; }
    void close() override { shown = in_front = false; }
};

struct Dialogs : Module, GoBack {
    static constexpr std::string_view MODULE = "64_dialogs";

    int asked = 0;
    // Each call uses up one pending question and reports it as handled. At zero the count is left
    // alone, so it can't become negative.
    bool on_go_back() override { return asked > 0 && asked--; }
};

// Derives from Bag so that get() reaches both without naming a type. It also inherits ready() and
// so registers "inventory"; the name "mail" is added by the test that needs it.
struct Mail : Bag {
    static constexpr std::string_view MODULE = "89_mail";
};

struct Shortcuts : Dialogs {
    static constexpr std::string_view MODULE = "30_shortcuts";
};

// Deliberately not sorted by name, so the order seen in the root can't come from this list.
const Modules MODULES = modules_of<Bag, Map, Dialogs, Mail, Shortcuts>();

class UiRootTest : public testing::Test {
protected:
    template <class T = Bag>
    T& get(std::string_view name) {
        // module() gives null for an unknown name or a wrong type, so callers must name a module
        // that is in MODULES, with a matching type.
        return *module<T>(root, name);
    }
    std::string order() {
        std::string names;
        // The first two characters are the number of the module, which is enough to tell them
        // apart.
        for (const auto& child : root.children()) names += child->name().substr(0, 2) + " ";
        return names;
    }

    TestClient client;
    // Must stand after client, since members are initialised in the order of their declaration.
    UiRoot& root = client.open<UiRoot>(MODULES);
};

TEST_F(UiRootTest, modules_stand_in_the_order_of_their_names) {
    // The dialogs come last in spite of their 64, which puts them before all windows.
    EXPECT_EQ(order(), "30 40 73 89 64 ");
    EXPECT_EQ(module<Bag>(root, "73_map"), nullptr);
    EXPECT_EQ(module<Map>(root, "74_map"), nullptr);
}

TEST_F(UiRootTest, opens_registered_windows_of_offered_features) {
    int told = 0;
    root.buttons_changed.connect(root, [&] { ++told; });
    get("89_mail").register_window("mail");
    EXPECT_EQ(told, 1);
    // The window is registered, but its feature isn't on yet, so the result is the same as for an
    // unknown name.
    EXPECT_FALSE(root.open_window("mail"));
    EXPECT_FALSE(root.open_window("made up"));

    client.core.config.build.meta_extensions = true;
    client.kit.features.parse("FEATURES:mail=1");
    EXPECT_EQ(told, 2);
    EXPECT_TRUE(root.open_window("mail"));
    EXPECT_TRUE(get("89_mail").is_open());
    // Withdrawing the feature also closes the window that is already open.
    client.kit.features.parse("FEATURES:mail=0");
    EXPECT_FALSE(get("89_mail").is_open());
}

TEST_F(UiRootTest, a_pressed_window_comes_to_the_front_but_not_above_questions) {
    get("40_inventory").open();
    get("89_mail").open();
    get("40_inventory").window.dock({0, 0});
    client.frame();
    client.down({5, 5});
    EXPECT_EQ(order(), "30 73 89 40 64 ");

    // While its question is open, the mail stays in front, so opening the bag again brings it only
    // to the place just below.
    confirm(get("89_mail").window.body, "Sell?", [] {});
    client.frame();
    get("40_inventory").open();
    client.frame();
    EXPECT_EQ(order(), "30 73 40 89 64 ");
}

TEST_F(UiRootTest, what_comes_to_the_front_for_a_while_goes_back_to_its_place) {
    auto& map = get<Map>("73_map");
    ModalFrame& question = ask_yes_no(map, {"Sell?"}, [](bool) {});
    EXPECT_EQ(order(), "30 40 89 73 64 ");
    map.in_front = true;
    // The map now has two reasons to be in front, the question and its own flag. Closing the
    // question takes away only one of them.
    lift_module(map);
    question.close();
    client.frame();
    client.frame();
    get("40_inventory").open();
    EXPECT_EQ(order(), "30 89 40 73 64 ") << "also before what opens meanwhile";
    // The map isn't open, but it stays in front and so is the first to be closed. One call deals
    // with one thing, so the bag behind it remains.
    EXPECT_TRUE(root.on_go_back());
    EXPECT_FALSE(map.in_front);
    EXPECT_TRUE(get("40_inventory").is_open()) << "nobody saw it";
    // With the last reason gone, the map returns below the mail, while the bag keeps the front
    // place it got in the meantime.
    lower_module(map);
    client.frame();
    EXPECT_EQ(order(), "30 73 89 40 64 ");
}

TEST_F(UiRootTest, who_has_asked_stays_before_others_when_something_goes_back_below) {
    auto& map = get<Map>("73_map");
    for (const char* name : {"89_mail", "40_inventory"}) get(name).open();
    map.in_front = true;
    lift_module(map);
    ModalFrame& question = ask_yes_no(get("40_inventory"), {"Sell?"}, [](bool) {});
    map.in_front = false;
    // The map goes down while the bag's question is still open, so the places change beneath a
    // module that has yet to go back itself.
    lower_module(map);
    question.close();
    client.frame();
    client.frame();
    EXPECT_EQ(order(), "30 73 89 40 64 ");
}

TEST_F(UiRootTest, questions_that_end_in_any_order_leave_the_windows_as_they_were) {
    for (const char* name : {"89_mail", "40_inventory"}) get(name).open();
    ModalFrame& first = ask_yes_no(get("89_mail"), {"Send?"}, [](bool) {});
    ModalFrame& second = ask_yes_no(get<Map>("73_map"), {"Go?"}, [](bool) {});
    // The question asked first is closed first, although the other module was lifted above it. The
    // order must still end as the two open() calls left it.
    for (ModalFrame* question : {&first, &second}) {
        question->close();
        client.frame();
        client.frame();
    }
    EXPECT_EQ(order(), "30 73 89 40 64 ");
}

TEST_F(UiRootTest, escape_closes_the_window_on_top) {
    get("40_inventory").open();
    get("89_mail").open();
    // The key takes effect as soon as it is pushed; no frame is needed.
    client.ui.input.push(KeyEvent{.key = Key::escape});
    EXPECT_FALSE(get("89_mail").is_open());
    EXPECT_TRUE(get("40_inventory").is_open());
}

TEST_F(UiRootTest, the_back_key_deals_with_what_is_on_top) {
    std::string log;
    get("40_inventory").open();
    get("89_mail").open();
    get<Map>("73_map").shown = true;
    get<Dialogs>("30_shortcuts").asked = 1;
    auto& text = get("89_mail").window.body.make<TextField>();
    get<Dialogs>("64_dialogs").asked = 1;
    number_form(get("89_mail"), "How many?", {{"Coins"}}, [&](const auto&) { log += "number "; });
    ask_yes_no(get("40_inventory"), {"Sell?"}, [&](bool yes) { log += yes ? "yes " : "no "; });
    text.grab_focus();

    // Six signs: dialogs, shortcuts, focus of the text field, mail, map, bag.
    const auto state = [&] {
        std::string open;
        for (const char* name : {"64_dialogs", "30_shortcuts"})
            open += get<Dialogs>(name).asked ? '+' : '.';
        open += text.has_focus() ? '+' : '.';
        for (const char* name : {"89_mail", "73_map", "40_inventory"})
            open += get<Module>(name).is_open() ? '+' : '.';
        return open;
    };
    const auto go_back = [&] {
        const bool done = root.on_go_back();
        client.frame();
        return done;
    };
    client.frame();
    EXPECT_EQ(state(), "++++++");
    // The first two steps remove the question and the number form, which state() doesn't show.
    // Then follow the dialogs, the focus, the shortcuts, and the windows from the front backwards.
    // The map was never raised, so it closes last.
    for (const char* left :
         {"++++++", "++++++", ".+++++", ".+.+++", "...+++", "....++", "....+.", "......"}) {
        EXPECT_TRUE(go_back());
        EXPECT_EQ(state(), left);
    }
    // Going back answers the question with no, while the number form ends without calling its
    // function.
    EXPECT_EQ(log, "no ");
    EXPECT_FALSE(go_back());
}

}  // namespace
}  // namespace kv
