#pragma once

#include <algorithm>
#include <string>
#include <string_view>

namespace kv {

// The start of the character after the one at this place.
std::size_t next_place(std::string_view text, std::size_t place);

// A text in the hands of the player, with its caret and selection. Places are offsets in bytes and
// always lie before a whole character.
class EditedText {
public:
    const std::string& text() const { return text_; }
    // The caret keeps its place, counted in characters; one at the end stays at the end.
    bool set_text(std::string_view text);    // whether it is another one
    void set_limit(std::size_t characters);  // 0: none

    std::size_t caret() const { return caret_; }
    std::size_t selection_start() const { return std::min(caret_, other_end_); }
    std::size_t selection_end() const { return std::max(caret_, other_end_); }
    std::string_view selected() const;
    void move(std::size_t to, bool selecting = false);
    void select_word(std::size_t place);  // around it, or next to it

    // Puts a text in the place of the selection, as far as the limit allows; whether that changed
    // anything.
    bool put(std::string_view text);

    enum class Step : bool { character, word };
    std::size_t before(std::size_t place, Step step = Step::character) const;
    std::size_t after(std::size_t place, Step step = Step::character) const;

private:
    std::string text_;
    std::size_t limit_ = 0;
    std::size_t caret_ = 0, other_end_ = 0;  // of the selection
};

}  // namespace kv
