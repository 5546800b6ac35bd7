/*
 * Keeps what a character owns as records by object number in a Bag, and mirrors what is worn into
 * two parallel arrays of UserInfo, one of kinds and one of object numbers. Things come in through
 * put, by way of give or send_to, and a whole entry leaves through remove, on which take, pay and
 * hand_over are built. put_on and take_off change what is worn, after which show_dressed has to
 * run so that the looks and measurements follow. On entry the bag is filled, matched to the body
 * and sent, in that order.
 */
#include "realm/bag.h"

#include <algorithm>
#include <array>

#include "engine/base/numbers.h"
#include "kit/bag_messages.h"
#include "kit/server_message.h"
#include "realm/prowess.h"
#include "realm/refusals.h"
#include "realm/world.h"
#include "sampleworld/item_kinds.h"
#include "sampleworld/tables.h"

namespace kv::realm {
namespace {

// The order gives the numbers stored in ItemRecord::type2, so a value inserted in the middle
// shifts the rest. The augmentation code compares with its own 0 for WEAPON.
enum Type2 : std::uint16_t { WEAPON, ARMOUR, ACCESSORY, QUEST, THING_MONEY, OTHER };

// Where the world's tables say that an item is worn.
struct Slot {
    int slot;
    std::uint32_t body;       // as the client knows it
    std::vector<int> places;  // in `UserInfo::paperdoll`, the first is its own
};
// Null means that the thing cannot be worn, which put and give also read as able to lie in a pile.
// In the table, slot 15 has place 10 as its own and covers 11 too, while slot 1 may use place 1 or
// 2. The table is static, so the pointer stays valid.
const Slot* slot_of(std::int32_t item) {
    static const Slot SLOTS[]{{0, 0x1, {0}},      {1, 0x6, {1, 2}},       {3, 0x8, {3}},
                              {4, 0x30, {4, 5}},  {6, 0x40, {6}},         {7, 0x80, {7}},
                              {8, 0x100, {8}},    {9, 0x200, {9}},        {10, 0x400, {10}},
                              {11, 0x800, {11}},  {12, 0x1000, {12}},     {13, 0x2000, {13}},
                              {14, 0x4000, {14}}, {15, 0x8000, {10, 11}}, {16, 0x20000, {10, 11}}};
    const sample::Kind* kind = sample::sort_of(item).kind;
    if (!kind || kind->type == "etc") return nullptr;
    const auto* found = std::ranges::find(SLOTS, kind->slot, &Slot::slot);
    return found == std::end(SLOTS) ? nullptr : found;
}

std::uint16_t type2_of(std::int32_t item) {
    // Money and errand things are picked out before the kind is looked up, so the tables cannot
    // put them in another class. A known kind that is neither "etc" nor a weapon counts as armour.
    if (item == MONEY) return THING_MONEY;
    if (std::ranges::count(sample::ERRAND_ITEMS, item) > 0) return QUEST;
    const sample::Kind* kind = sample::sort_of(item).kind;
    if (!kind || kind->type == "etc") return OTHER;
    return kind->type == "weapon" ? WEAPON : ARMOUR;
}

// With one message for a single thing, and another for several.
void tell(Actor& player, std::int32_t one, std::int32_t several, std::int32_t kind,
          std::int64_t count) {
    using Argument = ServerMessage::Argument;
    // Silent until the bag is packed, so that what is given during entry does not fill the
    // player's screen with messages.
    if (!player.extra<Bag>().packed) return;
    ServerMessage message{count == 1 ? one : several, {{Argument::ITEM, kind}}};
    if (count != 1) message.arguments.push_back({Argument::LONG_NUMBER, count});
    player.say(message);
}

void tell_load(Actor& player) {
    constexpr std::int32_t LOAD = 14;  // attribute
    // Summed in 64 bits, because count times weight over many piles could overflow 32 before the
    // result is narrowed.
    std::int64_t load = 0;
    for (const auto& [obj, item] : player.extra<Bag>().items)
        load += std::int64_t{item.count} * sample::weight_of(item.id);
    const auto now = saturated<std::int32_t>(load);
    // exchange stores the new load and hands back the old one, so a load that stays the same sends
    // nothing.
    if (std::exchange(player.info.cur_load, now) != now)
        player.say(StatusUpdate{player.obj_id, {{LOAD, now}}});
}

// Does nothing for a thing that is missing or not worn, so put_on can call it for a place without
// looking first. Kind and object number are cleared at the same index to keep the two arrays in
// step.
void take_off(Actor& player, std::int32_t obj) {
    ItemRecord* item = belonging(player, obj);
    if (!item || !item->equipped) return;
    item->equipped = false;
    for (std::size_t i = 0; i < player.info.paperdoll_obj.size(); ++i)
        if (player.info.paperdoll_obj[i] == obj)
            player.info.paperdoll_obj[i] = player.info.paperdoll[i] = 0;
    changed(player, *item);
}

void put_on(Actor& player, ItemRecord& item, const Slot& slot) {
    auto& worn = player.info.paperdoll_obj;
    // Of two ears and two fingers the free one; whatever else is in the way comes off.
    const bool pair = item.body == 0x6 || item.body == 0x30;
    std::size_t place = slot.places[0];
    // A pair goes to its first place unless that is taken and the second is free. With both taken
    // it stays at the first, and the piece there comes off below.
    if (pair && worn[place] && !worn[place + 1]) ++place;
    const std::array<int, 3> HANDS{7, 8, 14};
    // Place 14 shuts out 7 and 8, and either of those shuts out 14, so a thing for both hands does
    // not stay on beside one for a single hand.
    if (place == 14)
        for (const int hand : HANDS) take_off(player, worn[hand]);
    if (place == 7 || place == 8) take_off(player, worn[14]);
    // This is how slot 15 clears both 10 and 11. Pairs are left out, or a second ring would take
    // off the first.
    for (const int covered : slot.places)
        if (!pair) take_off(player, worn[covered]);
    take_off(player, worn[place]);
    worn[place] = item.obj;
    player.info.paperdoll[place] = item.id;
    item.equipped = true;
    changed(player, item);
}

// What people come into the world with. Newcomers have enough for their first steps: to sharpen
// their weapon, and to buy something.
void pack(World& world, Actor& player) {
    // A bag that is packed or already holds something is left alone, so a returning owner does not
    // get the gifts again.
    if (const Bag& bag = player.extra<Bag>(); bag.packed || !bag.items.empty()) return;
    // The worn flag is set after give has sent its update; the full list that follows on entry
    // carries it. dress relies on the flag to find these pieces.
    for (const std::int32_t worn : player.info.paperdoll)
        if (worn) give(world, player, worn).equipped = true;
    if (player.info.level <= NEWCOMER) {
        constexpr std::pair<std::int32_t, int> FIRST[]{{MONEY, 500}, {1060, 5},  {728, 2},
                                                       {1463, 50},   {2510, 30}, {955, 2}};
        for (const auto& [item, count] : FIRST) give(world, player, item, count);
        return;
    }
    constexpr std::pair<std::int32_t, int> THINGS[]{
        {MONEY, 250'000}, {1060, 25}, {728, 10}, {1463, 500}, {2510, 300}, {951, 12},  {952, 8},
        {17, 400},        {120, 1},   {846, 1},  {878, 1},    {8723, 10},  {2131, 300}};
    for (const auto& [item, count] : THINGS) give(world, player, item, count);
    constexpr std::int32_t LENT_RING = 8660, MINUTES = 90;
    // wear_off takes one from this at each tick of a minute, so the ring lasts for 90 ticks.
    give(world, player, LENT_RING).mana = MINUTES;
}

// He comes back in what he has worn before.
void dress(Actor& player) {
    // Object numbers are found again by kind, and one that already has a place is passed over, so
    // two equal rings fill two places. With rings 5 and 6 visited in that order, the first place
    // takes 5, then 6 instead, and the second place takes 5.
    auto& objs = player.info.paperdoll_obj;
    for (std::size_t place = 0; place < objs.size(); ++place)
        for (const auto& [obj, item] : player.extra<Bag>().items)
            if (item.equipped && item.id == player.info.paperdoll[place] &&
                std::ranges::count(objs, obj) == 0)
                objs[place] = obj;
}

// What is only lent goes back by itself.
void wear_off(World& world, Actor& player) {
    constexpr int MINUTE_MS = 60'000;
    // Each tick arranges the next one, so it must be started just once per entry. A mana of 0
    // marks a thing that is not lent. When the count runs out, remove erases the entry from the
    // very container being walked, so the loop has to end there.
    world.after(MINUTE_MS, player, [](World& here, Actor& owner) {
        for (auto& [obj, item] : owner.extra<Bag>().items) {
            if (item.mana == 0) continue;
            if (--item.mana == 0) {
                remove(owner, obj, 1);
                show_dressed(here, owner);
                break;
            }
            changed(owner, item);
        }
        wear_off(here, owner);
    });
}

// Only somebody else can make something of it.
bool is_raw(std::int32_t kind) {
    constexpr std::pair<std::int32_t, std::int32_t> NAMED[]{
        {17, 17},     {1864, 1864}, {2130, 2134},
        {3470, 3470}, {4037, 4037}, {sample::FIRST_DYE, sample::FIRST_DYE + sample::DYES - 1},
        {5016, 5075}, {5575, 5575}, {6411, 6492},
        {6673, 6673}, {8723, 8762}};
    // A kind in the tables counts as raw unless its icon is "recipe". The ranges, both ends
    // included, are asked about kinds that the tables do not know.
    if (const auto* sort = sample::sort_of(kind).kind) return sort->icon != "recipe";
    return std::ranges::any_of(
        NAMED, [kind](const auto& row) { return row.first <= kind && kind <= row.second; });
}

void use(World& world, Actor& player, const UseItem& wish) {
    ItemRecord* item = belonging(player, wish.obj);
    if (!item || player.info.hp <= 0) return player.say(ActionRefused{});
    // Using gear toggles it: worn comes off, unworn goes on. The call returns here, so gear never
    // reaches the potions or the raw goods below.
    if (const Slot* slot = slot_of(item->id)) {
        item->equipped ? take_off(player, item->obj) : put_on(player, *item, *slot);
        return show_dressed(world, player);
    }
    constexpr std::int32_t WAY_HOME = 736;
    if (item->id == WAY_HOME) {
        remove(player, item->obj, 1);
        return world.teleport(player, SQUARE);
    }
    const auto* potion = std::ranges::find(sample::POTIONS, item->id, &sample::Potion::item);
    if (potion == std::end(sample::POTIONS)) {  // other features see to the rest
        constexpr std::int32_t RAW = 113;
        if (is_raw(item->id)) tell(player, RAW, RAW, item->id, 1);
        return;
    }
    // The record may be gone after this line, while potion points into the tables and can still be
    // read.
    remove(player, item->obj, 1);
    UserInfo& who = player.info;
    who.hp = std::min(who.hp + potion->health, who.max_hp);
    who.mp = std::min(who.mp + potion->mana, who.max_mp);
    who.cp = std::min(who.cp + potion->spirit, who.max_cp);
    world.tell_all(
        StatusUpdate{player.obj_id, {{StatusUpdate::HP, who.hp}, {StatusUpdate::MP, who.mp}}});
}

}  // namespace

std::uint32_t body_of(std::int32_t item) {
    const Slot* slot = slot_of(item);
    return slot ? slot->body : 0;
}

std::int64_t owned(Actor& player, std::int32_t kind) {
    std::int64_t count = 0;
    // Worn pieces do not count, so a player cannot pay with what he has on. take skips them in the
    // same way, and the two must agree.
    for (const auto& [obj, item] : player.extra<Bag>().items)
        if (item.id == kind && !item.equipped) count += item.count;
    return count;
}

std::int32_t purse(Actor& player) { return static_cast<std::int32_t>(owned(player, MONEY)); }

// Null if this player's bag has no such object, which is how handlers check a number sent by the
// client. Do not keep the pointer across remove, take or pay, which can erase the entry.
ItemRecord* belonging(const Actor& player, std::int32_t obj) {
    return player.extra<Bag>().items.find(obj);
}

bool can_part_with(const ItemRecord& item) {
    // Lent things have mana above 0 and stay with the borrower.
    return !item.equipped && item.type2 != QUEST && item.mana <= 0;
}

void changed(const Actor& player, const ItemRecord& item) {
    player.say(ItemUpdate{{{ItemUpdate::Entry::CHANGED, item}}});
}

// Into the pile of its kind, which gear has not: each piece is one of its own.
struct Put {
    ItemRecord& item;
    bool is_new;
};
Put put(World& world, Items& items, std::int32_t kind, std::int64_t count) {
    // A pile grows in 64 bits before it is narrowed. Gear skips the search and gets a record of
    // its own, but one record for the whole count, so callers must split several pieces into
    // single ones first.
    if (!slot_of(kind))
        for (auto& [obj, item] : items)
            if (item.id == kind) {
                item.count = saturated<std::int32_t>(item.count + count);
                return {item, false};
            }
    const ItemRecord item{.obj = world.new_obj_id(),
                          .id = kind,
                          .count = saturated<std::int32_t>(count),
                          .type2 = type2_of(kind),
                          .body = body_of(kind)};
    return {items.set(item.obj, item), true};
}

// Whether that makes it differ from a plain one.
bool sharpen(ItemRecord& item, const ItemRecord& like) {
    // A plain model leaves the item untouched and returns false, which spares give a second update
    // to the client.
    if (like.enchant == 0 && like.aug1 == 0 && like.aug2 == 0 && like.mana <= 0) return false;
    item.enchant = like.enchant;
    item.aug1 = like.aug1;
    item.aug2 = like.aug2;
    item.mana = like.mana;
    return true;
}

ItemRecord& give(World& world, Actor& player, std::int32_t kind, std::int64_t count) {
    // Three blades become two calls for one each, and the third goes on below with a count of 1.
    // The reference returned is to that last piece.
    for (; slot_of(kind) && count > 1; --count) give(world, player, kind);
    constexpr std::int32_t GOT_ONE = 30, GOT_SEVERAL = 29;
    tell(player, GOT_ONE, GOT_SEVERAL, kind, count);
    const auto [item, is_new] = put(world, player.extra<Bag>().items, kind, count);
    player.say(
        ItemUpdate{{{is_new ? ItemUpdate::Entry::ADDED : ItemUpdate::Entry::CHANGED, item}}});
    tell_load(player);
    return item;
}

void give(World& world, Actor& player, const ItemRecord& like) {
    ItemRecord& given = give(world, player, like.id, like.count);
    if (sharpen(given, like)) changed(player, given);
}

void send_to(World& world, std::string_view name, const ItemRecord& like) {
    // Somebody in the world with a line gets the thing through give, messages included. Otherwise
    // it is written straight into the stored character's bag without a word, and an unknown name
    // changes nothing.
    if (Actor* player = world.find(name); player && player->line) return give(world, *player, like);
    const auto character = world.characters.find(name);
    if (character == world.characters.end()) return;
    Items& items = world.extra_of<Bag>(character->second).items;
    std::int32_t count = like.count;
    for (; slot_of(like.id) && count > 1; --count) put(world, items, like.id, 1);
    sharpen(put(world, items, like.id, count).item, like);
}

void remove(Actor& player, std::int32_t obj, std::int64_t count) {
    ItemRecord* item = belonging(player, obj);
    if (!item) return;
    constexpr std::int32_t LOST_ONE = 302, LOST_SEVERAL = 301;
    // Asked for 30 from a pile of 25, it reports 25 and the whole entry goes. The message and the
    // taking off come first, while the record still exists.
    tell(player, LOST_ONE, LOST_SEVERAL, item->id, std::min<std::int64_t>(item->count, count));
    take_off(player, obj);
    if (item->count > count) {
        // The cast cannot lose anything, as count is smaller than the pile, which is itself 32
        // bits wide.
        item->count -= static_cast<std::int32_t>(count);
        changed(player, *item);
    } else {
        player.say(ItemUpdate{{{ItemUpdate::Entry::REMOVED, *item}}});
        player.extra<Bag>().items.erase(obj);
    }
    tell_load(player);
}

void hand_over(World& world, Actor& from, Actor& to, std::int32_t obj, std::int32_t count) {
    const ItemRecord* found = belonging(from, obj);
    // A count below 1 has to be turned away here, because remove would add to the pile when given
    // a negative number.
    if (!found || !can_part_with(*found) || found->count < count || count < 1) return;
    // A copy, since remove may erase the original. It carries enchant, options and mana over to
    // the new owner through give.
    ItemRecord given = *found;
    given.count = count;
    remove(from, obj, count);
    give(world, to, given);
}

void show_dressed(World& world, Actor& player) {
    constexpr int RIGHT = 7, BOTH = 14;
    const auto& worn = player.info.paperdoll_obj;
    // The right hand comes first, then the place for both hands. With neither filled there is no
    // weapon and the enchant shown is 0. It is set before measure and show, so both work with the
    // new value.
    const ItemRecord* weapon = belonging(player, worn[RIGHT] ? worn[RIGHT] : worn[BOTH]);
    player.info.enchant =
        static_cast<std::uint8_t>(weapon ? std::min<int>(weapon->enchant, 127) : 0);
    measure(player);
    world.show(player);
}

// Takes the full sum or nothing. On failure the player has already been told, so callers need not
// send that message themselves.
bool pay(Actor& player, std::int64_t money) {
    constexpr std::int32_t TOO_POOR = 279;
    const bool can = take(player, MONEY, money);
    if (!can) player.say(MessageNumber{TOO_POOR});
    return can;
}

bool take(Actor& player, std::int32_t kind, std::int64_t count) {
    // The total is checked before anything is removed, so a failure leaves the bag as it was. It
    // also means that the search below finds a piece for as long as count is above 0.
    if (count < 0 || owned(player, kind) < count) return false;
    const auto value = [](const ItemRecord& item) { return item.enchant + item.aug1 + item.aug2; };
    while (count > 0) {
        const ItemRecord* plainest = nullptr;
        // The least enchanted and augmented piece goes first: of blades at +0, +3 and +0, a
        // request for two leaves the +3. The search starts afresh each round because remove may
        // have erased the entry.
        for (const auto& [obj, item] : player.extra<Bag>().items)
            if (item.id == kind && !item.equipped && (!plainest || value(item) < value(*plainest)))
                plainest = &item;
        const std::int64_t here = std::min<std::int64_t>(plainest->count, count);
        count -= here;
        remove(player, plainest->obj, here);
    }
    return true;
}

bool use_up(Actor& player, std::int32_t kind) {
    for (auto& [obj, item] : player.extra<Bag>().items) {
        if (item.id != kind) continue;
        // The last one goes through take, and so through remove, which erases the entry and
        // reports the loss. A larger pile just shrinks, without a message. Returning at once
        // matters, as the loop's container has changed.
        if (item.count == 1) return take(player, kind);
        --item.count;
        changed(player, item);
        tell_load(player);
        return true;
    }
    return false;
}

void add_bag(Scene& scene) {
    const auto tell = [](World&, Actor& player) {
        ItemList list;
        for (const auto& [obj, item] : player.extra<Bag>().items) list.items.push_back(item);
        player.say(list);
    };
    // pack comes before dress, which looks for worn pieces in the bag, and both come before the
    // list, so that it shows the final state. The tell captured here is the lambda above, not the
    // function that reports gains and losses.
    scene.on_entry([tell](World& world, Actor& player) {
        pack(world, player);
        dress(player);
        tell(world, player);
        tell_load(player);
        show_dressed(world, player);
        wear_off(world, player);
        // Other features pack, too.
        world.after(0, player, [](World&, Actor& owner) { owner.extra<Bag>().packed = true; });
    });
    scene.on<ItemListRequest>(
        [tell](World& world, Actor& player, const ItemListRequest&) { tell(world, player); });
    scene.on<UseItem>(use);
    scene.on<DestroyItem>([](World& world, Actor& player, const DestroyItem& wish) {
        const ItemRecord* item = belonging(player, wish.obj);
        if (!item || wish.count < 1) return;
        if (item->type2 == QUEST) return refuse(player, IS_AWAITED);
        // A count above what is there removes the whole entry. The thing may have been worn, so
        // the looks are brought up to date afterwards.
        remove(player, wish.obj, wish.count);
        show_dressed(world, player);
    });
}

}  // namespace kv::realm
