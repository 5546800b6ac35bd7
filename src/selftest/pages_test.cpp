/*
 * Scripted runs of what the server shows as pages: talk with people, the board, the tutorial and
 * the list of heroes. A run is a coroutine taking the world and a string, and TESTS pairs it with
 * the name of its hook. Some runs act for the player, walking, pressing and sending requests, and
 * log what comes of it; others feed made-up messages into the world and take pictures. Waits pace
 * the steps, since answers and layout come in later frames, so a button found before a wait is
 * looked up again after it.
 */
#include "selftest/self_test.h"

#include <glm/geometric.hpp>
#include <set>

#include "core/config.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/ui/button.h"
#include "engine/ui/scroll_area.h"
#include "faces/coordinates.h"
#include "kit/modal.h"
#include "kit/module.h"
#include "kit/shot.h"
#include "kit/ui_root.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "pages/html_view.h"
#include "pages/page_messages.h"
#include "selftest/buttons.h"
#include "selftest/finger.h"
#include "world/entities.h"
#include "world/walker.h"
#include "world/world.h"

namespace kv {
namespace {

// A thousand seconds, nearly 17 minutes, for waits that hang on a page arriving or on the board
// being opened.
constexpr std::int64_t EVER = 1'000'000;  // ms

Module& dialog(const World& world) { return *module<Module>(world, "50_npc_dialog"); }

// Whatever the player's presses in the window ask of the server.
void log_requests(Node& window, const std::string& test) {
    window.find_below<HtmlView>()->requested.connect(
        window, [test](const PageRequest& request) { log::print("{} > {}", test, request.value); });
}

// --- people who talk ---

// By its object id; 0: nobody has this number.
std::int32_t nearest(const World& world, std::int64_t npc_id) {
    std::int32_t best = 0;
    float least = INFINITY;
    std::set<std::int32_t> known;
    for (const auto& [obj, actor] : world.entities.objects()) {
        // Gathered before the filter below, so that the log can list the numbers that are present
        // when the wanted one is not.
        known.insert(actor->info.npc_id);
        const float way = level_distance(actor->at(), world.entities.own.at());
        // With equal distances the first one met stays. Starting from infinity lets the first
        // match in at whatever finite distance it stands.
        if (actor->info.npc_id != npc_id || way >= least) continue;
        best = obj;
        least = way;
    }
    if (!best) log::print("[npc_dialog test] нет {}, есть: {}", npc_id, fmt::join(known, " "));
    return best;
}

// Walks to somebody and speaks to him until he answers.
Flow talk_to(World& world, std::string npc_id) {
    constexpr float NEAR = 1.5f, BESIDE = 0.6f, SPEED = 1.1f;  // scene units, a second
    constexpr int WALKS = 3, TRIES = 15;                       // a wall may end a walk
    auto& net = world.service<Net>();
    net.packet.connect(world, [](ByteView body) {
        constexpr std::size_t SHOWN = 300;  // characters
        if (is<NpcPage>(body))
            log::print("[npc_dialog test] {}", text::cut(read<NpcPage>(body).html, SHOWN));
    });
    log_requests(dialog(world), "[npc_dialog test]");
    co_await finished(world_shown(world));
    std::int32_t obj = 0;
    // Each round seeks the nearest one afresh, as the last walk may have ended early. No wait lies
    // between finding obj and using its actor, so the entity cannot vanish in between.
    for (int i = 0; i < WALKS && (obj = nearest(world, leading_int(npc_id))); ++i) {
        const Vec3 from = world.entities.own.at(), to = world.entities.actor(obj)->at();
        if (level_distance(from, to) <= NEAR) break;
        // Aims 0.6 short of the actor, on the side the player comes from. Equal positions have
        // left the loop above, so the vector to normalize is not zero.
        world.walker.move_to(to + glm::normalize(from - to) * BESIDE);
        // Allows for the whole way and some slack: 11 units take 11 / 1.1 + 1.5 = 11.5 s.
        co_await seconds(level_distance(from, to) / SPEED + 1.5);
    }
    if (!obj) co_return;
    // The second request follows the first after 0.1 s, later ones come 2 s apart. If the dialog
    // stays shut, the flow gives up after 0.1 + 14 * 2 = 28.1 s.
    for (int i = 0; i < TRIES && !dialog(world).is_open(); ++i) {
        net.send(ActionRequest{obj, scene_to_server(world.entities.own.at())});
        co_await seconds(i == 0 ? 0.1 : 2);
    }
}

// Words stand between "|": each is on a button of the page that the last one has opened.
Flow press_in_dialog(World& world, std::string words) {
    for (const std::string& word : text::split(words, "|")) {
        co_await until([&] { return find_button(dialog(world), word) != nullptr; }, EVER);
        co_await seconds(1.5);
        // Sought again, because the page may have been replaced during the pause and the earlier
        // button with it. If it is gone, this word is passed over.
        if (Button* button = find_button(dialog(world), word)) button->press();
    }
}

Flow go_to(World& world, std::string place) {
    const auto xyz = text::split(place, ",");
    co_await seconds(3);
    // Takes exactly three numbers in server coordinates, as in "100,-200,30"; with another count
    // the player stays where he is.
    if (xyz.size() != 3) co_return;
    const auto number = [&](int axis) { return static_cast<float>(leading_real(xyz[axis])); };
    world.walker.move_to(server_to_scene({number(0), number(1), number(2)}));
}

Flow ask_for_board(World& world, std::string) {
    co_await seconds(2);
    world.service<Net>().send(OpenBoard{OpenBoard::CLASSIC});
}

// A page of links; perhaps the last one is sought out and pressed.
Flow show_links(World& world, std::string after) {
    const auto& config = world.service<Config>();
    // A hook that is not a number gives 14 rows, and zero or less gives 1.
    const int rows =
        std::max(1, saturated<int>(strict_int(config.hook("TYV_TEST_DLG_ROWS")).value_or(14)));
    std::string page = "<title>Тест</title>";  // untranslated
    for (int i = 1; i <= rows; ++i)
        page += fmt::format("<a action=\"bypass test {0}\">Link {0}</a><br>", i);
    co_await seconds(leading_real(after));
    feed(world, write(NpcPage{0, page}));
    if (config.hook("TYV_TEST_DLG_SCROLL") != "1") co_return;
    log_requests(dialog(world), "[npc_dialog test]");
    // The highest number is sought, so no other label contains this one, as "Link 14" contains
    // "Link 1".
    const auto last_link = [&] { return find_button(dialog(world), fmt::format("Link {}", rows)); };
    co_await seconds(1);
    if (const Button* last = last_link()) last->ancestor<ScrollArea>()->to_end();
    co_await seconds(0.8);
    const Button* last = last_link();
    if (!last) co_return;
    Finger finger(world);
    // Touches a point of the screen instead of calling press(), so the rectangle has to be read
    // after the scroll has settled.
    co_await finger.down(last->screen_rect().centre());
    co_await seconds(0.1);
    finger.up();
}

// --- the board ---

// "<" goes back, "x" closes, "word" or "word#2" is on a button.
void take_step(Node& board, const std::string& step) {
    // "Shop#2" gives the word "Shop" and the number 2; "Shop" alone gives the number 1.
    const auto parts = text::split(step, "#");
    log::print("[board test] {}", step);
    // The cast is unchecked: board must be a Module, as the one from test_board is.
    if (step == "x") return static_cast<Module&>(board).close();
    const std::string word = step == "<" ? "◀" : parts[0];
    const int number = parts.size() > 1 ? saturated<int>(leading_int(parts[1])) : 1;
    const Node *question = board.find_below<ModalFrame>(), *page = board.find_below<HtmlView>();
    // An open question keeps the search to itself, so nothing behind it gets pressed. Without one
    // the page comes first, then the whole board with the buttons around the page.
    Button* button = find_button(question ? *question : *page, word, number);
    if (!button && !question) button = find_button(board, word, number);
    if (button) button->press();
}

Flow test_board(World& world, std::string steps) {
    const auto& config = world.service<Config>();
    const std::string prefix = config.hook("TYV_BOARD_SHOTS");
    world.service<Net>().packet.connect(world, [](ByteView body) {
        if (!is<ShowBoard>(body)) return;
        const std::string content = read<ShowBoard>(body).content;
        // If END is absent, find returns npos and substr keeps the whole content.
        log::print("[board test] {}: {}", content.substr(0, content.find(ShowBoard::END)),
                   text::length(content));
    });
    co_await finished(world_shown(world));
    co_await seconds(std::max(3.0, leading_real(config.hook("TYV_BOARD_DELAY"))));
    auto& board = *module<Module>(world, "52_board");
    log_requests(board, "[board test]");
    board.toggle();
    int pictures = 0;
    // A picture is taken before each step and one after the last, so "a|b" leaves _1, _2 and _3. A
    // step that follows "x" waits until the board is open again.
    for (const std::string& step : text::split(steps, "|")) {
        co_await until([&] { return board.is_open(); }, EVER);
        co_await seconds(1);
        if (!prefix.empty())
            co_await finished(shot(world, fmt::format("{}_{}.png", prefix, ++pictures)));
        co_await seconds(0.5);
        take_step(board, text::trim(step));
    }
    co_await seconds(1.5);
    if (!prefix.empty())
        co_await finished(shot(world, fmt::format("{}_{}.png", prefix, ++pictures)));
}

// --- newcomers and heroes ---

Flow test_tutorial(World& world, std::string name) {
    const std::string path = "../screens/" + name;
    co_await finished(world_shown(world));
    co_await seconds(9);
    feed(world, write(TutorialPage{"<title>Test</title>Walk a few steps.<br><a action=\"link "
                                   "next\">Next</a>"}));
    feed(world, write(HintNotice{1001}));
    co_await seconds(1);
    co_await finished(shot(world, path + "_tutorial.png"));
    module<Module>(world, "53_tutorial_heroes")->close();
    HeroList list;
    for (const char* hero : {"Anna", "Elric", "Thora", "Ysolde"})
        list.heroes.push_back({.name = hero, .class_id = 88, .clan = "Lanterns", .times = 2});
    feed(world, write(list));
    co_await seconds(1);
    co_await finished(shot(world, path + "_heroes.png"));
}

// Hooks that only tune a run, such as TYV_TEST_DLG_ROWS or TYV_BOARD_DELAY, are read inside it and
// have no row here.
constexpr SelfTest TESTS[]{{"TYV_TEST_NPC", talk_to},        {"TYV_TEST_CLICK", press_in_dialog},
                           {"TYV_TEST_GOTO", go_to},         {"TYV_TEST_BOARD", ask_for_board},
                           {"TYV_TEST_DLG", show_links},     {"TYV_BOARD_TEST", test_board},
                           {"TYV_HTMLX_TEST", test_tutorial}};

}  // namespace

const SelfTests PAGES_TESTS = TESTS;

}  // namespace kv
