/*
 * Plays a script of steps, separated by "|", in the running program and logs what happens. The
 * script waits for the world, starts logging packets and then takes one step after another, split
 * into a name and its argument. The name is looked up first among the commands that work anywhere,
 * then among those that need a world. Plain commands act at once, while drivers, touches and shots
 * hand back a flow that is awaited before the next step. A step that cannot be carried out does
 * not stop the script.
 */
#include "selftest/self_test.h"

#include <algorithm>
#include <glm/geometric.hpp>
#include <span>
#include <typeinfo>

#include "activities/pet_messages.h"
#include "activities/talents_window.h"
#include "auction/auction_window.h"
#include "core/config.h"
#include "core/game_data.h"
#include "core/i18n.h"
#include "engine/base/crypto.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/base/scenes.h"
#include "engine/base/text.h"
#include "engine/engine.h"
#include "engine/ui/button.h"
#include "engine/ui/ui.h"
#include "faces/chat.h"
#include "faces/coordinates.h"
#include "kit/bag_messages.h"
#include "kit/game_window.h"
#include "kit/items.h"
#include "kit/ui_root.h"
#include "kit/widgets.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "pages/html_view.h"
#include "pages/page_messages.h"
#include "selftest/auction_console.h"
#include "selftest/buttons.h"
#include "selftest/fake_players.h"
#include "selftest/finger.h"
#include "selftest/live_drivers.h"
#include "selftest/people_console.h"
#include "selftest/talents_console.h"
#include "social/chat_panel.h"
#include "social/clan_messages.h"
#include "social/mail_window.h"
#include "social/party_match.h"
#include "world/crowd.h"
#include "world/entities.h"
#include "world/play_camera.h"
#include "world/targeting.h"
#include "world/walker.h"
#include "world/world.h"

namespace kv {
namespace {

// What follows a step's name.
struct Argument {
    explicit Argument(std::string_view step)
        : text(text::trim(step)), words(text::split(text, " ", text::Empty::drop)) {}

    // Must stay declared before the words: members are initialised in this order, and the words
    // are split from the trimmed text.
    std::string text;
    std::vector<std::string> words;

    // A word that is not there reads as empty. Commands that cannot do without one say so through
    // Command::least.
    std::string word(std::size_t i) const { return i < words.size() ? words[i] : ""; }
    double real(std::size_t i) const { return leading_real(word(i)); }
    std::int32_t number(std::size_t i) const {
        return saturated<std::int32_t>(leading_int(word(i)));
    }
    // For "Bogling Lord of Rats" this gives "Lord of Rats". It works because the text is trimmed
    // and so begins with its first word.
    std::string after_first() const { return text::trim(text.substr(word(0).size())); }
    bool yes() const { return text == "1"; }
};

// --- anywhere ---

void click(Node& root, const Argument& word) {
    Button* button = find_button(root, word.text);
    if (!button) return log::print("[live] нет кнопки '{}'", word.text);
    // Logged before the press, whose handler may change the caption or remove the button.
    log::print("[live] click '{}'", caption_of(*button));
    button->press();
}

// The window in front.
void close_window(Node& root, const Argument&) {
    Button* cross = nullptr;
    // Goes through the matches to the end and keeps the last real CloseButton; other buttons with
    // the same caption are passed over.
    for (int i = 1; Button* next = find_button(root, "=✕", i); ++i)
        if (dynamic_cast<CloseButton*>(next)) cross = next;
    log::print("[live] closewin -> {}", cross ? caption_of(*cross) : "null");
    if (cross) cross->press();
}

void press_escape(Node& root, const Argument&) {
    // Queued as an input event, so it takes the path of a key press instead of addressing a window
    // directly.
    root.service<Engine>().ui.input.push(KeyEvent{.key = Key::escape, .physical = Key::escape});
}

// Into the field that was pressed last.
void type(Node& root, const Argument& words) {
    root.service<Engine>().ui.input.push(TextEvent{words.text});
}

// Searches depth first and answers the first page that has the field. A hidden control is skipped
// with everything below it, so a page in a closed window is not filled in by mistake.
HtmlView* page_with(const Node& below, const std::string& field) {
    for (const auto& child : below.children()) {
        const auto* control = dynamic_cast<Control*>(child.get());
        if (control && !control->shown()) continue;
        auto* page = dynamic_cast<HtmlView*>(child.get());
        if (page && page->fields.has(field)) return page;
        if (auto* found = page_with(*child, field)) return found;
    }
    return nullptr;
}

void fill_in(Node& root, const Argument& argument) {
    // "input name two words" puts "two words" into the field "name". The value may be empty, which
    // clears the field.
    const std::string field = argument.word(0), value = argument.after_first();
    HtmlView* page = page_with(root, field);
    if (!page) return;
    page->fields.set(field, value);
    log::print("[live] input {} = {}", field, value);
}

void list_children(const Node& parent, const char* lead) {
    // The reference makes typeid report the actual class of the child and not Node.
    for (const auto& child : parent.children()) {
        const Node& node = *child;
        log::print("[live] {} {} ({}) {}", lead, node.name(), typeid(node).name(),
                   node.children().size());
    }
}

// At the end of the frame: it may be in use.
void free_node(Node& root, const Argument& which) {
    const Node* scene = root.service<Scenes>().current();
    if (!scene) return;
    Node* found = nullptr;
    if (which.text.starts_with('#')) {
        // "#2" means the third child of the scene. Text that is no number becomes -1, which needs
        // its own test below: std::cmp_less rightly finds it less than the size.
        const auto index = strict_int(which.text.substr(1)).value_or(-1);
        if (std::cmp_less(index, scene->children().size()) && index >= 0)
            found = scene->children()[static_cast<std::size_t>(index)].get();
    } else {
        // In "a/b", b is sought below the a that was found. The break matters: after a failed part
        // the next one would otherwise be sought from the scene again and could match something
        // unrelated.
        for (const std::string& name : text::split(which.text, "/", text::Empty::drop)) {
            found = (found ? found : scene)->find_below(name);
            if (!found) break;
        }
    }
    const Node* world = root.tree().find_service<World>();
    // Steps that follow still need the world, so it and its direct children are refused; nodes
    // deeper down may go.
    if (found && world && (found == world || found->parent() == world)) found = nullptr;  // in use
    log::print("[live] free {} -> {}", which.text, found ? found->name() : "null");
    if (!found) return;
    found->free();
    log::print("[live] freed {}", which.text);
}

template <class Where, class Answer = void>
struct Command {
    // A plain function pointer is enough since no entry captures anything, and it lets the tables
    // be constexpr.
    std::string_view name;
    Answer (*run)(Where& where, const Argument& argument);
    std::size_t least = 0;  // words that it needs
};
// This table is searched first, so a name used here would hide the same name among the world's
// commands.
constexpr Command<Node> COMMANDS[]{
    {"click", click},
    {"closewin", close_window},
    {"esc", press_escape},
    {"input", fill_in, 1},
    {"type", type},
    {"lang",
     [](Node& root, const auto& code) { root.service<GameData>().change_language(code.text); }},
    {"roots", [](Node& root, const auto&) { list_children(root, "root"); }},
    {"tree",
     [](Node& root, const auto&) {
         if (const Node* scene = root.service<Scenes>().current()) list_children(*scene, "node");
     }},
    {"free", free_node},
    {"quit", [](Node& root, const auto&) { root.service<Engine>().quit(); }},
};

// --- in the world ---

std::int32_t object_named(const World& world, const std::string& name) {
    // Case does not matter, and the first match wins. The answer 0 means nobody.
    for (const auto& [obj, actor] : world.entities.objects())
        if (text::lower(actor->info.name) == text::lower(name)) {
            log::print("[live] {} -> obj {}", name, obj);
            return obj;
        }
    log::print("[live] не найден '{}'", name);
    return 0;
}

std::int32_t nearest_npc(const World& world, std::int64_t npc_id) {
    std::int32_t nearest = 0;
    float least = INFINITY;
    for (const auto& [obj, actor] : world.entities.objects()) {
        const float distance = glm::distance(actor->at(), world.entities.own.at());
        // Of two at the same distance the earlier one stays. If none matches, the log shows obj 0
        // and an infinite distance.
        if (actor->info.npc_id != npc_id || distance >= least) continue;
        nearest = obj;
        least = distance;
    }
    log::print("[live] npc {} -> obj {} ({:.1f})", npc_id, nearest, least);
    return nearest;
}

// "57", "57+16" for one with exactly that enchantment, "57+16a" or "57a" for an augmented one.
std::int32_t owned_item(const World& world, const char* step, const std::string& kind) {
    // In "57+16a" the item is 57, the enchantment is read from "16a" as 16, and the final "a"
    // demands an augmentation. What is left out is not checked: plain "57" also takes an enchanted
    // or augmented one, whichever comes first.
    const std::size_t plus = kind.find('+');
    std::int32_t found = 0;
    for (const auto& [obj, item] : inventory(world))
        if (item.id == leading_int(kind) && (item.aug1 != 0 || !kind.ends_with('a')) &&
            (plus == std::string::npos || item.enchant == leading_int(kind.substr(plus + 1)))) {
            found = obj;
            break;
        }
    log::print("[live] {} {} -> obj {}", step, kind, found);
    return found;
}

// Once chooses somebody, twice acts.
void choose(World& world, std::int32_t obj) {
    // Zero is what the searches answer when they find nothing, so their results can be passed on
    // unchecked.
    if (obj) world.entities.targeting.action(obj);
}

void visit(World& world, const Argument& npc) {
    const std::int32_t obj = nearest_npc(world, npc.number(0));
    choose(world, obj);
    // The object is captured by value, so the second action concerns the same one even if another
    // has come nearer meanwhile.
    world.after(0.6, [&world, obj] { choose(world, obj); });
}

// Distance, then perhaps pitch, and degrees from the character's back.
void place_camera(World& world, const Argument& where) {
    // "cam 5" changes the distance alone. The pitch is taken as it is given, without conversion,
    // but the third word is in degrees: 0 looks from behind the character, 180 from the front.
    // Without an avatar the third word has no effect.
    PlayCamera& view = world.view;
    view.distance = static_cast<float>(where.real(0));
    if (where.words.size() > 1) view.pitch = static_cast<float>(where.real(1));
    if (where.words.size() > 2 && world.avatar())
        view.yaw = world.avatar()->yaw() - std::numbers::pi_v<float> / 2 +
                   glm::radians(static_cast<float>(where.real(2)));
}

void look_towards(World& world, const Argument& whom) {
    // Pitch and distance stay as they are; the second word turns the view by that many degrees.
    const Actor* actor = world.entities.actor(object_named(world, whom.word(0)));
    if (actor && world.avatar())
        look_at(world, actor->at(), world.view.pitch, world.view.distance,
                glm::radians(static_cast<float>(whom.real(1))));
}

// From a text file of hexadecimal digits. Without a picture the server would delete the old one.
template <class Message>
void send_crest(World& world, const char* step, const Argument& file) {
    // At two digits a byte, 131072 characters hold a picture of at most 65536 bytes, less whatever
    // blanks take up.
    constexpr std::size_t MOST = 1 << 17;
    std::string digits = world.service<Engine>().files.read_text(
        std::filesystem::absolute(file.text).string(), MOST);
    // Drops blanks, line breaks and other control characters, so the digits may be wrapped freely.
    // The parameter is unsigned because a signed char above 127 would be negative and be dropped
    // as well.
    std::erase_if(digits, [](unsigned char letter) { return letter <= ' '; });
    Message crest;
    // Digits that cannot be decoded end up as an empty picture, which is logged as 0 bytes and not
    // sent.
    crest.picture = crypto::from_hex(digits).value_or(Bytes{});
    log::print("[live] {} {} байт", step, crest.picture.size());
    if (!crest.picture.empty()) world.service<Net>().send(crest);
}

// As a player presses it, who says yes to what he is asked then.
void press_surely(const Module& module, const char* title) {
    // The second search follows the first press at once, so the question must already stand below
    // the module by then. If it does not appear, nothing more is pressed. Both captions are
    // translated first, which keeps this working in other languages.
    for (const char* text : {title, "Да"}) {
        Button* button = find_button(module, "=" + module.service<I18n>().t(text));
        if (!button) return;
        button->press();
    }
}

// Rows count from 0. An index outside the list, a module without a list and a row that is no
// button are passed over silently.
void press_row(const Module& module, std::int64_t index) {
    const auto* list = module.find_below<List>();
    if (!list || index < 0 || std::cmp_greater_equal(index, list->rows.children().size())) return;
    const auto& row = list->rows.children()[static_cast<std::size_t>(index)];
    if (auto* button = dynamic_cast<Button*>(row.get())) button->press();
}

// What "call MODULE NAME VALUE" can do.
struct Method {
    std::string_view name;
    bool (*call)(Module& module, const std::string& value);  // false: it has no such method
};
// Turns a function for one kind of module into one for any: the function is a template argument,
// so the result needs no capture and fits Method::call. A module of another kind gives false,
// which the caller reports as having no such method.
template <class Its, void (*run)(Its& module, const std::string& value)>
bool only(Module& module, const std::string& value) {
    auto* its = dynamic_cast<Its*>(&module);
    if (its) run(*its, value);
    return its != nullptr;
}
constexpr Method METHODS[]{
    {"toggle", only<Module, [](Module& module, const std::string&) { module.toggle(); }>},
    {"close", only<Module, [](Module& module, const std::string&) { module.close(); }>},
    {"live", only<AuctionWindow, drive_auction>},
    {"set_channel",
     [](Module& module, const auto& channel) {
         auto* panel = module.find_below<ChatPanel>();
         if (panel) panel->set_channel(saturated<int>(leading_int(channel)));
         return panel != nullptr;
     }},
    {"test_room",
     only<PartyMatch, [](PartyMatch& match, const std::string&) { make_room(match); }>},
    {"open_by_topic", only<MailWindow, open_letter>},
    {"send_spec", only<MailWindow, send_letter>},
    {"pick",
     [](Module& module, const std::string& which) {
         // Talents are chosen in their own window; in other modules the value is the index of a
         // row. It answers true in either case, even if no row was there to press.
         if (!only<TalentsWindow, choose_talent>(module, which))
             press_row(module, leading_int(which));
         return true;
     }},
    {"tap", only<TalentsWindow, raise_talent>},
    {"untap", only<TalentsWindow, lower_talent>},
    {"touch", only<TalentsWindow, touch_talent>},
    {"hold", only<TalentsWindow, hold_talent>},
    {"dump", only<TalentsWindow, tell_talents>},
    {"act",  // a skill is learned or enchanted
     only<Module,
          [](Module& module, const std::string&) {
              // Both captions can be tried in turn, as press_surely does nothing when the first
              // button is not there.
              for (const char* title : {"Изучить", "Улучшить"}) press_surely(module, title);
          }>},
    {"dismiss",
     only<Module, [](Module& module, const std::string&) { press_surely(module, "Распустить"); }>},
};

void call(World& world, const Argument& what) {
    // In "call MODULE pick 3" the value is "3". Just one word is passed on, so a value cannot
    // contain spaces.
    auto* called = module<Module>(world.ui, what.word(0));
    const auto* method = std::ranges::find(METHODS, what.word(1), &Method::name);
    // The order of the tests matters: the module and the table entry must both exist before the
    // entry is called.
    if (!called || method == std::end(METHODS) || !method->call(*called, what.word(2)))
        log::print("[live] нет метода {}", what.text);
}

template <class Message>
void send(World& world, const Message& message) {
    world.service<Net>().send(message);
}

// As `ActionUse`, but its second number may be any.
struct AnyAction {
    // Shares the number of the real message, so the server reads it as one. The order in fields is
    // the order in the packet: two integers, then the flag, which stays false here.
    static constexpr Op op = ActionUse::op;
    std::int32_t action{}, second{};
    bool shift{};
    void fields(auto& io) { io(action, second)(shift); }
};

constexpr Command<World> WORLD_COMMANDS[]{
    // --- the server ---
    {"bp", [](World& world, const auto& command) { send(world, BypassRequest{command.text}); }},
    {"link", [](World& world, const auto& link) { send(world, LinkRequest{link.text}); }},
    {"npcbp",
     [](World& world, const auto& npc) {
         // If the nearest such npc is object 268, "npcbp 30001 Chat 1" sends "npc_268_Chat 1".
         send(world, BypassRequest{fmt::format("npc_{}_{}", nearest_npc(world, npc.number(0)),
                                               npc.after_first())});
     },
     1},
    {"use",
     [](World& world, const auto& kind) {
         // Nothing is sent when no owned item fits.
         if (const auto obj = owned_item(world, "use", kind.text)) send(world, UseItem{obj});
     }},
    {"givepet",
     [](World& world, const auto& item) {
         // The count may be left out and is then one.
         const std::int32_t count = item.words.size() > 1 ? item.number(1) : 1;
         if (const auto obj = owned_item(world, "givepet", item.word(0)))
             send(world, PetGive{obj, count});
     },
     1},
    {"act",
     [](World& world, const auto& action) {
         send(world, AnyAction{action.number(0), action.number(1)});
     },
     1},
    {"skill", [](World& world, const auto& id) { send(world, SkillRequest{id.number(0)}); }},
    {"invite", [](World& world,
                  const auto& name) { send(world, InviteToClan{object_named(world, name.text)}); }},
    {"allyinv",
     [](World& world, const auto& name) {
         send(world, InviteToAlliance{object_named(world, name.text)});
     }},
    {"title",
     [](World& world, const auto& member) {
         // The title is everything after the member's name, so it may contain spaces or be empty.
         send(world, SetTitle{member.word(0), member.after_first()});
     },
     1},
    {"rank",
     [](World& world, const auto& member) {
         send(world, SetMemberRank{member.word(0), member.number(1)});
     },
     2},
    {"war", [](World& world, const auto& clan) { send(world, DeclareClanWar{clan.text}); }},
    {"stopwar", [](World& world, const auto& clan) { send(world, StopClanWar{clan.text}); }},
    {"crest",
     [](World& world, const auto& file) { send_crest<SetClanCrest>(world, "crest", file); }, 1},
    {"allycrest",
     [](World& world, const auto& file) { send_crest<SetAllyCrest>(world, "allycrest", file); }, 1},

    // --- the player's character ---
    {"move",
     [](World& world, const auto& to) {
         // The three numbers are server coordinates, the same kind that server_text writes to the
         // log.
         world.walker.move_to(server_to_scene({to.number(0), to.number(1), to.number(2)}));
     },
     3},
    {"target",
     [](World& world, const auto& name) { choose(world, object_named(world, name.text)); }},
    {"npc", visit},
    {"say",
     [](World& world, const auto& line) {
         if (auto* chat = module<ChatFace>(world.ui)) chat->send_text(line.text);
     }},

    // --- what is seen ---
    {"win",
     [](World& world, const auto& id) {
         // The window is opened while the arguments of the log line are worked out, so removing
         // the line would also remove the action.
         log::print("[live] win {} -> {}", id.text, world.ui.open_window(id.text));
     }},
    {"board", [](World& world, const auto&) { world.ui.open_window("board"); }},
    {"call", call},
    {"cam", place_camera, 1},
    {"look", look_towards, 1},
    {"crowd", [](World& world, const auto& count) { demo_crowd(world, count.number(0)); }},
    {"crowdclear", [](World& world, const auto&) { demo_crowd_clear(world); }},
    {"lblfar",
     [](World& world, const auto& on) { world.entities.crowd.short_far_names = on.yes(); }},
    {"profile", [](World& world, const auto&) { tell_ground(world); }},
    {"dump", [](World& world, const auto&) { tell_state(world); }},
};

// Gives a table entry, which is no coroutine itself, a flow to return.
Flow pause(World&, double length) { co_await seconds(length); }

// The next step waits for them.
constexpr Command<World, Flow> DRIVERS[]{
    {"shore",
     [](World& world, const auto& level) { return walk_to_shore(world, level.number(0)); }},
    {"fishscan",
     [](World& world, const auto& wish) {
         // The water level must be given, with 0 for the world's own; the number of tries defaults
         // to 6.
         return fish_along_shore(world, wish.number(0), wish.words.size() > 1 ? wish.number(1) : 6);
     },
     1},
    {"fish",  // the watch goes on by itself
     [](World& world, const auto& wish) {
         // The watch is started and not awaited. What the script waits for is the pause of the
         // same length, which runs its full time even when the watch breaks off early.
         watch_fishing(world, wish.real(0), wish.word(1));
         return pause(world, wish.real(0));
     },
     1},
};

// --- what the server says ---

// The number of a packet about letters, 0 for others.
int mail_packet(ByteView body) {
    constexpr Op FIRST = MailArrived::op, LAST = LetterOutcome::op;
    // One byte of code and two of sub-number must be there before they can be read.
    if (body.size() < 3 || body[0] != FIRST.code) return 0;
    const int sub = load<std::uint16_t>(&body[1]);
    // Expects the letter packets to have consecutive sub-numbers; one added outside this range
    // would not be logged.
    return sub >= FIRST.sub && sub <= LAST.sub ? sub : 0;
}

void log_packets(Node& root) {
    // The page counter lives in the closure, hence mutable. Connect this once for a script: a
    // second connection would log each packet twice and count pages separately.
    root.service<Net>().packet.connect(root, [&root, page = 0](ByteView body) mutable {
        if (is<MessageNumber>(body)) log::print("[live] sysmsg {}", read<MessageNumber>(body).id);
        if (is<CreatureSay>(body)) {
            constexpr int OF_THE_PROGRAM = 11;  // flags of its features
            const auto said = read<CreatureSay>(body);
            if (said.type != OF_THE_PROGRAM)
                log::print("[live] say2 t{} {}: {}", said.type, said.name, said.text);
        }
        if (is<MagicSkillUse>(body)) {
            const auto use = read<MagicSkillUse>(body);
            // Others nearby cast as well; the script is interested in the player's own skills.
            if (use.caster == root.service<Net>().player_obj_id())
                log::print("[live] MagicSkillUse {}", use.skill);
        }
        if (const int letter = mail_packet(body))
            log::print("[mail] s2c 0x{:X}, {} байт", letter, body.size());
        // Pages are saved if the hook names a folder. They are numbered in order of arrival,
        // beginning with 01.htm.
        const std::string folder = root.service<Config>().hook("TYV_LIVE_HTML");
        if (is<NpcPage>(body) && !folder.empty())
            root.service<Engine>().files.write_whole(
                std::filesystem::absolute(fmt::format("{}/{:02}.htm", folder, ++page)).string(),
                bytes_of(read<NpcPage>(body).html));
    });
}

// --- one after the other ---

struct Step {
    // "target Bogling" splits into "target" and "Bogling". Without a space, find answers npos, so
    // the name takes the whole text and the argument is empty.
    explicit Step(const std::string& part)
        : text(text::trim(part)),
          name(text.substr(0, text.find(' '))),
          argument(text.substr(name.size())) {}

    // The order counts here too: the name is cut from the text, and the argument begins where the
    // name ends.
    std::string text, name;
    Argument argument;
};

template <class Table>
auto* find_step(const Table& table, const Step& step) {
    // On an array this yields a plain pointer into the table, which lives as long as the program,
    // so the pointer may be kept.
    const auto* found =
        std::ranges::find(table, step.name, &std::ranges::range_value_t<Table>::name);
    return found == std::end(table) ? nullptr : found;
}

bool complete(const auto& command, const Step& step) {
    // Counts words and does not look at what they hold.
    if (step.argument.words.size() >= command.least) return true;
    log::print("[live] неполный шаг: {}", step.text);
    return false;
}

// "touch X Y" taps there, "touch X Y X2 Y2" drags to there, and stays for so many seconds
// that perhaps follow. In pixels, as on pictures.
Flow touch(Node& root, const Argument& way) {
    // A drag makes eight moves 0.04 seconds apart, so it takes about a third of a second.
    constexpr int STEPS = 8;
    constexpr double PAUSE = 0.04;  // seconds
    // With 2 pixels to a unit, pixel 300 is unit 150. The index is that of the X; the Y is the
    // word after it.
    const auto at = [&](std::size_t i) {
        return Vec2(way.real(i), way.real(i + 1)) / root.service<Ui>().pixels_per_unit();
    };
    Finger finger(root, PointerEvent::FIRST);
    co_await finger.down(at(0));
    co_await seconds(PAUSE);
    // With two words the loop does not run and the touch is a tap. At i = 8 the mix is exactly the
    // end point, so a drag does not stop short.
    for (int i = 1; i <= STEPS && way.words.size() > 3; ++i) {
        finger.move(glm::mix(at(0), at(2), static_cast<float>(i) / STEPS));
        co_await seconds(PAUSE);
    }
    // The time is the fifth word, so holding a finger still means giving the same point twice:
    // "touch 300 200 300 200 1.5".
    if (way.words.size() > 4) co_await seconds(way.real(4));
    finger.up();
}

// Answers what the next step waits for.
std::optional<Flow> run(Node& root, const Step& step) {
    // A name found here ends the search even if words are lacking; the step is then logged as
    // incomplete and skipped.
    if (const auto* command = find_step(COMMANDS, step)) {
        if (complete(*command, step)) command->run(root, step.argument);
        return {};
    }
    if (step.name == "touch") return touch(root, step.argument);
    if (step.name == "shot") return save_shot(root, step.argument.text);
    const auto* command = find_step(WORLD_COMMANDS, step);
    const auto* driver = find_step(DRIVERS, step);
    // May be null, for instance before entering the world. A known world step then does nothing
    // and is not logged as unknown.
    auto* world = root.tree().find_service<World>();
    if (!command && !driver)
        log::print("[live] неизвестный шаг: {}", step.text);
    else if (world && command && complete(*command, step))
        command->run(*world, step.argument);
    else if (world && driver && complete(*driver, step))
        return driver->run(*world, step.argument);
    return {};
}

// The program ends without its world: "softquit 2" signs out first, "unload" leaves that to the
// end.
Flow leave(Node& root, bool signs_out, double after) {
    // The connection is closed before the scene goes, and the wait gives both time to finish
    // before the program quits.
    if (signs_out) root.service<Net>().close();
    root.service<Scenes>().leave();
    co_await seconds(after);
    root.service<Engine>().quit();
}

}  // namespace

// For example "world|target Bogling|w 5|shot fight|esc"; w waits for so many seconds, world until
// nothing covers it.
Flow play_steps(Node& root, std::string steps) {
    // The script is taken by value because the flow outlives the call that started it.
    constexpr double PAUSE = 0.3;  // seconds
    log::print("[live] шаги начнутся в мире");
    // Packets that arrive while the world is still being built are not logged, since listening
    // begins after this.
    co_await finished(world_complete(root));
    log_packets(root);
    co_await seconds(1);
    for (const std::string& part : text::split(steps, "|", text::Empty::drop)) {
        const Step step(part);
        log::print("[live] {}", step.text);
        if (step.name == "w") {
            // Skips the usual pause at the end of the loop, so "w 5" waits for five seconds and no
            // longer.
            co_await seconds(step.argument.real(0));
            continue;
        }
        if (step.name == "world") {
            co_await finished(world_complete(root));
            // The world is looked up after the first wait and not before, when there may be none
            // or one that is about to go.
            co_await finished(world_shown(root.service<World>()));
            continue;
        }
        if (step.name == "softquit" || step.name == "unload") {
            const bool soft = step.name == "softquit";
            // Without a readable number, "softquit" waits half a second and "unload" one. The flow
            // is not awaited, because this one ends here and drops any steps that remain.
            leave(root, soft, strict_real(step.argument.text).value_or(soft ? 0.5 : 1));
            co_return;
        }
        // Awaiting it here also keeps the step alive: touch holds a reference to the argument and
        // still reads it after its waits.
        if (const auto driver = run(root, step)) co_await finished(*driver);
        // Gives the program some frames to react before the next step looks for a button or a
        // window.
        co_await seconds(PAUSE);
    }
}

}  // namespace kv
