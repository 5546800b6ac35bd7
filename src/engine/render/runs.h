#pragma once

#include <deque>
#include <span>
#include <string>
#include <vector>

#include "engine/render/canvas.h"

namespace kv {

// A piece of text with one look.
struct TextRun {
    std::string text;
    Colour colour = WHITE;
    float size = 16;  // interface units
    bool bold = false;
    std::string link{};  // what a tap on it gives

    friend bool operator==(const TextRun&, const TextRun&) = default;
};

// Paragraphs of mixed runs, wrapped at words.
class Paragraphs {
public:
    // A new paragraph; a line end in a run starts another one.
    void append(std::span<const TextRun> runs);
    void remove_first(std::size_t count);
    void remove_last(std::size_t count);
    void clear() { paragraphs_.clear(); }
    std::size_t count() const { return paragraphs_.size(); }
    const std::string& text(std::size_t paragraph) const { return paragraphs_[paragraph].text; }

    float indent = 0;  // of each paragraph's lines but the first

    // What follows counts what has been wrapped. Another call with the same width wraps the new
    // ones only.
    void wrap(Fonts& fonts, float width);
    std::size_t lines() const;
    Vec2 size() const;  // as wide as the widest line

    // Draws what is seen in the area when this much has been scrolled away.
    void draw(Canvas& canvas, const Rect& area, float scrolled = 0, float outline = 0) const;
    // The target of the link at a point of the text; empty where there is none.
    std::string_view link_at(Vec2 point) const;

private:
    struct Look {
        TextStyle style;
        std::string link;
        std::size_t end;  // in the paragraph's text
    };
    struct Part {  // of a line, with one look
        std::size_t look, start, end;
        Rect area;  // in the paragraph, as high as the line
        float baseline;
    };
    struct Paragraph {
        std::string text;
        std::vector<Look> looks;
        std::vector<Part> parts;
        std::size_t lines = 0;
        Vec2 size{0, 0};
    };

    void wrap(Paragraph& paragraph, Fonts& fonts) const;
    static std::size_t fit(const Paragraph& paragraph, std::size_t start, Fonts& fonts, float room);
    static void add_line(Paragraph& paragraph, float x, std::size_t start, std::size_t end,
                         Fonts& fonts);

    float width_ = 0;
    std::deque<Paragraph> paragraphs_;
};

}  // namespace kv
