#pragma once

#include "faces/target_panel.h"
#include "kit/module.h"

namespace kv {

class Button;
class Column;
class Label;
class Panel;
class StatBar;
struct ActorTargetSelected;
struct Actor;
struct Die;
struct Door;
struct DoorState;
struct StatusUpdate;
struct TargetSelected;

// Whom the player has chosen, at the top of the screen.
class TargetPanel : public Module, public TargetPanelFace {
public:
    TargetPanel();

    std::int32_t target() const { return target_; }  // whom it shows; 0: nobody
    Signal<> target_changed;

    const Control& panel() const override;
    Row& add_line() override;

    // In the middle, else to the right of what lies there, before this x, or below it.
    static constexpr float WIDTH = 400;
    void keep_clear_of(std::initializer_list<Rect> others, float end);

    void ready() override;

private:
    void take_selected(const TargetSelected& target);
    void take_actors_target(const ActorTargetSelected& selected);
    void take_status(const StatusUpdate& status);
    void take_death(const Die& death);
    void take_door(const DoorState& state);

    void select(std::int32_t obj, int level_code);
    void follow();  // the player's target has changed, or what is known of it
    void clear();
    void describe();
    void copy_life(const Door& door);
    void show_name();
    void show_life();
    const Actor* actor() const;  // null: not in sight
    std::string name() const;

    std::int32_t target_ = 0;
    int level_code_ = 0;
    std::int32_t hp_ = 0, max_hp_ = 0;  // 0: not known

    Panel& panel_;
    Column* lines_;
    Label *name_, *race_;
    StatBar* life_;
    Button* info_;
};

}  // namespace kv
