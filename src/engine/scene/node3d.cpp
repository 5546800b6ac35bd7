/*
 * Keeps places, visibility and tint for a tree of nodes, with the world place worked out on demand
 * and cached. A change of place marks the node and those below as unknown, and world_place() fills
 * the cache again through the parents. Visibility and tint are not cached: they are gathered by
 * walking upwards at each question.
 */
#include "engine/scene/node3d.h"

#include <cmath>

namespace kv {
namespace {

Vec3 scale_of(const Mat3& basis) {
    return {glm::length(basis[0]), glm::length(basis[1]), glm::length(basis[2])};
}

Mat3 scaled(const Mat3& turn, Vec3 by) { return {turn[0] * by.x, turn[1] * by.y, turn[2] * by.z}; }

}  // namespace

std::unique_ptr<Node> copy_of(const Node& model) {
    const auto* copyable = dynamic_cast<const Copyable*>(&model);
    if (!copyable) return nullptr;
    auto copy = copyable->twin();
    copy->set_name(model.name());
    for (const auto& child : model.children())
        if (auto below = copy_of(*child)) copy->add(std::move(below));
    return copy;
}

std::unique_ptr<Node> Node3D::twin() const { return alike(std::make_unique<Node3D>()); }

// The cached world place stays behind, as the twin has no parent yet.
void Node3D::take_over(const Node3D& from) {
    place_ = from.place_;
    own_space_ = from.own_space_;
    visible_ = from.visible_;
    tint_ = from.tint_;
}

Node3D* Node3D::space() const {
    return parent() && (parent()->kinds() & NODE_3D) ? static_cast<Node3D*>(parent()) : nullptr;
}

void Node3D::set_place(const Transform3& place) {
    if (place == place_) return;
    place_ = place;
    moved();
}

// Reads where the x axis points: at (0, 0, -1) it gives atan2(1, 0), a quarter turn.
float Node3D::yaw() const { return std::atan2(-place_.basis[0].z, place_.basis[0].x); }

void Node3D::set_yaw(float yaw) { set_basis(scaled(turned(yaw), scale_of(place_.basis))); }

const Transform3& Node3D::world_place() const {
    if (!known_) {
        const Node3D* outer = own_space_ ? nullptr : space();
        world_place_ = outer ? outer->world_place() * in_parent() : in_parent();
        known_ = true;
    }
    return world_place_;
}

void Node3D::set_world_place(const Transform3& place) {
    const Node3D* outer = own_space_ ? nullptr : space();
    // Takes the parent's place out again: under a parent moved by 10, a wanted 12 is stored as 2.
    set_place(outer ? outer->world_place().inverse() * place : place);
}

void Node3D::look_at(Vec3 point) {
    const Transform3 now = world_place();
    // Without a distance there is no direction to look along.
    if (point == now.origin) return;
    set_world_place({scaled(looking_along(point - now.origin), scale_of(now.basis)), now.origin});
}

void Node3D::set_own_space(bool on) {
    if (own_space_ == on) return;
    own_space_ = on;
    moved();
}

void Node3D::moved() {
    // Asking for a world place makes those it depends on known first, so below an unknown node
    // nothing that follows it is known. Stopping here therefore misses nothing, and repeated moves
    // cost little until somebody asks again.
    if (!known_) return;
    known_ = false;
    on_changed();
    for_each_child([](Node3D& child) { child.moved(); });
}

void Node3D::parent_changed() {
    moved();
    // Runs even when moved() stopped early, since the new parents may hide or tint differently.
    looks_changed();
}

void Node3D::set_visible(bool visible) {
    if (visible_ == visible) return;
    visible_ = visible;
    looks_changed();
}

// Goes through space(), so a plain node ends the walk, while a node with its own space still
// follows its parent's looks.
bool Node3D::shown() const {
    for (const Node3D* node = this; node; node = node->space())
        if (!node->visible_) return false;
    return true;
}

void Node3D::set_tint(Colour tint) {
    if (tint_ == tint) return;
    tint_ = tint;
    looks_changed();
}

Colour Node3D::whole_tint() const {
    Colour tint = tint_;
    for (const Node3D* node = space(); node; node = node->space()) tint = tint * node->tint_;
    return tint;
}

void Node3D::looks_changed() {
    on_changed();
    for_each_child([](Node3D& child) { child.looks_changed(); });
}

// Hidden nodes count too; what lies below a plain node does not.
Box3 Node3D::family_box() const {
    Box3 all = world_box();
    for_each_child([&](const Node3D& child) { all = all.united(child.family_box()); });
    return all;
}

}  // namespace kv
