#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "engine/base/node.h"
#include "skills/target_choice.h"

namespace kv {

class Shortcuts;
struct MagicSkillUse;
struct MessageNumber;
struct Shortcut;
struct TargetSelected;

// What the player has his character do, be it by the shortcut bar, by the window of actions or by a
// macro: they all ask here.
class Orders : public Node {
public:
    explicit Orders(const Shortcuts& shortcuts);

    void use(const Shortcut& shortcut);
    void cast(std::int32_t skill);  // without a target it may go to the nearest one
    void attack();                  // the same
    void act(std::int32_t action);  // by its number in the game's table, for example 0: sit down

    void next_target() { choice_.next(target()); }
    void assist() { choice_.assist(target()); }
    void assist_party() { choice_.assist_party(target()); }
    void choose(const std::string& name) { choice_.choose(name); }
    std::int32_t target() const;  // also one out of sight; 0: none

    Signal<const Phrase&> told;  // to the player

    void ready() override;

private:
    void use_item(const Shortcut& item);
    void ask_duel(bool whole_party);
    template <class Request>
    void ask_member();                // of the party
    std::string target_name() const;  // "" unless it is a player
    void take_cast(const MagicSkillUse& cast);
    void take_selected(const TargetSelected& selected);
    void take_message(const MessageNumber& message);

    const Shortcuts& shortcuts_;
    TargetChoice& choice_;

    // The server may say that a skill needs a target. Then the nearest one is chosen, and the skill
    // cast again once the server agrees.
    struct Wish {
        std::int32_t id;
        std::int64_t until_ms;
        bool mods_suppressed = false;
    };
    std::optional<Wish> untargeted_;  // a skill
    std::optional<Wish> chosen_;      // a target
};

}  // namespace kv
