/*
 * Lays out a character's name with its title, crests and war mark, all measured in pixels of the
 * name's text and turned into metres by PIXEL. Setters store the new state and, once the plate is
 * in the tree, lay out again what depends on it; before that they only store, and `ready()` does
 * the first layout. Title and signs are child nodes made when first needed. Height is kept as a
 * usual place plus `risen_` minus `sunk_`, so growing and sitting down can change independently.
 */
#include "kit/name_plate.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/base/tree.h"
#include "engine/render/glyphs.h"
#include "engine/scene/sprite3d.h"
#include "kit/crests.h"
#include "kit/settings_ui.h"
#include "kit/ui_tex.h"
#include "net/actor_info.h"

namespace kv {
namespace {

// In pixels of the name's text.
constexpr float NAME_SIZE = 28, TITLE_SIZE = 24;
constexpr float TITLE_UP = 30, NPC_TITLE_DOWN = 34;
constexpr float CREST_HEIGHT = 22, MARK_HEIGHT = 20;

constexpr float LINE_HEIGHT = 1.2f;  // of text, for its size

// The lowest byte is red: 0x0000FF gives {1, 0, 0}.
Colour colour_of_bgr(std::int32_t colour) {
    const auto part = [&](int shift) { return static_cast<float>(colour >> shift & 255) / 255; };
    return {part(0), part(8), part(16)};
}

std::string_view war_picture(std::int32_t relation) {
    constexpr std::int32_t BOTH_SIDES = 0x8000, ONE_SIDE = 0x10000;
    // Both bits may be set at once; the mark for both sides then wins.
    if (relation & BOTH_SIDES) return "zrui_ch3.pledge.war_double";
    return relation & ONE_SIDE ? "zrui_ch3.pledge.war_single" : "";
}

float width_at(float height, Vec2 picture) { return height * picture.x / picture.y; }

constexpr float OUTLINE = 8;  // of the name

Label3D::Look look_of(float size, float outline, Colour colour) {
    return {.text = {.size = size, .colour = colour, .outline = outline},
            .pixel = NamePlate::PIXEL};
}

}  // namespace

Colour title_colour(std::int32_t colour) {
    constexpr std::int32_t USUAL = 0xFFFF77;
    return colour <= 0 || colour == USUAL ? Colour{1, 1, 0.6f} : colour_of_bgr(colour);
}

// The first rule that applies decides: karma, then the PvP flag, then a name colour of its own,
// and only a plain white name is tinted by recommendations.
Colour name_colour(const Repute& repute) {
    if (repute.karma > 0) return {1, 0.28f, 0.25f};
    if (repute.pvp_flag != 0) return {0.78f, 0.45f, 1};
    constexpr std::int32_t PLAIN = 0xFFFFFF;
    if ((repute.name_color & PLAIN) != PLAIN || repute.recommendations <= 0)
        return colour_of_bgr(repute.name_color);
    const int blue = std::min(repute.recommendations, 255);
    // Takes from red, the lowest byte, and half as much from green: 100 recommendations give red
    // 155, green 205, blue 255. The cap of 255 keeps the subtraction from borrowing from the next
    // byte.
    return colour_of_bgr(PLAIN - blue - (blue / 2 << 8));
}

NamePlate::NamePlate(const std::string& name) : Label3D(name, look_of(NAME_SIZE, OUTLINE, WHITE)) {
    set_sight(SIGHT);
}

void NamePlate::ready() {
    // Crests arrive for everyone, so only news of an id that this plate shows leads to a new
    // layout.
    service<Crests>().arrived.connect(*this, [this](Crests::News news, std::int32_t id) {
        if (news == Crests::News::clan_crest
                ? id == clan_.crest
                : news == Crests::News::ally_crest && id == clan_.ally_crest)
            show_crests();
    });
    service<SettingsUi>().value_changed.connect(
        *this, [this](const std::string&) { set_visible(is_wanted()); });
    set_visible(is_wanted());
    arrange();
}

bool NamePlate::is_wanted() const { return service<SettingsUi>().value("names").as_bool(); }

// --- what it says ---

void NamePlate::rename(std::string name) {
    set_text(std::move(name));
    // The crests hang on the left edge of the name, which moves with its width.
    if (in_tree()) show_crests();
}

void NamePlate::set_colour(Colour colour) {
    Look now = look();
    now.text.colour = colour;
    set_look(now);
}

void NamePlate::set_title(std::string title) {
    // Goes through a copy, so that `set_clan()` can still compare the old plate with the new one.
    ClanPlate plate = clan_;
    plate.title = std::move(title);
    set_clan(plate);
}

void NamePlate::set_clan(const ClanPlate& plate) {
    const bool changes = std::exchange(clan_, plate) != plate;
    if (!in_tree()) return;
    if (changes)
        arrange();
    else
        show_crests();  // the server may have left a request unanswered
}

void NamePlate::set_relation(std::int32_t relation) {
    if (std::exchange(relation_, relation) != relation && in_tree()) arrange();
}

void NamePlate::set_far(bool far) {
    if (std::exchange(far_, far) == far) return;
    Look plain = look();
    plain.text.outline = far ? 0 : OUTLINE;
    set_look(plain);
    // The cast is unchecked: whatever is made as a child of a plate must be a Node3D.
    for (const auto& extra : children()) static_cast<Node3D&>(*extra).set_visible(!far);
}

void NamePlate::stand_on(float feet, double height) {
    // Includes what `rise()` and `sink()` have done so far, because those two move the plate only
    // by the difference to their last value.
    set_position({0, feet + static_cast<float>(height) + 0.1f + risen_ - sunk_, 0});
}

void NamePlate::rise(float above) {
    // With `risen_` at 0.2, a call with 0.5 moves the plate up by 0.3; repeating it moves nothing.
    set_position(position() + Vec3(0, above - std::exchange(risen_, above), 0));
}

void NamePlate::sink(float below, float share) {
    // Meant for repeated calls: towards 0.4 with a share of 0.25 it sinks to 0.1, then to 0.175.
    // Steps under a millimetre are left out, so the movement comes to rest.
    const float next = std::lerp(sunk_, below, share);
    if (std::abs(next - sunk_) < 0.001f) return;
    set_position(position() - Vec3(0, next - std::exchange(sunk_, next), 0));
}

float NamePlate::top() const {
    const float name = NAME_SIZE * LINE_HEIGHT / 2;
    // A title above the name raises this from 16.8 to 44.4 pixels; an NPC's title lies below and
    // counts in `room()` instead.
    return clan_.title.empty() || clan_.npc ? name : TITLE_UP + TITLE_SIZE * LINE_HEIGHT / 2;
}

Rect NamePlate::room() const {
    // The name is centred, so the wider of the two texts gives half the width. An NPC with a title
    // reaches 16.8 + 34 = 50.8 pixels down.
    const float half = std::max(box().most.x, title_ ? title_->box().most.x : 0),
                low = NAME_SIZE * LINE_HEIGHT / 2 + (clan_.npc && title_ ? NPC_TITLE_DOWN : 0);
    return {{-half, -low * PIXEL}, {2 * half, (top() + low) * PIXEL}};
}

// --- around the name ---

void NamePlate::arrange() {
    show_title();
    show_war_mark();
    show_crests();
}

void NamePlate::show_title() {
    // Without a title no label is made, but one that exists stays and takes the empty text.
    if (!title_) {
        if (clan_.title.empty()) return;
        title_ = &make<Label3D>();
        title_->set_sight(SIGHT);
        title_->set_offset({0, (clan_.npc ? -NPC_TITLE_DOWN : TITLE_UP) * PIXEL});
    }
    const Colour colour = title_colour(clan_.title_color);
    title_->set_text(clan_.title);
    title_->set_look(clan_.npc ? look_of(NAME_SIZE, OUTLINE, colour)
                               : look_of(TITLE_SIZE, 7, colour));
}

void NamePlate::show_war_mark() {
    auto& pictures = service<UiTex>();
    const auto name = war_picture(relation_);
    const auto* picture = name.empty() ? nullptr : pictures.find(name);
    if (!picture) return remove(WAR);
    const float title = service<Glyphs>().width(clan_.title, TITLE_SIZE);
    // `put()` wants the right edge. Without a title, half the mark's width centres it over the
    // name; otherwise it ends 4 pixels left of the title.
    const float right =
        clan_.title.empty() ? width_at(MARK_HEIGHT, picture->used) / 2 : -title / 2 - 4;
    put(WAR, pictures.named_texture(name), picture->used, MARK_HEIGHT, right, TITLE_UP);
}

void NamePlate::show_crests() {
    auto& crests = service<Crests>();
    // Starts 6 pixels left of the name and moves further left with each crest shown. For a name
    // 100 wide the clan's crest ends at -56 and, if it is 22 wide, the ally's at -80. A missing
    // clan crest leaves its place to the ally's.
    float right = -service<Glyphs>().width(text(), NAME_SIZE) / 2 - 6;
    const auto show = [&](Sign sign, const TexturePtr& crest) {
        if (!crest) return remove(sign);
        put(sign, crest, crest->size(), CREST_HEIGHT, right, 0);
        right -= width_at(CREST_HEIGHT, crest->size()) + 2;
    };
    show(CLAN, clan_.clan_id ? crests.tex(clan_.crest, CrestOf::clan) : nullptr);
    show(ALLY, clan_.ally_id ? crests.tex(clan_.ally_crest, CrestOf::alliance) : nullptr);
}

void NamePlate::put(Sign sign, TexturePtr picture, Vec2 picture_size, float height, float x,
                    float y) {
    Sprite3D*& sprite = signs_[sign];
    if (!sprite) {
        sprite = &make<Sprite3D>();
        sprite->set_sight(SIGHT);
    }
    sprite->set_texture(std::move(picture));
    // Scales any picture to the wanted height: one of 12 pixels shown 22 high gets 22 / 12 of
    // PIXEL. The offset below is that of the centre, hence half the width is taken from the right
    // edge.
    sprite->set_look({.pixel = height / picture_size.y * PIXEL, .priority = 1});
    sprite->set_offset(Vec2(x - width_at(height, picture_size) / 2, y) * PIXEL);
}

void NamePlate::remove(Sign sign) {
    // The slot is emptied before the sprite is freed, so a later `put()` makes a new one. An empty
    // slot is left as it is.
    if (auto* sprite = std::exchange(signs_[sign], nullptr)) sprite->free_now();
}

// --- the player's own ---

void OwnNamePlate::set_player(const UserInfo& info, float feet) {
    constexpr double METRES = 0.02;  // of a server unit, which the height of the body has
    rename(info.name);
    set_colour(name_colour({info.karma, info.pvp_flag, info.name_color, info.rec_have}));
    set_clan(ClanPlate(info));
    // A height of 24 server units gives 0.48 metres; the limits keep odd values from putting the
    // name in the ground or out of sight.
    stand_on(feet, std::clamp(info.col_height * METRES, 0.2, 6.0));
}

bool OwnNamePlate::is_wanted() const {
    return NamePlate::is_wanted() && service<SettingsUi>().value("self_name").as_bool();
}

}  // namespace kv
