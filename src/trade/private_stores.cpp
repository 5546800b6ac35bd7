/*
 * Keeps track of who has a private store, hangs a banner above each owner in sight and manages the
 * player's own store. Sign packets and the store number in player data both lead to `open`, and
 * `stores_` keeps the entry even while the owner has no body to carry a banner. Banners are
 * disposable: `hide_banner` frees one, and `place_banners`, run twice a second and on request,
 * makes it again. `update` then moves apart those that overlap in view. `remove` is the common end
 * of a store and tells listeners through `store_closed`.
 */
#include "trade/private_stores.h"

#include <algorithm>

#include "core/i18n.h"
#include "engine/base/clock.h"
#include "engine/scene/camera.h"
#include "kit/forms.h"
#include "kit/modal.h"
#include "kit/palette.h"
#include "kit/widgets.h"
#include "net/actor_info.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "trade/store_banner.h"
#include "world/crowd.h"
#include "world/entities.h"
#include "world/name_room.h"
#include "world/own_character.h"
#include "world/world.h"

namespace kv {
namespace {

struct Title {
    const char* text;
    Colour colour;
};
// Indexed by the value of StoreKind, so the order must match that enum.
constexpr Title TITLES[]{{"Лавка", WHITE},
                         {"Продажа", Colour::hex(0xff9ad8)},
                         {"Покупка", Colour::hex(0xffd75a)},
                         {"Мастерская", Colour::hex(0x7fdcff)}};

// Numbers not listed give `none`. Only 0 makes `follow` remove a store; another unlisted number
// leaves it as it is.
StoreKind kind_of(int private_store) {
    switch (private_store) {
        case 1:
        case 8:  // all at once
            return StoreKind::selling;
        case 3:
            return StoreKind::buying;
        case 5:
            return StoreKind::workshop;
        default:
            return StoreKind::none;
    }
}

constexpr int STAND_UP = 0;  // an action

}  // namespace

void PrivateStores::ready() {
    register_window("store", [this] { show_menu(); });
    auto& net = service<Net>();
    net.on(*this, &PrivateStores::take_message);
    net.packet.connect(*this, &PrivateStores::hear);
    // The player's own store number takes the same path as that of others.
    service<OwnCharacter>().renewed.connect(
        *this, [this](const UserInfo& own) { follow(own.obj_id, own.private_store); });
    auto& entities = service<World>().entities;
    // His sign waits for him: after a teleport the server tells only of himself again.
    entities.removed.connect(*this, [this](Actor& actor) {
        // Only the banner goes; the entry stays, so the banner can return with the owner.
        // Listeners are still told that the store is closed.
        if (const auto store = stores_.find(actor.obj); store != stores_.end())
            hide_banner(store->second);
        store_closed.emit(actor.obj);
    });
    entities.opens_on_second_action = [this](std::int32_t obj) {
        return kind(obj) == StoreKind::workshop && obj != service<Net>().player_obj_id();
    };
    service<I18n>().changed.connect(*this, [this] {
        // The titles are translated when a banner is made, so the old ones are freed and made
        // anew.
        for (auto& [owner, store] : stores_) hide_banner(store);
        place_banners_();
    });
    // Catches owners whose body appears only after their sign has come.
    every(0.5, [this] { place_banners(); });
    set_updating(true);
}

StoreKind PrivateStores::kind(std::int32_t owner) const {
    const auto store = stores_.find(owner);
    return store == stores_.end() ? StoreKind::none : store->second.kind;
}

std::string PrivateStores::store_text(std::int32_t obj) const {
    const auto store = stores_.find(obj);
    return store == stores_.end() ? "" : store->second.text;
}

// --- who keeps one ---

void PrivateStores::hear(ByteView body) {
    if (is<SellingSign>(body)) open(read<SellingSign>(body), StoreKind::selling);
    if (is<BuyingSign>(body)) open(read<BuyingSign>(body), StoreKind::buying);
    if (is<WorkshopSign>(body)) open(read<WorkshopSign>(body), StoreKind::workshop);
    // An owner who stands up has ended the store.
    if (is<WaitTypeChange>(body))
        if (const auto change = read<WaitTypeChange>(body); change.kind == WaitTypeChange::STAND)
            remove(change.obj_id);
    if (is<PlayerInfo>(body)) {
        const auto player = read<PlayerInfo>(body);
        // An absent number says nothing about the store, so the entry is left alone.
        if (player.private_store) follow(player.obj_id, *player.private_store);
    }
    if (is<DeleteObject>(body)) remove(read<DeleteObject>(body).obj_id);
    // While the player sets his up it is closed.
    if (is<SellingSetup>(body) || is<BuyingSetup>(body) || is<WorkshopSetup>(body))
        remove(service<Net>().player_obj_id());
}

// Adds a store or overwrites the known one. The old banner is freed because `show_banner` sets the
// text only when it makes a new one.
void PrivateStores::open(const StoreSign& sign, StoreKind kind) {
    Store& store = stores_[sign.owner];
    store.kind = kind;
    store.text = sign.text;
    hide_banner(store);
    place_banners_();
}

void PrivateStores::remove(std::int32_t owner) {
    if (const auto store = stores_.find(owner); store != stores_.end()) {
        // The banner hangs on the actor's body, not on the entry, so it is freed before the entry
        // is lost.
        hide_banner(store->second);
        stores_.erase(store);
        // With the own store gone, the question whether to close it has no point.
        if (question_ && owner == service<Net>().player_obj_id()) question_->dismiss();
    }
    store_closed.emit(owner);  // also of one whose sign has never come
}

void PrivateStores::follow(std::int32_t owner, int private_store) {
    const StoreKind kind = kind_of(private_store);
    if (private_store == 0) remove(owner);
    // Stands in until the sign comes: number 3 opens a buying store without text, and the sign
    // fills that in later. A store already known isn't reopened, which would wipe its text.
    if (kind != StoreKind::none && !has_store(owner)) open({owner, ""}, kind);
}

// --- the own one ---

void PrivateStores::show_menu() {
    constexpr std::pair<const char*, std::int32_t> CHOICES[]{{"Продажа", 10},
                                                             {"Продажа оптом", 61},
                                                             {"Покупка", 28},
                                                             {"Мастерская (гномы)", 37},
                                                             {"Общая мастерская", 51}};
    auto& menu = make<ModalWindow>("Своя лавка");
    // Each button keeps its own copy of the action number, since the loop variables are gone by
    // the time it is pressed.
    for (const auto& [text, action] : CHOICES)
        menu.box.make<PushButton>(text, [this, &menu, action = action] {
            menu.close();
            service<Net>().send(ActionUse{action});
        });
    if (!has_store(service<Net>().player_obj_id())) return;
    menu.box
        .make<PushButton>("Закрыть лавку",
                          [this, &menu] {
                              menu.close();
                              close_own();
                          })
        .set_style(Tone::text, BAD);
}

void PrivateStores::close_own() {
    auto& net = service<Net>();
    StoreKind own = kind(net.player_obj_id());
    // With no entry for the player, the number in his own data still tells which kind to close.
    if (own == StoreKind::none) own = kind_of(service<OwnCharacter>().info.private_store);
    if (own == StoreKind::selling)
        net.send(CloseSelling{});
    else if (own == StoreKind::buying)
        net.send(CloseBuying{});
    else
        net.send(CloseWorkshop{});
    // The request to close goes first, then the one to stand up, and the latter only if there was
    // a store.
    if (own != StoreKind::none) net.send(ActionUse{STAND_UP});
    // The entry goes at once, without waiting for the server's word.
    remove(net.player_obj_id());
}

// The server refuses what a seller can't do.
void PrivateStores::take_message(const MessageNumber& message) {
    constexpr std::int32_t HAS_STORE = 1065;
    constexpr std::int64_t PAUSE_MS = 8000;
    const std::int64_t now = service<Clock>().ms();
    // Asks only if no question is open and 8 s have passed since the last: asked at 10 000 ms, it
    // stays quiet at 17 999 and may ask at 18 000. An `asked_ms_` of 0 means that it hasn't asked
    // yet.
    if (message.id != HAS_STORE || question_ || (asked_ms_ > 0 && now - asked_ms_ < PAUSE_MS))
        return;
    asked_ms_ = now;
    question_ = ask_yes_no(
        *this,
        {.text = "У персонажа открыта личная лавка или мастерская. Пока она открыта, "
                 "предметы нельзя продать, выбросить или удалить, и не открывается склад. "
                 "Закрыть лавку?",
         .yes = "Закрыть лавку",
         .no = "Нет",
         .title = "Личная лавка"},
        [this](bool yes) {
            if (yes) close_own();
        });
}

// --- what stands above them ---

void PrivateStores::place_banners() {
    auto& entities = service<World>().entities;
    // Done before the banners are placed, or the NPC would get the sign. An owner who is merely
    // out of sight has no actor and stays.
    std::erase_if(stores_, [&](const auto& entry) {  // an NPC has got the number of who has left
        const Actor* owner = entities.actor(entry.first);
        return owner && owner->npc;
    });
    for (auto& [owner, store] : stores_) show_banner(owner, store);
}

void PrivateStores::hide_banner(Store& store) {
    if (store.banner) store.banner->free_now();
}

void PrivateStores::show_banner(std::int32_t owner, Store& store) {
    const auto& entities = service<World>().entities;
    Actor* actor = service<World>().entities.actor(owner);
    // No body to hang it on yet; the next round tries again.
    if (!actor || !actor->body) return;
    if (!store.banner) {
        const auto& [title, colour] = TITLES[static_cast<std::size_t>(store.kind)];
        const std::string text = service<I18n>().t(title);
        store.banner = actor->body->make<StoreBanner>();
        // The sign's own words follow the title after a colon; without them the title stands
        // alone.
        store.banner->set_text(store.text.empty() ? text : text + ": " + store.text, colour);
    }
    // Done on each round, not only for a new banner, so its place is kept up to date.
    store.banner->stand_on(*actor, entities.crowd.chest_top());
}

// In a market one stands before the other: what is nearer keeps its place.
void PrivateStores::update(double dt) {
    constexpr float NEAREST = 0.1f, MOST_LIFT = 8;
    struct Shown {
        StoreBanner* banner;
        float away;
        Rect room;  // in a picture one metre before the eye
    };
    const Eye eye = service<World>().camera().eye();
    std::vector<Shown> shown;
    for (const auto& [owner, store] : stores_) {
        StoreBanner* banner = store.banner.get();
        if (!banner || !banner->shown()) continue;
        const Vec3 way = banner->world_position() - eye.at();
        // The depth along the line of sight, not the straight distance; it is negative behind the
        // eye.
        const float away = glm::dot(way, eye.ahead());
        // Also keeps the division by `away` below from zero and negative depths.
        if (away < NEAREST || away > StoreBanner::SIGHT.end) continue;
        const Mat3& picture = eye.place.basis;
        const Vec2 at{glm::dot(way, picture[0]), glm::dot(way, picture[1])},
            size = banner->seen_size();
        // Dividing by the depth projects onto the picture at one metre: 2 m to the side at 10 m
        // ahead gives 0.2. Half the width is taken off to get the left edge, so a width of 0.4
        // begins at 0.
        shown.push_back({banner, away, {at / away - Vec2(size.x / 2, 0), size}});
    }
    // `lifts` gets the rooms from near to far, the order in which they keep their places.
    std::ranges::sort(shown, {}, &Shown::away);
    std::vector<Rect> rooms;
    for (const Shown& one : shown) rooms.push_back(one.room);
    const std::vector<float> up = lifts(rooms, MOST_LIFT);
    // `rooms` was filled in the order of `shown`, so lift i belongs to banner i.
    for (std::size_t i = 0; i < shown.size(); ++i) shown[i].banner->rise(shown[i].away, up[i], dt);
}

}  // namespace kv
