/*
 * Keeps what the server tells of the player's pet or servitor and turns orders to it into
 * requests. Each handler changes info_, items_ or the effects and then emits the matching signal,
 * upon which views read the state again. Without a creature info_ is empty, and messages about its
 * condition are dropped. Messages may come out of order around a summoning or a removal, so
 * removed_ms_ remembers who has just gone, and effects are stored with their owner.
 */
#include "activities/pet.h"

#include <algorithm>

#include "core/game_data.h"
#include "core/i18n.h"
#include "engine/base/tree.h"
#include "faces/coordinates.h"
#include "faces/ground_items.h"
#include "faces/shortcuts.h"
#include "kit/module.h"
#include "net/actor_info.h"
#include "net/effect_messages.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "world/entities.h"
#include "world/targeting.h"
#include "world/world.h"

namespace kv {
namespace {

// The one action that order() doesn't send as it is, because the request must name an item.
constexpr std::int32_t PICK_UP = 18;

// The same order has a different action id for each sort of creature: «Атака» is 16 for a pet and
// 22 for a servitor.
struct Command {
    const char* name;
    std::int32_t of_pet, of_servitor;  // 0: it does not know it
};
constexpr Command COMMANDS[]{{"Атака", 16, 22},    {"Стоп", 17, 23},        {"Следовать", 15, 21},
                             {"К цели", 54, 53},   {"Поднять", PICK_UP, 0}, {"Отозвать", 19, 0},
                             {"Распустить", 0, 52}};

std::int32_t kind_of(const PetInfo& pet) { return npc_kind(pet.npc_id); }

// The skill's name comes first, then the action's; with neither, action 1000 is shown as "#1000".
std::string name_of(GameData& data, std::int32_t action, std::int32_t skill) {
    for (std::string name : {data.skill(skill).name, data.action(action).name})
        if (!name.empty()) return name;
    return fill("#%d", action);
}

}  // namespace

void Pet::ready() {
    auto& net = service<Net>();
    net.on(*this, &Pet::take_info);
    net.on(*this, &Pet::take_status);
    net.on(*this, &Pet::take_fed);
    net.on(*this, &Pet::take_gauges);
    net.on(*this, &Pet::take_items);
    net.on(*this, &Pet::take_item_update);
    // Taken as a raw packet, because the check needs the length of the body.
    net.packet.connect(*this, [this](ByteView body) {
        constexpr std::size_t LEAST = 13;  // bytes: cut off, it does not say that there are none
        if (is<PartySpelled>(body) && body.size() >= LEAST) take_effects(read<PartySpelled>(body));
    });
    net.on(*this, &Pet::take_removal);
    net.on(*this, &Pet::take_opening);
    if (auto* world = tree().find_service<World>())
        world->entities.targeting.target_changed.connect(
            *this, [this](const TargetInfo&) { changed.emit(); });
}

// --- what the server tells ---

void Pet::take_info(const PetInfo& info) {
    constexpr int BELATED_MS = 3000;  // such a message may still come after the creature has gone
    // Gone at 10000 ms, the creature is still refused at 12999; from 13000 on the message counts
    // as a new summoning and the record is dropped.
    if (const auto gone = removed_ms_.find(info.obj_id); gone != removed_ms_.end()) {
        if (tree().clock().awake_ms() - gone->second < BELATED_MS) return;
        removed_ms_.erase(gone);
    }
    // Has to be worked out before info_ is overwritten.
    const bool other = info_ && info_->obj_id != info.obj_id;
    info_ = info;
    if (other) {
        items_.clear();
        items_changed.emit();
    }
    // Effects that came ahead of their creature have its id as owner and are kept; those of
    // anybody else are cleared.
    if (effects_owner_ != info.obj_id) show_effects(info.obj_id, {});
    changed.emit();
}

void Pet::take_status(const PetStatus& status) {
    if (!info_ || status.obj_id != info_->obj_id) return;
    info_->type = status.type;
    info_->gauges = status.gauges;
    info_->level = status.level;
    info_->dead = status.gauges.hp <= 0;
    changed.emit();
}

void Pet::take_fed(const PetFed& fed) {
    // The creature isn't checked by id here: the food goes to whichever one is there.
    if (!info_) return;
    info_->gauges.fed = fed.now;
    info_->gauges.max_fed = fed.max;
    changed.emit();
}

void Pet::take_gauges(const StatusUpdate& news) {
    // These updates come for other actors as well.
    if (!info_ || news.obj_id != info_->obj_id) return;
    static constexpr std::pair<std::int32_t, std::int32_t PetGauges::*> GAUGES[]{
        {StatusUpdate::HP, &PetGauges::hp},
        {StatusUpdate::MAX_HP, &PetGauges::max_hp},
        {StatusUpdate::MP, &PetGauges::mp},
        {StatusUpdate::MAX_MP, &PetGauges::max_mp}};
    for (const auto& [attribute, value] : news.values)
        for (const auto& [known, gauge] : GAUGES)
            if (attribute == known) info_->gauges.*gauge = value;
    // Worked out after the loop, so it holds even if the news had no HP and the stored value still
    // counts.
    info_->dead = info_->gauges.hp <= 0;
    changed.emit();
}

// Replaces the whole list and doesn't ask for info_: items that come before the creature stay,
// since take_info() clears them only when it replaces another one.
void Pet::take_items(const PetItems& all) {
    items_.clear();
    for (const PetItem& item : all.items) items_.set(item.obj, item);
    items_changed.emit();
}

void Pet::take_item_update(const PetItemUpdate& news) {
    for (const auto& [change, item] : news.entries)
        if (change == PetItemUpdate::Entry::REMOVED)
            items_.erase(item.obj);
        else
            items_.set(item.obj, item);
    items_changed.emit();
}

// They may come before the creature itself does, but not after it has gone.
void Pet::take_effects(const PartySpelled& news) {
    constexpr std::int32_t PLAYER = 0;  // of `kind`
    const bool other = info_ && info_->obj_id != news.obj_id;
    // An id noted as removed is refused until take_info() accepts it again or a later removal
    // drops the old record.
    if (news.kind == PLAYER || other || removed_ms_.contains(news.obj_id)) return;
    show_effects(news.obj_id, lasting_effects(*this, news.effects));
}

// Effects and their owner are changed only here, so that they can't get out of step.
void Pet::show_effects(std::int32_t owner, std::vector<LastingEffect> effects) {
    effects_owner_ = owner;
    effects_ = std::move(effects);
    effects_changed.emit();
}

void Pet::take_removal(const SummonRemoved& gone) {
    // Must not be shorter than the time in take_info(), or a record could be dropped while belated
    // messages are still to be refused.
    constexpr int KNOWN_MS = 3000;
    const std::int64_t now = tree().clock().awake_ms();
    std::erase_if(removed_ms_, [&](const auto& entry) { return now - entry.second >= KNOWN_MS; });
    // Noted before the check below, so that a removal counts even if the creature was not known
    // yet.
    removed_ms_[gone.obj_id] = now;
    // An id of 0 stands for whichever creature is there.
    if (!info_ || (gone.obj_id != 0 && gone.obj_id != info_->obj_id)) return;
    // Emptied before the first signal, so that listeners already find no creature.
    info_.reset();
    items_.clear();
    items_changed.emit();
    show_effects(0, {});
    changed.emit();
}

void Pet::take_opening(const PetWindowOpen&) {
    if (info_) opened.emit();
}

// --- what it is and does ---

bool Pet::is_target() const { return info_ && info_->obj_id == target_id(*this); }

// Falls back from the creature's own name to that of its kind, and then to a general word for a
// pet or a servitor.
std::string Pet::name() const {
    if (!info_) return {};
    if (!info_->name.empty()) return info_->name;
    const std::string kind = service<GameData>().npc_name(kind_of(*info_));
    return kind.empty() ? service<I18n>().t(is_pet() ? "Питомец" : "Слуга") : kind;
}

std::vector<PetAction> Pet::commands() const {
    std::vector<PetAction> commands;
    for (const auto& [name, of_pet, of_servitor] : COMMANDS)
        if (const std::int32_t action = is_pet() ? of_pet : of_servitor; info_ && action)
            commands.push_back({action, service<I18n>().t(name)});
    return commands;
}

std::vector<PetAction> Pet::skills() const {
    std::vector<PetAction> skills;
    if (!info_) return skills;
    auto& data = service<GameData>();
    // Each entry holds an action, a skill and the level needed, in this order. With 40 as the
    // third number the skill is missing at level 39 and listed at 40.
    for (const Value& entry : data.entry("pet_actions", kind_of(*info_)).list()) {
        const auto number = [&entry](int i) {
            return static_cast<std::int32_t>(entry[i].as_int());
        };
        const std::int32_t action = number(0), skill = number(1), level = number(2);
        if (level <= info_->level.level)
            skills.push_back({action, name_of(data, action, skill), skill});
    }
    return skills;
}

void Pet::order(std::int32_t action) {
    if (action <= 0) return;
    if (action == PICK_UP) return pick_up();
    service<Net>().send(ActionUse{action});
}

// Looks for the nearest item around the pet, not around the player. A servitor can't pick up, so
// it ends at the check below, as does a pet that isn't among the actors.
void Pet::pick_up() {
    constexpr float REACH = 500;  // server units
    auto* world = tree().find_service<World>();
    const Actor* self = world && is_pet() ? world->entities.actor(info_->obj_id) : nullptr;
    const auto* ground = module<GroundItemsFace>(*this);
    if (!self || !ground) return;
    // The reach is in server units, so the pet's place in the scene is converted first. An id of 0
    // means that nothing is near, and the player gets a hint instead.
    if (const std::int32_t item = ground->nearest(scene_to_server(self->at()), REACH))
        service<Net>().send(PetPickUp{item});
    else if (auto* bar = module<ShortcutsFace>(*this))
        bar->hint("Рядом с питомцем нет предметов");
}

void Pet::select() {
    auto* world = tree().find_service<World>();
    if (info_ && world) world->entities.targeting.action(info_->obj_id, false, true);
}

}  // namespace kv
