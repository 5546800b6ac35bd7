/*
 * Keeps styled text as paragraphs and breaks them into lines for a width. `append` joins the texts
 * of the runs and notes where each look ends; `wrap` then cuts every line into parts, one for each
 * look on it, with their places inside the paragraph. Drawing, measuring and finding links read
 * those parts, so `wrap` has to come first. Places are relative to the paragraph, which lets
 * others be removed before it without wrapping again.
 */
#include "engine/render/runs.h"

#include <algorithm>
#include <utility>

namespace kv {
namespace {

constexpr float LINE_GAP = 1;

}  // namespace

// The runs "ab\ncd" and "e" give two paragraphs, "ab" and "cde", the second with looks that end at
// 2 and 3. Without any run there is still one empty paragraph.
void Paragraphs::append(std::span<const TextRun> runs) {
    Paragraph* paragraph = &paragraphs_.emplace_back();
    for (const TextRun& run : runs) {
        const TextStyle style{
            .size = run.size, .colour = run.colour, .face = run.bold ? Face::bold : Face::regular};
        std::string_view rest = run.text;
        for (bool more = true; more;) {
            const std::size_t end = rest.find('\n');
            more = end != rest.npos;
            paragraph->text += rest.substr(0, end);
            // Empty pieces get a look as well: it gives a blank line its height.
            paragraph->looks.push_back({style, run.link, paragraph->text.size()});
            if (!more) break;
            paragraph = &paragraphs_.emplace_back();
            rest.remove_prefix(end + 1);
        }
    }
}

void Paragraphs::remove_first(std::size_t count) {
    paragraphs_.erase(paragraphs_.begin(), paragraphs_.begin() + std::min(count, this->count()));
}

void Paragraphs::remove_last(std::size_t count) {
    paragraphs_.resize(this->count() - std::min(count, this->count()));
}

void Paragraphs::wrap(Fonts& fonts, float width) {
    // A changed width makes all lines outdated. Otherwise `lines == 0` marks the paragraphs never
    // wrapped, since wrapping yields at least one line even for empty text.
    const bool all = std::exchange(width_, width) != width;
    for (Paragraph& paragraph : paragraphs_)
        if (all || paragraph.lines == 0) wrap(paragraph, fonts);
}

std::size_t Paragraphs::lines() const {
    std::size_t lines = 0;
    for (const Paragraph& paragraph : paragraphs_) lines += paragraph.lines;
    return lines;
}

Vec2 Paragraphs::size() const {
    Vec2 size{0, 0};
    for (const Paragraph& paragraph : paragraphs_)
        size = {std::max(size.x, paragraph.size.x), size.y + paragraph.size.y};
    return size;
}

void Paragraphs::draw(Canvas& canvas, const Rect& area, float scrolled, float outline) const {
    // The top left corner of the current paragraph on the canvas; scrolling moves it up.
    Vec2 at = area.at - Vec2(0, scrolled);
    for (const Paragraph& paragraph : paragraphs_) {
        for (const Part& part : paragraph.parts) {
            if (!part.area.moved(at).overlaps(area)) continue;
            TextStyle style = paragraph.looks[part.look].style;
            style.outline = outline;
            canvas.text(at + Vec2(part.area.at.x, part.baseline),
                        std::string_view(paragraph.text).substr(part.start, part.end - part.start),
                        style);
        }
        at.y += paragraph.size.y;
    }
}

std::string_view Paragraphs::link_at(Vec2 point) const {
    for (const Paragraph& paragraph : paragraphs_) {
        for (const Part& part : paragraph.parts)
            if (part.area.contains(point)) return paragraph.looks[part.look].link;
        // Moves the point into the coordinates of the next paragraph, where its parts have their
        // places.
        point.y -= paragraph.size.y;
    }
    return {};
}

void Paragraphs::wrap(Paragraph& paragraph, Fonts& fonts) const {
    paragraph.parts.clear();
    paragraph.lines = 0;
    paragraph.size = {0, 0};
    const std::string_view text = paragraph.text;
    std::string_view rest = text;
    // The test comes last so that an empty paragraph gets its one blank line.
    do {
        // Worked out from what is left, so it stays right whatever `take_line` removes from
        // `rest`.
        const std::size_t start = text.size() - rest.size();
        const float x = start > 0 ? indent : 0;
        const auto line = take_line(rest, fit(paragraph, start, fonts, width_ - x));
        add_line(paragraph, x, start, start + line.size(), fonts);
    } while (!rest.empty());
}

// How many bytes from `start` on have room on one line.
std::size_t Paragraphs::fit(const Paragraph& paragraph, std::size_t start, Fonts& fonts,
                            float room) {
    // Goes through the looks from `start` on, each measured in its own style. With room for 100
    // and a first piece 60 wide, the second is tried with 40. The first piece that doesn't fit
    // whole ends the search.
    std::size_t at = start;
    for (const auto& [style, link, end] : paragraph.looks) {
        // Looks that ended before this line, and empty ones.
        if (end <= at) continue;
        const auto part = std::string_view(paragraph.text).substr(at, end - at);
        const std::size_t fits = fonts.fit(part, style.size, room, style.face);
        at += fits;
        if (fits < part.size()) break;
        room -= fonts.width(part, style.size, style.face);
    }
    return at - start;
}

void Paragraphs::add_line(Paragraph& paragraph, float x, std::size_t start, std::size_t end,
                          Fonts& fonts) {
    const std::size_t first = paragraph.parts.size();
    float ascent = 0, height = 0;
    std::size_t at = start;
    for (std::size_t i = 0; i < paragraph.looks.size(); ++i) {
        const auto& [style, link, look_end] = paragraph.looks[i];
        const std::size_t stop = std::min(look_end, end);
        // For a line from 10 to 20 and looks ending at 5, 14 and 30, the first is skipped and the
        // others give the parts 10 to 14 and 14 to 20. A blank line has `start == end` and skips
        // none, so that its looks still set the height.
        if (stop <= at && start < end) continue;
        const auto text = std::string_view(paragraph.text).substr(at, stop - at);
        const float width = fonts.width(text, style.size, style.face);
        paragraph.parts.push_back({i, at, stop, {{x, paragraph.size.y}, {width, 0}}, 0});
        ascent = std::max(ascent, fonts.ascent(style.size, style.face));
        height = std::max(height, fonts.line_height(style.size, style.face) + LINE_GAP);
        x += width;
        at = stop;
    }
    // Height and ascent are known only after the whole line has been measured. All its parts then
    // share them, so letters of different sizes stand on one baseline.
    for (std::size_t i = first; i < paragraph.parts.size(); ++i) {
        paragraph.parts[i].area.size.y = height;
        paragraph.parts[i].baseline = paragraph.size.y + ascent;
    }
    ++paragraph.lines;
    paragraph.size = {std::max(paragraph.size.x, x), paragraph.size.y + height};
}

}  // namespace kv
