#include "scenery/map_reader.h"

#include "core/assets.h"
#include "engine/base/json.h"
#include "engine/base/log.h"
#include "engine/files/image_codec.h"
#include "engine/render/textures.h"
#include "engine/scene/gltf.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/rays.h"
#include "faces/coordinates.h"
#include "scenery/mover_node.h"
#include "scenery/noise.h"
#include "scenery/surfaces.h"
#include "scenery/water_mesh.h"

namespace kv {
namespace {

constexpr float NO_END = std::numeric_limits<float>::infinity();

std::string folder_of(const std::string& key) { return "world:/maps/" + key + "/"; }

Value read_json(const Assets& assets, const std::string& path) {
    const std::string text = assets.text(path);
    return text.empty() ? Value() : parse_json(text, path);
}

float number(const Value& value) { return static_cast<float>(value.as_real()); }
Vec3 point(const Value& value) { return {number(value[0]), number(value[1]), number(value[2])}; }

std::vector<Box3> boxes_of(const Value& waters) {
    std::vector<Box3> boxes;
    for (const Value& water : waters.list()) {
        const Value& sides = water["box"];
        Box3& box = boxes.emplace_back();
        box.add({number(sides[0]), number(water["bottom"]), number(sides[1])});
        box.add({number(sides[2]), number(water["top"]), number(sides[3])});
    }
    return boxes;
}

Fall fall_of(const Value& weather) {
    if (weather.text() == "rain") return Fall::rain;
    return weather.text() == "snow" ? Fall::snow : Fall::none;
}

MeshNode& add_mesh(Node3D& to, MeshPtr mesh, const Visual::Sight& sight) {
    auto& node = to.make<MeshNode>(std::move(mesh));
    node.set_sight(sight);
    return node;
}

}  // namespace

// A mesh that stands in many places.
struct MapReader::Model {
    struct Part {
        MeshPtr mesh;
        Transform3 place;
    };
    std::vector<Part> parts;
    TrianglesPtr triangles;  // null when there are none
    std::vector<TexturePtr> pictures;
    float size = 0;

    explicit Model(const Node3D* scene) {  // null: an empty one
        std::vector<Vec3> corners;
        std::vector<std::uint32_t> indices;
        if (scene) add(*scene, corners, indices);
        Box3 box;
        for (const Vec3 corner : corners) box.add(corner);
        if (!box.empty()) size = glm::length(box.half()) * 2;
        triangles = Triangles::make(std::move(corners), std::move(indices));
    }

private:
    void add(const Node3D& node, std::vector<Vec3>& corners, std::vector<std::uint32_t>& indices) {
        if (const auto* shown = dynamic_cast<const MeshNode*>(&node); shown && shown->mesh()) {
            const Transform3& place = node.world_place();
            parts.push_back({shown->mesh(), place});
            const MeshData& mesh = *shown->mesh()->data();
            const auto first = static_cast<std::uint32_t>(corners.size());
            for (const Vec3 corner : mesh.positions) corners.push_back(place * corner);
            for (const auto& surface : mesh.surfaces)
                if (surface.primitive == Primitive::triangles)
                    for (const auto index : surface.indices) indices.push_back(first + index);
        }
        for (const auto& child : node.children())
            if (const auto* below = dynamic_cast<const Node3D*>(child.get()))
                add(*below, corners, indices);
    }
};

MapReader::MapReader(const Assets& assets, Textures& textures, const Clock& clock, int noise_edge)
    : pictures(textures, clock),
      noise(pictures.find("noise", [noise_edge] { return soft_noise(noise_edge); })),
      water(surfaces::water(noise)),
      assets_(assets),
      textures_(textures),
      models_(clock) {}

// --- the ground and the water ---

MapBase MapReader::base(const Request& square) {
    const std::string folder = folder_of(square.key);
    const Value form = read_json(assets_, folder + "square.json");
    const Square place = Square::named(square.key).value_or(Square{});
    const Vec3 start = start_of(place);
    MapBase base{
        .place = place,
        .ground = Ground::read(assets_, folder, form, start, square.quality.splat_max),
        .waters = boxes_of(form["water"]),
        .fall = fall_of(form["weather"]),
    };
    if (base.ground) {
        surfaces::GroundLook look{.noise = noise, .start = start};
        look.splat = Texture::make(base.ground->splat());
        std::vector<TexturePtr> layers;
        for (std::size_t i = 0; i < look.layers.size(); ++i) {
            const std::string& name = form["layers"][i].text();
            if (name.empty()) continue;
            const std::string path = "world:/maps/layers/" + name + ".png";
            look.layers[i] =
                pictures.find(path, [&assets = assets_, path, edge = square.quality.layer_max] {
                    return assets.image(path, edge);
                });
            layers.push_back(look.layers[i]);
            if (!base.grass && form["grass"][i].as_real() > 0)
                base.grass = surfaces::grass(look.layers[i], square.quality.grass_range);
        }
        if (!base.waters.empty()) look.shore = base.waters.front().most.y;
        base.parts =
            patches(*base.ground, square.quality.ground_range, surfaces::ground(look), layers);
    }
    for (const Box3& box : base.waters) {
        MapPart& part = base.parts.emplace_back(std::make_unique<Node3D>());
        add_mesh(*part.node, water_mesh(box, base.ground.get(), water),
                 {.shadow = ShadowMode::off});
    }
    return base;
}

// First what rays hit, then what is seen: every piece of the ground near and far.
std::vector<MapPart> MapReader::patches(const Ground& ground, float ground_range,
                                        const MaterialPtr& material,
                                        const std::vector<TexturePtr>& pictures) {
    constexpr int FAR_STEP = 4;
    std::vector<MapPart> parts;
    auto solid = std::make_unique<Solid>();
    solid->add(ground.triangles(), "terrain");
    parts.push_back({.node = std::move(solid), .solid = true});

    const auto add = [&](int i, int j, int step, const Visual::Sight& sight) {
        MeshData mesh = ground.patch(i, j, step);
        mesh.surfaces[0].material = material;
        add_mesh(*parts.back().node, Mesh::make(std::move(mesh)), sight);
    };
    for (int j = 0; j < ground.cells(); j += Ground::PATCH) {
        parts.push_back({std::make_unique<Node3D>(), pictures});
        for (int i = 0; i < ground.cells(); i += Ground::PATCH) {
            add(i, j, 1, {.shadow = ShadowMode::off, .end = ground_range});
            add(i, j, FAR_STEP, {.shadow = ShadowMode::off, .begin = ground_range});
        }
    }
    return parts;
}

// --- what stands there ---

void MapReader::rest(const Request& square, const std::function<void(int)>& announce,
                     const std::function<void(MapPart)>& hand_over, const StopFlag& stop) {
    constexpr int ACTORS = 24;  // in one part
    const std::string folder = folder_of(square.key);
    const Value actors = read_json(assets_, folder + "actors.json");
    announce(static_cast<int>(actors.list().size()) / ACTORS + 2);
    if (assets_.exists(folder + "building.glb")) hand_over(building(square));

    MapPart part;
    int count = 0;
    const auto finish = [&] {
        if (part.node) hand_over(std::exchange(part, {}));
        count = 0;
    };
    for (const Value& actor : actors.list()) {
        if (stop.stopped()) return;
        const std::string& name = actor["mesh"].text();
        const auto shown = model("world:/staticmeshes/" + name + ".glb", square.quality.tex_max);
        if (!actor["mover"].is_null()) {
            MapPart mover{std::make_unique<MoverNode>(point(actor["mover"]))};
            place(actor, *shown, square.quality.mesh_range, mover);
            hand_over(std::move(mover));
            continue;
        }
        if (!part.node) part.node = std::make_unique<Node3D>();
        place(actor, *shown, square.quality.mesh_range, part);
        if (++count == ACTORS) finish();
    }
    finish();
}

void MapReader::place(const Value& actor, const Model& model, float mesh_range, MapPart& part) {
    constexpr float LEAST_RANGE = 15;
    const auto scale = static_cast<float>(actor["scale"].as_real(1));
    const Transform3 place{turned(number(actor["yaw"])) * scale, point(actor["at"])};
    const float end = std::max(LEAST_RANGE, model.size * scale * mesh_range);
    for (const auto& [mesh, inner] : model.parts) {
        auto& node = add_mesh(*part.node, mesh, {.end = end, .margin = end * 0.1f});
        node.set_place(place * inner);
        node.join_group("tyv_vis");
    }
    part.pictures.insert(part.pictures.end(), model.pictures.begin(), model.pictures.end());
    if (!model.triangles) return;
    auto* solid = part.node->child<Solid>();
    if (!solid) solid = &part.node->make<Solid>();
    solid->add(model.triangles, actor["mesh"].text(), place);
    part.solid = true;
}

MapPart MapReader::building(const Request& square) {
    MapPart part;
    part.node =
        load_glb(folder_of(square.key) + "building.glb", square.quality.tex_max, part.pictures);
    if (!part.node) return {std::make_unique<Node3D>()};
    if (const Model model(part.node.get()); model.triangles) {
        part.node->make<Solid>().add(model.triangles, "bsp");
        part.solid = true;
    }
    return part;
}

// --- meshes ---

MapReader::ModelPtr MapReader::model(const std::string& path, int tex_max) {
    if (auto known = models_.find(path)) return known;
    std::vector<TexturePtr> pictures;
    const auto scene = load_glb(path, tex_max, pictures);
    auto made = std::make_shared<Model>(scene.get());
    made->pictures = std::move(pictures);
    return models_.put(path, std::move(made));
}

std::unique_ptr<Node3D> MapReader::load_glb(const std::string& path, int tex_max,
                                            std::vector<TexturePtr>& used) {
    const auto texture = [&](const GltfPicture& picture) {
        TexturePtr found;
        if (picture.file.empty()) {
            const std::string beside = path.substr(0, path.rfind('/') + 1) + picture.name;
            found = pictures.find(beside, [&assets = assets_, beside, tex_max] {
                return assets.image(beside, tex_max);
            });
        } else {
            auto awaited = Texture::awaited(Sampling::mipmaps);
            textures_.deliver(awaited,
                              decode_image(picture.file).value_or(Image()).limited(tex_max));
            found = awaited;
        }
        return used.emplace_back(found);
    };
    const Bytes file = assets_.bytes(path);
    auto scene = import_gltf(file, {.texture = texture, .copy = Mesh::Copy::always});
    pictures.read_awaited();
    if (scene) return std::move(*scene);
    log::warn("glTF не загружен: {}", path);
    return nullptr;
}

}  // namespace kv
