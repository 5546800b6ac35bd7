#pragma once

#include <array>
#include <string>
#include <variant>

#include "skills/auto_use.h"
#include "skills/big_buttons.h"
#include "skills/macro_commands.h"
#include "skills/macro_runner.h"
#include "skills/orders.h"
#include "skills/shortcuts.h"

namespace kv {

// The shortcut bar without its controls: what its cells show, what a press of one means, and the
// line that tells the player about it.
class BarModel : public Node {
public:
    explicit BarModel(const Node& from);  // any node of the tree

    Shortcuts& shortcuts;
    BigButtons& big_buttons;
    Orders& orders;
    SlashCommands& commands;
    MacroRunner& macros;
    AutoUse& auto_use;

    Signal<> changed;  // what a cell shows

    // --- cells: two rows of a page each, then the large buttons ---

    static constexpr int ROWS = 2, FIRST_BIG = 100;
    int slot_of(int cell) const;  // -1: of a large button that has none so far
    const Shortcut* shortcut_of(int cell) const { return shortcuts.at(slot_of(cell)); }
    void press(int cell);  // may end a choice
    void use(int cell);    // what lies there
    // What a press of the cell does now: it must still be the same when the finger is lifted.
    struct Meaning {
        int slot;
        std::optional<Shortcut> shortcut;
        bool picking;
        friend bool operator==(const Meaning&, const Meaning&) = default;
    };
    Meaning meaning_of(int cell) const;
    void remove_shortcut(int cell);
    void remove_big_button(int button);

    const std::array<int, ROWS>& pages() const { return pages_; }
    void show_page(int row, int page);  // the first one follows the last
    bool is_locked() const;             // shortcuts stay where they are

    // A shortcut that the player has taken up. Another one may lie there by now.
    struct Taken {
        int from = -1;  // slot
        Shortcut shortcut;
    };
    bool is_there(const Taken& taken) const;

    // --- what the next press of a cell is for, instead of using it ---

    void assign(const Shortcut& shortcut, const std::string& name);
    void choose_new_place(int slot);  // of the shortcut there
    void choose_for_big(int button);
    bool picking() const { return pick_.index() != 0; }
    bool moves(int slot) const;  // the shortcut there is to get another place
    void cancel_pick();

    void move(int from, int to);  // a shortcut, from slot to slot; perhaps they change places
    void bind_big(int button, int slot);  // a large button to the shortcut there

    // --- the line above the bar ---

    void hint(Phrase text, double seconds = 2.5);
    const Phrase& hint() const { return hint_.empty() ? question_ : hint_; }
    Signal<> hinted;

    void ready() override;

private:
    struct Assignment {
        Shortcut shortcut;
        std::string name;
    };
    struct ForBig {
        int button;
    };
    using Pick = std::variant<std::monostate, Assignment, Taken, ForBig>;

    void begin(Pick pick, Phrase question);
    void end_pick();
    void put(Assignment assignment, int slot);
    void put_on_big(Assignment assignment, int button);

    std::string owner_;  // of the settings
    std::array<int, ROWS> pages_{0, 1};

    Pick pick_;
    Phrase question_;  // to the player while he picks
    Phrase hint_;
    Timer pick_end_, hint_end_;
};

}  // namespace kv
