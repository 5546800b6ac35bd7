/*
 * Shows what a character said last on a dark round box with a pointer, above its name plate, and
 * removes it after `SECONDS`. `say` cleans the message and finds or makes the character's bubble;
 * `put` wraps the words, measures the body around them and starts the timer; `draw` builds the
 * body from one small picture that the bubbles share. Lengths are in pixels of the text until
 * `NamePlate::PIXEL` turns them into metres.
 */
#include "kit/speech_bubble.h"

#include <algorithm>
#include <cmath>

#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "engine/render/glyphs.h"
#include "kit/name_plate.h"
#include "kit/ui_draw.h"

namespace kv {
namespace {

// In pixels of the text.
constexpr float FONT_SIZE = 22, MOST_WIDTH = 230;
constexpr Vec2 PADDING{8, 5};
constexpr float RADIUS = 6, TAIL = 7, GAP = 4;
// Corner, middle and corner, one radius each, which `draw` cuts apart again.
constexpr float SIDE = 3 * RADIUS;  // of the body in the picture

constexpr float DENSITY = 2;  // pixels of the picture for one of the text

// A body that is all corners, and the pointer below it. Shared by all bubbles there are.
TexturePtr bubble_picture() {
    // Held weakly: the picture goes with the last bubble that uses it, and the next one paints it
    // anew.
    static std::weak_ptr<const Texture> shared;
    if (auto known = shared.lock()) return known;
    constexpr Colour GROUND = BLACK.with_alpha(0.6f);
    UiDraw picture({SIDE, SIDE + TAIL}, DENSITY);
    picture.fill_round_rect({{0, 0}, Vec2(SIDE)}, RADIUS, GROUND);
    const float middle = SIDE / 2;
    picture.fill_polygon({{middle - TAIL, SIDE}, {middle + TAIL, SIDE}, {middle, SIDE + TAIL}},
                         GROUND);
    auto made = Texture::make(std::move(picture.image));
    shared = made;
    return made;
}

std::string wrapped(Fonts& fonts, std::string_view message) {
    constexpr std::size_t MOST = SpeechBubble::MOST_LINES;
    // One line more than is shown, only to learn whether the message goes on.
    const auto lines = fonts.wrap(message, FONT_SIZE, MOST_WIDTH, MOST + 1);
    std::string text;
    for (std::size_t i = 0; i < std::min(lines.size(), MOST); ++i) {
        if (i > 0) text += '\n';
        text += lines[i].text;
    }
    if (lines.size() <= MOST) return text;
    const float room = MOST_WIDTH - fonts.width("...", FONT_SIZE);
    const std::string_view last = lines[MOST - 1].text;
    // The last line is the end of `text`, so its whole length comes off and what fits beside the
    // dots goes back on. With 50 characters, 20 of them in the last line and 17 of those fitting,
    // 47 stay.
    text.resize(text.size() - last.size() + fonts.fit(last, FONT_SIZE, room));
    return text::trim(text) + "...";
}

float widest_line(Fonts& fonts, std::string_view text) {
    float width = 0;
    for (const auto& line : text::split(text, "\n"))
        width = std::max(width, fonts.width(line, FONT_SIZE));
    return width;
}

}  // namespace

SpeechBubble::SpeechBubble() : text_(make<Label3D>()) {
    set_sight(NamePlate::SIGHT);
    text_.set_sight(NamePlate::SIGHT);
}

void SpeechBubble::say(Node3D& character, std::string_view message, Colour colour) {
    std::string line(message);
    // Breaks in the message become blanks, so that the wrapping alone decides how many lines there
    // are.
    std::ranges::replace_if(
        line, [](char c) { return c == '\r' || c == '\n' || c == '\t'; }, ' ');
    line = text::trim(line);
    // `put` needs the services and the clock of the tree, so a character outside of it says
    // nothing.
    if (line.empty() || !character.in_tree()) return;
    auto* bubble = character.child<SpeechBubble>();
    (bubble ? *bubble : character.make<SpeechBubble>()).put(line, colour);
}

void SpeechBubble::put(std::string_view message, Colour colour) {
    auto& fonts = service<Glyphs>();
    picture_ = bubble_picture();
    text_.set_text(wrapped(fonts, message));
    text_.set_look({.text = {.size = FONT_SIZE, .colour = colour},
                    .pixel = NamePlate::PIXEL,
                    .priority = 4,
                    .outline_priority = 3});
    const auto lines = static_cast<float>(1 + std::ranges::count(text_.text(), '\n'));
    // Rounded up before the padding comes on both sides: words 100.4 wide make a body of 101 + 16
    // = 117.
    body_ =
        glm::ceil(Vec2(widest_line(fonts, text_.text()), fonts.line_height(FONT_SIZE) * lines)) +
        PADDING * 2.0f;

    constexpr Vec3 WITHOUT_NAME{0, 0.35f, 0};
    const auto* plate = parent()->child<NamePlate>();
    set_position(plate ? plate->position() : WITHOUT_NAME);
    const float top = plate && plate->visible() ? plate->top() : 0;
    // The height of the body's middle: with a plate that ends at 20 and a body 36 high it is 20 +
    // 4 + 7 + 18 = 49 pixels.
    usual_ = (top + GAP + TAIL + body_.y / 2) * NamePlate::PIXEL;
    // New words keep the distance by which the bubble has already given way.
    rise(risen_);

    life_.stop();
    life_ = after(SECONDS, [this] { tree().dispose(take()); });  // or it would take new words
    content_changed();
}

// Leaves out `risen_`, so the answer stays the same however far the bubble has moved. For a middle
// at 49, a body of 36 and the pointer of 7, it reaches from 24 up to 67 pixels.
Rect SpeechBubble::room() const {
    const Vec2 size = (body_ + Vec2(0, TAIL)) * NamePlate::PIXEL;
    return {{-size.x / 2, usual_ + body_.y / 2 * NamePlate::PIXEL - size.y}, size};
}

void SpeechBubble::rise(float by) {
    risen_ = by;
    set_offset({0, usual_ + by});
}

bool SpeechBubble::draw(std::vector<Part>& parts) {
    // `from` is in units of the picture, `to` is measured from the upper left corner of the body
    // and moved so that the body's middle is the origin.
    const auto add = [&](const Rect& from, const Rect& to) {
        parts.push_back({Texture::part(picture_, {from.at * DENSITY, from.size * DENSITY}),
                         {(to.at - body_ / 2.0f) * NamePlate::PIXEL, to.size * NamePlate::PIXEL},
                         WHITE,
                         2});
    };
    // Three bands each way: the outer ones keep the radius, the middle one stretches. A body 100
    // wide is cut at 0, 6, 94 and 100.
    const Vec2 edges[]{{0, 0}, Vec2(RADIUS), body_ - RADIUS, body_};
    for (int y = 0; y < 3; ++y)
        for (int x = 0; x < 3; ++x) {
            const Vec2 from{edges[x].x, edges[y].y}, to{edges[x + 1].x, edges[y + 1].y};
            add({Vec2(x, y) * RADIUS, Vec2(RADIUS)}, {from, to - from});
        }
    // The pointer keeps its size and stays in the middle, however wide the body is.
    add({{SIDE / 2 - TAIL, SIDE}, {2 * TAIL, TAIL}},
        {{body_.x / 2 - TAIL, body_.y}, {2 * TAIL, TAIL}});
    return true;
}

}  // namespace kv
