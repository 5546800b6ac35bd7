#pragma once

#include "kit/widgets.h"

namespace kv {

// For what spends, gives away, deletes or asks by a second press. Who taps twice, or just as its
// meaning changes, does it once: for half a second after a press, and after it has come to say or
// mean something else, it hears nothing.
//
//     auto& buy = row.make<DeedButton>("Купить", [this] { buy_all(); });
//     buy.rest();                        // it would buy other things now
//     buy.await(); ... buy.answered();   // the server has yet to say what has come of it
class DeedButton : public PushButton {
public:
    explicit DeedButton(Phrase text, std::function<void()> when_pressed = {}, Vec2 least = {56, 56},
                        float font_size = 20);

    void rest();
    void await();  // 5 s at most
    void answered() { awaits_until_ms_ = 0; }

    void draw(Canvas& canvas) override;
    void on_pointer(PointerEvent& event) override;
    void on_key(KeyEvent& event) override;

private:
    std::int64_t now() const;  // ms, see `Clock::awake_ms`
    bool is_deaf();

    std::string said_ = text();
    std::int64_t rests_until_ms_ = 0, awaits_until_ms_ = 0;
};

}  // namespace kv
