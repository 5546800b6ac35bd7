/*
 * Turns the player's wishes into calls to other modules or messages to the server. use sorts a
 * shortcut by type, act sorts an action by number, and cast sends a skill. When the server refuses
 * a skill for want of a target, three handlers work together: take_message chooses a target,
 * take_selected casts again once that choice is confirmed, and take_cast forgets the skill when
 * its cast is announced. They share untargeted_ and chosen_, both with a time limit on the awake
 * clock.
 */
#include "skills/orders.h"

#include <algorithm>

#include "engine/base/tree.h"
#include "faces/auto_target.h"
#include "faces/coordinates.h"
#include "faces/ground_items.h"
#include "faces/item.h"
#include "faces/meetings.h"
#include "faces/party.h"
#include "faces/pet.h"
#include "faces/recipes.h"
#include "kit/bag.h"
#include "kit/module.h"
#include "kit/settings_ui.h"
#include "net/input_modifiers.h"
#include "net/net.h"
#include "net/party_messages.h"
#include "net/world_messages.h"
#include "skills/order_messages.h"
#include "skills/shortcuts.h"
#include "world/entities.h"
#include "world/target_search.h"
#include "world/targeting.h"
#include "world/world.h"

namespace kv {

Orders::Orders(const Shortcuts& shortcuts) : shortcuts_(shortcuts), choice_(make<TargetChoice>()) {}

void Orders::ready() {
    choice_.told.connect(*this, [this](const Phrase& text) { told.emit(text); });
    auto& net = service<Net>();
    net.on(*this, &Orders::take_selected);
    net.on(*this, &Orders::take_message);
    net.on(*this, &Orders::take_cast);
}

// --- orders ---

void Orders::use(const Shortcut& shortcut) {
    switch (shortcut.type) {
        case Shortcut::ITEM:
            return use_item(shortcut);
        case Shortcut::SKILL:
            return cast(shortcut.id);
        case Shortcut::ACTION:
            return act(shortcut.id);
        case Shortcut::RECIPE:
            // Without such a module the case drops out of the switch to the message below, as
            // other types do.
            if (auto* recipes = module<RecipesFace>(*this))
                return recipes->show_recipe(shortcut.id);
    }
    told.emit("Этот ярлык пока не поддерживается");
}

void Orders::use_item(const Shortcut& item) {
    if (!shortcuts_.cooldown(item)) service<Bag>().use(item.id);
}

// A skill that rests is cast all the same: the server knows better.
void Orders::cast(std::int32_t skill) {
    constexpr int ANSWER_MS = 1500;
    // Noted before sending, for take_message to find. The modifiers are noted too, as a second
    // cast comes later, when the keys may have changed.
    if (target() == 0)
        untargeted_ = {skill, tree().clock().awake_ms() + ANSWER_MS,
                       service<InputModifiers>().mods_suppressed};
    service<Net>().send(SkillRequest{skill});
}

void Orders::attack() {
    const auto& net = service<Net>();
    auto* world = tree().find_service<World>();
    // A choice that is still awaited counts as a target, so an attack right after choosing does
    // not fall to auto_target.
    if (net.game() && world && (target() || world->entities.targeting.awaited_id()))
        return world->entities.targeting.attack();
    auto* controls = module<AutoTargetFace>(*this);
    if (!net.game() || !controls || !controls->auto_target()) told.emit("Нет цели");
}

void Orders::act(std::int32_t action) {
    struct Own {
        std::int32_t action;
        void (*carry_out)(Orders& self);
    };
    // Actions that are handled here; others go to the server as they are. Number 2 attacks through
    // this table, while 0 is not in it and leaves as ActionUse{0}.
    static constexpr Own OWN[]{
        {2, [](Orders& self) { self.attack(); }},
        {3,
         [](Orders& self) {
             if (auto* trade = module<TradeFace>(self)) trade->request_trade(self.target());
         }},
        {4, [](Orders& self) { self.next_target(); }},
        {5,
         [](Orders& self) {
             if (auto* ground = module<GroundItemsFace>(self)) ground->pick_nearest();
         }},
        {6, [](Orders& self) { self.assist(); }},
        {7,
         [](Orders& self) {
             const std::string name = self.target_name();
             if (name.empty()) return self.told.emit("Кого пригласить? /invite имя");
             if (auto* party = module<PartyFace>(self)) party->invite(name);
         }},
        {8,
         [](Orders& self) {
             if (auto* party = module<PartyFace>(self)) party->leave();
         }},
        {9, [](Orders& self) { self.ask_member<ExpelFromParty>(); }},
        {18,
         [](Orders& self) {
             if (auto* pet = module<PetFace>(self)) pet->pick_up();
         }},
        {40,
         [](Orders& self) {
             if (self.target()) self.service<Net>().send(RecommendRequest{self.target()});
         }},
        {50, [](Orders& self) { self.ask_member<ChangePartyLeader>(); }},
        {11,
         [](Orders& self) {
             if (auto* parties = module<Module>(self, PartyMatchFace::MODULE)) parties->toggle();
         }},
        {56,
         [](Orders& self) {
             if (auto* parties = module<PartyMatchFace>(self)) parties->invite_to_channel();
         }},
        {58, [](Orders& self) { self.ask_duel(false); }},
        {60, [](Orders& self) { self.ask_duel(true); }},
    };
    const auto* own = std::ranges::find(OWN, action, &Own::action);
    if (own != std::end(OWN)) return own->carry_out(*this);
    service<Net>().send(ActionUse{action});
}

void Orders::ask_duel(bool whole_party) {
    if (auto* duel = module<DuelFace>(*this)) duel->request_duel(target_name(), whole_party);
}

// About the one that the player has chosen.
template <class Request>
void Orders::ask_member() {
    // Empty for no target, an NPC or one that the world does not hold, so no request leaves
    // without a name.
    const std::string name = target_name();
    if (name.empty()) return told.emit("Выберите целью члена группы");
    service<Net>().send(Request{name});
}

std::string Orders::target_name() const {
    const auto* world = tree().find_service<World>();
    const auto* chosen = world ? world->entities.objects().find(target()) : nullptr;
    return chosen && !(*chosen)->npc ? (*chosen)->info.name : "";
}

// --- targets ---

std::int32_t Orders::target() const { return target_id(*this); }

void Orders::take_cast(const MagicSkillUse& cast) {
    // Without this, a refusal of something else within the 1.5 s could cast the finished skill
    // again. The same skill from another caster does not count.
    const bool done = untargeted_ && untargeted_->id == cast.skill;
    if (done && cast.caster == service<Net>().player_obj_id()) untargeted_.reset();
}

void Orders::take_message(const MessageNumber& message) {
    constexpr int WRONG_TARGET = 109, NO_TARGET = 50, ANSWER_MS = 2000;
    if (message.id != WRONG_TARGET && message.id != NO_TARGET) return;
    const std::int64_t now = tree().clock().awake_ms();
    // Taken out whatever follows, so one refusal uses it up. It is put back only when there is a
    // target to choose.
    const auto skill = std::exchange(untargeted_, {});
    if (!skill || now >= skill->until_ms || target() ||
        !service<SettingsUi>().value("auto_target").as_bool())
        return;
    World& world = service<World>();
    const std::int32_t awaited = world.entities.targeting.awaited_id();
    // A choice already on its way is kept rather than replaced by the nearest one.
    const std::int32_t nearest = awaited ? awaited : nearest_target(world);
    if (nearest == 0) return;
    untargeted_ = skill;
    // Both wishes must stand before choose, as take_selected needs them when the answer comes.
    // With now at 10000 the limit is 12000, and an answer at exactly 12000 is too late.
    chosen_ = {nearest, now + ANSWER_MS};
    service<InputModifiers>().with_suppressed(skill->mods_suppressed,
                                              [&] { world.entities.targeting.choose(nearest); });
}

void Orders::take_selected(const TargetSelected& selected) {
    // The first selection to arrive uses the choice up, even when it is of another object and so
    // casts nothing.
    const auto choice = std::exchange(chosen_, {});
    if (!choice || choice->id != selected.obj_id || tree().clock().awake_ms() >= choice->until_ms)
        return;
    // Sent directly and not through cast, so no new wish is noted and a second refusal does not
    // start the round again. The skill's own 1.5 s is not checked here, only the 2 s of the
    // choice.
    if (const auto skill = std::exchange(untargeted_, {}))
        service<InputModifiers>().with_suppressed(
            skill->mods_suppressed, [&] { service<Net>().send(SkillRequest{skill->id}); });
}

}  // namespace kv
