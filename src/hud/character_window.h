/*
 * Joins a window module with CharacterFace, through which other modules read the character's data;
 * the window's parts are kept as plain pointers to nodes that the tree owns.
 */
#pragma once

#include "faces/character.h"
#include "kit/window_module.h"

namespace kv {

class BaseStats;
class CharacterHead;
class StatTable;
class WeightGauge;
struct CharacterBars;

// All that there is to know of the player's character.
class CharacterWindow : public WindowModule, public CharacterFace {
public:
    CharacterWindow();

    const UserInfo& info() const override;

    void open() override;
    void ready() override;

private:
    void make_state(Column& lines);
    void place();
    void refresh();
    void show_gauges();
    void refresh_if_open();

    CharacterHead* head_;
    // Its least width is set anew by place whenever the window is placed.
    Column* left_;
    CharacterBars* bars_;
    Label* gains_;
    BaseStats* base_;
    WeightGauge* weight_;
    Control* talents_;
    StatTable* stats_;
};

}  // namespace kv
