/*
 * Draws one party member as a row: class tag, name, three bars, an assist button and his effects.
 * The constructor builds the controls and sorts touches into short and long presses, then show(),
 * show_effects() and mark() fill them, each on its own so that one kind of news leaves the rest
 * untouched. The row decides nothing about the party; it emits signals, and Party acts on them.
 */
#include "social/party_line.h"

#include <algorithm>

#include "engine/base/fill.h"
#include "engine/base/tree.h"
#include "engine/ui/label.h"
#include "kit/effect_row.h"
#include "kit/palette.h"
#include "kit/peoples.h"
#include "kit/stat_bar.h"
#include "kit/ui_style.h"

namespace kv {
namespace {

constexpr Colour ASSIST = Colour::hex(0x4fd1ff);

struct Sizes {
    float width, row, name, tag, effect, sight, font, tag_font, thin, thick;
};
// Indexed by Look::big, so the small set must come first and the large one second.
constexpr Sizes SIZES[]{{340, 25, 92, 36, 17, 30, 13, 11, 4, 9},
                        {420, 40, 118, 46, 24, 42, 17, 14, 7, 14}};

// A cross-hair: whose target the player takes over.
struct AssistButton : Button {
    using Button::Button;
    void draw(Canvas& canvas) override {
        // Drawn from the button's size, so it fits both sets: at 30 by 23 the radius is 0.32 * 23,
        // about 7.4, and each stroke crosses the ring from 3 inside to 3 outside.
        const Vec2 middle = size() / 2.0f;
        const float radius = 0.32f * std::min(size().x, size().y);
        const Colour colour = is_on() ? ASSIST : GOLD.with_alpha(0.45f);
        if (is_on()) canvas.disc(middle, radius + 2, ASSIST.with_alpha(0.18f));
        canvas.ring(middle, radius, colour, 1.5f, 24);
        canvas.disc(middle, 1.6f, colour);
        for (const Vec2 way : {Vec2(0, -1), Vec2(0, 1), Vec2(-1, 0), Vec2(1, 0)})
            canvas.line(middle + way * (radius - 3), middle + way * (radius + 3), colour, 1.5f);
    }
};

// Healers are green, those who lift others' spirits blue.
Colour tag_colour(std::int32_t class_id) {
    constexpr std::int32_t GREEN[]{15, 16, 97, 29, 30, 105, 42, 43, 112},
        BLUE[]{17, 98, 21, 100, 34, 107, 51, 115, 52, 116};
    if (std::ranges::count(GREEN, class_id)) return Colour::hex(0x7fe08a);
    return std::ranges::count(BLUE, class_id) ? Colour::hex(0x8fc8ff) : GOLD.with_alpha(0.8f);
}

}  // namespace

PartyLine::PartyLine(const Party::Member& member, const Party::Look& look)
    : Row(4), obj(member.obj) {
    const Sizes& size = SIZES[look.big];
    // The row gets an empty task, as its press is handled by the signals below, which can tell a
    // tap from a hold.
    body_ = &make<ListRow>(Task(), size.row);
    body_->set_min_size({size.width, size.row});
    body_->set_sizing({Fill::start, Fill::centre});
    // The timer runs from the touch; if the row is still held after 0.45 s, it counts as a long
    // press.
    body_->down.connect(*this, [this] {
        constexpr double HOLD = 0.45;
        hold_ = after(HOLD, [this] {
            if (body_->held()) held.emit();
        });
    });
    // A timer still running means the hold has not fired, so a long press does not select as well.
    // This needs `pressed` to come before `up`, which stops the timer.
    body_->pressed.connect(*this, [this] {
        if (hold_.running()) chosen.emit();
    });
    body_->up.connect(*this, [this] { hold_.stop(); });

    Row& content = body_->content;
    content.set_gap(4);
    tag_ = &content.make<Label>("", size.tag_font, GOLD);
    tag_->set_min_size({size.tag, 0});
    name_ = &content.make<Label>("", size.font, TEXT);
    name_->set_min_size({size.name, 0});
    name_->set_ellipsis(true);
    auto& bars = expand(content.make<Column>(1, Align::centre));
    const auto bar = [&bars](Colour colour, float height) {
        auto& made = bars.make<StatBar>(colour);
        made.set_text("-");
        made.set_min_size({0, height});
        return &made;
    };
    cp_ = bar(UiStyle::CP, size.thin);
    hp_ = bar(UiStyle::HP, size.thick);
    mp_ = bar(UiStyle::MP, size.thin);
    sight_ = &content.make<AssistButton>("", [this] { assist.emit(); });
    sight_->set_min_size({size.sight, size.row - 2});
    sight_->set_tooltip("Автоассист");
    effects_ = &make<EffectRow>(size.effect);
    effects_->most = 9;
    effects_->set_sizing({Fill::start, Fill::centre});
}

void PartyLine::show(const Party::Member& member) {
    const std::string title = peoples::class_title(*this, member.class_id);
    name_->set_text(as_is(member.name));
    tag_->set_text(as_is(std::string(peoples::class_tag(member.class_id))));
    tag_->set_colour(tag_colour(member.class_id));
    body_->set_tooltip(fill("%d %s", member.level, title));
    // A maximum of zero hides this bar instead of showing it empty.
    cp_->set_visible(member.max_cp > 0);
    cp_->set_value(member.cp, member.max_cp);
    hp_->set_value(member.hp, member.max_hp);
    mp_->set_value(member.mp, member.max_mp);
}

// Filters by the chosen kind; with Effects::none nothing passes and the row of effects is hidden.
void PartyLine::show_effects(const Party::Member& member, Party::Effects which) {
    // Those that a party waits for, good as they are.
    constexpr std::int32_t AWAITED[]{1323, 1410, 438};
    std::vector<LastingEffect> shown, first;
    for (const LastingEffect& effect : member.effects) {
        const bool awaited = std::ranges::count(AWAITED, effect.skill) > 0;
        const bool harmful = effect.kind == LastingEffect::harmful;
        if (which == Party::Effects::good && !harmful) shown.push_back(effect);
        // The awaited ones show among the harmful too, and ahead of them: a harmful 5001 followed
        // by a good 438 comes out as 438, 5001. In front they are less likely to fall beyond the
        // limit of nine set in the constructor.
        if (which == Party::Effects::harmful && (harmful || awaited))
            (awaited ? first : shown).push_back(effect);
    }
    shown.insert(shown.begin(), first.begin(), first.end());
    effects_->show(shown);
    effects_->set_visible(!shown.empty());
}

// Leader, target and assisted can all hold at once, so each has its own sign: the name's colour,
// the strong gold border, and the thick edge with the lit cross-hair. The target's gold wins over
// the assist colour, but the thick edge remains.
void PartyLine::mark(bool leader, bool target, bool assisted) {
    name_->set_colour(leader ? GOLD : TEXT);
    sight_->set_on(assisted);
    const auto box = [&](float light) {
        return flat_box(
            {.fill = Colour(0.12f, 0.11f, 0.13f, 0.6f).lightened(light),
             .border = assisted && !target ? ASSIST : GOLD.with_alpha(target ? 0.85f : 0.1f),
             .border_width = {assisted ? 3.0f : 1.0f, 1, 1, 1},
             .radius = {4, 4, 4, 4}},
            {6, 1, 4, 1});
    };
    // Each state is set, since a state left out would keep its former frame after the target moves
    // on.
    for (const Box state : {Box::normal, Box::hover}) body_->set_style(state, box(0));
    for (const Box state : {Box::pressed, Box::hover_pressed}) body_->set_style(state, box(0.2f));
}

}  // namespace kv
