/*
 * Settles which link or button of a page a finger meets, and paints them as their look of the
 * moment asks. The hit test reaches beyond the face by its pad and lets the nearest face win where
 * pads overlap. Both kinds of drawing end in draw_line(), which sets one line of text at middle
 * height; a button first works out a font size that fits its face.
 */
#include "pages/page_buttons.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "engine/ui/ui.h"

namespace kv {
namespace {

constexpr float LEAST_FONT_SIZE = 8;

bool is_down(Box box) { return box == Box::pressed || box == Box::hover_pressed; }

}  // namespace

bool PagePress::contains(Vec2 local) const {
    if (!area().grown(hit_pad).contains(local)) return false;
    const Vec2 point = position() + local;
    const auto distance = [&](const Rect& face) {
        return glm::distance(point, face.nearest(point));
    };
    const float own = distance(rect());
    // Only reached beside the face. With this face 3 away and a padded neighbour 2 away, the
    // neighbour wins; at equal distances both accept. The element meets itself among the children,
    // which does no harm, as its distance isn't below its own. The cast needs each child of the
    // parent to be a Control.
    return own == 0 || std::ranges::none_of(parent()->children(), [&](const auto& node) {
               const auto& other = static_cast<const Control&>(*node);
               return other.rect().grown(other.hit_pad).contains(point) &&
                      distance(other.rect()) < own;
           });
}

PageLink::PageLink(std::string text, float font_size, Colour colour)
    : PagePress(std::move(text)), font_size_(font_size), colour_(colour) {}

void PageLink::draw(Canvas& canvas) {
    constexpr Colour PRESSED = Colour::hex(0xc8defe), MARK = Colour::hex(0x79a8ec);
    const bool pressed = is_down(look().box);
    if (pressed)
        canvas.box(area(), {.fill = MARK.with_alpha(0.25f),
                            .border = MARK.with_alpha(0.7f),
                            .border_width = {0, 0, 0, 1}});
    draw_line(canvas, area(), text(), {.size = font_size_, .colour = pressed ? PRESSED : colour_});
}

PageButton::PageButton(std::string text, float font_size, Faces faces)
    : PagePress(std::move(text)), font_size_(font_size), faces_(std::move(faces)) {
    clips = true;
}

void PageButton::draw(Canvas& canvas) {
    // Without a picture for the pressed state the normal one stays; without that, the style draws
    // the face.
    const TexturePtr& face = is_down(look().box) && faces_.pressed ? faces_.pressed : faces_.normal;
    if (face)
        canvas.texture(face, area());
    else
        style(look().box)->draw(canvas, area());

    TextStyle letters = text_style(look().text);
    Fonts& fonts = canvas.fonts();
    const float width = fonts.width(text(), 1), height = fonts.line_height(1);
    const Vec2 room = size() - Vec2(4, 2);
    // Measured at size 1, so a division gives the largest size that fits: a text 4 wide in a room
    // of 40 may have 10. An empty text has no width to divide by and ends at the least size.
    letters.size = std::max(
        LEAST_FONT_SIZE, std::min({font_size_, width > 0 ? room.x / width : 0, room.y / height}));
    draw_line(canvas, area(), text(), letters, Align::centre);
}

void draw_line(Canvas& canvas, const Rect& area, const std::string& text, const TextStyle& style,
               Align align) {
    const Fonts& fonts = canvas.fonts();
    // From the middle down to the baseline: an ascent of 9 and a descent of 3 put it 3 lower.
    const float down = (fonts.ascent(style.size) - fonts.descent(style.size)) / 2;
    const float width = align == Align::start ? 0 : area.size.x;  // else the end may be cut off
    canvas.text({area.at.x, area.centre().y + down}, text, style, width, align);
}

}  // namespace kv
