/*
 * Shows which page of shortcuts a row has and lets the player pick another from a ring of buttons.
 * A press on a sign given to open_from() opens the ring around it, and the rest of that press goes
 * through slide(); later touches reach the menu itself in on_pointer(). Both ways end in choose(),
 * which hides the ring and hands the row and page to the BarModel. open() sets the row and the
 * centre, and drawing and hit tests rely on them.
 */
#include "skills/page_menu.h"

#include <algorithm>
#include <glm/geometric.hpp>
#include <numbers>

#include "core/i18n.h"
#include "engine/base/tree.h"
#include "engine/ui/ui.h"
#include "kit/palette.h"

namespace kv {
namespace {

constexpr Colour DARK{0.1f, 0.1f, 0.12f, 0.92f}, RING{0.55f, 0.47f, 0.3f};

// From the top clockwise.
Vec2 on_ring(Vec2 centre, float radius, int page) {
    // Angle 0 points right, so a quarter turn is taken off: page 0 gets the offset (0, -radius),
    // which is up because y grows downwards.
    constexpr float TURN = 2 * std::numbers::pi_v<float>;
    const float angle = TURN * (static_cast<float>(page) / Shortcuts::PAGES - 0.25f);
    return centre + radius * Vec2(std::cos(angle), std::sin(angle));
}

}  // namespace

PageDial::PageDial(BarModel& bar, int row) : bar_(bar), row_(row) {
    bar.changed.connect(*this, [this] { redraw(); });
}

bool PageDial::contains(Vec2 local) const {
    // The corners of the square control lie outside the disc and do not count as a hit.
    return glm::distance(local, area().centre()) <= size().x / 2;
}

void PageDial::draw(Canvas& canvas) {
    constexpr Colour NOTE{0.85f, 0.85f, 0.85f, 0.8f};
    const Vec2 centre = area().centre();
    const float radius = size().x / 2;
    const int page = bar_.pages()[row_];
    canvas.disc(centre, radius - 1, DARK);
    canvas.ring(centre, radius - 1.5f, RING, 2);
    for (int i = 0; i < Shortcuts::PAGES; ++i)
        canvas.disc(on_ring(centre, radius - 7, i), i == page ? 3.2f : 2,
                    i == page ? GOLD : Colour{0.8f, 0.8f, 0.8f, 0.45f});
    // A radius of 30 gives 18.6, floored to 18; a radius of 22 would give 13 and is raised to 16.
    const float font = std::clamp(std::floor(0.62f * radius), 16.0f, 24.0f);
    canvas.text({0, centre.y + 0.36f * font}, std::to_string(page + 1),
                {.size = font, .colour = GOLD, .outline = 5}, size().x, Align::centre);
    // Between the number and the dots, where there is room for it.
    if (radius > 22)
        canvas.text({0, centre.y - 0.4f * font}, translated(row_ == 0 ? "стр" : "Б"),
                    {.size = std::min(11.0f, 0.4f * radius), .colour = NOTE}, size().x,
                    Align::centre);
}

// --- the menu ---

namespace {

constexpr float RADIUS = 112, BUTTON = 52, WHOLE = RADIUS + BUTTON / 2 + 6;

}  // namespace

PageMenu::PageMenu(BarModel& bar) : bar_(bar) {
    fill_parent();
    set_visible(false);
    catches = Catch::stop;
}

void PageMenu::open_from(Control& sign, int row) {
    sign.catches = Catch::stop;
    // Down opens the menu, and the later events of the press go to slide() while it is visible.
    // The point of the press is kept in screen coordinates, as slide() compares it with
    // event.screen.
    sign.input.connect(*this, [this, &sign, row](PointerEvent& event) {
        if (!event.presses()) return;
        event.taken = true;
        if (event.kind == PointerEvent::Kind::down) {
            open(row, to_local(sign.screen_rect().centre()));
            pressed_at_ = event.screen;
        } else if (visible()) {
            slide(event);
        }
    });
}

void PageMenu::open(int row, Vec2 centre) {
    row_ = row;
    // WHOLE is 112 + 26 + 6 = 144, so in a width of 1000 the centre stays within 144 to 856. The
    // max() keeps the upper limit from falling below the lower one where the width is less than
    // 288.
    centre_ = glm::clamp(centre, Vec2(WHOLE), glm::max(size() - WHOLE, Vec2(WHOLE)));
    pointed_ = -1;
    set_visible(true);
    raise();
    redraw();
}

void PageMenu::slide(PointerEvent& event) {
    // Near an edge the ring is shifted, so a page may lie right under the resting finger. A lift
    // within 24 of the press therefore chooses nothing and leaves the menu open for a tap.
    constexpr float AT_REST = 24;
    const int page = page_at(to_local(event.screen));
    if (event.kind == PointerEvent::Kind::move) {
        if (std::exchange(pointed_, page) != page) redraw();
    } else if (!event.cancelled && page >= 0 &&
               glm::distance(event.screen, pressed_at_) > AT_REST) {
        choose(page);
    }
}

void PageMenu::on_pointer(PointerEvent& event) {
    if (!event.presses()) return;
    event.taken = true;
    const int page = page_at(event.local);
    // Down and move just mark a page. The lift chooses it, or closes the menu when it falls beside
    // the buttons; a cancelled one changes nothing.
    if (event.kind != PointerEvent::Kind::up) {
        if (std::exchange(pointed_, page) != page) redraw();
    } else if (!event.cancelled) {
        page < 0 ? close() : choose(page);
    }
}

void PageMenu::choose(int page) {
    close();
    bar_.show_page(row_, page);
}

Vec2 PageMenu::place_of(int page) const { return on_ring(centre_, RADIUS, page); }

int PageMenu::page_at(Vec2 point) const {
    for (int page = 0; page < Shortcuts::PAGES; ++page)
        if (glm::distance(point, place_of(page)) <= BUTTON / 2) return page;
    return -1;
}

void PageMenu::draw(Canvas& canvas) {
    canvas.disc(centre_, WHOLE, BLACK.with_alpha(0.45f));
    const std::string title = classic     ? service<I18n>().t("Ряд %d", row_ + 1)
                              : row_ == 0 ? translated("Страница")
                                          : translated("Пояс");
    canvas.text(centre_ + Vec2(-50, 5), title, {.size = 15, .colour = GOLD, .outline = 4}, 100,
                Align::centre);
    for (int page = 0; page < Shortcuts::PAGES; ++page) {
        const Vec2 centre = place_of(page);
        const bool shown = page == bar_.pages()[row_], pointed = page == pointed_;
        const bool used = bar_.shortcuts.has_page(page);
        const Colour back = shown ? Colour{0.35f, 0.28f, 0.1f, 0.95f} : DARK;
        canvas.disc(centre, BUTTON / 2 - 1, pointed ? back.lightened(0.25f) : back);
        canvas.ring(centre, BUTTON / 2 - 1.5f, shown || pointed ? GOLD : RING,
                    shown || pointed ? 3 : 2);
        canvas.text(centre + Vec2(-BUTTON / 2, 8), std::to_string(page + 1),
                    {.size = 22,
                     .colour = shown  ? GOLD
                               : used ? TEXT
                                      : Colour{0.6f, 0.6f, 0.6f},
                     .outline = 4},
                    BUTTON, Align::centre);
        if (used)
            canvas.disc(centre + Vec2(0, BUTTON / 2 - 8), 3,
                        shown ? GOLD : Colour{0.9f, 0.9f, 0.9f, 0.8f});
    }
}

}  // namespace kv
