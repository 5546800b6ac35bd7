#pragma once

#include <optional>
#include <string>

#include "engine/ui/control.h"
#include "skills/bar_model.h"

namespace kv {

// The bar as its cells know it.
struct CellHolder {
    virtual void open_menu(int cell) = 0;
    // The player takes a shortcut with him.
    virtual void begin_carrying(int cell) = 0;
    virtual void carry_to(Vec2 screen) = 0;
    virtual void end_carrying(std::optional<Vec2> screen) = 0;  // null: the finger was lost

protected:
    ~CellHolder() = default;
};

// A cell of the bar. A tap uses what lies there. Whoever holds it gets a menu; whoever moves it
// after a while carries the shortcut elsewhere; a quick move to the side may turn the page.
class ShortcutCell : public Control {
public:
    ShortcutCell(BarModel& bar, CellHolder& holder, int index);

    const int index;      // as in `BarModel`
    std::string caption;  // while it is empty
    std::string key;      // that presses it; "": none is shown
    bool round = false;
    bool turns_pages = false;

    void mark(bool on);                         // its menu is open
    void flash();                               // it was pressed
    bool is_moving() const { return moving_; }  // it has to be drawn again soon

    bool contains(Vec2 local) const override;
    void on_pointer(PointerEvent& event) override;
    void draw(Canvas& canvas) override;
    void on_language() override { redraw(); }
    std::size_t reads() const override { return static_cast<std::size_t>(index) + 1; }

private:
    struct Press {
        int pointer;
        Vec2 from;
        std::int64_t since_ms;
        BarModel::Meaning meaning;
        enum Kind : std::uint8_t { tap, menu, swipe, carry } kind = tap;
        bool calm = true;  // so far: it may still become a menu or a carry
        bool refused = false;
    };
    void begin(const PointerEvent& event);
    void hold();
    void follow(const PointerEvent& event);
    void end(const PointerEvent& event);

    float radius() const { return size().x / 2; }
    bool is_lit(const Shortcut* shortcut) const;
    bool runs_macro() const;
    void draw_disc(Canvas& canvas, bool lit) const;
    void draw_ring(Canvas& canvas, bool lit) const;
    void draw_box(Canvas& canvas, bool lit) const;
    void draw_caption(Canvas& canvas) const;
    void draw_shortcut(Canvas& canvas, const Shortcut& shortcut) const;
    void draw_notes(Canvas& canvas, const Shortcut& shortcut) const;
    void draw_macro(Canvas& canvas, std::int32_t macro) const;
    void draw_glow(Canvas& canvas) const;
    void draw_rest(Canvas& canvas, const Cooldowns::Left& left) const;
    void draw_key(Canvas& canvas) const;

    BarModel& bar_;
    CellHolder& holder_;
    std::int64_t decided_ms_ = -1000;  // when a tap last began or ended a choice
    std::optional<Press> press_;
    Timer hold_;
    bool marked_ = false, moving_ = false;
    std::int64_t flash_until_ms_ = 0;
};

}  // namespace kv
