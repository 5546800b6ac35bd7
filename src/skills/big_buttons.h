#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/base/node.h"

namespace kv {

class Shortcuts;

// Large round buttons that the player adds, each for the shortcut in some slot. Every character has
// a list for each of its classes. A button finds its shortcut again when that lies elsewhere.
class BigButtons : public Node {
public:
    explicit BigButtons(Shortcuts& shortcuts) : shortcuts_(shortcuts) {}

    static constexpr int MOST = 12;
    int count() const { return static_cast<int>(buttons_.size()); }
    bool has(int button) const { return button >= 0 && button < count(); }
    int slot(int button) const { return has(button) ? buttons_[button].slot : -1; }  // -1: none

    bool add();  // false: there are as many as there may be, or the character is not known yet
    void remove(int button);
    void bind(int button, int slot);
    void follow_move(int from, int to, bool swapped);  // of shortcuts

    Signal<> changed;
    Signal<> renumbered;  // a number may mean another button now, or none

    void ready() override;

private:
    struct Button {
        int slot = -1;
        std::int32_t type = 0, id = 0;  // of its shortcut, wherever that lies; type 0: not known
        friend bool operator==(const Button&, const Button&) = default;
    };

    void load();
    bool read(const std::string& list);
    bool inherit();
    bool take_old_list();
    void carry_over();
    void save();
    void search_soon();
    void search();

    Shortcuts& shortcuts_;
    std::string owner_;
    int class_ = -1;  // of the character; -1: not known yet
    std::vector<Button> buttons_;
    bool told_ = false;  // the server has sent shortcuts
    Timer search_;
};

}  // namespace kv
