/*
 * Breaks text into lines: `wrap` splits it at line ends, asks `fit` how many bytes have room and
 * lets `take_line` cut there. The lines are views into the given text, which must outlive them.
 */
#include "engine/render/fonts.h"

#include <algorithm>
#include <utility>

#include "engine/base/text.h"

namespace kv {

std::vector<TextLine> Fonts::wrap(std::string_view text, float size, float width, int most_lines,
                                  Face face) {
    std::vector<TextLine> lines;
    for (bool more = true; more;) {
        const std::size_t end = text.find('\n');
        more = end != std::string_view::npos;
        std::string_view paragraph = text.substr(0, end);
        if (more) text.remove_prefix(end + 1);
        // Runs at least once, so an empty paragraph still gives an empty line.
        do {
            if (most_lines > 0 && std::ssize(lines) == most_lines) return lines;
            const auto line = take_line(paragraph, fit(paragraph, size, width, face));
            lines.push_back({line, this->width(line, size, face)});
        } while (!paragraph.empty());
    }
    return lines;
}

std::string_view take_line(std::string_view& rest, std::size_t fits) {
    if (fits >= rest.size()) return std::exchange(rest, {});

    const std::size_t blank = rest.rfind(' ', fits);
    std::size_t end = blank == rest.npos ? rest.npos : rest.find_last_not_of(' ', blank);
    if (end != rest.npos) {
        ++end;
    } else {
        std::string_view after_one = rest;
        text::next(after_one);
        // No word ends at a blank within reach: take what fits, but at least one whole character,
        // or `wrap` would never end.
        end = std::max(fits, rest.size() - after_one.size());
    }
    const auto line = rest.substr(0, end);
    rest.remove_prefix(std::min(rest.find_first_not_of(' ', end), rest.size()));
    return line;
}

}  // namespace kv
