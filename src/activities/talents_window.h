/*
 * Declares the window in which points are spent on a tree of talents, with one letter for the
 * profile in use and another for the one wanted. The tree is held by value and handed out as
 * const, so other classes read it through tree() and name a place in it by its Cell when they call
 * step.
 */
#pragma once

#include <map>

#include "activities/talent_tree.h"
#include "kit/palette.h"
#include "kit/widgets.h"
#include "kit/window_module.h"

namespace kv {

class TalentCell;
struct ServerMessage;

// Spends points on talents, in two profiles. Only some servers have them.
class TalentsWindow : public WindowModule {
public:
    static constexpr std::string_view MODULE = "88_talents";

    TalentsWindow();
    void ready() override;
    void open() override;
    void close() override;

    using Cell = TalentTree::Cell;
    void step(Cell cell, int by);  // 0 only chooses it
    const TalentTree& tree() const { return tree_; }
    // With no profile, profile_ is 0 and the answer is an empty string, not a string that holds a
    // zero character; 'A' gives "A".
    std::string profile() const { return profile_ ? std::string(1, profile_) : ""; }
    const Control& button(Cell cell) const;

private:
    void build();
    void add_block(Row& blocks, int block);
    void add_details(Row& columns);
    void load_stories();

    void choose_profile(int profile);
    void learn();
    void reset();

    void take_message(const ServerMessage& message);
    void take_tree(const TalentTree::Line& line);

    void show();
    void show_details();
    std::string refusal(Cell cell) const;
    void say(Phrase text, Colour colour = DIM);
    void send(const std::string& command);
    std::int64_t in(int ms) const;

    struct Story {
        std::string name, text, icon;
    };
    TalentTree tree_;
    std::map<std::int32_t, Story> stories_;  // by skill

    char profile_ = 0, wanted_profile_ = 0;  // 'A' or 'B'; 0: none
    // Optional, so that having no number can be told from having 0 points.
    std::optional<int> pending_points_;      // of the wanted profile
    Timer ask_again_;
    std::int64_t replaced_until_ms_ = 0, answers_until_ms_ = 0;
    bool waits_ = false;  // for an answer, and says so
    Cell chosen_;
    Coalesced show_{*this, &TalentsWindow::show};

    Label& points_ = window.bar.head.make<Label>("", 21, GOLD);
    // A reference, so the constructor has to bind it in its initialiser list; the pointers below
    // start as null.
    Tabs& profiles_;
    std::map<Cell, TalentCell*> cells_;
    std::map<int, std::pair<Label*, Label*>> blocks_;  // name and points
    IconSlot* icon_ = nullptr;
    List* story_ = nullptr;
    Label *name_ = nullptr, *level_ = nullptr, *row_ = nullptr, *text_ = nullptr,
          *status_ = nullptr;
    PushButton *less_ = nullptr, *more_ = nullptr, *cancel_ = nullptr, *confirm_ = nullptr;
};

}  // namespace kv
