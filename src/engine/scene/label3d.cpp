/*
 * Lays text out line by line as glyph rectangles centred on the node's origin, measured in font
 * pixels and then scaled to scene units. The setters return early when nothing differs and
 * otherwise report through content_changed(). What draw() appends follows from the stored text,
 * the look and the Glyphs service.
 */
#include "engine/scene/label3d.h"

#include <algorithm>

#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "engine/render/glyphs.h"

namespace kv {
namespace {

constexpr std::size_t MOST = 300;  // characters: nobody reads more in the air

}  // namespace

Label3D::Label3D(const std::string& text, const Look& look)
    : Billboard(LABEL_3D), text_(text::cut(text, MOST)), look_(look) {}

void Label3D::set_text(std::string text) {
    text = text::cut(text, MOST);
    // Compared after the cut, so a difference beyond the limit counts as none.
    if (text == text_) return;
    text_ = std::move(text);
    content_changed();
}

void Label3D::set_look(const Look& look) {
    if (look == look_) return;
    look_ = look;
    content_changed();
}

std::unique_ptr<Node> Label3D::twin() const {
    return alike(std::make_unique<Label3D>(text_, look_));
}

bool Label3D::draw(std::vector<Part>& parts) {
    auto& glyphs = service<Glyphs>();
    // Near by letters are larger than their size says, so they are made finer.
    constexpr float FINE = 56;
    // The two factors cancel out: size 28 gives finer 2, so letters are set at 56 with half the
    // pixel size and cover the same area. From 56 upwards it stays 1.
    const float finer = std::max(FINE / look_.text.size, 1.0f), pixel = look_.pixel / finer;
    TextStyle style = look_.text;
    style.size *= finer;
    style.outline *= finer;
    const float line_height = glyphs.line_height(style.size, style.face);
    const auto lines = static_cast<float>(1 + std::ranges::count(text_, '\n'));
    // Down is positive here: the block's top lies half its height above the origin, and the first
    // baseline one ascent below that.
    float baseline = glyphs.ascent(style.size, style.face) - line_height * lines / 2;

    std::vector<Glyph> letters;
    const auto place = [&](std::string_view line, float outline, Colour colour, int priority) {
        letters.clear();
        const float start = -glyphs.width(line, style.size, style.face) / 2;
        glyphs.place({start, baseline}, line, style.size, style.face, outline, letters);
        for (const auto& [picture, area] : letters)
            parts.push_back({picture, {area.at * pixel, area.size * pixel}, colour, priority});
    };
    for (std::string_view rest = text_; !rest.empty(); baseline += line_height) {
        const std::string_view line = rest.substr(0, rest.find('\n'));
        if (style.outline > 0)
            place(line, style.outline, style.outline_colour, look_.outline_priority);
        place(line, 0, style.colour, look_.priority);
        // The last line may have no newline after it; without the minimum the prefix would be
        // longer than what is left.
        rest.remove_prefix(std::min(line.size() + 1, rest.size()));
    }
    return look_.depth_test;
}

}  // namespace kv
