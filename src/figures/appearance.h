#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <variant>
#include <vector>

#include "engine/base/object.h"
#include "engine/base/value.h"
#include "engine/render/mesh.h"
#include "engine/render/texture.h"
#include "figures/player_look.h"

namespace kv {

class Config;
class Device;
class Engine;
class MeshNode;
class ModelReader;
class Node3D;
class Tables;
class WeaponFx;
struct Outfit;

// Builds figures from the files of the content, and keeps those that it has read:
//
//     look.store(path, look.load(path));        // `load` on a worker, for each of `player_files`
//     world.add(look.build_player_model(who));  // with a `Figure` as its extra
//
// A service. Main thread, except where noted.
class Appearance : public Object {
public:
    Appearance(const Config& config, const ModelReader& reader, Tables& tables, Device& device,
               WeaponFx& weapon_fx, Engine& engine);
    ~Appearance() override;

    static constexpr const char* ROOT = "world:/characters/";
    static constexpr const char* DEFAULT_MODEL = "human_male_fighter";

    // --- who looks how; any thread ---

    std::string player_model(int race, int sex, int class_id) const;
    std::shared_ptr<const Value> item_entry(std::int32_t id) const;  // holds null when unknown
    std::shared_ptr<const Value> npc_entry(std::int32_t id) const;
    std::string npc_model(std::int32_t id) const;
    bool is_familiar(std::int32_t npc_id) const;  // floats beside its master
    // Whether anything of this item would be seen on a player of this model.
    bool can_wear(const std::string& model, std::int32_t item) const;

    // --- files: whole paths ---

    // What a figure needs. A player's list may grow once the model's manifest, its second entry, is
    // there.
    std::vector<std::string> player_files(const PlayerLook& look) const;
    std::vector<std::string> npc_files(std::int32_t npc_id, std::int32_t rhand = 0,
                                       std::int32_t lhand = 0) const;

    using Manifest = std::shared_ptr<const Value>;
    using Model = std::shared_ptr<const Node3D>;  // null: missing or damaged
    using File = std::variant<Manifest, Model, TexturePtr>;
    File load(const std::string& path) const;  // any thread; a worker may wait there for its turn
    void store(const std::string& path, File file);  // unless it is there already
    bool is_cached(const std::string& path) const;
    bool is_uploaded(const std::string& path) const;  // with all its pictures

    // --- figures: never null, at worst empty nodes ---

    enum class Missing { load, leave_out };  // files that nobody has stored
    std::unique_ptr<Node3D> build_player_model(const PlayerLook& look,
                                               Missing missing = Missing::load);
    std::unique_ptr<Node3D> build_npc_model(const std::string& model, std::int32_t npc_id,
                                            std::int32_t rhand = 0, std::int32_t lhand = 0);
    // The mount with the rider on its seat.
    std::unique_ptr<Node3D> mount_rider(std::unique_ptr<Node3D> rider, std::int32_t mount_npc,
                                        int mount_type = 1);
    // One more part on a player. Answers its meshes.
    std::vector<MeshNode*> put_on(Node3D& figure, const std::string& part);
    // Puts a picture in place of the colour of these meshes, or only of the surfaces of that name.
    void paint(const std::vector<MeshNode*>& meshes, const std::string& picture,
               Missing missing = Missing::load, std::string_view surface = {});

    // Of one model; null without it.
    std::unique_ptr<Node3D> copy(const std::string& path, Missing missing = Missing::load);

    // --- what is kept ---

    static constexpr std::int64_t YOUNG_MS = 45'000, YOUNG_MS_LOW_MEM = 20'000;
    // Forgets models that no figure uses, that nobody has asked for since `idle_ms`, and that are
    // older than `young_ms`. When the time runs out, the next call goes on there. Answers how many.
    int trim(std::int64_t idle_ms, std::int64_t budget_us = 3000, std::int64_t young_ms = 0);
    void clear();

    int loads = 0;          // models read so far
    int trimmed_total = 0;  // and forgotten
    std::size_t model_count() const { return models_.size(); }

private:
    struct KnownModel {
        Model model;
        std::vector<TexturePtr> awaited;  // those that were not on the card when it came
        std::int64_t loaded_ms, used_ms;
    };
    struct Painted {
        std::weak_ptr<Material> plain;  // goes with its model
        MaterialPtr painted;
    };
    struct Picture {
        TexturePtr texture;
        std::vector<Painted> painted;
    };

    std::string body_model(const std::string& wanted) const;
    std::string existing_npc_model(const std::string& wanted, std::int32_t npc_id) const;
    std::vector<std::string> fallback_models(const std::string& model, std::int32_t npc_id) const;
    std::string player_entry(const char* table, const std::string& key) const;
    std::string shape_of(const std::string& model) const;  // whose clothes fit it
    Outfit outfit_of(const std::string& model, const VisualItems& items) const;
    Outfit hands_of(std::int32_t npc_id, std::int32_t rhand, std::int32_t lhand) const;

    bool exists(const std::string& path) const;
    template <class Known>
    typename Known::mapped_type* find(Known& known, const std::string& path, Missing missing);
    const Node3D* model(const std::string& path, Missing missing);
    const Value& manifest(const std::string& model, Missing missing);
    void hold(Node3D& figure, const Outfit& outfit, Missing missing);
    void forget_leftovers();  // of forgotten models

    const Config& config_;
    const ModelReader& reader_;
    Tables& tables_;
    Device& device_;
    WeaponFx& weapon_fx_;
    Engine& engine_;
    std::map<std::string, Manifest> manifests_;
    std::map<std::string, KnownModel> models_;
    std::string trimmed_to_;  // the last model that was looked at
    std::map<std::string, Picture> pictures_;
};

}  // namespace kv
