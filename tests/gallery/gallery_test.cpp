/*
 * Drives the gallery by tapping, typing and dragging, so that pages opened from their tabs must
 * come to rest without further layouts, and a slider and its number field must follow each other.
 */
#include "gallery/gallery.h"

#include "engine/ui/default_theme.h"
#include "engine/ui/slider.h"
#include "engine/ui/text_field.h"
#include "gallery/windows.h"
#include "support/test_client.h"

namespace kv {
namespace {

struct GalleryTest : testing::Test {
    TestClient ui;
    GalleryTest() { fill_default_theme(*ui.ui.theme); }
};

TEST_F(GalleryTest, every_page_opens_from_its_tab_and_needs_one_layout) {
    auto& gallery = ui.open<Gallery>();
    for (const char* name :
         {"Controls", "Text", "Boxes", "Drawing", "Motion", "Talk", "Board", "Windows"}) {
        ui.tap(*ui.button(name));
        ui.advance(200);
        // Counted after the wait, so the layouts that the tap itself causes do not fail the page.
        const int layouts = ui.ui.work().layouts;
        ui.frame();
        EXPECT_EQ(ui.ui.work().layouts, layouts) << name;
        ui.picture(name);
    }
    ui.tap(*ui.button("Away"));
    EXPECT_TRUE(gallery.find_below<CompanionsWindow>());
}

TEST_F(GalleryTest, slider_and_number_follow_each_other) {
    auto& window = ui.open<SaleWindow>();
    ui.frame(300);
    auto& slider = *window.find_below<Slider>();
    auto& field = *window.find_below<TextField>();
    field.grab_focus();
    field.select_all();
    // 999 replaces the selected text and is brought down to 250 in both controls.
    ui.type("999");
    EXPECT_EQ(slider.value(), 250);
    EXPECT_EQ(field.text(), "250");
    ui.drag(slider.screen_rect().centre(), slider.screen_rect().at);
    EXPECT_EQ(field.text(), "0");
}

}  // namespace
}  // namespace kv
