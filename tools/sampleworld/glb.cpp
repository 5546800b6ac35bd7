/*
 * Turns a model into the bytes of a binary glTF file. The writer does all its work on
 * construction: it adds bones, then parts, then clips to a tinygltf document, which is afterwards
 * serialised in one go. Everything refers to everything else by its place in a list, so the order
 * of additions decides the numbers. Raw data goes through one path, where an array becomes a view
 * into the single shared buffer and an accessor that describes it; arrays and materials already
 * met are looked up instead of written again.
 */
#include "sampleworld/glb.h"

#include <tiny_gltf.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <sstream>
#include <stdexcept>

namespace kv::sample {
namespace {

namespace lib = tinygltf;

// The kind of an array's elements, as the format numbers them.
struct Kind {
    // Nothing checks these against the data: the element type handed to add() must be packed
    // exactly as its kind says, such as 12 bytes for a POINT.
    int part, shape;
    bool is_share = false;  // whole numbers stand for 0 to 1
};
constexpr Kind TIME{TINYGLTF_COMPONENT_TYPE_FLOAT, TINYGLTF_TYPE_SCALAR};
constexpr Kind PAIR{TINYGLTF_COMPONENT_TYPE_FLOAT, TINYGLTF_TYPE_VEC2};
constexpr Kind POINT{TINYGLTF_COMPONENT_TYPE_FLOAT, TINYGLTF_TYPE_VEC3};
// Normalised shorts take 8 bytes a turn where floats would take 16.
constexpr Kind TURN{TINYGLTF_COMPONENT_TYPE_SHORT, TINYGLTF_TYPE_VEC4, true};
constexpr Kind PLACE{TINYGLTF_COMPONENT_TYPE_FLOAT, TINYGLTF_TYPE_MAT4};
constexpr Kind SHARES{TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE, TINYGLTF_TYPE_VEC4, true};
constexpr Kind FINE_SHARES{TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT, TINYGLTF_TYPE_VEC4, true};
// Not a share: these bytes are numbers of bones and must be read as they are, which limits them to
// 255.
constexpr Kind JOINTS{TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE, TINYGLTF_TYPE_VEC4};
constexpr Kind SHORT_INDEX{TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT, TINYGLTF_TYPE_SCALAR};
constexpr Kind LONG_INDEX{TINYGLTF_COMPONENT_TYPE_UNSIGNED_INT, TINYGLTF_TYPE_SCALAR};

std::vector<double> numbers(Vec3 v) { return {v.x, v.y, v.z}; }
std::vector<double> numbers(Turn t) { return {t.x, t.y, t.z, t.w}; }

// The format wants amounts of light.
std::vector<double> light_of(Colour colour, bool with_alpha) {
    // Raising to 2.2 approximates the step from screen colours to linear light: 0.5 becomes about
    // 0.22. Alpha is a cover, not a light, and stays as it is.
    std::vector<double> parts;
    for (const float part : {colour.r, colour.g, colour.b}) parts.push_back(std::pow(part, 2.2));
    if (with_alpha) parts.push_back(colour.a);
    return parts;
}
std::vector<std::array<std::uint16_t, 4>> light_of(const std::vector<Pixel>& colours) {
    std::vector<std::array<std::uint16_t, 4>> list;
    for (const Pixel colour : colours)
        std::ranges::transform(
            light_of(Colour::of(colour), true), list.emplace_back().begin(), [](double part) {
                // Sixteen bits, because dark colours become very small as light and would run
                // together in eight.
                return static_cast<std::uint16_t>(
                    std::lround(part * std::numeric_limits<std::uint16_t>::max()));
            });
    return list;
}

std::vector<std::array<std::int16_t, 4>> turns(const Track& track) {
    std::vector<std::array<std::int16_t, 4>> list;
    for (const Vec4 turn : track.values) {
        auto& parts = list.emplace_back();
        // Expects parts between -1 and 1, as a unit quaternion has; a quarter turn has 0.7071
        // twice, stored as 23170. Anything larger would not fit.
        for (int i = 0; i < 4; ++i)
            parts[static_cast<std::size_t>(i)] = static_cast<std::int16_t>(
                std::lround(turn[i] * std::numeric_limits<std::int16_t>::max()));
    }
    return list;
}

class Writer {
public:
    explicit Writer(const Model& model) : model_(model) {
        file_.asset.version = "2.0";
        // The buffer and the scene must exist before anything is added, as the methods below write
        // straight into entry 0 of each.
        file_.buffers.resize(1);
        file_.scenes.resize(1);
        file_.defaultScene = 0;
        // Bones come first so that bone 0 is node 0 and so on. Parents, joints and the targets of
        // clips all use a bone's number as a node's number; a node added earlier would shift them.
        add_bones();
        for (const Model::Part& part : model.parts) add_part(part);
        for (const Clip& clip : model.clips) add_clip(clip);
    }

    Bytes bytes() const {
        std::ostringstream out;
        // The last two arguments switch off indented JSON and choose the binary form, which
        // carries the buffer within the file.
        if (!lib::TinyGLTF().WriteGltfSceneToStream(&file_, out, false, true))
            throw std::runtime_error("a model that cannot be written");
        const std::string file = out.str();
        return {file.begin(), file.end()};
    }

private:
    // Clips share most of their arrays: each is written once.
    template <class T>
    int add(const std::vector<T>& values, Kind kind) {
        const auto* start = reinterpret_cast<const std::uint8_t*>(values.data());
        Bytes bytes(start, start + values.size() * sizeof(T));
        // The bytes themselves are part of the key, so equal contents find the accessor made
        // earlier. A new entry holds 0 until its real number is assigned at the end.
        auto [known, is_new] = known_.try_emplace({kind.part, kind.shape, std::move(bytes)});
        if (!is_new) return known->second;
        // The bytes were moved into the map, so they are read back from the key, which stays in
        // place there.
        const Bytes& data = std::get<Bytes>(known->first);
        lib::Accessor array;
        array.bufferView = add_view(data);
        array.componentType = kind.part;
        array.type = kind.shape;
        array.normalized = kind.is_share;
        array.count = values.size();
        file_.accessors.push_back(std::move(array));
        return known->second = static_cast<int>(file_.accessors.size()) - 1;
    }

    int add_view(ByteView data) {
        Bytes& all = file_.buffers[0].data;
        lib::BufferView view;
        view.buffer = 0;
        view.byteOffset = all.size();
        view.byteLength = data.size();
        all.insert(all.end(), data.begin(), data.end());
        // Pads to a multiple of four so that the next view starts aligned, as floats need: 6 bytes
        // of indices are followed by 2 of filling, and the next view begins at 8. The length noted
        // above leaves the filling out.
        all.resize((all.size() + 3) / 4 * 4);
        file_.bufferViews.push_back(std::move(view));
        return static_cast<int>(file_.bufferViews.size()) - 1;
    }

    void add_bones() {
        std::vector<Transform3> places;
        std::vector<std::array<float, 16>> ties;
        lib::Skin skin;
        for (const Bone& bone : model_.bones) {
            const int number = add_node(bone.name);
            lib::Node& node = file_.nodes.back();
            node.translation = numbers(bone.rest.move);
            node.rotation = numbers(bone.rest.turn);
            node.scale = numbers(bone.rest.scale);
            // A parent must come before its children in the list: both its node and its place are
            // looked up here already. Bones without a parent hang from the scene.
            if (bone.parent < 0)
                file_.scenes[0].nodes.push_back(number);
            else
                file_.nodes[static_cast<std::size_t>(bone.parent)].children.push_back(number);

            const Transform3 place = bone.rest.whole();
            // Places are relative to the whole model, gathered from parent to child, whereas the
            // node keeps only the bone's own step from its parent.
            places.push_back(
                bone.parent < 0 ? place : places[static_cast<std::size_t>(bone.parent)] * place);
            // A tie leads from the model's space into the bone's. It is the inverse of the resting
            // place unless the model brings its own, which must then be listed one for each bone
            // in the same order.
            const auto [b, o] = model_.to_bones.empty() ? places.back().inverse()
                                                        : model_.to_bones[places.size() - 1];
            // The format stores matrices column by column: three axes, each ending in 0, then the
            // origin, ending in 1.
            ties.push_back({b[0].x, b[0].y, b[0].z, 0, b[1].x, b[1].y, b[1].z, 0,  //
                            b[2].x, b[2].y, b[2].z, 0, o.x, o.y, o.z, 1});
            skin.joints.push_back(number);
        }
        // Without bones there is no skin at all, so a mesh with joints needs a model with at least
        // one bone.
        if (ties.empty()) return;
        skin.inverseBindMatrices = add(ties, PLACE);
        file_.skins.push_back(std::move(skin));
    }

    int add_node(const std::string& name) {
        file_.nodes.emplace_back().name = name;
        return static_cast<int>(file_.nodes.size()) - 1;
    }

    void add_part(const Model::Part& part) {
        file_.scenes[0].nodes.push_back(add_node(part.name));
        lib::Node& node = file_.nodes.back();
        // The number the mesh will get when it is pushed at the end; nothing in between may add
        // another mesh. The reference to the node likewise holds only while no node is added.
        node.mesh = static_cast<int>(file_.meshes.size());
        if (!part.mesh.joints.empty()) node.skin = 0;

        // All surfaces of a part share one set of corners and differ only in indices and material.
        const std::map<std::string, int> corners = add_corners(part.mesh);
        lib::Mesh mesh;
        mesh.name = part.name;
        for (const MeshData::Surface& surface : part.mesh.surfaces) {
            lib::Primitive primitive;
            primitive.attributes = corners;
            primitive.mode = TINYGLTF_MODE_TRIANGLES;
            primitive.material = look(surface.name);
            // Short indices halve the size. With 65535 corners the highest index is 65534, which
            // leaves out 65535, a value the format does not allow as a short index.
            if (part.mesh.positions.size() <= std::numeric_limits<std::uint16_t>::max())
                primitive.indices =
                    add(std::vector<std::uint16_t>(surface.indices.begin(), surface.indices.end()),
                        SHORT_INDEX);
            else
                primitive.indices = add(surface.indices, LONG_INDEX);
            mesh.primitives.push_back(std::move(primitive));
        }
        file_.meshes.push_back(std::move(mesh));
    }

    std::map<std::string, int> add_corners(const MeshData& mesh) {
        std::map<std::string, int> corners{{"POSITION", add(mesh.positions, POINT)}};
        Box3 bounds;
        for (const Vec3 place : mesh.positions) bounds.add(place);
        // The format demands bounds for positions. They are set before the next add(), which may
        // grow the list of accessors and leave this reference dangling.
        lib::Accessor& positions = file_.accessors[static_cast<std::size_t>(corners["POSITION"])];
        positions.minValues = numbers(bounds.least);
        positions.maxValues = numbers(bounds.most);

        if (!mesh.normals.empty()) corners["NORMAL"] = add(mesh.normals, POINT);
        if (!mesh.coordinates.empty()) corners["TEXCOORD_0"] = add(mesh.coordinates, PAIR);
        if (!mesh.colours.empty()) corners["COLOR_0"] = add(light_of(mesh.colours), FINE_SHARES);
        if (!mesh.joints.empty()) {
            std::vector<Pixel> weights;
            // Goes by way of a colour to squeeze four weights into four bytes, which are read back
            // as shares of 1. There must be as many weights as joints.
            for (const Vec4 w : mesh.weights) weights.push_back(Colour{w.x, w.y, w.z, w.w}.pixel());
            corners["JOINTS_0"] = add(mesh.joints, JOINTS);
            corners["WEIGHTS_0"] = add(weights, SHARES);
        }
        return corners;
    }

    int look(const std::string& name) {
        // The number is taken before the material exists, and holds because exactly one material
        // is pushed before the return. Surfaces of the same name share it; a name without a look
        // gets a plain Paint.
        const auto [known, is_new] =
            materials_.try_emplace(name, static_cast<int>(file_.materials.size()));
        if (!is_new) return known->second;
        const auto found = model_.looks.find(name);
        const Paint paint = found == model_.looks.end() ? Paint{} : found->second;
        lib::Material material;
        material.name = name;
        material.pbrMetallicRoughness.baseColorFactor = light_of(paint.colour, true);
        material.pbrMetallicRoughness.roughnessFactor = paint.roughness;
        material.pbrMetallicRoughness.metallicFactor = paint.metal;
        material.emissiveFactor = light_of(paint.light, false);
        material.doubleSided = paint.two_sided;
        // Glass wins over cut_out when both are set.
        material.alphaMode = paint.glass ? "BLEND" : paint.cut_out ? "MASK" : "OPAQUE";
        if (!paint.picture.empty() || !paint.picture_file.empty())
            material.pbrMetallicRoughness.baseColorTexture.index = add_picture(name, paint);
        file_.materials.push_back(std::move(material));
        return known->second;
    }

    int add_picture(const std::string& name, const Paint& paint) {
        lib::Image image;
        image.name = name;
        // A named file wins over a picture in memory: only its name is written, and the file has
        // to be supplied beside the model. Otherwise the picture goes into the buffer and is
        // declared to be PNG.
        if (paint.picture_file.empty()) {
            image.mimeType = "image/png";
            image.bufferView = add_view(paint.picture);
        } else {
            image.uri = paint.picture_file;
        }
        file_.images.push_back(std::move(image));
        lib::Texture texture;
        texture.source = static_cast<int>(file_.images.size()) - 1;
        file_.textures.push_back(std::move(texture));
        return static_cast<int>(file_.textures.size()) - 1;
    }

    void add_clip(const Clip& clip) {
        lib::Animation animation;
        animation.name = clip.name;
        for (const Track& track : clip.tracks) {
            lib::AnimationSampler sampler;
            sampler.input = add(track.times, TIME);
            lib::Accessor& times = file_.accessors[static_cast<std::size_t>(sampler.input)];
            // Takes the first and last time as bounds, so a track needs at least one key and its
            // times must ascend. As with positions, the reference must not be used after the next
            // add().
            times.minValues = {track.times.front()};
            times.maxValues = {track.times.back()};
            // Values are kept four wide for every track. Turns need all four, while moves and
            // scales are narrowed to three, as the format expects.
            if (track.part == Track::Part::turn)
                sampler.output = add(turns(track), TURN);
            else
                sampler.output =
                    add(std::vector<Vec3>(track.values.begin(), track.values.end()), POINT);
            lib::AnimationChannel channel;
            // Counts within this clip only: each track gets a sampler of its own, pushed below,
            // even when its arrays are shared with other clips.
            channel.sampler = static_cast<int>(animation.samplers.size());
            channel.target_node = track.target;
            channel.target_path = track.part == Track::Part::turn   ? "rotation"
                                  : track.part == Track::Part::move ? "translation"
                                                                    : "scale";
            animation.samplers.push_back(std::move(sampler));
            animation.channels.push_back(std::move(channel));
        }
        file_.animations.push_back(std::move(animation));
    }

    const Model& model_;
    lib::Model file_;
    std::map<std::tuple<int, int, Bytes>, int> known_;  // arrays by kind and contents
    std::map<std::string, int> materials_;
};

}  // namespace

Bytes write_glb(const Model& model) { return Writer(model).bytes(); }

}  // namespace kv::sample
