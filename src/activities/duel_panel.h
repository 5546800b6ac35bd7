#pragma once

#include <map>

#include "activities/duel_messages.h"
#include "faces/meetings.h"
#include "kit/module.h"

namespace kv {

class Button;
class Grid;
class Label;
class Panel;

// Who fights in a duel, and how they stand.
class DuelPanel : public Module, public DuelFace {
public:
    DuelPanel();
    void request_duel(const std::string& name, bool whole_party) override;
    void ready() override;

private:
    class Line;

    void prepare(const DuelReady& duel);
    void start(const DuelStart& duel);
    void end(const DuelEnd&);
    void take(const DuelParticipant& participant);
    void show(std::int32_t parties, bool fighting);

    Panel& panel_;
    Label& title_;
    Grid& lines_;
    std::map<std::int32_t, Line*> participants_;
    Button* surrender_;
    Timer patience_;  // for a duel that never begins
};

}  // namespace kv
