/*
 * Picks the look of a cloak from a table and paints it on each player at or below a node, adding a
 * cloak model where none is worn. The players are collected before anything is added, so the walk
 * doesn't run over children that change.
 */
#include "figures/enchanted_cloaks.h"

#include <algorithm>

#include "engine/base/text.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/skeleton.h"
#include "faces/figure.h"
#include "figures/appearance.h"
#include "figures/cloth.h"

namespace kv {
namespace {

constexpr int BY_ENCHANT = 1;  // the cloak whose look follows from its enchantment

// On a mount, the rider is one.
void find_players(Node& node, std::vector<Node3D*>& found) {
    const auto* figure = node.extra<Figure>();
    if (figure && !figure->look.empty() && figure->mount_npc == 0)
        found.push_back(static_cast<Node3D*>(&node));
    for (const auto& child : node.children()) find_players(*child, found);
}

std::vector<MeshNode*> cloak_of(Node3D& player) {
    std::vector<MeshNode*> meshes;
    // The cloth modifier sits beside the meshes it moves, so the children of its parent are
    // searched.
    const auto* cloth = player.find_below<Cloth>();
    if (!cloth) return meshes;
    for (const auto& child : cloth->parent()->children())
        if (auto* mesh = dynamic_cast<MeshNode*>(child.get())) meshes.push_back(mesh);
    return meshes;
}

}  // namespace

const Value& cloak_visual(const Value& table, const EnchantedCloak& cloak) {
    const Value& visuals = table["visuals"];
    std::string id = std::to_string(cloak.id);
    const auto& levels = table["enchant"].list();
    // The enchantment is an index held within the list: of five levels, -3 gives the first and 9
    // the fifth.
    if (cloak.id == BY_ENCHANT && !levels.empty())
        id = levels[std::clamp<std::size_t>(std::max(cloak.enchant, 0), 0, levels.size() - 1)]
                 .text();
    const Value& visual = visuals[id];
    // A look whose mesh differs from the table's gives way to look 1.
    return visual["mesh"] == table["mesh"] ? visual : visuals["1"];
}

std::vector<Node3D*> put_on_cloak(Appearance& look, const Value& table, const Value& visual,
                                  Node3D& node) {
    std::vector<Node3D*> players;
    find_players(node, players);
    std::vector<Node3D*> added;
    for (Node3D* player : players) {
        auto cloak = cloak_of(*player);
        if (cloak.empty()) {
            const std::string& pattern = table["model"].text();
            cloak = look.put_on(
                *player,
                Appearance::ROOT + text::replace(pattern, "%s", player->extra<Figure>()->model));
            // The parent of the first mesh stands for the whole new cloak.
            if (!cloak.empty()) added.push_back(static_cast<Node3D*>(cloak.front()->parent()));
        }
        // A surface without a picture in the look keeps what it has.
        for (const char* surface : {"cloth", "collar"})
            if (const std::string& picture = visual[surface].text(); !picture.empty())
                look.paint(cloak, Appearance::ROOT + picture, Appearance::Missing::load, surface);
    }
    return added;
}

}  // namespace kv
