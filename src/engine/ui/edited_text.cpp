/*
 * Keeps a text with a caret and a selection, in byte offsets that are moved back whenever they
 * would fall inside a character. The selection is the span between the caret and its other end,
 * and move() sets both, so the other methods go through it after they change the text. Limits
 * count characters, not bytes.
 */
#include "engine/ui/edited_text.h"

#include "engine/base/text.h"

namespace kv {
namespace {

constexpr std::string_view BLANKS = " \n";

}  // namespace

std::size_t next_place(std::string_view text, std::size_t place) {
    if (place < text.size()) ++place;
    while (place < text.size() && text::continues(text[place])) ++place;
    return place;
}

bool EditedText::set_text(std::string_view text) {
    std::string next = limit_ > 0 ? text::cut(text, limit_) : std::string(text);
    if (next == text_) return false;
    const bool at_end = caret_ == text_.size();
    // Counted before the text is replaced: with the caret behind "é" in "aéb" that is 2 characters
    // in 3 bytes, so in "xyz" it lands on byte 2.
    const std::size_t characters = text::length(std::string_view(text_).substr(0, caret_));
    text_ = std::move(next);
    move(at_end ? text_.size() : text::cut(text_, characters).size());
    return true;
}

void EditedText::set_limit(std::size_t characters) {
    limit_ = characters;
    set_text(std::string(text_));
}

std::string_view EditedText::selected() const {
    return std::string_view(text_).substr(selection_start(), selection_end() - selection_start());
}

void EditedText::move(std::size_t to, bool selecting) {
    caret_ = std::min(to, text_.size());
    while (caret_ < text_.size() && text::continues(text_[caret_])) --caret_;
    if (!selecting) other_end_ = caret_;
}

void EditedText::select_word(std::size_t place) {
    // Without a blank ahead this is npos, which move() cuts to the end of the text.
    const std::size_t end = text_.find_first_of(BLANKS, place);
    move(place == 0 ? 0 : text_.find_last_of(BLANKS, place - 1) + 1);
    move(end, true);
}

bool EditedText::put(std::string_view text) {
    const std::size_t start = selection_start();
    const std::string_view old = selected();
    std::string taken(text);
    // With a limit of 10, a text of 8 characters and 3 of them selected, 10 - (8 - 3) = 5 fit.
    if (limit_ > 0) taken = text::cut(text, limit_ - (text::length(text_) - text::length(old)));
    // Compared before the replacement, as the old text is a view into the one that changes.
    const bool other = taken != old;
    text_.replace(start, old.size(), taken);
    move(start + taken.size());  // also behind the same text, or the next letter replaces it
    return other;
}

std::size_t EditedText::before(std::size_t place, Step step) const {
    if (place == 0) return 0;
    if (step == Step::word) {
        const std::size_t word = text_.find_last_not_of(BLANKS, place - 1);
        return word == text_.npos ? 0 : text_.find_last_of(BLANKS, word) + 1;
    }
    do --place;
    while (place > 0 && text::continues(text_[place]));
    return place;
}

std::size_t EditedText::after(std::size_t place, Step step) const {
    // In "ab  cd" this goes from 0 over the blank at 2 to 4.
    if (step == Step::word)
        return std::min(text_.find_first_not_of(BLANKS, text_.find_first_of(BLANKS, place)),
                        text_.size());
    return next_place(text_, place);
}

}  // namespace kv
