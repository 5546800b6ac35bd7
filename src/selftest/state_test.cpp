/*
 * Stands made-up people before the camera, with their own weapons, enchantments and conditions,
 * then photographs them and logs what the visual states show on them. The groups in the tables
 * become player packets in describe, are fed by show_row, and are pictured, logged and sent away
 * by show_group before the next group takes the same place. Other flows show weapon models without
 * bearers, familiars, shields and a level-up. The ids are negative and count down through one
 * variable that the rows of a run share, so none is given twice. A Studio hides the real character
 * and the interface while rows are shown.
 */
#include <fmt/ranges.h>
#include <algorithm>

#include "core/config.h"
#include "core/game_data.h"
#include "effects/effects.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/engine.h"
#include "engine/scene/camera.h"
#include "engine/scene/label3d.h"
#include "engine/scene/turns.h"
#include "faces/coordinates.h"
#include "faces/figure.h"
#include "figures/appearance.h"
#include "figures/visual_states.h"
#include "figures/weapon_fx.h"
#include "kit/shot.h"
#include "net/actor_info.h"
#include "net/world_messages.h"
#include "selftest/fake_players.h"
#include "selftest/look_test.h"
#include "selftest/self_test.h"
#include "world/entities.h"
#include "world/own_character.h"
#include "world/play_camera.h"
#include "world/world.h"

namespace kv {
namespace {

// --- who is shown ---

struct Bearer {
    std::string name;  // a word of his weapon's follows a blank, and stands in place of none
    Folk folk;
    std::int32_t right = 0, both = 0, left = 0;  // what he holds
    std::uint8_t enchant = 0, hero = 0, noble = 0, team = 0;
    std::int32_t abnormal = 0, pvp = 0, karma = 0;
    std::int32_t options[2]{};  // of the weapon's augmentation
};

// The name goes into the names of the pictures, and for GROUPS it is also the word by which
// TYV_VIS_GROUPS picks the group.
struct Group {
    const char* name;
    std::vector<Bearer> bearers;
};

// Lives as long as the program, so flows may hold pointers to its groups across their waits. The
// abnormal values are powers of two, one bit to a bearer, so that one condition is seen at a time.
const std::vector<Group> GROUPS{
    {"enchant",
     {{.name = "+4", .right = 2, .enchant = 4},
      {.name = "+7", .both = 81, .enchant = 7},
      {.name = "+10", .both = 81, .enchant = 10},
      {.name = "+16", .both = 81, .enchant = 16}}},
    {"pcref_rare",
     {{.name = "+0", .right = 13092},
      {.name = "+8", .right = 13092, .enchant = 8},
      {.name = "+16", .right = 13092, .enchant = 16},
      {.name = "D+8", .folk = {3, 0, 44}, .both = 13054, .enchant = 8},
      {.name = "D+16", .folk = {3, 0, 44}, .both = 13054, .enchant = 16}}},
    {"enchant2",
     {{.name = "+0", .folk = {1, 0, 18}, .both = 7575},
      {.name = "+8", .folk = {1, 0, 18}, .both = 7575, .enchant = 8},
      {.name = "+12", .folk = {1, 0, 18}, .both = 7575, .enchant = 12},
      {.name = "+20", .folk = {1, 0, 18}, .both = 7575, .enchant = 20}}},
    {"hero",
     {{.name = "Hero", .both = 6611, .hero = 1},
      {.name = "Hero+16", .folk = {3, 0, 44}, .both = 81, .enchant = 16, .hero = 1},
      {.name = "Noble", .folk = {2, 1, 31}, .right = 2, .noble = 1},
      {.name = "HeroMace", .folk = {4, 0, 53}, .right = 6616, .hero = 1}}},
    {"abnormal",
     {{.name = "Stun", .right = 2, .abnormal = 64},
      {.name = "Sleep", .folk = {1, 1, 18}, .right = 2, .abnormal = 128},
      {.name = "Poison", .folk = {2, 0, 31}, .right = 2, .abnormal = 2},
      {.name = "Bleed", .folk = {3, 1, 44}, .right = 2, .abnormal = 1}}},
    {"abnormal2",
     {{.name = "Root", .right = 2, .abnormal = 512},
      {.name = "Silence", .folk = {1, 0, 18}, .right = 2, .abnormal = 256},
      {.name = "Stone", .folk = {2, 1, 31}, .right = 2, .abnormal = 2048},
      {.name = "BigHead", .folk = {4, 0, 53}, .right = 2, .abnormal = 8192}}},
    {"team",
     {{.name = "Blue", .right = 2, .team = 1},
      {.name = "Red", .folk = {0, 1, 10}, .right = 2, .team = 2},
      {.name = "PvP", .folk = {1, 0, 18}, .right = 2, .pvp = 1},
      {.name = "PK", .folk = {3, 0, 44}, .right = 2, .karma = 500}}},
    {"66_enchant_fix_sword",
     {{.name = "+4", .right = 6372, .enchant = 4},
      {.name = "+7", .right = 6372, .enchant = 7},
      {.name = "+10", .both = 81, .enchant = 10},
      {.name = "+16", .folk = {2, 1, 31}, .both = 81, .enchant = 16}}},
    {"66_enchant_fix_bow_staff",
     {{.name = "Bow+7", .folk = {1, 0, 18}, .both = 7575, .enchant = 7},
      {.name = "Bow+16", .folk = {1, 1, 18}, .both = 7575, .enchant = 16},
      {.name = "Staff+10", .folk = {2, 1, 31}, .both = 214, .enchant = 10},
      {.name = "Staff+16", .folk = {0, 1, 10}, .both = 214, .enchant = 16}}},
    {"66_enchant_fix_dual",
     {{.name = "Dual+7", .folk = {3, 0, 44}, .both = 6580, .enchant = 7},
      {.name = "Dual+16", .folk = {3, 1, 44}, .both = 6580, .enchant = 16},
      {.name = "Dagger+10", .folk = {2, 0, 31}, .right = 6367, .enchant = 10},
      {.name = "Spear+16", .both = 6370, .enchant = 16}}},
    {"66_enchant_fix_fist",
     {{.name = "Fist+4", .folk = {4, 0, 53}, .both = 6371, .enchant = 4},
      {.name = "Fist+16", .folk = {4, 0, 53}, .both = 6371, .enchant = 16},
      {.name = "Axe+7", .folk = {4, 1, 53}, .right = 6369, .enchant = 7},
      {.name = "Axe+16", .right = 6369, .enchant = 16}}},
    {"rare_live",
     {{.name = "", .both = 13055},
      {.name = "", .folk = {1, 0, 18}, .both = 13067},
      {.name = "Dual", .folk = {3, 0, 44}, .both = 13054},
      {.name = "", .folk = {0, 1, 10}, .right = 13059, .left = 14000}}},
    {"rare_live2",
     {{.name = "", .folk = {1, 0, 18}, .both = 13095},
      {.name = "", .folk = {2, 1, 31}, .both = 13063},
      {.name = "", .folk = {4, 0, 53}, .both = 13083},
      {.name = "", .right = 2, .left = 14007}}},
};

// These rows get a close-up of everyone, unlike those above. Names that end with a blank are
// completed with a word of the weapon's name, while "q1 none" stays as it is.
const std::vector<Group> AUGMENTED{
    {"aug",
     {{.name = "b1 ", .right = 79, .options = {1000, 9500}},
      {.name = "b2 ", .both = 81, .enchant = 4, .options = {1000, 10500}},
      {.name = "b3 ", .folk = {3, 0, 44}, .both = 6580, .enchant = 6, .options = {2000, 8000}},
      {.name = "b4 ", .folk = {1, 0, 18}, .both = 7575, .options = {3000, 14700}}}},
    {"red",
     {{.name = "r4 ", .both = 81, .enchant = 16, .options = {3000, 14700}},
      {.name = "q1 none", .right = 79, .options = {500, 9500}},
      {.name = "r3 ", .folk = {3, 0, 44}, .both = 6580, .enchant = 16, .options = {2000, 8000}},
      {.name = "r2 ", .folk = {2, 1, 31}, .right = 79, .enchant = 20, .options = {1000, 10500}}}},
};

PlayerInfo describe(const World& world, const Bearer& who, std::int32_t obj, Vec3 feet) {
    std::string name = who.name;
    if (name.empty() || name.ends_with(' ')) {
        // A two-handed weapon goes first. Otherwise the larger id wins, which is the held item
        // when the other hand is 0; with 13059 on the right and 14000 on the left, the name comes
        // from 14000.
        const std::int32_t item = who.both ? who.both : std::max(who.left, who.right);
        const std::string whole = world.service<GameData>().item(item).name;
        // When the item's name has no blank, find gives npos and substr takes the whole of it.
        name += whole.substr(0, whole.find(' '));
        // Added to completed names alone: "r4 " with enchant 16 becomes "r4 ", the word and "+16",
        // whereas a name such as "+16" already says so.
        if (who.enchant) name += fmt::format("+{}", who.enchant);
    }
    PlayerInfo player = demo_char_info(obj, name, feet, who.folk);
    // A quarter turn faces the camera; show_shields calls the same heading its front.
    player.heading = turn::UNITS / 4;
    player.hair_style = player.hair_color = player.face = 0;
    player.paperdoll[SLOT_RHAND] = who.right;
    player.paperdoll[SLOT_LHAND] = who.left;
    player.paperdoll[SLOT_LRHAND] = who.both;
    // Both options share one number, the second in the upper 16 bits: {1000, 9500} gives 1000 +
    // 9500 * 65536 = 622593000. An option must therefore fit into its half, and the second must
    // stay below 32768 to keep the number positive. Both weapon slots get it, as the weapon may be
    // in either.
    player.paperdoll_aug[SLOT_RHAND] = player.paperdoll_aug[SLOT_LRHAND] =
        who.options[0] | who.options[1] << 16;
    player.enchant = who.enchant, player.hero = who.hero, player.noble = who.noble;
    player.team = who.team, player.abnormal = who.abnormal;
    player.pvp_flag = who.pvp, player.karma = who.karma;
    return player;
}

// --- a row of them before the camera ---

constexpr float BEHIND = -0.6f;  // of the player's own place

using Ids = std::vector<std::int32_t>;

// Places are relative to the player's own character. The id is lowered before use and in the
// caller's variable: starting from -7000, the first bearer is -7001, and the next row goes on
// after the last one here.
Ids show_row(World& world, const std::vector<Bearer>& bearers, std::int32_t& last_id, float left,
             float apart, float behind = BEHIND) {
    Ids row;
    for (const Bearer& who : bearers) {
        // Taken before the id is added, so the size of the row is still this bearer's index: with
        // left -0.75 and apart 0.5 the second one stands at -0.25.
        const float x = left + apart * static_cast<float>(row.size());
        row.push_back(--last_id);
        feed(world,
             write(describe(world, who, last_id, world.entities.own.at() + Vec3(x, 0, behind))));
    }
    return row;
}

// --- what the log tells of somebody ---

using Shown = VisualStates::Shown;

// Somebody without a list and somebody with an empty one both give "[]".
std::string shown_on(const World& world, std::int32_t obj, std::string (*tell)(const Shown&)) {
    std::vector<std::string> told;
    if (const auto* things = world.entities.vis.shown(obj))
        for (const Shown& thing : *things) told.push_back(tell(thing));
    return fmt::format("[{}]", fmt::join(told, ", "));
}
std::string name_of(const Shown& thing) { return thing.node ? thing.node->name() : ""; }

std::string state_of(const World& world, std::int32_t obj) {
    const VisualState* state = world.entities.vis.states.find(obj);
    return state ? text_of(*state) : "-";
}

// The number is that of the pictures or meshes in it.
void tell_state(const World& world, std::int32_t obj) {
    const auto where = [](const Shown& thing) {
        const auto* node = thing.node.get();
        return fmt::format("{}:{} live={} n={} pos={}", thing.key, name_of(thing), node != nullptr,
                           node ? node->children().size() : 0,
                           node ? text_of(node->world_position()) : "-");
    };
    // The same things are told twice, first by key alone and then with their nodes, so one that is
    // listed but has no node stands out as live=false.
    log::print("vis demo: {} st {} want {} fx {}", obj, state_of(world, obj),
               shown_on(world, obj, [](const Shown& thing) { return thing.key; }),
               shown_on(world, obj, where));
}

void tell_augmentation(const World& world, std::int32_t obj) {
    const VisualState* known = world.entities.vis.states.find(obj);
    // Somebody unknown is logged with a default state, which keeps the line in its usual form.
    const VisualState state = known ? *known : VisualState();
    const auto is = [](const Shown& thing) { return thing.key + "=" + name_of(thing); };
    const auto lives = [](const Shown& thing) {
        return fmt::format("{}:{} live={}", thing.key, name_of(thing),
                           static_cast<bool>(thing.node));
    };
    log::print("aug demo: {} aug {} ench {} want {} fx {}", obj, state.aug, state.enchant,
               shown_on(world, obj, is), shown_on(world, obj, lives));
}

// --- each group of them ---

const Node3D* weapon_below(const Node& node) {
    // A marked node ends the search of its branch, even if it is not a Node3D; the result is then
    // null, and the caller goes on with the next child.
    if (node.extra<WeaponMark>()) return dynamic_cast<const Node3D*>(&node);
    for (const auto& child : node.children())
        if (const auto* found = weapon_below(*child)) return found;
    return nullptr;
}

Flow shoot_close(World& world, Ref<Actor> who, std::string name) {
    const auto& config = world.service<Config>();
    // The view of the whole figure, used unless a weapon with a box of its own is found below. The
    // framing is settled before the first wait, so the actor is not needed while the pictures are
    // taken.
    Vec3 middle = who->origin(), target = middle + Vec3(0, 0.05f, 0),
         eye = middle + Vec3(0.12f, 0.35f, 0.55f);
    const Node3D* weapon =
        who->node && !config.hook("TYV_VIS_WCAM").empty() ? weapon_below(*who->node) : nullptr;
    // A weapon whose box is empty has no middle to aim at, so the view of the figure stays.
    if (const Box3 box = weapon ? weapon->family_box() : Box3{}; !box.empty()) {
        target = box.centre();
        eye = target + Vec3(0, 0.12f, 0.42f);
    }
    co_await finished(shoot_from(world, eye, target, name + ".png", SAVED));
    // A value of 3 adds pictures _t01 to _t03 from the same camera, 0.4 s apart, to show what
    // moves; zero adds none.
    const std::int64_t more = leading_int(config.hook("TYV_VIS_SERIES"));
    for (std::int64_t i = 1; i <= more; ++i) {
        co_await seconds(0.4);
        co_await finished(shot(world, fmt::format("{}_t{:02}.png", name, i), SAVED));
    }
}

// In a row of four, ends takes the first and the fourth.
enum class Closeups { all, ends };
Flow show_group(World& world, std::string prefix, const Group* group, std::int32_t* last_id,
                void (*tell)(const World&, std::int32_t), Closeups closeups) {
    // Four bearers stand evenly about the middle, at -0.75, -0.25, 0.25 and 0.75; a fifth, as in
    // pcref_rare, comes to 1.25.
    constexpr float LEFT = -0.75f, APART = 0.5f;
    const Ids row = show_row(world, group->bearers, *last_id, LEFT, APART);
    co_await finished(dressed(world));
    const Vec3 start = world.entities.own.at();
    co_await finished(shoot_from(world, start + Vec3(0, 0.55f, 0.75f),
                                 start + Vec3(0, 0.25f, BEHIND), prefix + group->name + ".png",
                                 SAVED));
    // The whole row is logged, even those who get no close-up, and before the close-ups take their
    // time.
    for (const std::int32_t obj : row) tell(world, obj);
    for (std::size_t i = 0; i < row.size(); ++i) {
        // Looked up by id in each round, because an actor may go while the one before him is
        // photographed; his close-up is then skipped.
        Actor* who = world.entities.actor(row[i]);
        if (who && (closeups == Closeups::all || i == 0 || i + 1 == row.size()))
            co_await finished(
                shoot_close(world, *who, fmt::format("{}{}_{}", prefix, group->name, i)));
    }
    // Comes after the last close-up and before the next group, which would otherwise stand among
    // these people.
    send_away(world, row);
}

// --- weapons with moving lights ---

struct Exhibit {
    std::string key;
    // Belongs to the sheet, so the pointer must not be used once the sheet is freed.
    Node3D* model;
};

// Turned, and as large as the others.
std::optional<Exhibit> exhibit(Node3D& sheet, const std::string& key, Vec3 at) {
    constexpr float LENGTH = 0.3f, LEAST = 0.05f;
    constexpr float SIDE = std::numbers::pi_v<float> + 0.55f;  // that of a shield's front
    auto model = sheet.service<Appearance>().copy(Appearance::ROOT + key);
    // A key without a model leaves its cell on the page empty; the others keep their places.
    if (!model) return {};
    const Box3 box = model->family_box();
    // Twice the length of the half box is its diagonal, which is brought to 0.3: a diagonal of 1.5
    // gives a scale of 0.2. LEAST keeps a tiny model from being enlarged more than six times and
    // the division from meeting zero.
    const float scale = LENGTH / std::max(LEAST, 2 * glm::length(box.half()));
    auto& holder = sheet.make<Node3D>(Transform3{turned(SIDE), at});
    // The shift puts the middle of the scaled box on the holder's origin, so the holder turns the
    // model about its middle and not about its grip or edge.
    model->set_place({Mat3(scale), -box.centre() * scale});
    auto* shown = static_cast<Node3D*>(&holder.add(std::move(model)));

    // In a key without a slash rfind gives npos, and adding 1 wraps it to 0, which keeps the whole
    // key.
    std::string name = key.substr(key.rfind('/') + 1);
    // Cuts at whichever mark comes first; a missing one is npos, the largest value, and loses. So
    // "w_abc__d.e" becomes "w_abc" here and "abc" below.
    name = name.substr(0, std::min(name.rfind('.'), name.find("__")));
    if (name.starts_with("w_")) name = name.substr(2);
    sheet
        .make<Label3D>(name, Label3D::Look{.text = {.size = 14, .outline = 4},
                                           .pixel = 0.0016f,
                                           .depth_test = false})
        .set_position(at + Vec3(0, -0.2f, 0.05f));
    return Exhibit{key, shown};
}

std::vector<std::string> lit_weapons(const World& world) {
    // A key is kept if it contains one of the parts, and an empty filter keeps them all. Empty
    // parts are dropped because an empty string is found in every key and would undo the filter.
    const auto parts =
        text::split(world.service<Config>().hook("TYV_VIS_SHEET_FILTER"), ",", text::Empty::drop);
    std::vector<std::string> keys;
    const auto table = world.service<WeaponFx>().data();
    for (const auto& [key, graphs] : table->map())
        if (parts.empty() || std::ranges::any_of(parts, [&key = key](const std::string& part) {
                return key.find(part) != std::string::npos;
            }))
            keys.push_back(key);
    // Sorted, so that the pages do not depend on the order of the map.
    std::ranges::sort(keys);
    return keys;
}

// Before and after they have got their lights, a dozen on a picture.
Flow show_weapons(World& world, std::string prefix) {
    constexpr std::size_t COLUMNS = 6, ON_PAGE = 12;
    const auto& config = world.service<Config>();
    const std::string wish = config.hook("TYV_VIS_SHEET"), tag = wish.empty() ? "rare" : wish;
    // The rare sheet has no series after its second picture, even when its name is given in the
    // hook. Other sheets take the number from the second hook, or 3 if that is not a number.
    const std::int64_t series =
        tag == "rare" ? 0 : strict_int(config.hook("TYV_VIS_SHEET_FRAMES")).value_or(3);
    const Vec3 start = world.entities.own.at();
    const auto keys = lit_weapons(world);
    // Goes page by page: 30 keys make pages 0, 1 and 2 with 12, 12 and 6 weapons.
    for (std::size_t first = 0; first < keys.size(); first += ON_PAGE) {
        const Ref sheet(world.make<Node3D>());
        std::vector<Exhibit> exhibits;
        for (std::size_t i = 0; i < ON_PAGE && first + i < keys.size(); ++i) {
            // The remainder gives the column and the whole division the row: weapon 7 is in column
            // 1 of row 1, at x -0.51 and y 0.20.
            const Vec3 at{-0.85f + 0.34f * static_cast<float>(i % COLUMNS),
                          0.62f - 0.42f * static_cast<float>(i / COLUMNS), BEHIND};
            if (auto shown = exhibit(*sheet, keys[first + i], start + at))
                exhibits.push_back(*shown);
        }
        const std::string page = fmt::format("{}{}_{}", prefix, tag, first / ON_PAGE);
        const Vec3 eye = start + Vec3(0, 0.42f, 0.62f), target = start + Vec3(0, 0.42f, BEHIND);
        co_await finished(shoot_from(world, eye, target, page + "_before.png", SAVED));
        // The lights are put on after the first picture, so the two pictures of a page differ by
        // them. The key that chose the model also chooses its lights.
        for (const Exhibit& one : exhibits) world.service<WeaponFx>().apply(*one.model, one.key);
        co_await seconds(0.7);
        co_await finished(shot(world, page + "_after.png", SAVED));
        for (std::int64_t i = 1; i <= series; ++i) {
            // Long series are taken faster: three pictures at 0.33 s and ten at 0.1 s both cover
            // about a second.
            co_await seconds(series <= 3 ? 0.33 : 0.1);
            co_await finished(shot(world, fmt::format("{}_after_t{}.png", page, i), SAVED));
        }
        // Takes the models and labels with it, so it waits for the last picture of the page; the
        // next page is built in the same place.
        sheet->free();
    }
}

// --- companions, and what is held in the left hand ---

void run_by(const World& world, const Ids& row, Vec3 way) {
    for (const std::int32_t obj : row)
        if (const Actor* who = world.entities.actor(obj)) {
            // The goal is counted from where he is now and not from where he was first put, so two
            // opposite ways in turn lead back and forth. Start and goal get the same height
            // offset.
            const Vec3i here = scene_to_server(who->at()) + Vec3i(0, 0, Z_OFFSET);
            feed(world, write(MoveToLocation{obj, here + scene_to_server(way), here}));
        }
}

// The shield's id serves as the name, so the picture itself tells which one is seen; the right
// hand holds the same item throughout.
std::vector<Bearer> shield_bearers(const std::vector<std::int32_t>& shields) {
    std::vector<Bearer> bearers;
    for (const std::int32_t shield : shields)
        bearers.push_back({.name = std::to_string(shield), .right = 2, .left = shield});
    return bearers;
}

// Of a figure and of what is first in it, and so on.
std::vector<std::string> scales(const Node3D& figure) {
    // Goes down through the first Node3D child at most four levels. The length of the first basis
    // column is the node's own scale along x, without that of its parents, so a wrong size can be
    // traced to its level.
    constexpr std::size_t MOST = 4;
    std::vector<std::string> chain;
    for (const Node3D* node = &figure; node && chain.size() < MOST; node = node->child<Node3D>())
        chain.push_back(
            fmt::format("{}:{:.2f}", node->name(), glm::length(node->place().basis[0])));
    return chain;
}

Flow show_familiars(World& world, std::string prefix, std::int32_t* last_id) {
    constexpr float LEFT = -0.9f, APART = 0.36f, BESIDE = 0.12f;
    const Vec3 start = world.entities.own.at();
    Ids row;
    for (const std::int32_t npc : {40781, 40786, 40777, 40785, 40112, 40757}) {
        // Master and familiar add two ids, so half the size of the row counts the pairs: the third
        // pair begins with four ids in the row and stands at -0.9 + 2 * 0.36 = -0.18.
        const float x = LEFT + APART * static_cast<float>(row.size() / 2);
        const Bearer master{.name = std::to_string(npc), .folk = {2, 1, 31}, .right = 2};
        const Vec3 feet = start + Vec3(x, 0, BEHIND);
        row.push_back(--*last_id);
        feed(world, write(describe(world, master, *last_id, feet)));
        row.push_back(--*last_id);
        feed(world, write(demo_npc_info(*last_id, npc, feet + Vec3(BESIDE, 0, 0), 8)));
    }
    co_await finished(dressed(world));
    co_await finished(shoot_from(world, start + Vec3(0, 0.5f, 0.7f), start + Vec3(0, 0.25f, BEHIND),
                                 prefix + "61_fix_familiar.png", SAVED));
    for (const std::int32_t obj : row)
        if (const Actor* who = world.entities.actor(obj); who && who->npc && who->node) {
            log::print("vis demo familiar {} model {} {}", who->info.npc_id,
                       who->node->extra<Figure>()->model, fmt::join(scales(*who->node), " "));
        }
    send_away(world, row);
}

Flow show_running_shields(World& world, std::string prefix, std::int32_t* last_id) {
    auto bearers = shield_bearers({14000, 14003, 14005, 14007});
    // Two bearers get opposite teams, so that the marks of both are seen on people who run.
    bearers[0].team = 1;
    bearers[1].team = 2;
    // Starts at -0.9, further back than the other rows, to leave room for the run of 0.5 towards
    // the camera.
    const Ids row = show_row(world, bearers, *last_id, -0.75f, 0.5f, -0.9f);
    co_await finished(dressed(world));
    const Vec3 start = world.entities.own.at();
    // Set once for the six pictures; the caller's Studio keeps the camera where it is put.
    world.camera().set_position(start + Vec3(0, 0.7f, 0.8f));
    world.camera().look_at(start + Vec3(0, 0.15f, BEHIND));
    for (int step = 0; step < 6; ++step) {
        // Even steps run towards the camera and odd ones away from it, so the row stays in view
        // and the shields are seen from both sides.
        run_by(world, row, {0, 0, step % 2 == 0 ? 0.5f : -0.5f});
        co_await seconds(0.45);
        co_await finished(shot(world, fmt::format("{}61_fix_shields_{}.png", prefix, step), SAVED));
    }
    send_away(world, row);
}

Flow show_companions(World& world, std::string prefix) {
    // The counter lives in this flow, which waits for both of the others, so their pointers to it
    // stay valid.
    std::int32_t last_id = -9100;
    co_await finished(show_familiars(world, prefix, &last_id));
    co_await finished(show_running_shields(world, prefix, &last_id));
}

Flow show_shields(World& world, std::string prefix) {
    std::int32_t last_id = -9299;
    const std::string wish = world.service<Config>().hook("TYV_VIS_SHEET");
    // Without a wish the first picture ends in 66_shield_fix_after_front.png; a wish takes the
    // place of "after", so that runs can be kept side by side.
    prefix += "66_shield_fix_" + (wish.empty() ? "after" : wish) + "_";
    // Six bearers, 0.34 apart from -0.85, reach 0.85 and so stand evenly about the middle.
    const Ids row = show_row(world, shield_bearers({14000, 14003, 14005, 14006, 110, 6377}),
                             last_id, -0.85f, 0.34f);
    co_await finished(dressed(world));
    const Vec3 start = world.entities.own.at();
    struct View {
        const char* name;
        int heading;
    };
    for (const auto& [name, heading] :
         {View{"front", turn::UNITS / 4}, View{"side", 0}, View{"back", 3 * turn::UNITS / 4}}) {
        // The same people are turned by a packet, not sent anew, and get 0.2 s for it before the
        // picture.
        for (const std::int32_t obj : row) feed(world, write(HeadingUpdate{obj, heading}));
        co_await seconds(0.2);
        co_await finished(shoot_from(world, start + Vec3(0, 0.45f, 0.55f),
                                     start + Vec3(0, 0.25f, BEHIND), prefix + name + ".png",
                                     SAVED));
    }
    for (int step = 0; step < 2; ++step) {
        // They run sideways, first 0.6 to the right and then back, while the camera stays as the
        // last view left it.
        run_by(world, row, {step == 0 ? 0.6f : -0.6f, 0, 0});
        co_await seconds(0.4);
        co_await finished(shot(world, fmt::format("{}run{}.png", prefix, step), SAVED));
    }
    send_away(world, row);
}

// --- all of it ---

Flow show_level_up(World& world, std::string prefix) {
    constexpr int LEVEL_UP = 15;
    // The camera of the game is used here, close to the player's own character, for it is he who
    // gets the effect.
    world.view.distance = 1.4f;
    world.view.pitch = 0.3f;
    co_await seconds(0.5);
    feed(world, write(SocialAction{world.entities.own.obj, LEVEL_UP}));
    struct Moment {
        char name;
        double wait;
    };
    // The waits add up: the pictures come at least 0.35, 0.95 and 1.75 s after the packet, and the
    // time the pictures take is added to that.
    for (const auto& [name, wait] : {Moment{'a', 0.35}, Moment{'b', 0.6}, Moment{'c', 0.8}}) {
        co_await seconds(wait);
        co_await finished(shot(world, fmt::format("{}levelup_{}.png", prefix, name), SAVED));
    }
}

Flow show_states(World& world, std::string prefix) {
    if (!has_character(world, "vis demo: нет своего персонажа")) co_return;
    // Without the hook the rare weapons, the groups and the level-up are shown, whereas fix61 and
    // shield66 must be asked for by name. "hero,levelup" shows those two alone.
    const auto chosen =
        text::split(world.service<Config>().hook("TYV_VIS_GROUPS"), ",", text::Empty::drop);
    const auto asks = [&chosen](const char* word) { return std::ranges::count(chosen, word) > 0; };
    std::int32_t last_id = -7000;
    {
        // Ends with this block, before the level-up, which needs the character visible again.
        const Studio studio(world);
        if (chosen.empty() || asks("rare")) co_await finished(show_weapons(world, prefix));
        if (asks("fix61")) co_await finished(show_companions(world, prefix));
        if (asks("shield66")) co_await finished(show_shields(world, prefix));
        for (const Group& group : GROUPS)
            if (chosen.empty() || asks(group.name))
                co_await finished(
                    show_group(world, prefix, &group, &last_id, tell_state, Closeups::ends));
    }
    const UserInfo& own = world.service<OwnCharacter>().info;
    log::print("vis demo: свой {} Net.me enchant {} hero {}",
               state_of(world, world.entities.own.obj), own.enchant, own.hero);
    if (chosen.empty() || asks("levelup")) co_await finished(show_level_up(world, prefix));
    // Effects may be absent from the world, and then both counts are logged as 0.
    const auto* effects = world.find_below<Effects>();
    log::print("vis demo: done, fx live {} particles {}", effects ? effects->children().size() : 0,
               effects ? effects->particle_count() : 0);
    world.service<Engine>().quit();
}

Flow show_augmented(World& world, std::string prefix) {
    if (!has_character(world, "aug demo: нет персонажа")) co_return;
    // Lasts until the flow ends, as nothing here needs the player's own character to be seen.
    const Studio studio(world);
    std::int32_t last_id = -7600;
    for (const Group& group : AUGMENTED)
        co_await finished(
            show_group(world, prefix, &group, &last_id, tell_augmentation, Closeups::all));
    log::print("aug demo: done");
    world.service<Engine>().quit();
}

// The wrapper waits until the loading screen is gone and then starts the flow, so neither flow has
// to wait for that itself.
constexpr SelfTest TESTS[]{{"TYV_VIS_DEMO", once_shown<show_states>},
                           {"TYV_AUG_DEMO", once_shown<show_augmented>}};

}  // namespace

const SelfTests STATE_TESTS = TESTS;

}  // namespace kv
