/*
 * Answers a message box in several ways and checks that one signal comes and the box is freed. The
 * box is asked for from a small window away from the corner, with a text field in focus that must
 * stop editing.
 */
#include "engine/ui/message_box.h"

#include "engine/ui/text_field.h"
#include "support/test_ui.h"

namespace kv {
namespace {

TEST(MessageBox, tells_the_answer_and_is_gone) {
    const std::pair<std::function<void(TestUi&)>, std::string> ANSWERS[]{
        {[](TestUi& ui) { ui.tap(*ui.button("Открыть")); }, "yes"},
        {[](TestUi& ui) { ui.tap(*ui.button("Отмена")); }, "no"},
        {[](TestUi& ui) { ui.press(Key::escape); }, "no"},
        {[](TestUi& ui) { ui.press(Key::back); }, "no"},
    };
    for (const auto& [give, expected] : ANSWERS) {
        TestUi ui;
        auto& field = ui.open<TextField>();
        field.grab_focus();
        auto& window = ui.open<Panel>();
        window.set_position({500, 300});
        const Ref<MessageBox> box = window.make<MessageBox>(
            "Внешняя ссылка", "Открыть в браузере сайт " + std::string(200, 'w') + "?", "Открыть",
            "Отмена");
        // Answers are appended, so a second signal would show as "yesno" or "nono".
        std::string answer;
        box->accepted.connect(window, [&] { answer += "yes"; });
        box->cancelled.connect(window, [&] { answer += "no"; });
        EXPECT_FALSE(field.editing());
        ui.frame();
        // A tap beside the box neither closes nor answers it.
        ui.tap(Vec2{5, 5});
        ui.frame();
        EXPECT_TRUE(box);
        give(ui);
        ui.frame();
        // The reference turns empty when the box is freed, which the last check relies on.
        EXPECT_EQ(answer, expected);
        EXPECT_FALSE(box);
    }
}

}  // namespace
}  // namespace kv
