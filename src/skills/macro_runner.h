#pragma once

#include "engine/base/node.h"
#include "skills/macro_messages.h"

namespace kv {

class Orders;
class Shortcuts;
class SlashCommands;
struct Die;
struct MagicSkillUse;
struct SkillRequest;

// Carries out the commands of a macro, with the pauses that they need.
class MacroRunner : public Node {
public:
    MacroRunner(Shortcuts& shortcuts, Orders& orders, SlashCommands& commands)
        : shortcuts_(shortcuts), orders_(orders), commands_(commands) {}

    void start_or_stop(std::int32_t macro);
    void stop();

    void ready() override;

private:
    void go_on();
    void wait(double seconds);  // until the next command
    void carry_out(const MacroCommand& command);
    void cast(const SkillRequest& skill);
    void use_item(std::int32_t kind);
    void say(const std::string& text);
    void take_cast(const MagicSkillUse& cast);
    void take_death(const Die& death);

    Shortcuts& shortcuts_;
    Orders& orders_;
    SlashCommands& commands_;

    Macro macro_;                   // as it was when it began
    bool mods_suppressed_ = false;  // by the key that began it
    int step_ = 0;
    std::int32_t casting_ = 0;  // the skill that it waits for; 0: none
    Timer next_;
};

}  // namespace kv
