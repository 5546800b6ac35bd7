#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "kit/fitting_area.h"
#include "kit/palette.h"

// What pages for phones are made of.
namespace kv {

StyleBoxPtr card_box(Colour fill, Colour border, float border_width = 1, float margin = 12);

// A large one, whose children say what it does.
class CardButton : public Button {
public:
    enum class State : std::uint8_t { usual, marked, dim };
    explicit CardButton(float least_height, State state = State::usual);
};

// Shows whether something is on. Whoever it stands on takes the press.
class SwitchMark : public Control {
public:
    explicit SwitchMark(bool on);
    void draw(Canvas& canvas) override;

private:
    const bool on_;
};

class StarButton : public Button {
public:
    explicit StarButton(bool lit);
    void draw(Canvas& canvas) override;

private:
    const bool lit_;
};

// What scrolls by itself keeps so much height, whatever else stands on its page.
constexpr float LEAST_SCROLLED = 0.33f;  // of the screen's

// Cards that scroll, in as many columns as a page asks for; in fewer, down to `least`, where there
// is too little room beside its other parts.
class CardGrid : public FittingArea {
public:
    CardGrid(int columns, float gap, int least = 1);

    Grid& cards;
    int columns() const { return columns_; }
    Signal<> regrouped;

protected:
    float content_width() override;  // of the least columns

private:
    float widest_card() const;
    void fit();

    const int asked_, least_;
    const float gap_;
    int columns_;
};

// Where the player is in a page, for one that takes its place: how far he has scrolled, what he has
// typed, and where he is typing.
class PlaceInPage {
public:
    explicit PlaceInPage(Node& below);
    void restore(Node& below) const;  // after the next layout

private:
    void scroll(Node& below, int frames, const std::vector<Vec2>& reached) const;

    std::vector<Vec2> offsets_;
    std::vector<std::string> texts_;
    std::optional<std::size_t> writes_in_;  // which of them
};

// By how much all lists in it could be lower and still show everything.
float spare_height(const Node& node);

// In one line, cut where its room ends.
Label& add_line(Node& parent, const std::string& text, float size, Colour colour = TEXT);

}  // namespace kv
