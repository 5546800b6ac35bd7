/*
 * Lets meshes with new kinds of surfaces stand tiny before the camera until their programs are
 * built. draw() records the kinds and queues a copy of the node in a holder; update() frees the
 * holders that are done and brings in the next from the queue.
 */
#include "engine/scene/first_draws.h"

#include "engine/platform/window.h"
#include "engine/render/graphics.h"
#include "engine/render/material.h"
#include "engine/scene/camera.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/skeleton.h"
#include "engine/scene/world3d.h"

namespace kv {
namespace {

// The driver may build in the background, and only then is anything drawn.
bool is_drawn(const Node& holder, Programs& programs) {
    const auto& shown = *holder.child<MeshNode>();
    for (int i = 0; i < std::ssize(shown.mesh()->surfaces()); ++i)
        if (const auto material = shown.material(i);
            material && programs.is_building(*material->shader()))
            return false;
    return true;
}

}  // namespace

void FirstDraws::draw(const MeshNode& like, const MaterialPtr& material) {
    if (!like.mesh()) return;
    const auto* skeleton = like.skin() ? dynamic_cast<const Skeleton*>(like.parent()) : nullptr;
    auto shown = std::make_unique<MeshNode>(like.mesh(), like.skin());
    bool is_new = false;
    for (int i = 0; i < std::ssize(like.mesh()->surfaces()); ++i) {
        const MaterialPtr look = material ? material : like.material(i);
        if (!look) continue;
        const Shader& shader = *look->shader();
        const int format = like.mesh()->format_key(like.mesh()->surfaces()[i]);
        // One new surface is enough to queue the whole mesh, but the loop goes on, so that all its
        // kinds are recorded.
        is_new |= kinds_.insert({shader.vertex + shader.fragment, shader.rules, format, !!skeleton})
                      .second;
        shown->set_material(i, look);
        if (shader.rules.blend != Blend::off) shown->set_tint(CLEAR);
    }
    if (!is_new) return;
    // Puts the middle of the mesh at the holder's origin, which comes to stand right before the
    // camera.
    shown->set_position(-like.mesh()->bounds().centre());
    std::unique_ptr<Node3D> holder;
    if (skeleton)
        holder = std::make_unique<Skeleton>(
            std::make_shared<const std::vector<Bone>>(skeleton->bones()));
    else
        holder = std::make_unique<Node3D>();
    holder->add(std::move(shown));
    queue_.push_back(std::move(holder));
}

void FirstDraws::update(double) {
    constexpr float SCALE = 0.001f, AHEAD = 1;
    const Camera* camera = ancestor<World3D>()->camera();
    if (!camera || waiting() == 0 || service<Window>().minimised()) return;
    auto& programs = service<Graphics>().programs;
    // Comes before the adding below, so a new holder stays at least until the next update.
    // Backwards, so that removing one does not move those still to be asked.
    for (int i = static_cast<int>(children().size()); i-- > 0;)
        if (is_drawn(*children()[i], programs)) children()[i]->free_now();
    // One unit along the camera's -z, at a thousandth of the size.
    set_place({Mat3(SCALE), camera->world_position() - camera->world_turn()[2] * AHEAD});
    for (int i = 0; i < at_once && !queue_.empty(); ++i) {
        add(std::move(queue_.front()));
        queue_.pop_front();
    }
}

}  // namespace kv
