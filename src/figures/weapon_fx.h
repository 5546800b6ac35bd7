#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/base/object.h"
#include "engine/base/value.h"
#include "engine/render/mesh.h"
#include "engine/render/texture.h"

namespace kv {

class Engine;
class MeshNode;
class ModelReader;
class Node3D;
class Tables;

// The moving lights on weapons that have some. A service.
class WeaponFx : public Object {
public:
    WeaponFx(const ModelReader& reader, Tables& tables, Engine& engine);

    // Path of the weapon's model below the figures' folder -> name of a material -> its graph.
    std::shared_ptr<const Value> data() const;

    // Each surface changes as soon as its pictures are there.
    void apply(Node3D& model, const std::string& key);

    // One for each graph, without pictures.
    std::vector<MaterialPtr> samples() const;

    void forget_unused();
    void clear();

private:
    struct Compiled {
        MaterialPtr material;
        std::vector<TexturePtr> pictures;
        bool is_ready() const;
    };
    struct Waiting {
        Ref<MeshNode> mesh;
        int surface;
        std::shared_ptr<const Compiled> look;
    };

    std::shared_ptr<const Compiled> compile(const Value& graph, const Material& plain);
    TexturePtr picture(const std::string& path);
    void show_ready();

    const ModelReader& reader_;
    Tables& tables_;
    Engine& engine_;
    std::map<std::string, std::shared_ptr<const Compiled>> compiled_;  // by key and material
    std::map<std::string, TexturePtr> pictures_;
    std::vector<Waiting> waiting_;
};

}  // namespace kv
