#pragma once

#include <string>
#include <vector>

#include "engine/render/canvas.h"
#include "engine/ui/phrase.h"

namespace kv {

class Control;

// The text of a label, button or field: what the program set, and what the language makes of it.
class TextBlock {
public:
    explicit TextBlock(Phrase phrase = {}) : phrase_(std::move(phrase)) {}

    Align align_x = Align::start, align_y = Align::centre;
    bool wraps = false;     // at words; needs no width of its own then
    bool ellipsis = false;  // ends in "…" where there is no room; needs no width of its own then
    int most_lines = 0;     // 0: as many as it takes

    const std::string& text() const { return phrase_.text(); }
    bool set(Phrase phrase);  // whether it is another one
    const std::string& shown(const Control& owner);
    const std::string& last_shown() const { return looked_up_ ? shown_ : text(); }
    void language_changed() { looked_up_ = false; }

    float width(const Control& owner, const TextStyle& look);
    float height(const Control& owner, const TextStyle& look, float width);
    void draw(const Control& owner, Canvas& canvas, const Rect& area, const TextStyle& look);

private:
    std::vector<TextLine> lines(const Control& owner, const TextStyle& look, float width);

    Phrase phrase_;
    std::string shown_;
    bool looked_up_ = false;
};

}  // namespace kv
