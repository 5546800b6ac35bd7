#pragma once

#include <array>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/base/node.h"
#include "skills/cooldowns.h"
#include "skills/macro_list.h"
#include "skills/shortcut_looks.h"
#include "skills/shortcut_sender.h"

namespace kv {

struct AbnormalStatusUpdate;
struct ItemCooldown;
struct MagicSkillUse;
struct ShortcutList;
struct ShortcutRegistered;
struct ShortcutSlot;
struct SkillCooldowns;

// What the player has put on the pages of the shortcut bar, and how things stand with it. The
// server keeps the pages; the player's own changes count here at once.
class Shortcuts : public Node {
public:
    explicit Shortcuts(const Node& from);  // any node of the tree

    // --- slots: the cells of the first page, then those of the next one ---

    static constexpr int PAGES = 12, CELLS = 12, SLOTS = PAGES * CELLS;

    const Shortcut* at(int slot) const;                  // null: nothing is there
    int find(std::int32_t type, std::int32_t id) const;  // the first slot with it, or -1
    // The last free one, rather on no page shown; or -1.
    int free_slot(const std::array<int, 2>& shown) const;

    bool has_page(int page) const;  // anything on it

    void put(int slot, Shortcut shortcut);
    void remove(int slot);
    bool move(int from, int to);  // whether they have changed places
    bool known_to_server() const { return sender_.done(); }

    // --- how things stand ---

    ShortcutLook look(const Shortcut& shortcut);
    std::optional<Cooldowns::Left> cooldown(const Shortcut& shortcut) const;
    Cooldowns cooldowns;
    MacroList& macros;
    bool is_on(std::int32_t skill) const { return toggles_.contains(skill); }

    Signal<> changed;
    Signal<> told;         // of slots, by the server
    Signal<int> refilled;  // a slot, with the next thing of the same kind

    void ready() override;
    void update(double dt) override;

private:
    ShortcutLook look_of_macro(std::int32_t id) const;
    void forget_macro(std::int32_t id);
    void refill();
    void outdate(int slot);
    void take_list(const ShortcutList& list);
    void take_registered(const ShortcutRegistered& news);
    void take_slot(const ShortcutSlot& news);
    void take_effects(const AbnormalStatusUpdate& news);
    void take_cast(const MagicSkillUse& cast);
    void take_skill_cooldowns(const SkillCooldowns& news);
    void take_item_cooldown(const ItemCooldown& news);
    std::int32_t kind_of(std::int32_t item) const;  // 0: nobody knows
    void ask_for_cooldowns();

    const Clock& clock_;
    Net& net_;
    ShortcutLooks looks_;
    ShortcutSender sender_;

    std::array<std::optional<Shortcut>, SLOTS> slots_;
    // What the player has put there and the server has yet to confirm, the oldest first.
    struct Unconfirmed {
        int slot;
        std::int64_t since_ms;  // not every server answers
        bool outdated = false;  // he has changed the slot since
    };
    std::vector<Unconfirmed> unconfirmed_;
    std::map<std::int32_t, std::int32_t> kinds_;  // of items, which keep their looks when used up
    std::map<std::int32_t, bool> stacks_;         // by kind, as far as one has seen
    std::set<std::int32_t> toggles_;
    std::int64_t next_question_ms_ = 0;
};

}  // namespace kv
