#pragma once

#include <algorithm>

#include "kit/ui_root.h"
#include "support/test_session.h"
#include "world/own_character.h"

namespace kv {

// A window in the world, whose servers the test plays. `Others` are modules that it asks for
// something.
//
//     struct Shop : WindowTest<ShopWindow, InventoryWindow> {};
//
//     TEST_F(Shop, buys_what_was_chosen) {
//         say(BuyList{...});
//         press("+");
//         press("Купить");
//         EXPECT_EQ(heard<BuyRequest>().at(0).lines, ...);
//         picture("shop");
//     }
template <class Window, class... Others>
class WindowTest : public testing::Test, public TestSession {
protected:
    WindowTest() {
        tree.root().make<OwnCharacter>();
        enter_world();
        open<UiRoot>(modules_of<Window, Others...>());
    }
    ~WindowTest() override { leave(); }

    Window& window() { return *tree.root().find_below<Window>(); }

    // As if the program had begun again: what the disk keeps is all that is left.
    void restart() {
        constexpr double SAVED_MS = 1100;
        advance(SAVED_MS);
        tree.service<UiRoot>().free();
        frame();
        files.finish_writing();
        std::destroy_at(&kit);
        std::construct_at(&kit, core, *this);
        open<UiRoot>(modules_of<Window, Others...>());
    }
};

}  // namespace kv
