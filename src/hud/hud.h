#pragma once

#include "hud/hud_messages.h"
#include "kit/module.h"

namespace kv {

class ExperienceLock;
class Label;
class Panel;
class StatBar;
struct CharacterBars;
struct GaugeStart;
struct Die;
struct SkillCastCancelled;

// The player's character in the top left corner, how it fares and what holds it
// up. A press makes it the target.
class Hud : public Module {
public:
    static constexpr std::string_view MODULE = "10_hud";

    Hud();

    const Panel& panel() const { return panel_; }

    void ready() override;
    void update(double dt) override;

private:
    // A bar that the server starts; it runs for a while.
    struct Gauge {
        StatBar* bar;
        std::int64_t end_ms = 0;
        int total_ms = 1;

        void set_shown(bool shown);
        bool shown() const;
        int left(std::int64_t now) const;
    };

    void show_character();
    void show_bars();
    void take_gauge(const GaugeStart& start);
    void take_death(const Die& death);
    void take_cancel(const SkillCastCancelled& cancelled);
    void take_burdens(const Burdens& burdens);
    void show_burdens();
    void start(Gauge& gauge, int ms);

    Panel& panel_;
    Label *name_, *level_;
    Label* burdens_;
    Burdens told_burdens_;
    CharacterBars* bars_;
    ExperienceLock* lock_;
    Gauge breath_, cast_;
};

}  // namespace kv
