#pragma once

#include "engine/base/flow.h"
#include "engine/scene/node3d.h"
#include "kit/module.h"
#include "world/terrain.h"

namespace kv {

class Camera;
class DestMarker;
class Entities;
class Gfx;
class PlayCamera;
class SquareStream;
class UiRoot;
class Walker;
struct UserInfo;

// The place where the game is played, with all that is in it and the interface above. Others reach
// it as `service<World>()`, or `tree().find_service<World>()` where there may be none.
class World : public Node {
public:
    World(World3D& scene, const Modules& modules);
    ~World() override;

    World3D& scene;
    Gfx& gfx;
    const Terrain terrain;
    PlayCamera& view;
    DestMarker& marker;
    Entities& entities;
    Walker& walker;
    SquareStream& squares;
    UiRoot& ui;

    Camera& camera() const;
    Node3D* avatar() const;  // the player's character: stands where his feet are; null at first
    bool is_online() const;  // else everything happens here alone

    // On what is not the interface. Somebody is meant first, then what others find there, and the
    // ground last.
    struct Tap {
        Vec2 at;
        bool taken = false;
    };
    Signal<Tap&> tapped;
    void tap(Vec2 screen);

    Signal<> left_place;  // a teleport over a long way: what belongs to the old place can go

    void enter() override;
    void ready() override;
    void exit() override;

private:
    Flow start();
    void place_avatar(Vec3 server_pos);
    void resnap();  // more ground may have come under idle feet
    void dress_avatar(const UserInfo& info);
    Vec3 move_target(Vec3 ground) const;

    Coalesced resnap_{*this, &World::resnap};
};

// The scene "world".
std::unique_ptr<Node> make_world_scene(const Modules& modules);

}  // namespace kv
