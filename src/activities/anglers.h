#pragma once

#include <map>

#include "engine/base/node.h"
#include "engine/base/object.h"
#include "engine/base/space.h"
#include "engine/render/mesh.h"

namespace kv {

class Bobber;
class World;
struct DeleteObject;
struct Die;
struct FishingEnd;
struct FishingFightStart;
struct FishingFightUpdate;
struct FishingStart;
struct TeleportNotice;

// Those in sight who fish, the player among them: how they move, and their floats on the water.
class Anglers : public Node {
public:
    Anglers();
    ~Anglers() override;

    void ready() override;
    void exit() override;

    struct Tackle {  // what all floats are made of
        MaterialPtr red, white, line;
    };

private:
    void take_start(const FishingStart& start);
    void take_bite(const FishingFightStart& bite);
    void take_fight(const FishingFightUpdate& fight);
    void take_end(const FishingEnd& end);
    void take_delete(const DeleteObject& gone);
    void take_death(const Die& death);
    void take_teleport(const TeleportNotice& notice);

    Bobber* bobber(std::int32_t angler) const;
    void act(std::int32_t angler, const char* clip, const char* then = "");
    void drop(std::int32_t angler);
    void drop_all();

    Tackle tackle_;
    std::map<std::int32_t, Ref<Bobber>> bobbers_;  // by who fishes
};

}  // namespace kv
