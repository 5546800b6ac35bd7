#pragma once

#include <array>

#include "engine/base/geometry.h"
#include "net/fields.h"

// What happens in the world, and what the player asks of it. "net/actor_info.h" tells who is there.
namespace kv {

// --- who is where ---

struct MoveToLocation {
    static constexpr Op op{0x01};
    std::int32_t obj_id{};
    Vec3i target{}, pos{};
    void fields(auto& io) { io(obj_id, target, pos); }
};

struct MoveToPawn {
    static constexpr Op op{0x60};
    std::int32_t obj_id{}, target{};
    std::int32_t distance{};  // at which it stops
    Vec3i pos{};
    void fields(auto& io) { io(obj_id, target, distance, pos); }
};

struct StopMove {
    static constexpr Op op{0x47};
    std::int32_t obj_id{};
    Vec3i pos{};  // as it is: not raised like those of other packets
    void fields(auto& io) { io(obj_id, pos); }
};

struct ValidateLocation {
    static constexpr Op op{0x61};
    std::int32_t obj_id{};
    Vec3i pos{};
    void fields(auto& io) { io(obj_id, pos); }
};

struct FlyToLocation {
    static constexpr Op op{0xD4};
    std::int32_t obj_id{};
    Vec3i pos{};                                      // as it is
    std::optional<std::array<std::int32_t, 4>> rest;  // without it the packet means nothing
    void fields(auto& io) { io(obj_id, pos, rest); }
};

struct MoveTypeChange {
    static constexpr Op op{0x2E};
    std::int32_t obj_id{};
    bool running{};
    void fields(auto& io) { io(obj_id).flag(running, Width::d); }
};

struct WaitTypeChange {
    static constexpr Op op{0x2F};
    enum Kind : std::int32_t { SIT, STAND, FEIGN_DEATH, STOP_FEIGNING };
    std::int32_t obj_id{}, kind{};
    std::optional<Vec3i> pos;  // as it is
    void fields(auto& io) { io(obj_id, kind, pos); }
};

struct HeadingUpdate {
    static constexpr Op op{0x63};
    std::int32_t obj_id{}, heading{};
    void fields(auto& io) { io(obj_id, heading); }
};

struct MountChange {
    static constexpr Op op{0x86};
    std::int32_t obj_id{};
    bool mounted{};
    std::int32_t type{};
    std::int32_t mount_id{};  // as `npc_id` of others
    void fields(auto& io) { io(obj_id).flag(mounted, Width::d)(type, mount_id); }
};

struct DeleteObject {
    static constexpr Op op{0x12};
    std::int32_t obj_id{};
    void fields(auto& io) { io(obj_id); }
};
struct SummonRemoved {
    static constexpr Op op{0xB6};
    std::int32_t obj_id{};
    void fields(auto& io) { io(obj_id); }
};

// --- what they do ---

struct SocialAction {
    static constexpr Op op{0x2D};
    std::int32_t obj_id{}, action{};
    void fields(auto& io) { io(obj_id, action); }
};

struct TitleChange {
    static constexpr Op op{0xCC};
    std::int32_t obj_id{};
    std::string title;
    void fields(auto& io) { io(obj_id, title); }
};

struct CombatStanceOn {
    static constexpr Op op{0x2B};
    std::int32_t obj_id{};
    void fields(auto& io) { io(obj_id); }
};
struct CombatStanceOff : CombatStanceOn {
    static constexpr Op op{0x2C};
};

struct AttackHits {
    static constexpr Op op{0x05};
    enum Flags : std::uint8_t { CRITICAL = 0x20, SHIELD = 0x40, MISS = 0x80 };
    struct Hit {
        std::int32_t target{}, damage{};
        std::uint8_t flags{};
        void fields(auto& io) { io(target, damage, flags); }
    };
    std::int32_t attacker{};
    Hit first;
    std::vector<Hit> others;
    void fields(auto& io) { io(attacker, first).skip(3 * 4).list(others, Width::h); }
};

struct MagicSkillUse {
    static constexpr Op op{0x48};
    std::int32_t caster{}, target{}, skill{}, level{};
    std::int32_t hit_ms{}, reuse_ms{};  // from now
    Vec3i pos{};                        // of the caster, as it is
    void fields(auto& io) { io(caster, target, skill, level, hit_ms, reuse_ms, pos); }
};
struct MagicSkillLaunched {
    static constexpr Op op{0x76};
    std::int32_t caster{}, skill{}, level{};
    std::vector<std::int32_t> targets;
    void fields(auto& io) { io(caster, skill, level).list(targets, Width::d); }
};
struct SkillCastCancelled {
    static constexpr Op op{0x49};
    std::int32_t obj_id{};
    void fields(auto& io) { io(obj_id); }
};

struct StatusUpdate {
    static constexpr Op op{0x0E};
    enum Attribute : std::int32_t {
        HP = 9,
        MAX_HP = 10,
        MP = 11,
        MAX_MP = 12,
        PVP_FLAG = 26,
        KARMA = 27
    };
    struct Value {
        std::int32_t attribute{}, value{};
        void fields(auto& io) { io(attribute, value); }
    };
    std::int32_t obj_id{};
    std::vector<Value> values;
    void fields(auto& io) { io(obj_id).list(values, Width::d); }
};

struct Die {
    static constexpr Op op{0x06};
    struct Rest {
        std::int32_t sweepable{};  // more can be taken from the corpse
        void fields(auto& io) { io.skip(4 * 4)(sweepable); }
    };
    std::int32_t obj_id{};
    std::optional<Rest> rest;
    void fields(auto& io) { io(obj_id, rest); }
};
struct Revived {
    static constexpr Op op{0x07};
    std::int32_t obj_id{};
    void fields(auto& io) { io(obj_id); }
};

struct TargetSelected {
    static constexpr Op op{0xA6};
    std::int32_t obj_id{};
    std::int16_t code{};
    void fields(auto& io) { io(obj_id, code); }
};
// The same of somebody else.
struct ActorTargetSelected {
    static constexpr Op op{0x29};
    std::int32_t obj_id{}, target{};
    void fields(auto& io) { io(obj_id, target); }
};
struct TargetCleared {
    static constexpr Op op{0x2A};
    std::int32_t obj_id{};  // whose target
    void fields(auto& io) { io(obj_id); }
};

// What the player can do.
struct SkillList {
    static constexpr Op op{0x58};
    struct Skill {
        bool passive{};
        std::int32_t level{}, id{};
        bool disabled{};
        void fields(auto& io) { io.flag(passive, Width::d)(level, id, disabled); }
    };
    std::vector<Skill> skills;
    void fields(auto& io) { io.list(skills, Width::d); }
};

struct ActionRefused {
    static constexpr Op op{0x25};
    void fields(auto&) {}
};

// --- what is said ---

struct CreatureSay {
    static constexpr Op op{0x4A};
    std::int32_t obj_id{}, type{};
    std::string name, text;
    void fields(auto& io) { io(obj_id, type, name, text); }
};

// The start of a message that the data tables know by its number.
struct MessageNumber {
    static constexpr Op op{0x64};
    std::int32_t id{};
    void fields(auto& io) { io(id); }
};

// Something to read in large letters.
struct ScreenMessage {
    static constexpr Op op{0xFE, 0x38};
    std::int32_t type{};     // 0: the text may be one that the client has
    std::int32_t message{};  // its number
    std::int32_t place{}, small{}, ms{};
    std::string text;
    void fields(auto& io) { io(type, message, place).skip(4)(small).skip(3 * 4)(ms).skip(4)(text); }
};

struct NpcPage {
    static constexpr Op op{0x0F};
    std::int32_t obj_id{};
    std::string html;
    std::int32_t item_id{};
    void fields(auto& io) { io(obj_id).text(html, 262'144)(item_id); }
};

struct ShowBoard {
    static constexpr Op op{0x6E};
    static constexpr char END = '\b';
    bool shown{};
    std::array<std::string, 8> commands;  // of the board's own tabs
    std::string content;                  // its kind and a text, with END in between
    void fields(auto& io) {
        io(shown);
        if (shown) io(commands, content);
    }
};

// --- the world around them ---

struct ClientSetTime {
    static constexpr Op op{0xEC};
    std::int32_t minutes{};  // of the game's day
    std::int32_t rate{};     // game minutes in a real one
    void fields(auto& io) { io(minutes, rate); }
};

struct DoorSpawn {
    static constexpr Op op{0x99};
    std::int32_t door{}, obj_id{};  // which door of the world it is
    void fields(auto& io) { io(door, obj_id); }
};
struct DoorInfo {
    static constexpr Op op{0x4C};
    std::int32_t obj_id{}, door{};
    bool attackable{}, closed{};
    std::int32_t hp{}, max_hp{};
    bool show_hp{};
    void fields(auto& io) {
        io(obj_id, door).flag(attackable, Width::d).skip(4).flag(closed, Width::d);
        io(hp, max_hp).flag(show_hp, Width::d);
    }
};
struct DoorState {
    static constexpr Op op{0x4D};
    std::int32_t obj_id{};
    bool closed{}, attackable{};
    std::int32_t door{}, max_hp{}, hp{};
    void fields(auto& io) {
        io(obj_id).flag(closed, Width::d).skip(4).flag(attackable, Width::d)(door, max_hp, hp);
    }
};

struct Earthquake {
    static constexpr Op op{0xC4};
    Vec3i pos{};
    std::int32_t intensity{}, seconds{};
    void fields(auto& io) { io(pos, intensity, seconds); }
};
struct RedSky {
    static constexpr Op op{0xFE, 0x40};
    std::int32_t seconds{};
    void fields(auto& io) { io(seconds); }
};

// Something falls to the ground.
struct DropItem {
    static constexpr Op op{0x0C};
    std::int32_t dropper{}, obj_id{}, item_id{};
    Vec3i pos{};
    bool stackable{};
    std::int32_t count{};
    void fields(auto& io) { io(dropper, obj_id, item_id, pos).flag(stackable, Width::d)(count); }
};

// Only with exactly these 24 bytes: FlyToLocation has the same opcode.
struct Dice {
    static constexpr Op op{0xD4};
    static constexpr std::size_t SIZE = 25;  // with the opcode
    Vec3i pos{};
    void fields(auto& io) { io.skip(3 * 4)(pos); }
};

struct FishingStart {
    static constexpr Op op{0xFE, 0x13};
    std::int32_t obj_id{}, fish{};
    Vec3i pos{};           // of the float, as it is
    std::uint8_t night{};  // 1: the lure is one of the night
    void fields(auto& io) { io(obj_id, fish, pos, night); }
};
struct FishingEnd {
    static constexpr Op op{0xFE, 0x14};
    std::int32_t obj_id{};
    std::uint8_t result{};
    bool caught() const { return result == 1; }
    void fields(auto& io) { io(obj_id, result); }
};
struct FishingFightUpdate {
    static constexpr Op op{0xFE, 0x16};
    std::int32_t obj_id{}, seconds_left{}, fish_hp{};
    std::uint8_t mode{}, result{};  // 1: it went well, 2: it did not
    bool pulls{};
    std::int32_t penalty{};    // percent
    std::uint8_t deceptive{};  // 1: it is
    void fields(auto& io) {
        io(obj_id, seconds_left, fish_hp, mode, result, pulls, penalty, deceptive);
    }
};

// Marks on the map, and the way to a quest.
struct RadarControl {
    static constexpr Op op{0xEB};
    enum Show : std::int32_t { ADD, REMOVE, REMOVE_ALL };
    std::int32_t show{}, type{};  // 1: of a quest
    std::optional<Vec3i> pos;
    void fields(auto& io) { io(show, type, pos); }
};

// --- from the client ---

// Where the player's character is on his way, now and then.
struct PositionReport {
    static constexpr Op op{0x48};
    Vec3i pos{};
    std::int32_t heading{};
    void fields(auto& io) { io(pos, heading).skip(4); }
};

struct ActionRequest {
    static constexpr Op op{0x04};
    std::int32_t obj_id{};
    Vec3i pos{};  // of the player
    bool shift{};
    void fields(auto& io) { io(obj_id, pos, shift); }
};
struct AttackRequest : ActionRequest {
    static constexpr Op op{0x0A};
};

// One of the actions that the client lists, such as sitting down, which is 0.
struct ActionUse {
    static constexpr Op op{0x45};
    std::int32_t action{};
    bool ctrl{}, shift{};
    void fields(auto& io) { io(action).flag(ctrl, Width::d)(shift); }
};

struct SkillRequest {
    static constexpr Op op{0x2F};
    std::int32_t skill{};
    bool ctrl{}, shift{};
    void fields(auto& io) { io(skill).flag(ctrl, Width::d)(shift); }
};

struct TargetCancelRequest {
    static constexpr Op op{0x37};
    std::int16_t dead{};  // 1: it has died
    void fields(auto& io) { io(dead); }
};

struct Say2 {
    static constexpr Op op{0x38};
    static constexpr int WHISPER = 2;
    std::string text;
    std::int32_t type{};
    std::string to;  // of a whisper
    void fields(auto& io) {
        io(text, type);
        if (type == WHISPER) io(to);
    }
};

// Something like "/loc", by the number of the command.
struct UserCommand {
    static constexpr Op op{0xAA};
    enum Kind : std::int32_t { DISSOLVE_CHANNEL = 93, LEAVE_CHANNEL = 96, SHOW_CHANNEL = 97 };
    std::int32_t command{};
    void fields(auto& io) { io(command); }
};

// What a link in a page of the server asks for, or the client itself.
struct BypassRequest {
    static constexpr Op op{0x21};
    std::string command;
    void fields(auto& io) { io(command); }
};

struct RestartPointRequest {
    static constexpr Op op{0x6D};
    std::int32_t type{};
    void fields(auto& io) { io(type); }
};

}  // namespace kv
