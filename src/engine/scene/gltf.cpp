/*
 * Turns the bytes of a glTF file, text or binary, into a tree of nodes, or into a failure with its
 * reason. parse() gives the library's model; Importer works through it with Arrays for checked
 * numbers, Looks for materials, Meshes for shapes and Family for the order of nodes and the choice
 * of bones. The skeleton is made first, then the nodes from the parents down, and the clips last,
 * since they ask which nodes were made. A failed check at any depth throws up to import_gltf().
 */
#include "engine/scene/gltf.h"

#include <fmt/format.h>
#include <tiny_gltf.h>

#include <algorithm>
#include <array>
#include <numeric>
#include <optional>
#include <set>
#include <span>

#include "engine/base/regex.h"
#include "engine/files/image_codec.h"
#include "engine/scene/animation_player.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/mesh_parts.h"

namespace kv {
namespace {

namespace lib = tinygltf;

constexpr std::size_t MOST_NODES = 1 << 16;
constexpr int DEEPEST = 200;                   // nodes or values in one another
constexpr std::size_t MOST_NUMBERS = 1 << 26;  // in all arrays
constexpr std::size_t MOST_JOINTS = 256;       // of a skin

// The library reports its own failures this way too. All are caught in `import_gltf`.
void check(bool sound, const char* otherwise) {
    if (!sound) throw std::runtime_error(otherwise);
}

template <class T>
auto& at(T& list, int number) {
    // The sign is looked at first, since a negative number would turn into a huge index in the
    // cast.
    check(number >= 0 && static_cast<std::size_t>(number) < list.size(),
          "a reference to what is not there");
    return list[static_cast<std::size_t>(number)];
}

// --- bytes ---

// The library descends into values with one call each.
void check_depth(ByteView json) {
    // Runs before the library sees the file, as its calls would already have used up the stack.
    // Brackets within texts do not count: a name such as "a[[" leaves the depth as it was.
    int depth = 0;
    bool in_text = false;
    for (std::size_t i = 0; i < json.size(); ++i) {
        const std::uint8_t c = json[i];
        if (c == '"') in_text = !in_text;
        // Skips what follows a backslash, so an escaped quote does not end the text.
        if (in_text && c == '\\') ++i;
        if (in_text) continue;
        if (c == '[' || c == '{') check(++depth <= DEEPEST, "values too deep in one another");
        if (c == ']' || c == '}') --depth;
    }
}

// Pictures in buffers are read later: the library hands them over unchecked.
bool keep_picture(lib::Image* image, int, std::string*, std::string*, int, int,
                  const unsigned char* data, int size, void*) {
    // A picture with bytes of its own is kept as it is, still encoded. For one in a buffer only
    // the number of its view stays, and Looks::texture() gets the bytes from there.
    if (image->bufferView < 0) image->image.assign(data, data + size);
    return true;
}

lib::Model parse(ByteView file) {
    constexpr std::size_t HEADER = 20;  // of a binary file, before its text
    // A binary file starts with 12 bytes of its own header, then 8 for the length and kind of its
    // first part, the text. More than 20 bytes must be there before the length at 12 is read.
    const bool binary = file.size() > HEADER && text_of(file).starts_with("glTF");
    check(file.size() < std::numeric_limits<unsigned>::max(), "too large");
    // The length comes from the file, so it is held to what is left: a file of 100 bytes that
    // claims 5000 bytes of text has 80 looked at.
    check_depth(binary ? file.subspan(HEADER, std::min<std::size_t>(load<std::uint32_t>(&file[12]),
                                                                    file.size() - HEADER))
                       : file);

    lib::TinyGLTF reader;
    reader.SetFsCallbacks({});  // no file leads to another
    reader.SetImageLoader(keep_picture, nullptr);
    lib::Model model;
    std::string error, warning;
    const auto size = static_cast<unsigned>(file.size());
    const bool read =
        binary ? reader.LoadBinaryFromMemory(&model, &error, &warning, file.data(), size)
               : reader.LoadASCIIFromString(&model, &error, &warning,
                                            reinterpret_cast<const char*>(file.data()), size, "");
    if (!read) throw std::runtime_error(error);
    for (const std::string& extension : model.extensionsRequired)
        check(!extension.ends_with("compression"), "compressed arrays");
    return model;
}

template <class T>
double number_at(const std::uint8_t* data, bool is_share) {
    // A double holds whole numbers of 32 bits exactly, which a float does only up to 2^24, so high
    // numbers of corners come through unchanged.
    const T value = load<T>(data);
    if constexpr (std::is_floating_point_v<T>) {
        check(std::isfinite(value), "a number that is none");
        return value;
    } else {
        // Dividing by the largest value makes a byte of 255 the share 1. Signed kinds reach one
        // step further down, as -128 / 127 is about -1.008, so the result stops at -1. The double
        // factor keeps this from being a division of whole numbers.
        return is_share ? std::max(double{1} * value / std::numeric_limits<T>::max(), -1.0) : value;
    }
}

double number_at(const std::uint8_t* data, int type, bool is_share) {
    switch (type) {
        case TINYGLTF_COMPONENT_TYPE_BYTE:
            return number_at<std::int8_t>(data, is_share);
        case TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE:
            return number_at<std::uint8_t>(data, is_share);
        case TINYGLTF_COMPONENT_TYPE_SHORT:
            return number_at<std::int16_t>(data, is_share);
        case TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT:
            return number_at<std::uint16_t>(data, is_share);
        case TINYGLTF_COMPONENT_TYPE_UNSIGNED_INT:
            return number_at<std::uint32_t>(data, is_share);
        case TINYGLTF_COMPONENT_TYPE_FLOAT:
            return number_at<float>(data, is_share);
        default:
            check(false, "an array of an unknown type");
            return 0;
    }
}

// Arrays of a file, every one checked against its buffer.
class Arrays {
public:
    explicit Arrays(const lib::Model& file) : file_(file) {}

    ByteView view(int number) const {
        const lib::BufferView& view = at(file_.bufferViews, number);
        const auto& data = at(file_.buffers, view.buffer).data;
        // Compares by subtraction, since an offset and a length from the file could overflow when
        // added.
        check(view.byteOffset <= data.size() && view.byteLength <= data.size() - view.byteOffset,
              "a view past its buffer");
        return {data.data() + view.byteOffset, view.byteLength};
    }

    // Calls `take` with the numbers of each element, of which there are `least` to `most`.
    template <class Take>
    void read(int number, int least, int most, Take take) {
        const lib::Accessor& array = at(file_.accessors, number);
        const int part = lib::GetComponentSizeInBytes(static_cast<unsigned>(array.componentType));
        const int parts = lib::GetNumComponentsInType(static_cast<unsigned>(array.type));
        // The library gives -1 for kinds it does not know, and those fail here. No caller asks for
        // more than 16 parts, which is the room in `numbers` below.
        check(part > 0 && parts >= least && parts <= most, "an array of an unexpected kind");
        // Since no array may be empty, callers can take the first and last element without asking.
        // The limit on the count also keeps the product below from overflowing.
        check(array.count > 0 && array.count <= MOST_NUMBERS, "an array of no sensible length");
        taken_ += array.count * static_cast<std::size_t>(parts);
        // Comes before elements() takes memory, since an array without a view may be long in a
        // file of few bytes. The sum runs over all reads, so an array read twice counts twice.
        check(taken_ <= MOST_NUMBERS, "too many numbers");

        std::array<double, 16> numbers{};
        for (const std::uint8_t* element :
             elements(array, static_cast<std::size_t>(part * parts))) {
            for (int k = 0; k < parts; ++k)
                numbers[k] =
                    element ? number_at(element + k * part, array.componentType, array.normalized)
                            : 0;
            take(std::span<const double>(numbers.data(), static_cast<std::size_t>(parts)));
        }
    }

    std::vector<Vec4> vectors(int number, int least, int most) {
        std::vector<Vec4> all;
        read(number, least, most, [&](std::span<const double> n) {
            // Parts that the array lacks come from here: a colour of three parts gets an opacity
            // of 1, a time gives (t, 0, 0, 1).
            Vec4 vector(0, 0, 0, 1);
            for (std::size_t k = 0; k < n.size(); ++k)
                vector[static_cast<int>(k)] = static_cast<float>(n[k]);
            all.push_back(vector);
        });
        return all;
    }

private:
    using Elements = std::vector<const std::uint8_t*>;  // null: zeros

    Elements elements(int number, std::size_t offset, std::size_t count, std::size_t size) const {
        const ByteView data = view(number);
        const std::size_t stride = file_.bufferViews[static_cast<std::size_t>(number)].byteStride;
        const std::size_t step = stride > 0 ? stride : size;
        // Asks where the last element ends, without a product that could overflow. With 100 bytes,
        // offset 4, size 12 and step 16 the division gives 5, so 6 elements fit: the last starts
        // at 84 and ends at 96. A count of 0 is refused before count - 1 can wrap around.
        check(offset <= data.size() && size <= data.size() - offset && count > 0 &&
                  count - 1 <= (data.size() - offset - size) / step,
              "an array past its buffer");
        Elements all;
        for (std::size_t i = 0; i < count; ++i) all.push_back(data.data() + offset + i * step);
        return all;
    }

    // An array may have no view, or a list of elements that stand elsewhere.
    Elements elements(const lib::Accessor& array, std::size_t size) const {
        // These are pointers into the buffer, no copies; without a view each is null, and read()
        // makes zeros of it.
        Elements all = array.bufferView < 0
                           ? Elements(array.count)
                           : elements(array.bufferView, array.byteOffset, array.count, size);
        if (!array.sparse.isSparse) return all;
        const auto& [count, is_sparse, places, values] = array.sparse;
        const auto length = static_cast<std::size_t>(std::max(count, 0));
        const int part = lib::GetComponentSizeInBytes(static_cast<unsigned>(places.componentType));
        check(part > 0, "an array of an unexpected kind");
        const Elements where = elements(places.bufferView, places.byteOffset, length, part),
                       what = elements(values.bufferView, values.byteOffset, length, size);
        for (std::size_t i = 0; i < length; ++i) {
            // If a place is given twice, the later values win. Only pointers are exchanged, so the
            // buffer keeps its numbers.
            const double place = number_at(where[i], places.componentType, false);
            check(place >= 0 && place < static_cast<double>(all.size()),
                  "a reference to what is not there");
            all[static_cast<std::size_t>(place)] = what[i];
        }
        return all;
    }

    const lib::Model& file_;
    std::size_t taken_ = 0;
};

Transform3 transform_of(std::span<const double> m) {
    // The 16 numbers go column by column, and the last of each column is dropped, so the position
    // is in m[12] to m[14].
    const auto column = [&](int i) { return Vec3(m[4 * i], m[4 * i + 1], m[4 * i + 2]); };
    return {{column(0), column(1), column(2)}, column(3)};
}

// An empty list means that the file gives nothing, and passes. Numbers must stay finite as a float
// too: 1e39 is finite as a double but fails here.
std::span<const double> numbers_of(const std::vector<double>& list, std::size_t count) {
    check(
        list.empty() || (list.size() == count &&
                         std::ranges::all_of(
                             list, [](double n) { return std::isfinite(static_cast<float>(n)); })),
        "a node without a proper place");
    return list;
}

JointPlace place_of(const lib::Node& node) {
    if (const auto m = numbers_of(node.matrix, 16); !m.empty())
        return JointPlace::of(transform_of(m));
    JointPlace place;
    if (const auto n = numbers_of(node.translation, 3); !n.empty()) place.move = {n[0], n[1], n[2]};
    if (const auto n = numbers_of(node.rotation, 4); !n.empty())
        place.turn = glm::normalize(Turn(n[3], n[0], n[1], n[2]));
    if (const auto n = numbers_of(node.scale, 3); !n.empty()) place.scale = {n[0], n[1], n[2]};
    return place;
}

// --- looks ---

TexturePtr decode(const GltfPicture& picture) {
    // No bytes, no texture. Bytes that give no image lead to a small grey one instead, so the
    // import goes on.
    if (picture.file.empty()) return nullptr;
    Image image = read_image(picture.file, picture.name);
    if (image.empty()) image = Image(4, 4, {0.5f, 0.5f, 0.5f, 1});
    return Texture::make(std::move(image), Sampling::mipmaps);
}

// The file has amounts of light, the renderer works on what screens show.
Colour display_colour(Vec4 amounts) {
    // 0.5 becomes about 0.73. Negative amounts are taken as 0, since such a power of them is not a
    // number. Opacity is no amount of light and stays as it is.
    const auto shown = [](float amount) { return std::pow(std::max(amount, 0.0f), 1 / 2.2f); };
    return {shown(amounts.r), shown(amounts.g), shown(amounts.b), amounts.a};
}
Colour display_colour(const std::vector<double>& amounts) {
    Vec4 all(1);
    for (std::size_t i = 0; i < std::min<std::size_t>(amounts.size(), 4); ++i)
        all[static_cast<int>(i)] = static_cast<float>(amounts[i]);
    return display_colour(all);
}

// An address without its escapes: "%20" is a blank.
std::string plain(const std::string& address) {
    static const Regex ESCAPE("%([0-9A-Fa-f]{2})");
    return ESCAPE.replace(address, [](const Regex::Groups& escape) {
        return std::string(1, static_cast<char>(std::stoi(escape[1], nullptr, 16)));
    });
}

class Looks {
public:
    Looks(const lib::Model& file, const Arrays& arrays, const GltfHooks& hooks)
        : file_(file), arrays_(arrays), hooks_(hooks), textures_(file.images.size()) {
        for (const lib::Material& material : file.materials) add(material);
    }

    MaterialPtr material(int number) const { return number < 0 ? plain_ : at(materials_, number); }
    // Which of a surface's sets the picture of its colour wants. Its other pictures get the same.
    int coordinates(int material) const {
        if (material < 0) return 0;
        return at(file_.materials, material).pbrMetallicRoughness.baseColorTexture.texCoord;
    }

private:
    void add(const lib::Material& material) {
        const auto& pbr = material.pbrMetallicRoughness;
        const int gloss = pbr.metallicRoughnessTexture.index;
        StandardLook look;
        look.albedo = display_colour(pbr.baseColorFactor);
        look.emission = display_colour(material.emissiveFactor);
        look.roughness = static_cast<float>(pbr.roughnessFactor);
        look.metallic = static_cast<float>(pbr.metallicFactor);
        look.textures[StandardLook::ALBEDO] = texture(pbr.baseColorTexture.index);
        look.textures[StandardLook::EMISSION] =
            texture(material.emissiveTexture.index, look.emission != BLACK);
        look.textures[StandardLook::NORMAL] = texture(material.normalTexture.index);
        // A picture that also serves for occlusion is used as a whole. Otherwise roughness and
        // metal get the same texture, or null if there is none, and the occlusion picture is not
        // used.
        if (gloss >= 0 && gloss == material.occlusionTexture.index) {
            look.textures[StandardLook::ORM] = texture(gloss);
        } else {
            look.textures[StandardLook::ROUGHNESS] = texture(gloss);
            look.textures[StandardLook::METALLIC] = texture(gloss);
        }
        const bool cut_out = material.alphaMode == "MASK" && material.alphaCutoff > 0;
        // A cutoff of 0.25 gives a factor of 2, so an opacity of 0.25 comes out at the shader's
        // 0.5. A cutoff of 0 would divide by zero and has nothing to cut, so it does not count as
        // cut out.
        if (cut_out)
            look.albedo.a *=
                static_cast<float>(0.5 / material.alphaCutoff);  // the shader cuts at a half
        look.rules = {.blend = material.alphaMode == "BLEND" ? Blend::mix : Blend::off,
                      .cut_out = cut_out,
                      .lit = !material.extensions.contains("KHR_materials_unlit"),
                      .depth_write = material.alphaMode != "BLEND",
                      .two_sided = material.doubleSided};
        materials_.push_back(std::make_shared<Material>(look));
    }

    TexturePtr texture(int number, bool shines = false) {
        if (number < 0) return nullptr;
        const int source = at(file_.textures, number).source;
        if (source < 0) return nullptr;  // it is of a kind that only an extension knows
        // Two layers: an empty optional has not been asked for yet, a null texture has been and
        // gave nothing. So each picture is decoded, or given to the hook, at most once, and the
        // `shines` of its first use is the one that counts.
        auto& known = at(textures_, source);
        if (known) return *known;
        const lib::Image& image = file_.images[static_cast<std::size_t>(source)];
        const GltfPicture picture{
            image.bufferView < 0 ? ByteView(image.image) : arrays_.view(image.bufferView),
            image.uri.empty() ? image.name : plain(image.uri), shines};
        known = hooks_.texture ? hooks_.texture(picture) : decode(picture);
        return *known;
    }

    const lib::Model& file_;
    const Arrays& arrays_;
    const GltfHooks& hooks_;
    std::vector<std::optional<TexturePtr>> textures_;  // by image
    std::vector<MaterialPtr> materials_;
    const MaterialPtr plain_ = std::make_shared<Material>(StandardLook{});
};

// --- meshes ---

class Meshes {
public:
    Meshes(const lib::Model& file, Arrays& arrays, const Looks& looks, Mesh::Copy copy)
        : file_(file), arrays_(arrays), looks_(looks), copy_(copy), made_(file.meshes.size()) {}

    const std::shared_ptr<Mesh>& find(int number) {
        auto& mesh = at(made_, number);
        if (!mesh) mesh = make(file_.meshes[static_cast<std::size_t>(number)]);
        return mesh;
    }

private:
    std::shared_ptr<Mesh> make(const lib::Mesh& source) {
        MeshData data;
        // Surfaces often lie between the same corners.
        std::map<std::pair<std::map<std::string, int>, int>, std::uint32_t> known;
        for (const lib::Primitive& primitive : source.primitives) {
            const int coordinates = looks_.coordinates(primitive.material);
            // The same arrays with another set of coordinates need corners of their own, so the
            // set is part of the key. The value is where the corners start: after a first group of
            // 100 corners, the second starts at 100.
            const auto [first, is_new] = known.try_emplace({primitive.attributes, coordinates});
            if (is_new)
                first->second = add_corners(data, corners(primitive.attributes, coordinates));
            add_surface(data, primitive, first->second);
        }
        fill_normals(data);
        auto mesh = Mesh::make(std::move(data), copy_);
        check(mesh != nullptr, "a mesh with a corner that is not there");
        return mesh;
    }

    void add_surface(MeshData& data, const lib::Primitive& primitive, std::uint32_t first) {
        auto& surface = data.surfaces.emplace_back();
        surface.material = looks_.material(primitive.material);
        if (primitive.material >= 0)
            surface.name = file_.materials[static_cast<std::size_t>(primitive.material)].name;
        const int mode = primitive.mode;
        check(mode <= TINYGLTF_MODE_TRIANGLE_FAN, "a surface of an unknown kind");
        if (mode == TINYGLTF_MODE_POINTS) surface.primitive = Primitive::points;
        if (mode >= TINYGLTF_MODE_LINE && mode <= TINYGLTF_MODE_LINE_STRIP)
            surface.primitive = Primitive::lines;
        if (primitive.indices >= 0) {
            arrays_.read(primitive.indices, 1, 1, [&](std::span<const double> n) {
                check(n[0] >= 0 && n[0] + first < data.positions.size(),
                      "a corner that is not there");
                // Numbers in the file count from the start of their group: 5 in a group that
                // starts at 100 is corner 105.
                surface.indices.push_back(first + static_cast<std::uint32_t>(n[0]));
            });
        } else {
            surface.indices.resize(data.positions.size() - first);
            std::iota(surface.indices.begin(), surface.indices.end(), first);
        }
        if (mode >= TINYGLTF_MODE_LINE_LOOP && mode != TINYGLTF_MODE_TRIANGLES)
            surface.indices = apart(surface.indices, mode);
    }

    // The single lines of a row of corners, or the triangles of a strip or a fan.
    static std::vector<std::uint32_t> apart(const std::vector<std::uint32_t>& row, int mode) {
        std::vector<std::uint32_t> parts;
        const auto add = [&](std::initializer_list<std::size_t> corners) {
            // `corners` are places in the row, not the numbers found there. The remainder matters
            // only for a loop, whose last line goes back to the start: 0-1, 1-2, 2-0 for a row of
            // three.
            for (const std::size_t corner : corners) parts.push_back(row[corner % row.size()]);
        };
        const bool lines = mode <= TINYGLTF_MODE_LINE_STRIP;
        const std::size_t last = mode == TINYGLTF_MODE_LINE_LOOP ? 0 : lines ? 1 : 2;
        // The count of pieces: five corners give 5 lines of a loop, 4 of a strip of lines, or 3
        // triangles. A row that is too short gives none, as max() keeps the subtraction from
        // wrapping around.
        const std::size_t end = std::max(row.size(), last) - last;
        // By places in a row of five, a strip gives the triangles 0-1-2, 2-1-3 and 2-3-4, a fan
        // 0-1-2, 0-2-3 and 0-3-4.
        for (std::size_t i = 0; i < end; ++i) {
            if (lines)
                add({i, i + 1});
            else if (mode == TINYGLTF_MODE_TRIANGLE_FAN)
                add({0, i + 1, i + 2});
            else
                add({i + i % 2, i + 1 - i % 2, i + 2});  // every second one is the other way round
        }
        return parts;
    }

    MeshData corners(const std::map<std::string, int>& attributes, int coordinates) {
        MeshData data;
        const auto read = [&](const std::string& name, int least, int most, auto add) {
            const auto found = attributes.find(name);
            if (found == attributes.end()) return;
            for (const Vec4 v : arrays_.vectors(found->second, least, most)) add(v);
        };
        read("POSITION", 3, 3, [&](Vec4 v) { data.positions.emplace_back(v); });
        read("NORMAL", 3, 3, [&](Vec4 v) { data.normals.emplace_back(v); });
        read(fmt::format("TEXCOORD_{}", coordinates), 2, 2,
             [&](Vec4 v) { data.coordinates.emplace_back(v); });
        read("COLOR_0", 3, 4, [&](Vec4 v) { data.colours.push_back(display_colour(v).pixel()); });
        read("JOINTS_0", 4, 4, [&](Vec4 v) {
            auto& joints = data.joints.emplace_back();
            for (int i = 0; i < 4; ++i) {
                check(v[i] >= 0 && v[i] < MOST_JOINTS, "a joint that is not there");
                joints[i] = static_cast<std::uint8_t>(v[i]);
            }
        });
        read("WEIGHTS_0", 4, 4, [&](Vec4 v) {
            // Weights are made to sum to 1. Where they sum to 0, the corner belongs wholly to its
            // first joint, instead of a division by zero.
            const float sum = v.x + v.y + v.z + v.w;
            data.weights.push_back(sum > 0 ? v / sum : Vec4(1, 0, 0, 0));
        });
        const auto fits = [&](const auto& array) {
            return array.empty() || array.size() == data.positions.size();
        };
        check(!data.positions.empty() && fits(data.normals) && fits(data.coordinates) &&
                  fits(data.colours) && fits(data.joints) &&
                  data.joints.size() == data.weights.size(),
              "arrays of a mesh with different lengths");
        return data;
    }

    const lib::Model& file_;
    Arrays& arrays_;
    const Looks& looks_;
    Mesh::Copy copy_;
    std::vector<std::shared_ptr<Mesh>> made_;
};

// --- the family of nodes ---

// Who stands below whom, and which nodes are bones: the joints, and what lies between them.
class Family {
public:
    explicit Family(const lib::Model& file)
        : parents_(file.nodes.size(), -1), bones_(file.nodes.size(), -1) {
        check(file.nodes.size() <= MOST_NODES, "too many nodes");
        for (std::size_t i = 0; i < file.nodes.size(); ++i)
            for (const int child : file.nodes[i].children) {
                check(at(parents_, child) < 0, "a node with two parents");
                parents_[static_cast<std::size_t>(child)] = static_cast<int>(i);
            }
        // As no node may have two parents, or be listed twice as a child, the walks from the tops
        // visit each at most once. Nodes in a ring all have a parent, so no walk gets to them and
        // they are missing from the order: with 0 and 1 below each other it stays empty.
        for (std::size_t i = 0; i < parents_.size(); ++i)
            if (parents_[i] < 0) walk(file, static_cast<int>(i), 0);
        check(order_.size() == file.nodes.size(), "nodes in a ring");
        find_bones(file);
    }

    int parent(int node) const { return parents_[static_cast<std::size_t>(node)]; }
    int bone(int node) const { return bones_[static_cast<std::size_t>(node)]; }  // -1: none
    const std::vector<int>& order() const { return order_; }                     // parents first

private:
    void walk(const lib::Model& file, int node, int depth) {
        check(depth <= DEEPEST, "nodes too deep below one another");
        order_.push_back(node);
        for (const int child : file.nodes[static_cast<std::size_t>(node)].children)
            walk(file, child, depth + 1);
    }

    std::vector<int> above(int node) const {
        std::vector<int> path;
        for (int i = parent(node); i >= 0; i = parent(i)) path.push_back(i);
        std::ranges::reverse(path);
        return path;
    }

    void find_bones(const lib::Model& file) {
        // Without a value no joint has been seen yet; an empty path means that the joints have no
        // common node above. above() leaves out the joint itself, so a joint is never the top,
        // even if all others are below it.
        std::optional<std::vector<int>> common;  // from the top to the last node above all joints
        for (const lib::Skin& skin : file.skins) {
            check(!skin.joints.empty() && skin.joints.size() <= MOST_JOINTS,
                  "a skin without joints, or with too many");
            for (const int joint : skin.joints) {
                at(parents_, joint);
                const auto path = above(joint);
                if (!common) common = path;
                common->erase(std::ranges::mismatch(*common, path).in1, common->end());
            }
        }
        const int top = !common || common->empty() ? -1 : common->back();
        // Goes up from each joint to the top or to a node already marked, above which all is done.
        // With 0 over 1 over 2 over 3 and joints 1 and 3, the top is 0, and 2 becomes a bone too,
        // though no skin names it. Without a common top the way ends at -1, before bone() is asked
        // about it.
        for (const lib::Skin& skin : file.skins)
            for (int node : skin.joints)
                for (; node != top && bone(node) < 0; node = parent(node))
                    bones_[static_cast<std::size_t>(node)] = 0;
        // The marks become numbers in a second pass, since `order_` gives a bone a higher number
        // than its parent has, which measure() needs.
        int count = 0;
        for (const int node : order_)
            if (bone(node) >= 0) bones_[static_cast<std::size_t>(node)] = count++;
    }

    std::vector<int> parents_, bones_, order_;
};

class Importer {
public:
    Importer(const lib::Model& file, const GltfHooks& hooks)
        : file_(file),
          arrays_(file),
          looks_(file, arrays_, hooks),
          meshes_(file, arrays_, looks_, hooks.copy),
          family_(file),
          made_(file.nodes.size()) {
        name_nodes();
    }

    std::unique_ptr<Node3D> run() {
        auto root = std::make_unique<Node3D>();
        // The order counts: add_skinned() needs the skins and the skeleton, and clips() asks in
        // `made_` what build() has made.
        if (!file_.skins.empty()) make_skeleton();
        for (const int node : family_.order())
            if (family_.parent(node) < 0) build(node, *root);
        if (!file_.animations.empty()) root->make<AnimationPlayer>(clips());
        return root;
    }

private:
    const lib::Node& node(int number) const {
        return file_.nodes[static_cast<std::size_t>(number)];
    }

    // Clips find what they move by its name, which files may leave out or give twice.
    void name_nodes() {
        std::set<int> moved;
        for (const lib::Animation& animation : file_.animations)
            for (const auto& channel : animation.channels) moved.insert(channel.target_node);
        std::set<std::string> known;
        names_.resize(file_.nodes.size());
        // Bones come first and so keep their names when another node has the same; that one gets
        // its number only if a clip moves it. A second bone "Arm" that is node 7 becomes "Arm #7",
        // and "Arm L" counts as the same name as "Arm_L".
        for (const bool bones : {true, false})
            for (const int number : family_.order()) {
                if ((family_.bone(number) >= 0) != bones) continue;
                std::string& name = names_[static_cast<std::size_t>(number)];
                name = node(number).name;
                std::string key = name;
                std::ranges::replace(key, ' ', '_');  // as a skeleton compares them
                const bool is_new = known.insert(std::move(key)).second && !name.empty();
                if (!is_new && (bones || moved.contains(number)))
                    name += fmt::format(" #{}", number);
            }
    }

    void make_skeleton() {
        std::vector<Bone> bones;
        // The same order as the count in Family, so the index in `bones` is the number of the
        // bone. A parent that is no bone gives -1.
        for (const int number : family_.order())
            if (family_.bone(number) >= 0) {
                const int parent = family_.parent(number);
                bones.push_back({names_[static_cast<std::size_t>(number)],
                                 parent < 0 ? -1 : family_.bone(parent), place_of(node(number))});
            }
        for (const lib::Skin& source : file_.skins) {
            auto& skin = skins_.emplace_back(std::make_shared<Skin>());
            for (const int joint : source.joints) skin->bones.push_back(family_.bone(joint));
            if (source.inverseBindMatrices >= 0)
                arrays_.read(source.inverseBindMatrices, 16, 16, [&](std::span<const double> m) {
                    skin->to_bone.push_back(transform_of(m));
                });
            else
                skin->to_bone.resize(skin->bones.size());
            check(skin->to_bone.size() >= skin->bones.size(),
                  "a skin without places of its joints");
        }
        measure(bones);
        new_skeleton_ =
            std::make_unique<Skeleton>(std::make_shared<const std::vector<Bone>>(std::move(bones)));
        skeleton_ = new_skeleton_.get();
        skeleton_->set_name("Skeleton");
    }

    void measure(std::vector<Bone>& bones) const {
        std::vector<Transform3> places;
        for (const Bone& bone : bones) {
            const Transform3 rest = bone.rest.whole();
            // The parent's place is already there, as it has the lower number. All these places
            // are relative to the skeleton.
            places.push_back(bone.parent < 0 ? rest : places[bone.parent] * rest);
        }
        for (const auto& skin : skins_)
            for (std::size_t i = 0; i < skin->bones.size(); ++i) {
                const int bone = skin->bones[i];
                // Where the resting place just undoes to_bone, this is the identity and `build`
                // gets 1 on each axis; a bone that rests at twice that size gets 2. Rounding to
                // thousandths drops noise such as 1.00004. If skins share a bone, the last one
                // counts.
                const Mat3 stretch = skin->to_bone[i].basis * places[bone].basis;
                for (int axis = 0; axis < 3; ++axis)
                    bones[bone].build[axis] = std::round(stretch[axis][axis] * 1000) / 1000;
            }
    }

    void build(int number, Node3D& parent) {
        const lib::Node& source = node(number);
        if (family_.bone(number) >= 0) return build_bone(number, parent);
        Node3D* made = &parent;
        if (source.mesh >= 0 && source.skin >= 0) {
            add_skinned(source);
        } else {
            made = source.mesh >= 0 ? &parent.make<MeshNode>(meshes_.find(source.mesh))
                                    : &parent.make<Node3D>();
            made->set_name(names_[static_cast<std::size_t>(number)]);
            made->set_place(place_of(source).whole());
            made_[static_cast<std::size_t>(number)] = made;
        }
        for (const int child : source.children) build(child, *made);
    }

    // What hangs on a bone without being one follows it.
    void build_bone(int number, Node3D& parent) {
        const lib::Node& source = node(number);
        // The first bone reached brings in the skeleton. The move leaves `new_skeleton_` null, so
        // this happens once, while `skeleton_` goes on pointing to it; skinned meshes reached
        // earlier have already been added through that pointer.
        if (new_skeleton_) parent.add(std::move(new_skeleton_));
        Node3D* follower = nullptr;
        const auto following = [&]() -> Node3D& {
            if (!follower) {
                follower = &skeleton_->make<Attachment>(family_.bone(number));
                follower->set_name(source.name);
            }
            return *follower;
        };
        if (source.mesh >= 0 && source.skin >= 0) add_skinned(source);
        if (source.mesh >= 0 && source.skin < 0)
            following().make<MeshNode>(meshes_.find(source.mesh));
        // Bones below go on with the same parent, as they are already in the skeleton; build()
        // visits them only for what hangs there.
        for (const int child : source.children)
            build(child, family_.bone(child) >= 0 ? parent : following());
    }

    void add_skinned(const lib::Node& source) {
        const auto& mesh = meshes_.find(source.mesh);
        const auto& skin = at(skins_, source.skin);
        const MeshData* data = mesh->data();
        // The joints of a corner are indexes into the skin's own list, which may be shorter than
        // 256. Those of weight 0 are checked too, and a mesh without its data fails here as well.
        check(data && std::ranges::all_of(data->joints,
                                          [&](const auto& joints) {
                                              return std::ranges::max(joints) < skin->bones.size();
                                          }),
              "a joint that is not there");
        skin->cover(*data);
        auto& node = skeleton_->make<MeshNode>(mesh, skin);
        node.set_name(source.name);
        node.set_coarse(coarse_form(*mesh->data()));
    }

    // --- clips ---

    ClipSetPtr clips() {
        std::vector<std::string> targets;
        std::vector<int> numbers(file_.nodes.size(), -1);  // of the nodes, among the targets
        std::vector<Clip> clips;
        for (const lib::Animation& animation : file_.animations) {
            Clip& clip = clips.emplace_back();
            clip.name = animation.name;
            for (const lib::AnimationChannel& channel : animation.channels) {
                const auto part = part_of(channel.target_path);
                if (!part || channel.target_node < 0) continue;
                // at() checks the node's number here, so the lists below can be asked without. As
                // a reference, `target` also fills in `numbers`, so a node that several clips move
                // is listed once.
                int& target = at(numbers, channel.target_node);
                const Node3D* made = made_[static_cast<std::size_t>(channel.target_node)];
                const bool is_bone = family_.bone(channel.target_node) >= 0;
                if (!is_bone && !made) continue;  // a skinned mesh goes with its bones
                if (target < 0) {
                    target = static_cast<int>(targets.size());
                    targets.push_back(names_[static_cast<std::size_t>(channel.target_node)]);
                }
                clip.tracks.push_back(track(at(animation.samplers, channel.sampler), *part));
                clip.tracks.back().target = target;
                clip.length = std::max(clip.length, clip.tracks.back().times.back());
            }
        }
        return std::make_shared<const ClipSet>(std::move(targets), std::move(clips));
    }

    static std::optional<Track::Part> part_of(const std::string& path) {
        if (path == "translation") return Track::Part::move;
        if (path == "rotation") return Track::Part::turn;
        if (path == "scale") return Track::Part::scale;
        return {};
    }

    Track track(const lib::AnimationSampler& sampler, Track::Part part) {
        Track track{.part = part, .steps = sampler.interpolation == "STEP"};
        for (const Vec4 time : arrays_.vectors(sampler.input, 1, 1)) track.times.push_back(time.x);
        const int parts = part == Track::Part::turn ? 4 : 3;
        track.values = arrays_.vectors(sampler.output, parts, parts);
        const bool curved = sampler.interpolation == "CUBICSPLINE";
        // straighten() reads three values for each key, and apply() needs the times in order, so
        // both are asked first. Equal times are allowed.
        check(track.values.size() == track.times.size() * (curved ? 3 : 1) &&
                  std::ranges::is_sorted(track.times) && track.times.front() >= 0,
              "a clip whose times and values do not fit");
        // Comes before the test below: a curve with equal values at its keys may still swing
        // between them because of its slopes, and only the new keys show that.
        if (curved) track.straighten();
        // Most bones of most clips only turn.
        const bool still = std::ranges::all_of(
            track.values, [&](Vec4 value) { return value == track.values.front(); });
        if (still && track.times.size() > 1) {
            // Keeps the last time, not the first, as clips() takes the length from it: keys at 0
            // and 2 become one at 2, and apply() gives its value at any time.
            track.times = {track.times.back()};
            track.values.resize(1);
        }
        return track;
    }

    const lib::Model& file_;
    // Looks and Meshes keep references to members above them, so the order here is the order in
    // which they must be made.
    Arrays arrays_;
    Looks looks_;
    Meshes meshes_;
    Family family_;
    std::vector<std::string> names_;  // of all nodes
    std::vector<Node3D*> made_;       // by node; null for bones and skinned meshes
    std::vector<std::shared_ptr<Skin>> skins_;
    std::unique_ptr<Skeleton> new_skeleton_;  // until its place is reached
    Skeleton* skeleton_ = nullptr;
};

}  // namespace

Result<std::unique_ptr<Node3D>> import_gltf(ByteView file, const GltfHooks& hooks) {
    try {
        // The importer refers to the model, so this must live until run() is done.
        const lib::Model model = parse(file);
        return Importer(model, hooks).run();
    } catch (const std::exception& error) {
        return Failure{error.what()};
    }
}

}  // namespace kv
