/*
 * Scripted runs of what players do with one another: chat, questions, death, friends, party,
 * sieges and mail. TESTS pairs each hook with a coroutine that waits for the world to settle, then
 * drives a module or sends a request. Runs that take pictures need no other players: they build
 * messages with invented people, group them into stages and hand these to shoot with a file
 * prefix. The order of stages matters, since a window keeps what earlier messages and presses have
 * put into it.
 */
#include <fmt/ranges.h>

#include <ranges>

#include "core/config.h"
#include "core/i18n.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/engine.h"
#include "faces/party.h"
#include "faces/questions.h"
#include "kit/modal.h"
#include "kit/module.h"
#include "kit/shot.h"
#include "kit/ui_root.h"
#include "net/friend_messages.h"
#include "net/net.h"
#include "net/party_messages.h"
#include "net/world_messages.h"
#include "selftest/buttons.h"
#include "selftest/self_test.h"
#include "selftest/stages.h"
#include "social/chat.h"
#include "social/chat_panel.h"
#include "social/death_panel.h"
#include "social/friends_window.h"
#include "social/mail_window.h"
#include "social/match_messages.h"
#include "social/party.h"
#include "social/question_messages.h"
#include "social/server_dialogs.h"
#include "social/siege_messages.h"
#include "social/target_menu.h"
#include "world/entities.h"
#include "world/world.h"

namespace kv {
namespace {

std::string hook(const World& world, Hook name) { return world.service<Config>().hook(name); }

// --- the chat ---

Flow speak(World& world, std::string lines) {
    co_await seconds(2);
    // The flow takes its string by value, so the text lives in the coroutine's own frame across
    // the waits; a reference could outlive what it refers to.
    for (const std::string& line : text::split(lines, "|")) {
        module<ChatFace>(world)->send_text(line);
        co_await seconds(0.7);
    }
}

Flow open_chat(World& world, std::string) {
    co_await seconds(1);
    auto& chat = *module<Chat>(world);
    // toggle() would close a chat that is already open, so the state is checked first.
    if (!chat.is_open()) chat.toggle();
}

void tell_place(const Chat& chat, std::string_view what) {
    const Rect panel = chat.find_below<ChatPanel>()->screen_rect();
    const Vec2 screen = chat.ui().size();
    log::print("chat test: {} рамка {} {} {} {} экран {} {}", what, panel.at.x, panel.at.y,
               panel.size.x, panel.size.y, screen.x, screen.y);
}

Flow toggle_chat(World& world, std::string times) {
    co_await seconds(2);
    auto& chat = *module<Chat>(world);
    // An odd count leaves the chat in the opposite state, an even one as it was; the place is
    // logged after each change, once 0.7 s have passed.
    for (std::int64_t i = 0; i < leading_int(times); ++i) {
        chat.toggle();
        co_await seconds(0.7);
        tell_place(chat, chat.is_open() ? "развёрнут" : "свёрнут");
    }
    const auto size = text::split(hook(world, "TYV_CHAT_RESIZE"), ",");
    // Wants a width and a height, as in "800,600"; with another count of parts the run ends after
    // the toggles.
    if (size.size() != 2) co_return;
    // The event is emitted by hand instead of asking the window to change its size, so the
    // listeners react to the size given in the hook.
    Event resized = WindowResized{Vec2(leading_int(size[0]), leading_int(size[1]))};
    world.service<Engine>().window->event.emit(resized);
    co_await seconds(0.7);
    tell_place(chat, "после смены размера");
}

// --- questions ---

Flow say_yes(World& world, std::string) {
    // Shared by the packet handler and this flow: each holds its own pointer, so the number stays
    // valid whichever of them ends first. It keeps the latest request's id, or 0 before one has
    // come.
    const auto message = std::make_shared<std::int32_t>(0);  // that the server asks with
    world.service<Net>().packet.connect(world, [message](ByteView body) {
        if (is<ConfirmRequest>(body)) *message = read<ConfirmRequest>(body).message.id;
    });
    // Runs for as long as the flow does and looks once a frame. Each continue passes through the
    // frame wait in the loop header, so the search cannot spin within one frame.
    for (;; co_await frames(1)) {
        const auto* dialogs = find_module(world, QuestionsFace::MODULE);
        const auto* form = dialogs ? dialogs->child<ModalFrame>() : nullptr;
        const std::string word = "=" + world.service<I18n>().t("Да");
        // While a modal form is up only its buttons count; otherwise all the dialogs are searched.
        Button* yes = dialogs ? find_button(form ? *form : *dialogs, word) : nullptr;
        if (!yes) continue;
        // Climbs from the button to the closest ancestor that also holds a paragraph, which is the
        // frame of this very question, so the logged text belongs to the button pressed.
        const Node* question = yes;
        while (!question->find_below<Paragraph>()) question = question->parent();
        log::print("[dialogs] {}auto yes: {}", form ? fmt::format("ConfirmDlg {} ", *message) : "",
                   question->find_below<Paragraph>()->shown_text());
        // Pressed only after the text is logged, as the answer may take the question's nodes away.
        yes->press();
    }
}

Flow ask_something(World& world, std::string) {
    co_await seconds(2);
    module<QuestionsFace>(world)->ask(
        "Тест: принять приглашение в клан «Korvane»?",
        15,  // untranslated
        [](bool yes) { log::print("[dialogs] test answer {}", yes); });
}

Flow die(World& world, std::string) {
    co_await finished(world_shown(world));
    // Fed to the client and not sent, with the player's own object id, so that the client takes
    // the death for his.
    feed(world, write(OwnDeath{world.service<Net>().player_obj_id(), {1, 1, 0, 0}, 1}));
}

Flow come_back(World& world, std::string type) {
    const auto* panel = find_module(world, QuestionsFace::MODULE)->find_below<DeathPanel>();
    while (!panel->shown()) co_await frames(1);
    // The pause lets the panel settle, and the picture is finished before the request goes out,
    // because coming back to life may hide the panel.
    co_await seconds(3);
    if (const std::string path = hook(world, "TYV_DEATH_SHOT"); !path.empty())
        co_await finished(kv::shot(world, path, "[dialogs] shot "));
    world.service<Net>().send(RestartPointRequest{saturated<std::int32_t>(leading_int(type))});
}

// --- friends ---

Flow add_friend(World& world, std::string name) {
    co_await seconds(6);
    world.service<Net>().send(FriendInviteRequest{name});
}

Flow block(World& world, std::string name) {
    co_await seconds(7);
    module<FriendsFace>(world)->block(name);
}

FriendList made_up_friends() {
    constexpr std::int32_t HERE = 268'000'000;
    // Two friends carry 1 and an object id, two carry zeros, so the window has both sorts of row
    // to draw.
    return {{{"Radomir", 1, HERE}, {"Undina", 1, HERE}, {"Sava", 0, 0}, {"Elga", 0, 0}}};
}

Flow shoot_friends(World& world, std::string prefix) {
    co_await seconds(3);
    co_await finished(world_shown(world));
    auto& window = *module<FriendsWindow>(world);
    // Made-up friends come in only when the hook asks for them and the real list is empty; a real
    // list is never replaced.
    if (window.friends().empty() && !hook(world, "TYV_FRIENDS_FAKE").empty())
        feed(world, write(made_up_friends()));
    window.open();
    // Gives the opened window two frames to build its rows before the first one is sought. An
    // empty list just skips the press.
    co_await frames(2);
    if (auto* first = window.find_below<ListRow>()) first->press();
    co_await seconds(1.5);
    // No separator is added here: the prefix "run1_" gives "run1_friends.png", while the siege run
    // puts in its own underscore.
    co_await finished(kv::shot(world, prefix + "friends.png"));
    if (Button* tab = find_button(window, "=" + world.service<I18n>().t("Блок-лист"))) tab->press();
    co_await seconds(1.5);
    co_await finished(kv::shot(world, prefix + "block.png"));
    log::print("[friends] test done: friends={} blocked={}",
               window.friends() | std::views::transform(&FriendsWindow::Friend::name),
               window.blocked());
}

// --- the party ---

Flow invite(World& world, std::string name) {
    auto& party = *module<PartyFace>(world);
    // Six tries at 6, 12 and so on up to 36 s. Being in a party skips a try without ending the
    // loop, so leaving the party meanwhile brings a new invitation.
    for (int i = 0; i < 6; ++i) {
        co_await seconds(6);
        if (!party.in_party()) party.invite(name);
    }
}

Flow shoot_party(World& world, std::string path) {
    const double wait = strict_real(hook(world, "TYV_PARTY_SHOT_AT")).value_or(0);
    // "5" waits 5 s; zero, a negative number or a text that is no number falls back to 12 s.
    co_await seconds(wait > 0 ? wait : 12);
    // An open page could cover the party in the picture, so it is closed and given 0.3 s to go.
    close_npc_page(world);
    co_await seconds(0.3);
    co_await finished(kv::shot(world, path));
    log::print("[party] {} {}", path, module<PartyFace>(world)->members().size());
}

Flow open_actions(World& world, std::string name) {
    co_await seconds(8);
    auto& party = *module<Party>(world);
    // The comparison ignores case and the first match wins. The wait inside the loop is harmless
    // to the iteration, because the flow returns after it and does not touch the objects again,
    // however they have changed.
    for (const auto& [obj, actor] : world.entities.objects())
        if (text::lower(actor->info.name) == text::lower(name)) {
            log::print("[party] {} {}", name, obj);
            party.select(obj);
            // The menu gets 2 s to appear for the selected target before its first button is
            // pressed.
            co_await seconds(2);
            party.find_below<TargetMenu>()->find_below<Button>()->press();
            co_return;
        }
    log::print("[party] {} 0", name);
}

std::vector<Stage> search_stages(std::int32_t me) {
    const RoomList rooms{3,
                         {{1, "Radomir", 1, 10, 30, 9, "Boglings", {{0, "Radomir"}}},
                          {2, "Undina", 2, 20, 45, 7, "To the ford", {{25, "Undina"}}},
                          {3, "Sava", 5, 60, 85, 9, "Copper mines", {{53, "Sava"}}}}};
    // The first row bears the player's own object id, so the window meets him among the members of
    // the room.
    const RoomMembers members{
        1, {{me, "Me", 0, 24, 1, 1}, {2, "Undina", 25, 26, 1, 2}, {3, "Sava", 53, 22, 1, 0}}};
    const ChannelInfo channel{"Radomir", 8, {{"Radomir", 1, 5}, {"Undina", 2, 3}}};
    const ChannelMembers party{{{"Radomir", 1, 0}, {"Sava", 3, 53}, {"Elga", 4, 10}}};
    return {{"_rooms", {write(rooms)}},
            {"_room", {write(OwnRoom{{7, 9, 20, 40, 3}, 1, "Mobile test room"}), write(members)}},
            {"_channel", {write(channel), write(party)}}};
}

Flow shoot_search(World& world, std::string prefix) {
    co_await seconds(6);
    auto& window = *module<Module>(world, PartyMatchFace::MODULE);
    window.toggle();
    co_await finished(shoot(world, prefix, search_stages(world.service<Net>().player_obj_id())));
    // Takes back the invented room and channel, so that they do not linger when the program goes
    // on running after the pictures.
    feed(world, write(RoomClosed{}));
    feed(world, write(ChannelLeft{}));
    window.close();
    quit_if(world, "TYV_PMATCH_QUIT");
}

// --- sieges ---

ServerMessage message(std::int32_t id, ServerMessage::Argument::Kind kind, std::int32_t number) {
    return {id, {{.kind = kind, .number = number}}};
}

// In seconds, like the unix time they are added to.
constexpr std::int32_t HOUR = 3600, DAY = 24 * HOUR;
constexpr auto OWNERS = "Lantern", OTHER_OWNERS = "Skylarks";

std::vector<Stage> siege_begins(std::int32_t now) {
    using Argument = ServerMessage::Argument;
    constexpr const char* HOLDERS[]{"", "Otters", "", OWNERS, "", "", "Reeds", "", OTHER_OWNERS};
    CastleOverview all;
    // Castles are numbered from 1 in the order of HOLDERS: the first gets 11 and a time one day
    // ahead, the ninth gets 19 and nine days.
    for (std::int32_t id = 1; const char* holder : HOLDERS) {
        all.castles.push_back({id, holder, 10 + id, now + id * DAY});
        ++id;
    }
    // This siege has a fixed start, 3 * 86,400 + 3,600 = 262,800 s from now, and no offered times.
    const SiegeInfo third{.castle = 3,
                          .leads = 1,
                          .owner_id = 268'481'234,
                          .owner = OWNERS,
                          .leader = "Undina",
                          .alliance_id = 268'482'000,
                          .alliance = "Low Tide",
                          .now = now,
                          .start = now + 3 * DAY + HOUR};
    return {
        {"_status",
         {write(message(844, Argument::RESIDENCE, 3)), write(message(359, Argument::NUMBER, 87))}},
        {"_info", {write(all), write(third)}}};
}

std::vector<Stage> siege_sides(std::int32_t now) {
    const SiegeAttackers attackers{3,
                                   1,
                                   {{{268'490'006, "Otters", "Corwin", 0, "Tides"}},
                                    {{268'490'006, "Gannet", "Sava", 0, ""}},
                                    {{268'490'005, "Reeds", "Piers", 0, "Tides"}}}};
    // One clan is the owner, one waits and one is accepted, so the picture shows the three states
    // side by side.
    const SiegeDefenders defenders{3,
                                   1,
                                   {{{268'491'007, OWNERS, "Undina", SiegeClan::OWNER, ""}},
                                    {{268'491'004, "Fens", "Marlen", SiegeClan::WAITING, ""}},
                                    {{268'491'005, "Larks", "Halvard", SiegeClan::ACCEPTED, ""}}}};
    // Unlike the siege of castle 3, this one leaves start at its default and offers three times to
    // choose from: 6 days, 6 days and 2 hours, and 7 days from now.
    const SiegeInfo eighth{.castle = 8,
                           .leads = 1,
                           .owner_id = 268'481'234,
                           .owner = OTHER_OWNERS,
                           .leader = "Corwin",
                           .now = now,
                           .offered = {now + 6 * DAY, now + 6 * DAY + 2 * HOUR, now + 7 * DAY}};
    return {{"_attackers", {write(attackers)}},
            {"_defenders", {write(defenders)}},
            {"_settime", {write(eighth)}}};
}

Flow shoot_sieges(World& world, std::string prefix) {
    co_await seconds(1);
    // Read once and used for both sets of stages, so the times in all the pictures count from the
    // same moment.
    const auto now = static_cast<std::int32_t>(world.tree().clock().unix_time());
    co_await finished(shoot(world, prefix, siege_begins(now)));
    // Goes back to the first tab for a picture of the castles, which the overview fed in the
    // "_info" stage has filled.
    module<Module>(world, "77_siege")->find_below<Tabs>()->show(0);
    co_await seconds(0.5);
    co_await finished(kv::shot(world, prefix + "_castles.png"));
    co_await finished(shoot(world, prefix, siege_sides(now)));
    feed(world, write(message(843, ServerMessage::Argument::RESIDENCE, 3)));
    log::print("[siege test] готово");
    if (hook(world, "TYV_SIEGE_TEST_KEEP").empty()) world.service<Engine>().quit();
}

// --- letters ---

std::vector<Stage> letter_stages(std::int32_t now) {
    // Hides the DAY of the siege tests, which has the same value, 86,400; a change to one does not
    // reach the other.
    constexpr std::int32_t DAY = 24 * 3600;
    const Inbox inbox{now,
                      {{{1, "Lamps", "Radomir", 0, now + 3 * DAY, 1, 0}},
                       {{2, "The sword", "Undina", 1, now + DAY, 1, 1}},
                       {{3, "Soup", "Marla", 0, now + DAY / 2, 0, 1}}}};
    ReceivedLetter letter;
    // The id, sender and topic repeat the second row of the inbox above, so the opened letter fits
    // the list.
    letter.id = 2;
    letter.who = "Undina";
    letter.topic = "The sword";
    letter.text = "It hums at night. You may have it.";
    letter.items = {{{.obj = -1, .id = 48}}, {{.obj = -2, .id = 1060, .count = 12}}};
    letter.price = 15'000;
    return {{"_list", {write(inbox)}}, {"_view", {write(letter)}}};
}

// Has no messages: the picture shows the draft that write_to has opened just before.
std::vector<Stage> compose_stage() { return {{"_compose", {}}}; }

// Stands in for the server's answer to the attach button, so it is to be shot after that press.
std::vector<Stage> pick_stage() {
    const SendableItems things{{{.obj = -1, .id = 48}, {.obj = -2, .id = 1060, .count = 12}}};
    return {{"_pick", {write(things)}}};
}

Flow shoot_mail(World& world, std::string prefix) {
    co_await seconds(6);
    auto& window = *module<MailWindow>(world);
    window.open();
    const auto now = static_cast<std::int32_t>(world.tree().clock().unix_time());
    co_await finished(shoot(world, prefix, letter_stages(now)));
    window.write_to("Undina", "Re: The sword");
    co_await finished(shoot(world, prefix, compose_stage()));
    if (Button* attach = find_button(window, "=" + world.service<I18n>().t("Вложить предмет")))
        attach->press();
    co_await finished(shoot(world, prefix, pick_stage()));
    // Ends the program without a hook to prevent it, unlike the siege and party search runs.
    world.service<Engine>().quit();
}

// Hooks such as TYV_CHAT_RESIZE, TYV_PARTY_SHOT_AT and TYV_SIEGE_TEST_KEEP only adjust a run; its
// flow reads them by itself, so they have no row.
constexpr SelfTest TESTS[]{{"TYV_CHAT", speak},
                           {"TYV_CHAT_OPEN", open_chat},
                           {"TYV_CHAT_TOGGLE", toggle_chat},
                           {"TYV_IT_AUTO_YES", say_yes},
                           {"TYV_DIALOG_TEST", ask_something},
                           {"TYV_DEATH_TEST", die},
                           {"TYV_DEATH_AUTO", come_back},
                           {"TYV_FRIEND_ADD", add_friend},
                           {"TYV_BLOCK_ADD", block},
                           {"TYV_FRIENDS_TEST", shoot_friends},
                           {"TYV_PARTY_INVITE", invite},
                           {"TYV_PARTY_SHOT", shoot_party},
                           {"TYV_ACT_TEST", open_actions},
                           {"TYV_PMATCH_TEST", shoot_search},
                           {"TYV_SIEGE_TEST", shoot_sieges},
                           {"TYV_MAIL_SHOT", shoot_mail}};

}  // namespace

const SelfTests PEOPLE_TESTS = TESTS;

}  // namespace kv
