/*
 * Turns the look of a player or an NPC into a tree of nodes, and keeps the files that this takes.
 * `player_files` and `npc_files` name the files, `load` reads one and `store` puts it into the
 * caches, so that a caller can spread this work before a build method copies, dresses, arms and
 * paints a model. With `Missing::load` the builders read on the spot what is lacking. Copies share
 * meshes with the kept originals, and by that `trim` tells which models are still in use.
 * Manifests and pictures follow the models of their folder.
 */
#include "figures/appearance.h"

#include <fmt/format.h>

#include <algorithm>
#include <set>

#include "core/config.h"
#include "core/device.h"
#include "core/tables.h"
#include "engine/base/discard.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/engine.h"
#include "engine/scene/animation_player.h"
#include "faces/figure.h"
#include "figures/dresser.h"
#include "figures/meshes.h"
#include "figures/model_reader.h"
#include "figures/outfit.h"
#include "figures/weapon_fx.h"

namespace kv {
namespace {

constexpr const char* DEFAULT_FEMALE = "human_female_fighter";
constexpr const char* DEFAULT_NPC = "npc_gremlin";

std::string in_root(std::string_view path) { return Appearance::ROOT + std::string(path); }
std::string model_path(std::string_view model) {
    return fmt::format("{}{}/{}.glb", Appearance::ROOT, model, model);
}
std::string manifest_path(std::string_view model) {
    return fmt::format("{}{}/{}.json", Appearance::ROOT, model, model);
}
std::string hair_path(std::string_view model, std::string_view part) {
    return fmt::format("{}{}/parts/{}.glb", Appearance::ROOT, model, part);
}
std::string picture_path(std::string_view model, std::string_view file) {
    return fmt::format("{}{}/{}", Appearance::ROOT, model, file);
}

// The path must start with `ROOT`, which is cut off unchecked. What follows up to the first slash
// is the folder; a file directly in the root, such as "mounts.json", counts as a folder of its
// own. The result points into `path` and must not outlive it.
std::string_view folder_of(std::string_view path) {
    path.remove_prefix(std::string_view(Appearance::ROOT).size());
    return path.substr(0, path.find('/'));
}

void add_once(std::vector<std::string>& files, std::string path) {
    if (std::ranges::find(files, path) == files.end()) files.push_back(std::move(path));
}

// A size of zero marks a texture that is not uploaded yet. The set keeps one that several surfaces
// share from being listed twice.
std::vector<TexturePtr> awaited_textures(const Node3D& model) {
    std::set<TexturePtr> awaited;
    each_mesh(model, [&](const MeshNode& node) {
        for (int i = 0; i < std::ssize(node.mesh()->surfaces()); ++i) {
            const MaterialPtr material = node.material(i);
            if (!material || !material->look()) continue;
            for (const TexturePtr& texture : material->look()->textures)
                if (texture && texture->size() == Vec2(0)) awaited.insert(texture);
        }
    });
    return {awaited.begin(), awaited.end()};
}

// Whether anything else than the model itself holds one of its meshes.
bool is_used(const Node3D& model) {
    // The key of the map holds a mesh, too, hence the 1 in the comparison. A mesh on two nodes of
    // the model has 2 + 1 = 3 holders here; a fourth one is somebody else, such as a copy that
    // stands in the scene.
    std::map<MeshPtr, long> own;
    each_mesh(model, [&](const MeshNode& node) { ++own[node.mesh()]; });
    return std::ranges::any_of(
        own, [](const auto& entry) { return entry.first.use_count() > entry.second + 1; });
}

float feet_of(const Value& manifest) {
    return static_cast<float>(manifest["mesh_space"]["feet_y_ondel"].as_real(-0.25));
}

// Null for an empty name, for one that is not there and for a node that is no mesh. `paint` skips
// such nulls, so callers pass the result on unchecked.
MeshNode* mesh_called(const Node& model, const std::string& name) {
    return name.empty() ? nullptr : dynamic_cast<MeshNode*>(model.find_below(name));
}

// Stands in for a figure whose files are missing.
std::unique_ptr<Node3D> nobody(std::string look = {}) {
    auto node = std::make_unique<Node3D>();
    node->set_extra(Figure{.look = std::move(look)});
    return node;
}

// Whoever looks for a figure's player finds the first below it: that of no rider and no weapon.
AnimationPlayer* bring_player_forward(Node3D& model) {
    auto* player = model.find_below<AnimationPlayer>();
    if (player) player->move_to(0);
    return player;
}

}  // namespace

Appearance::Appearance(const Config& config, const ModelReader& reader, Tables& tables,
                       Device& device, WeaponFx& weapon_fx, Engine& engine)
    : config_(config),
      reader_(reader),
      tables_(tables),
      device_(device),
      weapon_fx_(weapon_fx),
      engine_(engine) {}

Appearance::~Appearance() = default;

// --- who looks how ---

std::string Appearance::player_entry(const char* table, const std::string& key) const {
    return (*tables_.whole(in_root("players_index.json")))[table][key].text();
}

// First the exact class, then the fighter of the race, then a human of the sex. For race 0, sex 1
// and class 10 the keys are "10_1" and "0_1_fighter", and the last resort is `DEFAULT_FEMALE`.
std::string Appearance::player_model(int race, int sex, int class_id) const {
    std::string model = player_entry("class_to_model", fmt::format("{}_{}", class_id, sex));
    if (model.empty())
        model = player_entry("by_race_sex_body", fmt::format("{}_{}_fighter", race, sex));
    return !model.empty() ? model : sex == 1 ? DEFAULT_FEMALE : DEFAULT_MODEL;
}

std::shared_ptr<const Value> Appearance::item_entry(std::int32_t id) const {
    return tables_.packed(in_root("items_index.json"))->entry(std::to_string(id));
}

std::shared_ptr<const Value> Appearance::npc_entry(std::int32_t id) const {
    return tables_.packed(in_root("npc_index.json"))->entry(std::to_string(id));
}

std::string Appearance::npc_model(std::int32_t id) const {
    const std::string model = (*npc_entry(id))["model"].text();
    return model.empty() ? DEFAULT_NPC : model;
}

bool Appearance::is_familiar(std::int32_t npc_id) const {
    return (*npc_entry(npc_id))["familiar"].as_bool();
}

// What to try when the files of `model` are missing, the closest first. Unless the entry of the
// NPC names a humanoid, "orc_woman__a" gives "orc_woman", "human_female_fighter",
// "npc_gremlin_m00" and "npc_gremlin". Nothing here checks that these exist; `existing_npc_model`
// does.
std::vector<std::string> Appearance::fallback_models(const std::string& model,
                                                     std::int32_t npc_id) const {
    // The longer word stands before the one that it holds.
    constexpr std::pair<const char*, const char*> HUMANOIDS[]{{"female", DEFAULT_FEMALE},
                                                              {"woman", DEFAULT_FEMALE},
                                                              {"male", DEFAULT_MODEL},
                                                              {"human", DEFAULT_MODEL},
                                                              {"man", DEFAULT_MODEL}};
    std::vector<std::string> models;
    if (const auto variant = model.find("__"); variant != model.npos)
        models.push_back(model.substr(0, variant));
    // A humanoid named by the index wins over the words in the name, since the loop below fills
    // `body` only while it is empty. For the same reason the first word that fits decides.
    std::string body = (*npc_entry(npc_id))["humanoid"].text();
    for (const auto& [word, of_word] : HUMANOIDS)
        if (body.empty() && model.find(word) != model.npos) body = of_word;
    if (!body.empty()) models.push_back(body);
    models.insert(models.end(), {std::string(DEFAULT_NPC) + "_m00", DEFAULT_NPC});
    return models;
}

// Some models wear the parts made for another one. The table "wears" names that one; a model
// without an entry wears its own.
std::string Appearance::shape_of(const std::string& model) const {
    const std::string shape = player_entry("wears", model);
    return shape.empty() ? model : shape;
}

bool Appearance::can_wear(const std::string& model, std::int32_t id) const {
    // Keeps the entry alive while `item` refers into it.
    const auto entry = item_entry(id);
    const Value& item = *entry;
    const std::string& type = item["type"].text();
    if (type == "weapon") return !item["models"].list().empty();
    // Goes through `body_model` first, so that the answer fits the body that `build_player_model`
    // will really use when the wanted one has no file.
    return type == "armor" && !item["parts"][shape_of(body_model(model))].list().empty();
}

Outfit Appearance::outfit_of(const std::string& model, const VisualItems& items) const {
    Outfit outfit;
    outfit.dress(shape_of(model), items, [this](std::int32_t id) { return item_entry(id); });
    return outfit;
}

Outfit Appearance::hands_of(std::int32_t npc_id, std::int32_t rhand, std::int32_t lhand) const {
    const auto entry = npc_entry(npc_id);
    // What the caller was told wins if it is above 0; otherwise the NPC holds what its entry in
    // the index gives it.
    const auto held = [&](std::int32_t told, const char* key) {
        return told > 0 ? told : static_cast<std::int32_t>((*entry)[key].as_int());
    };
    Outfit outfit;
    const auto index = [this](std::int32_t id) { return item_entry(id); };
    outfit.arm(held(rhand, "rhand"), index);
    outfit.arm(held(lhand, "lhand"), index, true);
    return outfit;
}

// --- files ---

bool Appearance::exists(const std::string& path) const {
    // A model that was loaded in vain is kept as null and counts as missing here without another
    // look at the disk. Once `trim` has dropped a model, the files are asked again.
    const auto known = models_.find(path);
    return known != models_.end() ? known->second.model != nullptr : engine_.files.exists(path);
}

std::string Appearance::body_model(const std::string& wanted) const {
    return exists(model_path(wanted)) ? wanted : DEFAULT_MODEL;
}

std::string Appearance::existing_npc_model(const std::string& wanted, std::int32_t npc_id) const {
    if (exists(model_path(wanted))) return wanted;
    for (const std::string& other : fallback_models(wanted, npc_id))
        if (exists(model_path(other))) return other;
    // Nothing was found, and the wanted name goes back as it came. Callers must therefore still
    // expect that there is no model to copy, as `build_npc_model` does.
    return wanted;
}

// Complete only when the manifest is in the cache, since the hair and the pictures of the head
// depend on it. Before that the list ends with the weapons, so a caller has to ask once more after
// storing the manifest.
std::vector<std::string> Appearance::player_files(const PlayerLook& look) const {
    const std::string model = body_model(look.model);
    const Outfit outfit = outfit_of(model, look.items);
    std::vector<std::string> files{model_path(model), manifest_path(model)};
    for (const auto& part : outfit.parts) add_once(files, in_root(part.glb));
    for (const auto& weapon : outfit.weapons) add_once(files, in_root(weapon.glb));

    const auto known = manifests_.find(files[1]);
    if (known == manifests_.end()) return files;
    const Value& manifest = *known->second;
    const Head head(manifest, look, outfit.hair_mode);
    // Hair that the manifest names as the model's own is already part of its file and needs no
    // other.
    if (!head.hair.empty() && head.hair != manifest["slots"]["hair"].text())
        files.push_back(hair_path(model, head.hair));
    for (const std::string& picture : {head.hair_colour, head.face})
        if (!picture.empty()) files.push_back(picture_path(model, picture));
    return files;
}

std::vector<std::string> Appearance::npc_files(std::int32_t npc_id, std::int32_t rhand,
                                               std::int32_t lhand) const {
    const std::string model = existing_npc_model(npc_model(npc_id), npc_id);
    std::vector<std::string> files{model_path(model), manifest_path(model)};
    for (const auto& weapon : hands_of(npc_id, rhand, lhand).weapons)
        add_once(files, in_root(weapon.glb));
    return files;
}

// The ending decides which kind of `File` comes back, and `store` sorts it by that kind. Nothing
// is put into the caches of models, manifests and pictures here.
Appearance::File Appearance::load(const std::string& path) const {
    // Or the first one who is armed would have a frame wait for the table.
    if (path.starts_with(in_root("items/weapons/"))) weapon_fx_.data();
    if (path.ends_with(".glb")) return reader_.model(path);
    if (path.ends_with(".json")) return reader_.table(path);
    return reader_.texture(path);
}

void Appearance::store(const std::string& path, File file) {
    // The first one stays: builders may hold pointers to it, and figures share its meshes. A
    // second load of the same path is thrown away.
    if (is_cached(path)) return;
    const std::int64_t now = engine_.clock.ms();
    if (auto* manifest = std::get_if<Manifest>(&file)) {
        manifests_[path] = std::move(*manifest);
    } else if (auto* texture = std::get_if<TexturePtr>(&file)) {
        pictures_[path].texture = std::move(*texture);
    } else {
        auto& model = std::get<Model>(file);
        ++loads;
        // A null model is stored as well, with nothing to wait for. That is how a failed load is
        // remembered and not tried again at every request.
        auto awaited = model ? awaited_textures(*model) : std::vector<TexturePtr>();
        models_[path] = {std::move(model), std::move(awaited), now, now};
    }
}

bool Appearance::is_cached(const std::string& path) const {
    return models_.contains(path) || manifests_.contains(path) || pictures_.contains(path);
}

// True also for a path that is not cached, for a manifest and for a picture that failed to load,
// as none of them has a texture to wait for. Whether the file is there at all is for `is_cached`
// to say.
bool Appearance::is_uploaded(const std::string& path) const {
    const auto there = [](const TexturePtr& texture) { return texture->size() != Vec2(0); };
    if (const auto picture = pictures_.find(path); picture != pictures_.end())
        return !picture->second.texture || there(picture->second.texture);
    const auto model = models_.find(path);
    return model == models_.end() || std::ranges::all_of(model->second.awaited, there);
}

// With `Missing::load` the file is read within this call, and the caller waits for it; otherwise a
// file that is not cached gives null. The pointer leads into the cache and lasts no longer than
// the entry.
template <class Known>
typename Known::mapped_type* Appearance::find(Known& known, const std::string& path,
                                              Missing missing) {
    auto found = known.find(path);
    if (found == known.end() && missing == Missing::load) {
        store(path, load(path));
        found = known.find(path);
    }
    return found == known.end() ? nullptr : &found->second;
}

const Node3D* Appearance::model(const std::string& path, Missing missing) {
    KnownModel* known = find(models_, path, missing);
    if (!known) return nullptr;
    // `trim` measures from here how long a model has been idle, so each request puts off its end.
    // `exists` and `is_cached` do not.
    known->used_ms = engine_.clock.ms();
    return known->model.get();
}

const Value& Appearance::manifest(const std::string& model, Missing missing) {
    // Stands in for a manifest that is not cached, so that callers can look up keys in it and get
    // their defaults.
    static const Value NONE;
    const Manifest* known = find(manifests_, manifest_path(model), missing);
    return known ? **known : NONE;
}

std::unique_ptr<Node3D> Appearance::copy(const std::string& path, Missing missing) {
    const Node3D* original = model(path, missing);
    if (!original) return nullptr;
    // `copy_of` gives a pointer to the base class. The original is a `Node3D` and so is its copy,
    // which makes the cast valid; ownership passes from one pointer to the other.
    return std::unique_ptr<Node3D>(static_cast<Node3D*>(copy_of(*original).release()));
}

// --- figures ---

std::unique_ptr<Node3D> Appearance::build_player_model(const PlayerLook& look, Missing missing) {
    const auto cost = device_.cost_mark();
    std::string name = body_model(look.model);
    auto node = copy(model_path(name), missing);
    // The assignment inside the call matters: manifest, outfit and pictures below are looked up by
    // `name` and must belong to the model that was really copied.
    if (!node) node = copy(model_path(name = DEFAULT_MODEL), missing);
    if (!node) return nobody(look.key());
    const Value& plan = manifest(name, missing);
    const Value& slots = plan["slots"];
    const Outfit outfit = outfit_of(name, look.items);

    Dresser dresser(*node);
    // A part that is not to be had is skipped before anything is taken off. The body then shows
    // its own mesh in that slot instead of a gap.
    for (const auto& part : outfit.parts)
        if (const Node3D* worn = model(in_root(part.glb), missing)) {
            if (part.covers) dresser.take_off(slots[part.slot].text());
            dresser.put_on(*worn);
        }

    const Head head(plan, look, outfit.hair_mode);
    std::vector<MeshNode*> hair{mesh_called(*node, slots["hair"].text())};
    // An empty `head.hair` differs from the model's own, too: that hair comes off and nothing
    // takes its place.
    if (head.hair != slots["hair"].text()) {
        dresser.take_off(slots["hair"].text());
        const Node3D* other =
            head.hair.empty() ? nullptr : model(hair_path(name, head.hair), missing);
        // From here on the list names the new meshes, or none. The mesh that was just taken off
        // must not reach `paint`.
        hair = other ? dresser.put_on(*other) : std::vector<MeshNode*>();
    }
    if (!head.hair_colour.empty()) paint(hair, picture_path(name, head.hair_colour), missing);
    if (!head.face.empty())
        paint({mesh_called(*node, slots["face"].text())}, picture_path(name, head.face), missing);
    dresser.finish();
    hold(*node, outfit, missing);

    node->set_extra(Figure{.model = name,
                           .feet = feet_of(plan),
                           .look = look.key(),
                           .anim_suffix = outfit.anim_suffix,
                           .player = bring_player_forward(*node)});
    device_.note_cost("модель " + name, cost);
    return node;
}

void Appearance::hold(Node3D& figure, const Outfit& outfit, Missing missing) {
    // A weapon that has no model, or finds no place on the figure, is left out without stopping
    // the others. The mark tells later which item the node shows and which of its models it is.
    for (const auto& weapon : outfit.weapons) {
        const Node3D* original = model(in_root(weapon.glb), missing);
        const char* hand = weapon.left ? "Bip01_L_Hand" : "Bip01_R_Hand";
        Node3D* held = original ? put_on_bone(figure, hand, *original) : nullptr;
        if (!held) continue;
        held->set_extra(WeaponMark{weapon.item, weapon.number});
        weapon_fx_.apply(*held, weapon.glb);
    }
}

std::unique_ptr<Node3D> Appearance::build_npc_model(const std::string& wanted, std::int32_t npc_id,
                                                    std::int32_t rhand, std::int32_t lhand) {
    const auto cost = device_.cost_mark();
    const std::string name = existing_npc_model(wanted, npc_id);
    if (name != wanted) log::warn("модель {} недоступна, вместо неё {}", wanted, name);
    auto node = copy(model_path(name));
    if (!node) return nobody();
    hold(*node, hands_of(npc_id, rhand, lhand), Missing::load);

    const auto entry = npc_entry(npc_id);
    const Value& plan = manifest(name, Missing::load);
    // A clip named in the NPC's own entry goes before that of the model's manifest. It may be
    // empty if neither names one.
    const auto clip = [&](const char* role) {
        const std::string& own = (*entry)["basic"][role].text();
        return own.empty() ? plan["basic"][role].text() : own;
    };
    Figure figure{.model = name,
                  .feet = feet_of(plan),
                  .player = bring_player_forward(*node),
                  .scale = static_cast<float>((*entry)["scale"].as_real(1)),
                  .basic = {clip("wait"), clip("run"), clip("walk"), clip("death"), clip("atk"),
                            clip("atkwait")}};
    // The scale sits on the inner node, so that a mover who sets the basis of the outer one does
    // not wipe it out. The feet are told in the space of the outer node: at scale 2, -0.25 becomes
    // -0.5.
    if (figure.scale != 1) {  // within a node that whoever moves it may turn and scale
        node->set_basis(Mat3(figure.scale));
        figure.feet *= figure.scale;
        auto outer = std::make_unique<Node3D>();
        outer->add(std::move(node));
        node = std::move(outer);
    }
    // Set after the wrapping, since callers read the `Figure` from the node that they are given.
    node->set_extra(std::move(figure));
    device_.note_cost("модель " + name, cost);
    return node;
}

// Takes the rider over and returns the mount with him on it. Even a mount without files has a
// `Figure`, as `nobody` sets one, so it can be read below unchecked.
std::unique_ptr<Node3D> Appearance::mount_rider(std::unique_ptr<Node3D> rider,
                                                std::int32_t mount_npc, int mount_type) {
    auto mount = build_npc_model(npc_model(mount_npc), mount_npc);
    mount->set_name("mounted");
    Figure& figure = *mount->extra<Figure>();
    static const Value NONE;
    const Manifest* seats = find(manifests_, in_root("mounts.json"), Missing::load);
    const Value& table = seats ? **seats : NONE;
    const Value& own = table[figure.model];
    // A seat listed for the very model goes before the one for the type of mount. Without either,
    // the defaults below hold: bone "Seat", pose "Ride", scale 1 and no offset.
    const Value& seat = own.is_null() ? table[std::to_string(mount_type)] : own;
    const std::string bone = seat["bone"].as_text("Seat"), pose = seat["pose"].as_text("Ride");
    const auto scale = static_cast<float>(seat["scale"].as_real(1));
    const auto offset = [&](std::size_t i) {
        return static_cast<float>(seat["offset"][i].as_real());
    };

    // The hips come to the seat, however the pose lowers them.
    auto* player = rider->find_below<AnimationPlayer>();
    // Advancing by 0 puts the skeleton into the pose at once; the place of the hips is read from
    // it right below.
    if (player && player->play(pose, {.loop = true})) player->advance(0);
    auto* body = rider->find_below<Skeleton>();
    const int hips = body ? body->find("Bip01_Pelvis") : -1;
    // The hips in the rider's own space. Without a skeleton or that bone it is zero, and his
    // origin comes to the seat instead.
    const Vec3 sits_at =
        hips < 0 ? Vec3(0) : rider->world_place().inverse() * body->world_bone_place(hips).origin;
    auto* skeleton = mount->find_below<Skeleton>();
    Node3D* holder = skeleton ? skeleton->attach(bone) : nullptr;
    if (!holder) holder = mount.get();
    // Divides by the scale that the holder has already, so that a large mount does not enlarge its
    // rider: at scale 1 on a holder scaled by 2, `size` is 0.5. Hips at height 0.9 then lie 0.45
    // above his origin, and he is lowered by just that before the offset is added.
    const float size = scale / glm::length(holder->world_place().basis[1]);
    rider->set_place({Mat3(size), Vec3(offset(0), offset(1), offset(2)) - sits_at * size});

    figure.rider = player;
    figure.mount_npc = mount_npc;
    // Equal looks mean the same figure, so the mount has to be part of the text, or a rider would
    // pass for the same player on foot.
    if (const auto* worn = rider->extra<Figure>())
        figure.look = fmt::format("{}|mount:{}", worn->look, mount_npc);
    if (!config_.hook("TYV_LOOK_TEST").empty())
        log::print("mount seat {} bone {} pose {} rel {} scale {}", figure.model, bone, pose,
                   to_text(seat["offset"]), scale);
    // Comes last: the search for the mount's skeleton must not meet the rider's, and `rider` is
    // empty after the move. The pointer in `figure.rider` stays good, as the node only changes its
    // parent.
    holder->add(std::move(rider));
    return mount;
}

// Takes the full path of the part, with the root. The meshes that come back can be handed to
// `paint`.
std::vector<MeshNode*> Appearance::put_on(Node3D& figure, const std::string& part) {
    const Node3D* worn = model(part, Missing::load);
    if (!worn) return {};
    Dresser dresser(figure);
    auto meshes = dresser.put_on(*worn);
    dresser.finish();
    return meshes;
}

// Figures that look alike share materials.
void Appearance::paint(const std::vector<MeshNode*>& meshes, const std::string& path,
                       Missing missing, std::string_view surface) {
    // Replaces the albedo texture on the meshes' materials, on the surfaces called `surface` or on
    // every one if that is empty. Nulls among the meshes are allowed, and without the picture they
    // stay as they are.
    Picture* picture = find(pictures_, path, missing);
    if (!picture || !picture->texture) return;
    const auto painted = [&](const MaterialPtr& plain) {
        // The second comparison finds a material that this picture has already painted, so
        // painting a mesh twice changes nothing. `plain` is never null here, so an expired entry,
        // whose `lock` gives null, cannot match it.
        for (const auto& [before, after] : picture->painted)
            if (before.lock() == plain || after == plain) return after;
        // Works on a copy of the look, because the plain material may be shared with figures that
        // are painted otherwise or not at all.
        StandardLook look = *plain->look();
        look.textures[StandardLook::ALBEDO] = picture->texture;
        return picture->painted.emplace_back(plain, std::make_shared<Material>(look)).painted;
    };
    for (MeshNode* mesh : meshes)
        for (int i = 0; mesh && i < std::ssize(mesh->mesh()->surfaces()); ++i) {
            const MaterialPtr plain = mesh->material(i);
            const bool meant = surface.empty() || mesh->mesh()->surfaces()[i].name == surface;
            if (meant && plain && plain->look()) mesh->set_material(i, painted(plain));
        }
}

// --- what is kept ---

int Appearance::trim(std::int64_t idle_ms, std::int64_t budget_us, std::int64_t young_ms) {
    // Frees models that nobody uses until the time is up, and goes on from there at the next call.
    // The clock is asked after each model, so even a budget of 0 gets one looked at.
    const std::int64_t now = engine_.clock.ms(), end_us = engine_.clock.us() + budget_us;
    int freed = 0;
    std::vector<ClipSetPtr> clips;  // the longest work: a worker lets go of them
    for (auto left = models_.size(); left > 0; --left) {
        // The next path after the last one seen, or the first again at the end: with a, b and c
        // kept and b seen last, the order is c, a, b. This works even if b itself has been erased.
        auto known = models_.upper_bound(trimmed_to_);
        if (known == models_.end()) known = models_.begin();
        trimmed_to_ = known->first;
        const auto& [model, awaited, loaded_ms, used_ms] = known->second;
        // Both ages must be reached. With `idle_ms` 1000 and `young_ms` 5000, a model loaded at 0
        // and last used at 3000 stays at 4500 and may go at 5000.
        const bool old = now - used_ms >= idle_ms && now - loaded_ms >= young_ms;
        // A null model is passed over, so the memory of a failed load lasts until `clear`.
        if (model && old && !is_used(*model)) {
            if (const auto* player = model->find_below<AnimationPlayer>())
                clips.push_back(player->clips());
            models_.erase(known);
            ++freed;
        }
        if (engine_.clock.us() >= end_us) break;
    }
    if (freed > 0) forget_leftovers();
    if (!clips.empty()) discard(engine_.workers, std::move(clips));
    trimmed_total += freed;
    return freed;
}

void Appearance::forget_leftovers() {
    // The views point into the keys of `models_`, which must not change before this method ends.
    std::set<std::string_view> folders;
    for (const auto& [path, model] : models_) folders.insert(folder_of(path));
    const auto is_empty = [&](const auto& file) {
        return !folders.contains(folder_of(file.first));
    };
    // "mounts.json" lies in no model's folder and goes here every time; `mount_rider` loads it
    // again when needed.
    std::erase_if(manifests_, is_empty);
    std::erase_if(pictures_, is_empty);
    for (auto& [path, picture] : pictures_)
        std::erase_if(picture.painted, [](const Painted& p) { return p.plain.expired(); });
    weapon_fx_.forget_unused();
}

// Models are large. Once the figures are gone that still share them, a worker takes them apart.
void Appearance::clear() {
    // The map is empty from this moment, so whatever is asked for next is loaded anew, while the
    // old models wait for the deferred call. References that `manifest` gave out end with the
    // lines below.
    auto models = std::make_shared<decltype(models_)>(std::exchange(models_, {}));
    engine_.schedule.defer(*this, [this, models = std::move(models)]() mutable {
        discard(engine_.workers, std::move(models));
    });
    manifests_.clear();
    pictures_.clear();
    weapon_fx_.clear();
}

}  // namespace kv
