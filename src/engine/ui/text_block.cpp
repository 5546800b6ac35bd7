/*
 * Looks up a phrase in the language of its owner, bounds its length, breaks it into lines and
 * measures or draws them. shown() keeps the result until set() brings another phrase or
 * language_changed() is called; measuring and drawing both go through it. The lines are views into
 * that kept string, so they are good only until it is made anew.
 */
#include "engine/ui/text_block.h"

#include <algorithm>
#include <unordered_set>
#include <utility>

#include "engine/base/text.h"
#include "engine/ui/ui.h"

namespace kv {
namespace {

// Players and servers may write anything. Each sign that is new has to be drawn: 20,000 different
// ones would hold the game for a second. No language needs as many in one text.
std::string bounded(std::string text) {
    constexpr std::size_t LONGEST = 20'000, MOST_SIGNS = 2000;
    // Counted in bytes: a sign takes at least one, so a text this short can't hold too many and
    // needs no set.
    if (text.size() <= MOST_SIGNS) return text;
    std::unordered_set<char32_t> signs;
    std::string_view rest = text;
    for (std::size_t length = 0; !rest.empty(); ++length) {
        // Taken before the next sign is read, so the cut falls in front of the sign that is too
        // much and never inside one. Of 20,001 signs the first 20,000 stay, followed by the
        // ellipsis.
        const std::size_t end = text.size() - rest.size();
        signs.insert(text::next(rest));
        if (length < LONGEST && signs.size() <= MOST_SIGNS) continue;
        text.resize(end);
        return text + "…";
    }
    return text;
}

}  // namespace

bool TextBlock::set(Phrase phrase) {
    if (phrase == phrase_) return false;
    phrase_ = std::move(phrase);
    looked_up_ = false;
    return true;
}

const std::string& TextBlock::shown(const Control& owner) {
    // The flag is set before the lookup, and later calls return the kept text whatever owner they
    // pass.
    if (!std::exchange(looked_up_, true))
        shown_ = bounded(
            phrase_.say([&owner](const std::string& text) { return owner.translated(text); }));
    return shown_;
}

// Without wrapping only line ends break the text.
std::vector<TextLine> TextBlock::lines(const Control& owner, const TextStyle& look, float width) {
    constexpr float NO_END = 1e9f;
    return owner.ui().fonts().wrap(shown(owner), look.size, wraps ? width : NO_END, most_lines,
                                   look.face);
}

float TextBlock::width(const Control& owner, const TextStyle& look) {
    if (wraps || ellipsis || phrase_.empty()) return 0;
    float width = 0;
    // The width of 0 is not used: text that wraps has returned above, so lines() takes NO_END.
    for (const auto& line : lines(owner, look, 0)) width = std::max(width, line.width);
    return width;
}

float TextBlock::height(const Control& owner, const TextStyle& look, float width) {
    // An empty text still takes the height of one line.
    const auto count = std::max<std::size_t>(1, lines(owner, look, width).size());
    return owner.ui().fonts().line_height(look.size, look.face) * static_cast<float>(count);
}

void TextBlock::draw(const Control& owner, Canvas& canvas, const Rect& area,
                     const TextStyle& look) {
    if (phrase_.empty()) return;
    Fonts& fonts = owner.ui().fonts();
    const auto all = lines(owner, look, area.size.x);
    // What lies behind the last line was left out because of most_lines. Spaces and line ends
    // alone don't count as unfinished.
    const auto rest = std::string_view(shown_).substr(all.back().text.end() - shown_.data());
    const bool unfinished = rest.find_first_not_of(" \n") != rest.npos;
    const float step = fonts.line_height(look.size, look.face);
    const float ascent = fonts.ascent(look.size, look.face);
    const float descent = fonts.descent(look.size, look.face);

    const float left_over = area.size.y - step * static_cast<float>(all.size());
    constexpr float SHARE_ABOVE[] = {0, 0.5f, 1};  // by Align
    Vec2 baseline = area.at;
    // Two lines of 20 in a height of 100 leave 60, of which 30 go above when centred; with an
    // ascent of 15 and a descent of 5 the first baseline is 15 lower, at 45. Text that is too high
    // makes the rest negative and, when centred, sticks out evenly at both ends.
    baseline.y +=
        left_over * SHARE_ABOVE[static_cast<int>(align_y)] + (step + ascent - descent) / 2;
    for (const auto& line : all) {
        std::string cut(line.text);
        // A line that is too wide is cut wherever it stands, but text left out is marked on the
        // last line only.
        if (ellipsis && (line.width > area.size.x || (unfinished && &line == &all.back()))) {
            const float room = area.size.x - fonts.width("…", look.size, look.face);
            cut.resize(fonts.fit(line.text, look.size, room, look.face));
            cut += "…";
        }
        canvas.text(baseline, cut, look, area.size.x, align_x);
        baseline.y += step;
    }
}

}  // namespace kv
