// Plays by chance in the whole sample world, with all parts of the interface: taps, drags, keys,
// windows, languages, lost lines, and messages of every kind that make no sense. What it finds is
// told by the checkers of a preset, or by an assertion.
//
//     build/asan/random_player [SECONDS [SEED [HABIT]]]
//
// With a habit of `support/habits.cpp` the realm tells things as other servers do: "twice",
// "targets_stay", "figures_first", "figures_last", "whole_bag", "one_by_one", "late_things" or
// "refusals".

#include <chrono>
#include <filesystem>
#include <random>

#include "app/scenes.h"
#include "core/i18n.h"
#include "engine/base/scenes.h"
#include "engine/ui/button.h"
#include "faces/scene_names.h"
#include "figures/figures.h"
#include "fuzz/server_messages.h"
#include "hud/disconnect_dialog.h"
#include "kit/bag.h"
#include "kit/settings_table.h"
#include "kit/settings_ui.h"
#include "kit/ui_root.h"
#include "login/accounts_file.h"
#include "net/trouble.h"
#include "support/habits.h"
#include "support/realm_session.h"
#include "world/own_character.h"

namespace kv {
namespace {

// The one source of chance for all that is drawn here, seeded in play. An extra draw anywhere
// shifts all that follow, so a seed tells the same story only with the same code.
std::mt19937_64 chance;

// A number from 0 to count - 1. The count must not be 0, as count - 1 would wrap around to the
// largest number.
std::size_t below(std::size_t count) {
    return std::uniform_int_distribution<std::size_t>(0, count - 1)(chance);
}
// The vector must not be empty and has to outlive the result, which refers into it.
template <class T>
const T& one_of(const std::vector<T>& all) {
    return all[below(all.size())];
}

// --- messages ---

std::vector<std::int64_t> known_ids{1, 57, 1060};  // of things, people and whatever was told lately

// Fills a message with what may come in one, likely or not.
class Whim : public Fields<Whim> {
public:
    // Four candidates are drawn and one is taken: a tiny number, one below 100, a known id or an
    // odd one. Known ids let a message hit something that exists. The cast narrows to the field,
    // so that 100000 ends up as 160 in an unsigned byte.
    template <class T>
    void value(T& number) {
        static const std::vector<std::int64_t> ODD{-1, 0, INT32_MIN, INT32_MAX, 255, 100'000};
        const std::int64_t numbers[]{static_cast<std::int64_t>(below(4)),
                                     static_cast<std::int64_t>(below(100)), one_of(known_ids),
                                     one_of(ODD)};
        number = static_cast<T>(numbers[below(std::size(numbers))]);
    }
    void value(bool& on) { on = below(2) == 1; }
    void value(std::string& text) {
        static const std::vector<std::string> TEXTS{
            "",           "Anna",
            "%s %d",      "<html><body>Well?<br><a action=\"bypass -h talk\">Yes</a></body>",
            "Кто здесь?", std::string(3000, 'w'),
            "1;2;3",      "\n\n\n",
            "$c1 $s2"};
        text = one_of(TEXTS);
    }
    // The tail is always there, though a real message may end before it.
    template <class T>
    void value(std::optional<T>& tail) {
        tail = T();
        field(*tail);
    }

    // The length that the message allows is passed over, so a text may be longer than its field.
    Whim& text(std::string& text, int) { return (*this)(text); }
    Whim& flag(bool& on, Width) { return (*this)(on); }
    Whim& skip(int) { return *this; }
    Whim& rest(Bytes& bytes) {
        bytes.resize(below(100));
        for (auto& byte : bytes) byte = static_cast<std::uint8_t>(below(256));
        return *this;
    }
    // One list in ten has up to 249 elements and the others at most 5, which keeps lists within
    // lists from growing without end.
    template <class T>
    Whim& list(std::vector<T>& items, Width, int max = 65536) {
        return elements(items, static_cast<int>(below(10) == 0 ? below(250) : below(6)), max);
    }
    // The count may come from a field that was itself made up, so it is held between 0 and 250, or
    // less if the message says so: -1 gives an empty list.
    template <class T>
    Whim& elements(std::vector<T>& items, std::int64_t count, int max = 65536) {
        items.resize(
            static_cast<std::size_t>(std::clamp<std::int64_t>(count, 0, std::min(250, max))));
        for (T& item : items) field(item);
        return *this;
    }
};

// Goes through the same fields as a real message and is then written, so the packet has a proper
// form and only its contents are nonsense.
template <class Message>
Packet made_up() {
    Message message;
    Whim whim;
    whim(message);
    return write(message);
}

// The pointer is there for its type alone and is never followed, so null will do. Each message
// type has one maker in the table and all are equally likely.
template <class... Messages>
Packet any_of(std::tuple<Messages...>*) {
    static constexpr Packet (*MAKERS[])(){&made_up<Messages>...};
    return MAKERS[below(std::size(MAKERS))]();
}

// What the product's own servers tell in the form of a line: features, prices, recipes, talents.
std::string service_line() {
    static const std::vector<std::string> LINES{
        "FEATURES:mail=1;auction=1;tr=1;combine=1",
        "FEATURES:auction=*;tr=*",
        "AUC:cfg|24|*|C|*|57,1060|57|*,*|*,*|*|*|*,*|*,*,*|wt=1;wt_tax=*;wt_pkg_items=*",
        "AUC:list|all|*|*|*",
        "AUC:list|my|*|*|*",
        "AUC:list|pkg|*|*|*",
        "AUC:list|orders|*|*|*",
        "AUC:lot|*;57;*;*;57;*;*;1;Anna;*;*;0;*;*;*;*",
        "AUC:lot|*;1060;*;*;57;*;*;0;Anna;*;*;0;*;*;*;*",
        "AUC:pkg|*;Anna;*;0;*;*;57:*:*,1060:*:*",
        "AUC:order|*;1060;*;*;*;*;Anna;0;*;*",
        "AUC:end|list",
        "AUC:fav|1060;*;*;57",
        "AUC:end|fav",
        "AUC:sell|*|*",
        "AUC:sellb|*|*",
        "AUC:end|sellable",
        "AUC:hist|1060|*|*|*|*|*|57",
        "AUC:sale|*;*;*;57",
        "AUC:end|hist",
        "AUC:res|buy|ok",
        "AUC:res|sell|no|*|Well?",
        "AUC:alert|*;1060;*;*;57;*;*;1;Anna;*;*;0;*;0;*;*",
        "CombineUiAB,57,1060,*",
        "CombineUiB,57,1060,*",
        "CombineUiC,*,1060",
        "CombinePreview,*,*,*,*,*,*",
        "CombineResult,success,*",
        "CombineResult,fail",
        "Combine1,ok",
        "Combine2,ok",
        "Combine3,ok",
        "Ability Points:*",
        "Ability A,*,*:*,*,*,*/*,*;*,*,*,*/*,*;*,*,*,*/*,*",
        "Ability B,*,*:*,*,*,*/*,*",
        "#TI_META objectId=* leftSec=*",
        "#TI_META objectId=* leftKills=* maxKills=*",
        "TR:STATE|*|en|en:English,pl:Polski",
        "TR:STATE|*|pl",
        "TR:T|*|Anna|en|pl|Well?|No?",
        "TR:HIST|en",
        "TR:HISTEND",
        "MOD:role=*",
        "Premium=1"};
    // Every star becomes a number of its own, drawn as for a field, and all other signs stay. A
    // line with two stars may thus hold 57 in one place and -1 in the other.
    std::string line;
    for (const char sign : one_of(LINES)) {
        std::int64_t number = 0;
        if (sign == '*') Whim().value(number);
        line += sign == '*' ? std::to_string(number) : std::string(1, sign);
    }
    return line;
}

// --- the player ---

class RandomPlayer : public RealmSession {
public:
    // Expects the folder of the sample world beside the executable, wherever it is started from.
    // The services and nodes are put in place first and the login scene is entered last, so that
    // it finds them.
    explicit RandomPlayer(realm::Scene scene) : RealmSession(std::move(scene)) {
        const auto world = std::filesystem::canonical("/proc/self/exe").parent_path() / "world";
        files.mount(world.string());
        core.config.build.meta_extensions = true;  // with all that few servers offer
        environment.variables = {{"TYV_LOGIN", "anna"}, {"TYV_PASS", "lantern"}, {"TYV_SLOT", "0"}};
        DisconnectDialog::follow(net);
        tree.root().make<OwnCharacter>();
        tree.root().make<Bag>();
        add_scenes(scenes, tree);
        scenes.change(scene::LOGIN);
    }
    // Leaves before the figures and accounts below are destroyed, as members go only after this
    // body.
    ~RandomPlayer() { leave(); }

    // Carries out one deed, chosen by weight. The weights add up to 96, the number drawn from
    // below, and both must change together: with too small a number the last deeds would be rarer
    // or never come. Each weight is taken off until the rest is negative, so 45 goes to 15, 5 and
    // -5, which is a drag.
    void act() {
        struct Deed {
            int weight;
            void (RandomPlayer::*carry_out)();
        };
        static constexpr Deed DEEDS[]{{30, &RandomPlayer::press_something},
                                      {10, &RandomPlayer::tap_anywhere},
                                      {10, &RandomPlayer::drag},
                                      {8, &RandomPlayer::type},
                                      {25, &RandomPlayer::hear},
                                      {8, &RandomPlayer::open_a_window},
                                      {1, &RandomPlayer::change_language},
                                      {1, &RandomPlayer::turn_the_device},
                                      {2, &RandomPlayer::change_a_setting},
                                      {1, &RandomPlayer::go_astray}};
        int left = static_cast<int>(below(96));
        for (const auto& [weight, carry_out] : DEEDS)
            if ((left -= weight) < 0) return (this->*carry_out)();
    }

    std::map<std::string, int> frames_in;  // by scene

    // Runs up to three frames of uneven length. With none at all, several deeds fall into the same
    // frame. A frame is counted for the scene that is current after it.
    void pass() {
        static const std::vector<double> MS{0, 5, 16, 16, 33, 200};
        for (std::size_t frames = below(4); frames-- > 0;) {
            frame(one_of(MS));
            ++frames_in[scenes.current_name()];
        }
    }

private:
    // A whole point within the interface, which must be at least one point wide and high because
    // of below.
    Vec2 anywhere() {
        return {below(static_cast<std::size_t>(ui.size().x)),
                below(static_cast<std::size_t>(ui.size().y))};
    }

    void press_something() {
        std::vector<Button*> buttons;
        // A hidden control is left out with all that is below it, while nodes that are no controls
        // are passed through. The lambda is handed itself so that it can recurse.
        const auto look = [&](const auto& self, Node& node) -> void {
            auto* control = dynamic_cast<Control*>(&node);
            if (control && !control->visible()) return;
            auto* button = dynamic_cast<Button*>(&node);
            if (button && !button->disabled()) buttons.push_back(button);
            for (const auto& child : node.children()) self(self, *child);
        };
        look(look, tree.root());
        if (!buttons.empty()) tap(*one_of(buttons));
    }
    void tap_anywhere() { tap(anywhere()); }
    // Changes the state of one of three fingers: one that was down is lifted, another is put down.
    // Then all that are down move. Fingers stay down from one deed to the next, so presses,
    // windows and changes of scene can happen in the middle of a drag.
    void drag() {
        const int finger = static_cast<int>(below(3));
        if (std::exchange(held_[finger], !held_[finger]))
            up(finger);
        else
            down(anywhere(), finger);
        for (int i = 0; i < 3; ++i)
            if (held_[i]) move(anywhere(), i);
    }
    void type() {
        static const std::vector<Key> KEYS{Key::escape, Key::enter, Key::backspace, Key::tab,
                                           Key::up,     Key::down,  Key::f1,        Key{'a'}};
        static const std::vector<std::string> WORDS{"7", "99999999999", "Anna", "/invite Otto",
                                                    "ё"};
        // Either a single key, with each modifier one time in four, or a whole word. The class is
        // named for the word because the method here hides the inherited one.
        if (below(2))
            press(one_of(KEYS), {.ctrl = below(4) == 0, .shift = below(4) == 0});
        else
            TestUi::type(one_of(WORDS));
    }
    void hear() {
        // Hands the packet straight to the listeners, as if it had just arrived, without going
        // through a connection.
        const auto say = [this](const Packet& packet) { net.packet.emit(packet.data); };
        say(any_of(static_cast<ServerMessages*>(nullptr)));
        // Half the time a service line follows, once as chat and once as a system message, since
        // either may carry one. Both get the same line.
        if (below(2)) {
            constexpr std::int32_t TEXT_ALONE = 1983;
            const std::string line = service_line();
            say(write(CreatureSay{.text = line}));
            say(write(ServerMessage{TEXT_ALONE, {{.kind = 0, .text = line}}}));
        }
        // The player's own id takes the place of one of the known ids, so that later messages can
        // be about him.
        known_ids[below(known_ids.size())] = net.player_obj_id();
    }
    void open_a_window() {
        // Some scenes may have no such service, and then there are no windows to open.
        auto* ui = tree.find_service<UiRoot>();
        const auto windows = ui ? ui->windows() : std::vector<std::string>();
        if (!windows.empty()) ui->open_window(one_of(windows));
    }
    void change_language() {
        core.i18n.set_language(I18n::LANGUAGES[below(std::size(I18n::LANGUAGES))].code);
    }
    void turn_the_device() {
        static const std::vector<Vec2> SCREENS{{1280, 720}, {720, 1280}, {2400, 1080},
                                               {1024, 768}, {400, 300},  {3840, 2160}};
        resize(one_of(SCREENS));
    }
    // Also in the middle of a press, as a preset or another window does it.
    void change_a_setting() {
        // Held by value here, since the chosen setting and its options are referred to until the
        // change is made.
        const std::vector<Setting> all = settings_of(core.platform);
        const Setting& setting = one_of(all);
        // A setting with options gets one of them and one with a range gets its lowest value;
        // others are left alone.
        if (!setting.options.empty())
            kit.settings.set_value(setting.key, one_of(setting.options).value);
        else if (setting.range.most > 0)
            kit.settings.set_value(setting.key, setting.range.least);
        // Seldom, so that changed settings have time to act together.
        if (below(20) == 0) kit.settings.reset_layout();
    }
    // The line breaks, or he leaves one way or another.
    void go_astray() {
        // In a game the line is cut half the time, and nothing else is done then. Otherwise the
        // scene changes one time in ten, without any farewell to the server.
        if (net.game() && below(2)) return net.game()->connection().wire().stop(0, "cut");
        if (below(10) == 0) scenes.change(below(2) ? scene::LOGIN : scene::CHARACTERS);
    }

    Figures figures_{core, *this};
    AccountsFile accounts_{*this};
    // Which fingers are down; the index is the number of the finger.
    bool held_[3]{};
};

// Deeds and frames take turns until the time is up. The clock is looked at only between turns, so
// the last one is finished. How many deeds fit depends on the machine, even with the same seed.
int play(double seconds, std::uint64_t seed, realm::Scene place) {
    fmt::print("seed {}\n", seed);
    // The seed has to be out before anything can crash, or the run could not be repeated.
    std::fflush(stdout);
    chance.seed(seed);
    using Clock = std::chrono::steady_clock;
    const auto end = Clock::now() + std::chrono::duration<double>(seconds);
    RandomPlayer player(std::move(place));
    // Nonsense from the server leads to warnings of any kind, so they do not count as failures
    // here.
    player.expected_warnings = TestEngine::ANY;
    std::int64_t deeds = 0;
    for (; Clock::now() < end; ++deeds) {
        player.act();
        player.pass();
    }
    fmt::print("{} deeds; frames:", deeds);
    for (const auto& [scene, frames] : player.frames_in) fmt::print(" {} {}", scene, frames);
    fmt::print("\n");
    return 0;
}

}  // namespace
}  // namespace kv

// Without arguments it plays for 600 seconds with a seed of its own choosing. A first argument
// that is no number counts as 0 seconds and ends the run at once. The habit, if given, is applied
// to the village before play begins.
int main(int argc, char** argv) {
    const double seconds = argc > 1 ? std::atof(argv[1]) : 600;
    const std::uint64_t seed =
        argc > 2 ? std::strtoull(argv[2], nullptr, 10) : std::random_device()();
    auto scene = kv::realm::village();
    return kv::play(seconds, seed, argc > 3 ? kv::with_habit(argv[3], scene) : scene);
}
