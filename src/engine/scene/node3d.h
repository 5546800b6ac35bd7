#pragma once

#include "engine/base/colour.h"
#include "engine/base/node.h"
#include "engine/scene/turns.h"

namespace kv {

// A part of a model: `copy_of` gives instances of the whole.
struct Copyable {
    virtual std::unique_ptr<Node> twin() const = 0;  // outside the tree, without children

protected:
    ~Copyable() = default;
};

// The node and all copyable ones below it, with their names. What it shares with the original is
// what cannot be changed: meshes, materials, clips. Any thread, if nobody changes the original.
std::unique_ptr<Node> copy_of(const Node& model);

// A place in space that its children share. Everything it tells is right at once, in the tree or
// outside of it. Only a direct parent counts: below a plain node a new space begins.
class Node3D : public Node, public Copyable {
public:
    Node3D() : Node3D(0) {}
    explicit Node3D(const Transform3& place) : Node3D(0) { place_ = place; }

    // --- in the parent ---

    const Transform3& place() const { return place_; }
    void set_place(const Transform3& place);
    Vec3 position() const { return place_.origin; }
    void set_position(Vec3 at) { set_place({place_.basis, at}); }
    void set_basis(const Mat3& basis) { set_place({basis, place_.origin}); }
    float yaw() const;
    void set_yaw(float yaw);  // keeps the scale, drops any other turn

    // --- in the world ---

    const Transform3& world_place() const;
    void set_world_place(const Transform3& place);
    Vec3 world_position() const { return world_place().origin; }
    Mat3 world_turn() const { return unscaled(world_place().basis); }
    void look_at(Vec3 point);  // with -z, its top upwards; keeps the scale

    // Ignores the parent's place: its own is in the world.
    void set_own_space(bool on);

    // --- looks, for everything below too ---

    bool visible() const { return visible_; }
    void set_visible(bool visible);
    bool shown() const;  // visible up to the root
    Colour tint() const { return tint_; }
    void set_tint(Colour tint);
    Colour whole_tint() const;  // with those of the nodes above

    // --- bounds ---

    virtual Box3 box() const { return {}; }  // of itself, in its own space
    Box3 world_box() const { return box().transformed(world_place()); }
    Box3 family_box() const;  // of itself and everything below, in the world

    std::unique_ptr<Node> twin() const override;

protected:
    explicit Node3D(std::uint32_t kinds) : Node(NODE_3D | kinds) {}

    virtual Transform3 in_parent() const { return place_; }
    void moved();                 // it and everything below lie elsewhere now
    void looks_changed();         // of it and everything below
    virtual void on_changed() {}  // one of the two; asks for nothing yet
    template <class T>
    std::unique_ptr<T> alike(std::unique_ptr<T> twin) const {  // gives it this place and look
        twin->take_over(*this);
        return twin;
    }

private:
    friend class Skeleton;

    void take_over(const Node3D& from);
    void parent_changed() final;
    Node3D* space() const;  // the parent that counts
    template <class Fn>
    void for_each_child(Fn fn) const {
        for (const auto& child : children())
            if (child->kinds() & NODE_3D) fn(static_cast<Node3D&>(*child));
    }

    Transform3 place_;
    mutable Transform3 world_place_;
    mutable bool known_ = false;  // never while the parent's is unknown
    bool own_space_ = false;
    bool visible_ = true;
    Colour tint_;
};

}  // namespace kv
