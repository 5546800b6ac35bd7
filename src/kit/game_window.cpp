/*
 * Keeps windows with a title bar inside the safe part of the screen. Before a frame is drawn,
 * `place` scales a sheet down to its room and picks a pivot to match; a GameWindow then limits the
 * player's drag offset and applies it as `shift`. That offset is read from the settings in `ready`
 * and written back when the pointer goes up.
 */
#include "kit/game_window.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "core/platform.h"
#include "engine/base/tree.h"
#include "engine/ui/ui.h"
#include "kit/module.h"
#include "kit/palette.h"
#include "kit/settings_ui.h"

namespace kv {

constexpr float BAR_HEIGHT = 44;

CloseButton::CloseButton() : Button("✕") {
    set_min_size(Vec2(BAR_HEIGHT));
    set_style(Measure::font_size, 22);
    hit_pad = 6;
}

// Members are initialised in the order of the header, so `head` exists before `title` and `close`
// are made from it.
TitleBar::TitleBar(Phrase text)
    : head(expand(expand(make<Row>()).make<Row>())),
      title(expand(head.make<Label>(std::move(text)))),
      close(head.parent()->make<CloseButton>()) {
    head.set_min_size({0, BAR_HEIGHT});  // also where the button is hidden
    title.set_style(Measure::font_size, 21);
    title.set_colour(GOLD);
    title.set_align(Align::centre);
    title.set_ellipsis(true);
}

// --- surface ---

constexpr float LEAST_SCALE = 0.6f;  // smaller texts cannot be read

void Sheet::ready() { tree().before_draw.connect(*this, &Sheet::place); }

Rect Sheet::room() const { return service<Platform>().safe_rect(); }
Vec2 Sheet::greatest_size() const { return room().size / LEAST_SCALE; }

Rect Sheet::placed() const {
    if (scale.x == 1) return rect();
    const Vec2 size = rect().size * scale;
    return Rect{rect().centre() - size / 2.0f, size}.clamped_into(room());
}

void Sheet::place() {
    if (!shown() || area().empty()) return;
    const Vec2 share = room().size / size();
    scale = Vec2(std::min({1.0f, share.x, share.y}));
    // Scaling about a pivot moves the corner by pivot * (1 - scale). If the corner must go from
    // -100 to 0 at scale 0.8, the pivot is 100 / 0.2 = 500. At scale 1 this would divide by zero.
    if (scale.x < 1) pivot = (placed().at - rect().at) / (1 - scale.x);
}

// --- window ---

GameWindow::GameWindow(Phrase title, Size size, std::string id)
    : bar(make<Column>().make<TitleBar>(std::move(title))),
      body(expand(bar.parent()->make<Column>(), 1, 1)),
      size_(size),
      id_(std::move(id)) {
    dock({0.5f, 0.5f});
    set_visible(false);
    join_group(GROUP);
    bar.close.pressed.connect(*this, [this] {
        set_visible(false);
        closed.emit();
    });
    bar.input.connect(*this, &GameWindow::drag);
}

Sides GameWindow::margins() const {
    constexpr float EDGE = 16, MENU = 100;
    return size_ == Size::content ? Sides()
                                  : Sides(EDGE, EDGE, size_ == Size::screen ? MENU : EDGE, EDGE);
}

void GameWindow::ready() {
    Sheet::ready();
    if (size_ != Size::content) {
        service<Platform>().fit_safe(*this, margins());
        resized.connect(*this, &GameWindow::fill_height);
    }
    // The id must be settled before the offset is looked up by it. The module is an ancestor in
    // the tree, so this waits for `ready`.
    if (id_.empty()) id_ = ancestor<Module>()->next_window_id();

    auto& settings = service<SettingsUi>();
    dragged_ = settings.win_offset(id_);
    settings.layout_reset.connect(*this, [this] { dragged_ = {0, 0}; });
}

// What is too wide, and so shown smaller, has room for more lines. Asked in each frame, too: after
// a higher screen the height of that time would keep the window from changing.
void GameWindow::fill_height() {
    const Vec2 space = room().size;
    // In a room of 800 x 600 a window 1000 wide shows at 0.8, so it must be 750 high to fill the
    // 600.
    set_min_size({0, std::floor(space.y * std::max(1.0f, size().x / space.x))});
}

void GameWindow::open() {
    set_visible(true);
    raise_module(*this);
}

void GameWindow::drag(PointerEvent& event) {
    using Kind = PointerEvent::Kind;
    if (!event.presses()) return;
    if (event.kind == Kind::move) {
        dragged_ += event.relative * scale;
        place();
    }
    if (event.kind != Kind::up) return;
    // `shift` is already limited to the screen: after a pull of 400 where only 250 fits, 250 is
    // kept.
    dragged_ = shift;
    service<SettingsUi>().set_win_offset(id_, dragged_);
}

Rect GameWindow::room() const { return Sheet::room().shrunk(margins()); }

void GameWindow::place() {
    if (size_ != Size::content) fill_height();
    Sheet::place();
    if (!shown()) return;
    // Not where it is on the screen: the keyboard may push its module up.
    const Rect base = placed();
    // The limit is the whole safe part, not `room`, so a drag may enter the margins.
    shift = base.moved(glm::round(dragged_)).clamped_into(Sheet::room()).at - base.at;
}

}  // namespace kv
