#pragma once

#include <atomic>
#include <functional>

#include "core/square.h"
#include "engine/base/workers.h"
#include "engine/scene/node3d.h"
#include "scenery/ground.h"
#include "scenery/models.h"
#include "scenery/quality.h"
#include "scenery/surfaces.h"

namespace kv {

class Value;

// A part of a map square on its way into the scene.
struct MapPart {
    std::unique_ptr<Node3D> node;
    std::vector<TexturePtr> pictures;  // without them it would flash white
    bool solid = false;                // rays hit it
};

enum class Fall { none, rain, snow };

// What a map square is built on.
struct MapBase {
    Square place;              // where it lies
    GroundPtr ground;          // may be null
    std::vector<Box3> waters;  // their upper sides are the surfaces
    Fall fall = Fall::none;
    std::shared_ptr<const GroundCover> cover;  // null until the ground can be seen
    MaterialPtr grass;                         // null where none grows
};

// Makes map squares from their files; map_format.md tells what these hold. Any thread.
class MapReader {
public:
    MapReader(const Assets& assets, Textures& textures, const Clock& clock);

    // Of all squares.
    Pictures pictures;
    const TexturePtr noise;
    const MaterialPtr water;

    struct Request {
        std::string key;  // of the square
        QualityPreset quality;
    };
    // What one stands on, and the part that rays hit. A matter of a millisecond.
    std::pair<MapBase, std::vector<MapPart>> floor(const Request& square) const;
    // The parts that show it.
    std::vector<MapPart> surface(const Request& square, MapBase& base);
    // What stands there, part by part. `announce` hears before how many there will be.
    void rest(const Request& square, const std::function<void(int)>& announce,
              const std::function<void(MapPart)>& hand_over, const StopFlag& stop);

    struct Swept {
        int models, pictures;
    };
    Swept sweep(std::int64_t idle_ms) { return {models_.sweep(idle_ms), pictures.sweep(idle_ms)}; }

private:
    static void add_patches(std::vector<MapPart>& to, const MapBase& base, float ground_range,
                            const surfaces::GroundLook& look);
    // One model in all its places in a part of the square.
    void place(const std::string& path, const std::string& source,
               const std::vector<Transform3>& places, const QualityPreset& quality, MapPart& part);

    const Assets& assets_;
    Models models_;
    std::atomic<int> noise_edge_ = 256;  // of the pictures of clouds, when they are made
};

}  // namespace kv
