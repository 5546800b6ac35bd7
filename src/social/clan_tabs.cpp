/*
 * Builds the buttons and fact rows that clan tabs share, and finds the player's target by way of
 * the node tree.
 */
#include "social/clan_tabs.h"

namespace kv {

PushButton& add_action(Node& row, const char* title, std::function<void()> press) {
    return expand(row.make<PushButton>(title, std::move(press), Vec2(0, 56), 18.0f));
}

Row& add_fact(Node& list, const char* what, Phrase value, Colour colour) {
    auto& row = list.make<Row>();
    row.make<Label>(what, 19, DIM).set_min_size({230, 0});
    expand(row.make<Paragraph>(std::move(value), 19, colour));
    return row;
}

// Answers nothing without a TargetFace among the ancestors, without a target, or when the target
// is an npc.
std::optional<Target> chosen_player(const Node& from) {
    const auto* world = from.ancestor<TargetFace>();
    const auto target = world ? world->target() : std::nullopt;
    return target && !target->npc ? target : std::nullopt;
}

}  // namespace kv
