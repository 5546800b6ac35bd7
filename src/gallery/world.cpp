/*
 * Shows the maps found on disk as a 3D world, with a camera that slowly circles their middle. When
 * the flight becomes ready it loads the squares and works out the centre of the land; each update
 * then places the camera from the elapsed time and the height of ground or water below it.
 */
#include "gallery/pages.h"

#include "engine/base/tree.h"
#include "engine/files/files.h"
#include "engine/scene/camera.h"
#include "engine/ui/world_picture.h"
#include "faces/coordinates.h"
#include "scenery/gfx.h"
#include "scenery/grass.h"

namespace kv {
namespace {

// Goes round the middle of the squares that there are, and looks there.
class Flight : public Node {
public:
    // The camera and the scenery are made in the world that is passed in, so the flight holds only
    // references to them and the world must outlast it.
    explicit Flight(World3D& world)
        : world_(world), camera_(world.make<Camera>()), gfx_(world.make<Gfx>(world)) {
        camera_.make_current();
        world.make<Grass>(world, gfx_);
        set_updating(true);
    }

    void ready() override {
        gfx_.set_fast_loading(true);
        Box3 land;
        for (const auto& entry : service<Files>().list("world:/maps")) {
            const auto square = Square::named(entry.name);
            // Entries whose names do not read as a square are passed over.
            if (!square) continue;
            // Two opposite corners are enough to make the box cover the whole square.
            land.add(start_of(*square));
            land.add(start_of(*square) + Vec3(SQUARE_EDGE, 0, SQUARE_EDGE));
            gfx_.load_square(entry.name, world_.make<Node3D>());
        }
        // With no squares, the middle stays at the origin and the camera circles that.
        if (!land.empty()) middle_ = land.centre();
        camera_.lens.far = gfx_.far_distance();
    }

    void update(double dt) override {
        seconds_ += dt;
        // At 0.02 radians a second a full round takes about 314 seconds. The distance swings
        // between 10 and 70 at 0.7 of that pace, so successive rounds differ.
        const float turn = static_cast<float>(seconds_) * 0.02f;
        const float away = 40 + 30 * std::sin(turn * 0.7f);
        const Vec3 from = middle_ + Vec3(std::cos(turn), 0, std::sin(turn)) * away;
        const float floor = height_at(from);
        // The height over the floor grows with the distance: 3.2 at 10 and 10.4 at 70. The floor
        // is the one below the camera, and the point looked at takes its height from there too,
        // not from the ground at the middle.
        camera_.set_position({from.x, floor + 2 + away * 0.12f, from.z});
        camera_.look_at({middle_.x, floor + 1, middle_.z});
    }

private:
    // The higher of ground and water. Where no ground is loaded it counts as 0, and where there is
    // no water the ground decides alone.
    float height_at(Vec3 place) const {
        const MapBase* base = gfx_.base_at(place.x, place.z);
        const float ground = base && base->ground ? base->ground->height_at(place.x, place.z) : 0;
        return std::max(ground, gfx_.water_top_at(place.x, place.z).value_or(ground));
    }

    World3D& world_;
    Camera& camera_;
    Gfx& gfx_;
    Vec3 middle_{0};
    double seconds_ = 0;
};

}  // namespace

void show_world(Control& page) {
    auto& picture = page.make<WorldPicture>(WorldPicture::Kind{});
    picture.world.make<Flight>(picture.world);
}

}  // namespace kv
