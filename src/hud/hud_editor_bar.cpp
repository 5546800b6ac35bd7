/*
 * Builds a movable panel whose buttons change the `HudDraft` that it shares with the editor. The
 * head row stays, and below it `show` makes one of three pages visible, or none while the bar is
 * folded. `refresh` is meant for every frame and reads titles, percentages and states back from
 * the draft, so that an `undo` or a gesture on the screen shows up here without any notice. Saving
 * and cancelling both end in `done`.
 */
#include "hud/hud_editor_bar.h"

#include <algorithm>
#include <cmath>

#include "core/i18n.h"
#include "engine/ui/label.h"
#include "engine/ui/scroll_area.h"
#include "engine/ui/ui.h"
#include "hud/hud_draft.h"
#include "kit/deed_button.h"
#include "kit/palette.h"
#include "kit/ui_style.h"
#include "kit/widgets.h"

namespace kv {
namespace {

constexpr float SIDE = 44, FONT = 17, GAP = 5;

// Takes a step at the press and more while it is held. `begin` runs once for each press, which
// lets the caller store one copy for `undo`, however many steps follow.
class RepeatButton : public PushButton {
public:
    RepeatButton(std::string text, std::function<void()> begin, std::function<void()> step)
        : PushButton(std::move(text), nullptr, Vec2(SIDE), 22),
          begin_(std::move(begin)),
          step_(std::move(step)) {
        down.connect(*this, [this] { start(); });
        up.connect(*this, [this] { set_updating(false); });
    }

    void update(double) override {
        constexpr int EVERY_MS = 60;
        const std::int64_t now = tree().clock().ms();
        if (now < next_) return;
        // Counts from now and not from the time that was due, so a slow frame is not followed by a
        // burst of steps. Held for a second, the button takes 12 steps at most: one at once and
        // eleven from 350 to 950 ms.
        next_ = now + EVERY_MS;
        step_();
    }

private:
    void start() {
        constexpr int DELAY_MS = 350;
        next_ = tree().clock().ms() + DELAY_MS;
        // Has to come before the first step, or the copy for `undo` would already contain that
        // step.
        begin_();
        step_();
        set_updating(true);
    }

    std::function<void()> begin_, step_;
    std::int64_t next_ = 0;
};

Label& make_label(Node& row, const char* text, float size, float width, Colour colour) {
    auto& label = row.make<Label>(text, size, colour);
    label.set_min_size({width, SIDE});
    label.set_align(Align::centre);
    label.set_ellipsis(true);
    return label;
}

std::string percent(const I18n& i18n, const char* pattern, float share) {
    // Rounded, because a share reached by many small float steps may end just below its value, and
    // cutting it off would show 114 instead of 115.
    return i18n.t(pattern, std::lround(share * 100));
}

}  // namespace

std::string hud_title(const HudPlaced& placed, const I18n& i18n) {
    return placed.hidden ? placed.title + " (" + i18n.t("скрыт") + ")" : placed.title;
}

HudEditorBar::HudEditorBar(HudDraft& draft) : draft_(draft) {
    dock({0.5f, 0.5f});
    auto& lines = make<Column>(GAP);
    make_head(lines);
    // Made in the order of `Page`, whose values are the indices into `pages_`.
    for (Column*& page : pages_) page = &lines.make<Column>(GAP);
    make_tools(*pages_[TOOLS]);
    make_profiles(*pages_[PROFILES]);
    elements_ = pages_[ELEMENTS];
}

void HudEditorBar::ready() {
    set_style(Box::panel, service<UiStyle>().window(0.94f));
    // Also hides the other two pages and fills in the titles of the profiles for the first time.
    show(TOOLS);
}

Button& HudEditorBar::make_button(Node& row, std::string text, float width,
                                  std::function<void()> press) {
    // A square button carries a single sign, which gets the larger font.
    return row.make<PushButton>(std::move(text), std::move(press), Vec2(width, SIDE),
                                width > SIDE ? FONT : 22);
}

void HudEditorBar::make_step_button(Node& row, const char* text,
                                    std::function<void(HudPlace&)> step) {
    row.make<RepeatButton>(
        text,
        [this] {
            // With nothing placed the steps do nothing either, so no empty step is left for
            // `undo`.
            if (draft_.placed()) draft_.remember();
        },
        [this, step = std::move(step)] {
            if (!draft_.placed()) return;
            HudPlace place = draft_.place();
            const Vec2 shown_at = place.shift;
            step(place);
            // `place` gives the shift as shown, which may differ from the stored one. With 50
            // stored and 30 shown, a step of the size puts the 50 back, so the wish is not lost,
            // while a step to the right goes on from what the player sees and stores 31.
            if (place.shift == shown_at)  // only the size has changed, or how clear it is
                place.shift = draft_.layout().element_values(draft_.selected()).shift;
            draft_.put(place);
        });
}

void HudEditorBar::make_head(Column& lines) {
    auto& row = lines.make<Row>(GAP);
    make_button(row, "<", SIDE, [this] { select_next(-1); });
    title_ = &expand(make_label(row, "Редактирование HUD", 19, 230, GOLD));
    title_->catches = Catch::stop;
    title_->input.connect(*this, [this](PointerEvent& event) {
        // The title is what the bar is dragged by. Nothing limits the way here; `refresh` brings
        // the bar back inside.
        if (event.kind == PointerEvent::Kind::move) set_position(position() + event.relative);
    });
    make_button(row, ">", SIDE, [this] { select_next(1); });
    hide_ = &make_button(row, "Скрыть", 124, [this] { draft_.toggle_hidden(); });
    make_button(row, "Сохранить", 124, [this] {
        draft_.save();
        done.emit();
    });
    cancel_ = &row.make<DeedButton>(
        "Отмена", [this] { cancel(); }, Vec2(124, SIDE), FONT);
    fold_ = &make_button(row, "▲", SIDE, [this] {
        folded_ = !folded_;
        // Goes through `show` with the same page, so unfolding brings back the one that was open.
        show(page_);
    });
}

void HudEditorBar::make_tools(Column& page) {
    constexpr float SCALE = 0.05f, ALPHA = 0.1f;
    auto& first = page.make<Row>(GAP);
    make_step_button(first, "−", [](HudPlace& place) { place.scale -= SCALE; });
    scale_ = &make_label(first, "Размер", FONT, 150, TEXT);
    make_step_button(first, "+", [](HudPlace& place) { place.scale += SCALE; });
    make_step_button(first, "−", [](HudPlace& place) { place.alpha -= ALPHA; });
    alpha_ = &make_label(first, "Видимость", FONT, 150, TEXT);
    make_step_button(first, "+", [](HudPlace& place) { place.alpha += ALPHA; });
    make_step_button(first, "←", [](HudPlace& place) { place.shift.x -= 1; });
    make_step_button(first, "→", [](HudPlace& place) { place.shift.x += 1; });
    make_step_button(first, "↑", [](HudPlace& place) { place.shift.y -= 1; });
    make_step_button(first, "↓", [](HudPlace& place) { place.shift.y += 1; });
    parts_ = &make_button(first, "", 196,
                          [this] { draft_.set_edits_parts(!draft_.layout().edit_parts); });

    auto& second = page.make<Row>(GAP);
    make_button(second, "Шаг назад", 118, [this] { draft_.undo(); }).second_tap = SecondTap::always;
    make_button(second, "Сброс элемента", 150, [this] { draft_.reset_element(); });
    snap_ = &make_button(second, "", 150,
                         [this] { draft_.profiles.set_snap(!draft_.profiles.snap_on()); });
    make_button(second, "Элементы", 118, [this] { show(ELEMENTS); });
    make_button(second, "Профили", 110, [this] { show(PROFILES); });
    make_button(second, "По умолчанию", 140, [this] { draft_.reset_all(); });
}

void HudEditorBar::make_profiles(Column& page) {
    int number = 0;
    for (Slot& slot : slots_) {
        // A copy for each slot, as the buttons outlive the loop. The numbers start at 1, and
        // `show` counts in the same way.
        const int id = ++number;
        auto& row = page.make<Row>(GAP);
        slot.title = &make_label(row, "", 18, 220, TEXT);
        slot.load = &make_button(row, "Загрузить", 140, [this, id] {
            draft_.load_profile(id);
            show(TOOLS);
        });
        make_button(row, "Сохранить сюда", 170, [this, id] {
            draft_.save_profile(id);
            // Showing the page again updates the title of the slot and enables its button for
            // loading.
            show(PROFILES);
        });
    }
    make_button(page.make<Row>(), "Назад", 160, [this] { show(TOOLS); });
}

void HudEditorBar::fill_elements() {
    constexpr int COLUMNS = 4, LINES = 3;
    constexpr float WIDTH = 168;
    elements_->free_children();
    // These entries point to the buttons just freed, and `refresh` goes through them, so they have
    // to go together.
    element_buttons_.clear();
    auto& area = elements_->make<ScrollArea>();
    // Room for 4 columns and 3 lines: 4 * (168 + 5) + 24 = 716 wide and 3 * (44 + 5) = 147 high.
    // Further lines are reached by scrolling.
    area.set_min_size({COLUMNS * (WIDTH + GAP) + 24, LINES * (SIDE + GAP)});
    auto& grid = area.make<Grid>(COLUMNS, Vec2(GAP));

    std::vector<std::pair<std::string, std::string>> found;  // by title
    for (const auto& [id, placed] : draft_.layout().placed)
        if (placed.whole.empty()) found.emplace_back(placed.title, id);
    std::ranges::sort(found);
    for (const auto& [title, id] : found) {
        auto& button = make_button(grid, title, WIDTH, [this, id = id] {
            // `toggle_hidden` works on the selection, so the element has to be selected first; it
            // stays selected afterwards.
            draft_.select(id);
            draft_.toggle_hidden();
        });
        button.set_style(Measure::font_size, 16);
        button.set_ellipsis(true);
        button.set_translates(false);
        element_buttons_.push_back({&button, id});
    }
    auto& row = elements_->make<Row>(GAP);
    make_button(row, "Показать все", 170, [this] { draft_.show_all(); });
    make_button(row, "Назад", 160, [this] { show(TOOLS); });
}

void HudEditorBar::show(Page page) {
    page_ = page;
    // Built anew each time, so the list follows what is placed at that moment.
    if (page == ELEMENTS) fill_elements();
    for (std::size_t i = 0; i < pages_.size(); ++i) pages_[i]->set_visible(i == page && !folded_);
    fold_->set_text(folded_ ? "▼" : "▲");
    int number = 0;
    for (const Slot& slot : slots_) {
        const auto& i18n = service<I18n>();
        const bool has = draft_.has_profile(++number);
        slot.title->set_text(i18n.t("Профиль %d", number) +
                             (has ? "" : " (" + i18n.t("пусто") + ")"));
        slot.load->set_disabled(!has);
    }
}

void HudEditorBar::select_next(int step) {
    draft_.select_next(step);
    leave_free(draft_.placed());
}

void HudEditorBar::cancel() {
    constexpr int SURE_MS = 3000;
    const std::int64_t now = tree().clock().ms();
    // Without changes one press is enough. Otherwise the first press opens a span of 3 seconds:
    // after one at 10000 ms, a press at 12999 closes, while one at 13000 only opens a new span.
    // The old arrangement is not put back here but by the destructor of the draft.
    if (!draft_.is_changed() || now < cancel_until_) return done.emit();
    cancel_until_ = now + SURE_MS;
}

void HudEditorBar::refresh(bool faint) {
    const auto& i18n = service<I18n>();
    const HudPlaced* placed = draft_.placed();
    const std::string& id = draft_.selected();
    title_->set_text(placed ? hud_title(*placed, i18n) : i18n.t("Коснитесь элемента HUD"));
    hide_->set_text(placed && placed->hidden ? "Показать" : "Скрыть");
    hide_->set_disabled(!placed || !HudLayout::can_hide(id));
    cancel_->set_text(tree().clock().ms() < cancel_until_ ? "Точно?" : "Отмена");
    // Asked for even when nothing is placed, but the values are used only when something is.
    const HudPlace place = draft_.place();
    scale_->set_text(placed ? percent(i18n, "Размер %d%%", place.scale) : "Размер");
    alpha_->set_text(placed ? percent(i18n, "Видимость %d%%", place.alpha) : "Видимость");
    parts_->set_text(draft_.layout().edit_parts ? "Кнопки: по одной" : "Кнопки: группой");
    snap_->set_text(draft_.profiles.snap_on() ? "Привязка: вкл" : "Привязка: выкл");
    for (const auto& [button, element] : element_buttons_) {
        const HudPlaced* shown = draft_.layout().placed.find(element);
        // An element of the list may have lost its place since; its button then keeps its last
        // text.
        if (!shown) continue;
        button->set_text((shown->hidden ? "✕ " : "") + shown->title);
        button->tint.a = shown->hidden ? 0.45f : 1;
    }
    tint.a = faint ? 0.25f : 1;
    // Done every frame, as the bar can get outside by a drag or by growing when another page
    // opens.
    const Rect inside = rect().clamped_into(parent_control()->area());
    if (inside != rect()) set_position(inside.at);
}

void HudEditorBar::leave_free(const HudPlaced* placed) {
    constexpr float MARGIN = 8;
    if (!placed || !placed->rect.overlaps(rect())) return;
    const Vec2 screen = parent_control()->size(), room = screen - size();
    // Takes the first free spot. The present x comes first at each height, so the bar moves
    // straight up or down if that is enough. With a screen of 1000 by 500 and a bar of 700 by 200,
    // the heights tried are 180, 8, 292 and 150. If the element overlaps all of them, the bar
    // stays where it is.
    for (const float y : {0.36f * screen.y, MARGIN, room.y - MARGIN, room.y / 2})
        for (const float x : {position().x, room.x / 2, MARGIN, room.x - MARGIN})
            if (!placed->rect.overlaps({{x, y}, size()})) return set_position({x, y});
}

}  // namespace kv
