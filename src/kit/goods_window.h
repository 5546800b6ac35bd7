#pragma once

#include "kit/amount_picker.h"
#include "kit/deed_button.h"
#include "kit/items.h"
#include "kit/window_module.h"

namespace kv {

// A list that the server has opened: the player chooses an amount of each thing, then one button
// sends all of them.
class GoodsWindow : public WindowModule {
protected:
    explicit GoodsWindow(Phrase title);

    struct Line {
        ItemRow::Line item;
        std::int64_t most = AmountPicker::NO_END;
        bool fixed = false;    // all of them, or none: the player has no choice
        std::int32_t obj = 0;  // in the bag, where less may be left when the player has chosen
    };
    // In place of the list before, whose questions are gone, too.
    void show(std::vector<Line> lines, Phrase when_empty);
    // The same things on other terms: what was chosen stays, as far as that goes.
    void change(std::vector<Line> lines);

    struct Chosen {
        std::size_t line;
        std::int32_t count;
    };
    std::vector<Chosen> chosen() const;
    std::string chosen_items() const;  // for the log
    std::int64_t count(std::size_t line) const { return counts_[line]; }
    void choose(std::size_t line, std::int64_t count);
    void choose_nothing();  // not even what is fixed: `action` chooses that first, then sends it

    virtual void count_changed() = 0;  // tells what the chosen ones come to
    virtual void send() = 0;
    virtual void press(std::size_t line);                 // tells what the item can do
    virtual std::int64_t limit(std::size_t line) const;   // of the buttons
    virtual void complete(Row& row, std::size_t line) {}  // with further buttons

    Label& money = window.body.make<Label>("", 18, DIM);

private:
    void set_lines(std::vector<Line> lines);
    void renew();
    void add_row(const Line& shown, std::size_t line);
    void add_picker(Row& row, std::size_t line);
    void reset_counts();
    void clear();
    void finish();

    List& list_ = window.body.make<List>();

protected:
    Row& foot = window.body.make<Row>(12);
    Label& sum = expand(foot.make<Label>("", 20, TEXT));
    DeedButton& action;

private:
    std::vector<Line> lines_;
    std::vector<std::int64_t> counts_;
};

}  // namespace kv
