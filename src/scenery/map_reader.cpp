/*
 * Builds a map square from its files in three steps. floor reads the shape of the ground, the
 * water and the weather, and makes the part that rays hit; surface takes the same base, adds the
 * cover and the grass to it and makes the visible ground and water; rest sorts the actors and
 * hands over what stands there, part by part. Textures and models come through caches that all
 * squares share, while the parts belong to whoever receives them.
 */
#include "scenery/map_reader.h"

#include "core/assets.h"
#include "engine/base/log.h"
#include "engine/scene/mesh_node.h"
#include "faces/coordinates.h"
#include "scenery/day_night.h"
#include "scenery/map_meshes.h"
#include "scenery/mover_node.h"
#include "scenery/noise.h"
#include "scenery/water_mesh.h"

namespace kv {
namespace {

std::string folder_of(const std::string& key) { return "world:/maps/" + key + "/"; }

// Damaged files may hold any number.
float number(const Value& value, double otherwise = 0, double least = -1e6, double most = 1e6) {
    return static_cast<float>(std::clamp(value.as_real(otherwise), least, most));
}
Vec3 point(const Value& value) { return {number(value[0]), number(value[1]), number(value[2])}; }

Transform3 place_of(const Value& actor) {
    return {turned(number(actor["yaw"])) * number(actor["scale"], 1, 0.01, 100),
            point(actor["at"])};
}

// Of the water in a square that starts there: a sea may be drawn as one box over many.
std::vector<Box3> boxes_of(const Value& waters, Vec3 start) {
    std::vector<Box3> boxes;
    for (const Value& water : waters.list()) {
        const Value& sides = water["box"];
        Box3 box;
        box.add({number(sides[0]), number(water["bottom"]), number(sides[1])});
        box.add({number(sides[2]), number(water["top"]), number(sides[3])});
        // Cut to the square, so that neighbours don't draw the same sea twice. If the square spans
        // 100 to 200, a sea from 0 to 300 is left with 100 to 200. Water wholly outside ends up
        // with its least above its most and is dropped below.
        box.least = glm::max(box.least, {start.x, box.least.y, start.z});
        box.most = glm::min(box.most, {start.x + SQUARE_EDGE, box.most.y, start.z + SQUARE_EDGE});
        if (box.least.x < box.most.x && box.least.z < box.most.z) boxes.push_back(box);
    }
    return boxes;
}

Fall fall_of(const Value& weather) {
    if (weather.text() == "rain") return Fall::rain;
    return weather.text() == "snow" ? Fall::snow : Fall::none;
}

float height_above_water(Vec3 point, const std::vector<Box3>& waters) {
    // Stays 1000 where no water lies above or below the point. Of several boxes the highest
    // surface decides: a point at 3 under tops of 5 and 1 gets -2, which means under water.
    float height = 1000;
    for (const Box3& box : waters)
        if (point.x >= box.least.x && point.x <= box.most.x && point.z >= box.least.z &&
            point.z <= box.most.z)
            height = std::min(height, point.y - box.most.y);
    return height;
}

// Those that share a cell of so long edges.
std::vector<std::vector<Transform3>> neighbours(const std::vector<Transform3>& places, float cell) {
    std::map<std::pair<float, float>, std::vector<Transform3>> cells;
    for (const Transform3& there : places) {
        // A fixed grid, not true nearness: with cells of 10, places at 9 and 11 are parted while
        // 11 and 19 stay together. Floor keeps the cells equally large on both sides of zero.
        const Vec3 in = glm::floor(there.origin / cell);
        cells[{in.x, in.z}].push_back(there);
    }
    std::vector<std::vector<Transform3>> groups;
    for (auto& [cell_at, group] : cells) groups.push_back(std::move(group));
    return groups;
}

// Where the part keeps its meshes: those that shine by themselves, or all others.
MapMeshes& meshes_of(Node3D& part, bool shining) {
    const char* name = shining ? "shining" : "meshes";
    // The cast holds only as long as nothing but MapMeshes bears these two names in a part.
    if (Node* known = part.child(name)) return static_cast<MapMeshes&>(*known);
    auto& made = part.make<MapMeshes>();
    made.set_name(name);
    made.join_group("tyv_vis");
    if (shining) made.join_group(DayNight::SHINING);
    return made;
}

// A model in all its places, in forms that lose corners with the distance.
void add_batches(MapMeshes& to, const Model& model, const std::vector<Transform3>& places,
                 const QualityPreset& quality) {
    for (const auto& [forms, inner] : model.parts) {
        MapMeshes::Batch& batch = to.batches.emplace_back();
        for (const Transform3& there : places) {
            batch.instances.push_back(Instance::at(there * inner));
            // The finest form stands for all the others here, so a model part needs at least one.
            batch.box = batch.box.united(forms.front()->bounds().transformed(there * inner));
        }
        // Distances count from the middle of them all.
        const float reach = glm::length(batch.box.half());
        constexpr float FARTHER = 2.2f;  // each form than the one before
        constexpr float COARSEST = 80;   // nearer by, a tree would be a tent
        batch.end = model.size * quality.mesh_range + reach;
        float begin = 0, change = model.size * quality.detail_range;
        // With size 5, detail_range 4, mesh_range 30 and a reach of 10 the end is 160 and the
        // forms begin at 0, 30 and 90. The second change would be 44 but is lifted to 80; a fourth
        // form would begin at 186 and is left out.
        for (const MeshPtr& form : forms) {
            if (begin > batch.end) break;
            batch.forms.push_back({form, begin});
            begin = change + reach;
            change = std::max(change * FARTHER, COARSEST);
        }
    }
}

}  // namespace

// The members are made in the order the class declares them, and that order matters: noise is
// found through pictures, water is made from noise, and models_ is given pictures as well.
MapReader::MapReader(const Assets& assets, Textures& textures, const Clock& clock)
    : pictures(textures, clock),
      noise(pictures.find("noise", [this] { return TextureImage{soft_noise(noise_edge_)}; })),
      water(surfaces::water(noise)),
      assets_(assets),
      models_(assets, textures, pictures, clock) {}

// --- the ground and the water ---

std::pair<MapBase, std::vector<MapPart>> MapReader::floor(const Request& square) const {
    const std::string folder = folder_of(square.key);
    const Value form = assets_.json(folder + "square.json");
    const Square place = Square::named(square.key).value_or(Square{});
    MapBase base{
        .place = place,
        .ground = Ground::read(assets_, folder, form, start_of(place)),
        .waters = boxes_of(form["water"], start_of(place)),
        .fall = fall_of(form["weather"]),
    };
    std::vector<MapPart> parts;
    if (const GroundPtr& ground = base.ground) {
        // Points at the heights inside the ground and passes on the ground as their owner, so that
        // the samples need not be kept twice.
        const HeightMap::Heights heights(ground, &ground->heights());
        auto solid =
            std::make_unique<HeightMap>(heights, ground->cells(), ground->cell(), "terrain");
        solid->set_position(ground->start());
        parts.push_back({.node = std::move(solid), .solid = true});
    }
    return {std::move(base), std::move(parts)};
}

std::vector<MapPart> MapReader::surface(const Request& square, MapBase& base) {
    constexpr int FINEST = 512;  // the patches are too soft to need more
    noise_edge_ = std::min(square.quality.clouds_max, FINEST);
    std::vector<MapPart> parts;
    if (base.ground) {
        const std::string folder = folder_of(square.key);
        const Value form = assets_.json(folder + "square.json");
        const Vec3 start = base.ground->start();
        // Set before any grass below, because growing grass takes a base with grass to have a
        // cover as well.
        base.cover =
            std::make_shared<GroundCover>(assets_, folder, form, start, square.quality.splat_max);
        surfaces::GroundLook look{.noise = noise, .start = start};
        look.splat = Texture::make(base.cover->splat());
        for (std::size_t i = 0; i < look.layers.size(); ++i) {
            const std::string& name = form["layers"][i].text();
            if (name.empty()) continue;
            const std::string path = "world:/maps/layers/" + name + ".png";
            // The path is captured by value, since the local one is gone after this round of the
            // loop.
            look.layers[i] =
                pictures.find(path, [&assets = assets_, path, edge = square.quality.layer_max] {
                    return assets.texture_image(path, edge);
                });
            // The first layer on which something grows lends its picture to the grass of the whole
            // square.
            if (!base.grass && form["grass"][i].as_real() > 0)
                base.grass = surfaces::grass(look.layers[i]);
        }
        add_patches(parts, base, square.quality.ground_range, look);
    }
    for (const Box3& box : base.waters) {
        MapPart& part = parts.emplace_back(std::make_unique<Node3D>());
        // Water may lie in a square without ground, so the pointer can be null here.
        MeshData surface = water_mesh(box, base.ground.get());
        surface.surfaces[0].material = water;
        part.node->make<MeshNode>(Mesh::make(std::move(surface)))
            .set_sight({.shadow = ShadowMode::off});
    }
    return parts;
}

// Every piece of the ground from near to far.
void MapReader::add_patches(std::vector<MapPart>& to, const MapBase& base, float ground_range,
                            const surfaces::GroundLook& look) {
    // Where every corner counts, where every second one and every fourth does.
    const struct {
        int step;
        // With a ground_range of 100 the forms begin at 0, 60 and 130. The steps must divide the
        // cells of a piece, which Ground::read checks for up to 4.
        float begin;
    } forms[]{{1, 0}, {2, ground_range * 0.6f}, {4, ground_range * 1.3f}};
    const Ground& ground = *base.ground;
    // Pieces with the same layers share a material.
    std::map<std::array<bool, 4>, MaterialPtr> materials;
    const auto material_for = [&](const std::array<bool, 4>& layers) {
        // A reference into the map: a new key starts as null and is filled below, so the next
        // piece with the same layers finds it.
        MaterialPtr& material = materials[layers];
        if (!material) {
            surfaces::GroundLook part = look;
            for (std::size_t i = 0; i < layers.size(); ++i)
                if (!layers[i]) part.layers[i] = nullptr;
            material = surfaces::ground(part);
        }
        return material;
    };
    const auto patch = [&](int i, int j) {
        const MaterialPtr material = material_for(base.cover->layers_on(i, j));
        // One instance without a shift, because Ground::patch has added the start of the square
        // already. The end stays infinite: ground is never left out for its distance.
        MapMeshes::Batch batch{.instances{Instance{}}};
        for (const auto& [step, begin] : forms) {
            MeshData mesh = ground.patch(i, j, step);
            mesh.surfaces[0].material = material;
            // Each corner carries its height above the water, below zero for what is submerged, in
            // the first coordinate.
            for (const Vec3 corner : mesh.positions)
                mesh.coordinates.emplace_back(height_above_water(corner, base.waters), 0);
            batch.forms.push_back({Mesh::make(std::move(mesh)), begin});
        }
        batch.box = batch.forms.front().mesh->bounds();
        return batch;
    };
    for (int j = 0; j < Ground::PATCHES; ++j) {
        auto row = std::make_unique<MapMeshes>();
        row->set_sight({.shadow = ShadowMode::off});
        for (int i = 0; i < Ground::PATCHES; ++i) row->batches.push_back(patch(i, j));
        // One part for a whole row of pieces. It names all the layers of the square, even those
        // that this row may not show.
        MapPart& part = to.emplace_back(std::move(row));
        std::ranges::copy_if(look.layers, std::back_inserter(part.pictures),
                             [](const TexturePtr& layer) { return layer != nullptr; });
    }
}

// --- what stands there ---

void MapReader::rest(const Request& square, const std::function<void(int)>& announce,
                     const std::function<void(MapPart)>& hand_over, const StopFlag& stop) {
    // Things of one kind in one of the fields of the square are drawn together.
    constexpr float FIELD = SQUARE_EDGE / 4;
    using Kinds = std::map<std::string, std::vector<Transform3>>;
    std::map<std::pair<int, int>, Kinds> fields;
    std::map<std::string, int> counts;
    constexpr int MANY = 12;  // of a kind: in the distance they may be coarse
    QualityPreset sharp = square.quality;
    // In add_batches the second form now begins just where the batch ends, so the finest is the
    // only one seen.
    sharp.detail_range = sharp.mesh_range;

    const std::string folder = folder_of(square.key);
    const Value actors = assets_.json(folder + "actors.json");
    const auto path_of = [](const std::string& mesh) {
        return "world:/staticmeshes/" + mesh + ".glb";
    };
    for (const Value& actor : actors.list()) {
        const std::string& mesh = actor["mesh"].text();
        // Counted over the whole square, movers included, so that a kind is treated alike in each
        // field: 11 of them stay sharp, 12 follow the quality asked for.
        ++counts[mesh];
        const Transform3 there = place_of(actor);
        if (actor["mover"].is_null()) {
            const Vec3 field = glm::floor(there.origin / FIELD);
            fields[{field.x, field.z}][mesh].push_back(there);
            continue;
        }
        // What moves gets a part of its own, since the others share a node and couldn't move
        // alone.
        MapPart mover{std::make_unique<MoverNode>(point(actor["mover"]))};
        place(path_of(mesh), mesh, {there}, sharp, mover);
        hand_over(std::move(mover));
    }
    // The number of fields is settled only when each actor has been sorted, so this can't come
    // earlier.
    announce(static_cast<int>(fields.size()) + 1);

    if (const std::string path = folder + "building.glb"; assets_.exists(path)) {
        MapPart building{std::make_unique<Node3D>()};
        place(path, "bsp", {{}}, sharp, building);
        hand_over(std::move(building));
    }
    for (const auto& [field, kinds] : fields) {
        MapPart part{std::make_unique<Node3D>()};
        for (const auto& [mesh, places] : kinds) {
            // Asked before each model, as loading one may take long. The part begun so far is
            // dropped with its nodes and never handed over half full.
            if (stop.stopped()) return;
            place(path_of(mesh), mesh, places, counts[mesh] < MANY ? sharp : square.quality, part);
        }
        hand_over(std::move(part));
    }
}

void MapReader::place(const std::string& path, const std::string& source,
                      const std::vector<Transform3>& places, const QualityPreset& quality,
                      MapPart& part) {
    const ModelPtr model = models_.find(path, quality.tex_max);
    part.pictures.insert(part.pictures.end(), model->pictures.begin(), model->pictures.end());
    // What is small is gone soon, if it need not wait for many others.
    constexpr float SMALL = 2.5f;
    // The fields in rest are a quarter of the edge, so one splits into 2 by 2 of these cells, or 4
    // by 4 for small things. Smaller cells mean a shorter reach in add_batches, hence an earlier
    // end, at the price of more batches.
    const float cell = SQUARE_EDGE / (model->size < SMALL ? 16 : 8);
    MapMeshes& meshes = meshes_of(*part.node, model->flame.has_value());
    for (const auto& group : neighbours(places, cell)) add_batches(meshes, *model, group, quality);
    constexpr float LANTERN = 6;  // what is larger has its light behind windows
    if (model->flame && model->size < LANTERN)
        for (const Transform3& there : places) {
            auto& lantern = part.node->make<Node3D>();
            // The flame is given within the model, so each place turns and scales it along with
            // the mesh.
            lantern.set_position(there * *model->flame);
            lantern.join_group(DayNight::LANTERNS);
        }
    if (!model->triangles) return;
    // One Solid collects the triangles of all models in the part. A part whose models have none
    // never gets this far and stays marked as not solid.
    auto* solid = part.node->child<Solid>();
    if (!solid) solid = &part.node->make<Solid>();
    for (const Transform3& there : places) solid->add(model->triangles, source, there);
    part.solid = true;
}

}  // namespace kv
