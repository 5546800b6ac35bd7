/*
 * Runs the chat: it sends what the player writes, takes in what others, NPCs and the server say,
 * and shows it in the panel, a bubble or the strip. Incoming text is first sifted for service
 * lines that change rights, features, translations or item times; the rest goes through add() into
 * the log, from which render() brings the panel up to date. System messages that seem to answer
 * the player's latest press or words are pinned to the open tab. The menu of a speaker's name
 * leads on to translation, whispers, blocking, complaints and moderation.
 */
#include "social/chat.h"

#include <algorithm>
#include <ranges>

#include "core/game_data.h"
#include "core/hang_watch.h"
#include "core/i18n.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "engine/ui/ui.h"
#include "faces/auction.h"
#include "faces/friends.h"
#include "faces/macros.h"
#include "faces/petition.h"
#include "faces/shortcuts.h"
#include "kit/item_time.h"
#include "kit/modal.h"
#include "kit/server_message.h"
#include "kit/settings_ui.h"
#include "kit/speech_bubble.h"
#include "kit/ui_features.h"
#include "net/net.h"
#include "social/chat_channels.h"
#include "social/chat_messages.h"
#include "social/chat_place.h"
#include "social/chat_translator.h"
#include "social/quiet_answers.h"
#include "world/entities.h"
#include "world/world.h"

namespace kv {
namespace {

constexpr double AT_ONCE = 1;  // seconds, in which the server answers

// The ends of the range are included, but an id within it is a notice only if the game data
// agrees.
constexpr std::int32_t FIRST_NOTICE = 5901, LAST_NOTICE = 5981;  // of the product's messages

// Of somebody who has killed several players in a row.
bool tells_of_streak(std::string_view text) {
    constexpr std::string_view SIGNS[]{"killing spree", "rampage",     "godlike",    "dominating",
                                       "unstoppable",   "double kill", "triple kill"};
    // The signs are all in lower case, so the text must be too.
    const std::string low = text::lower(text);
    return std::ranges::any_of(SIGNS,
                               [&](std::string_view sign) { return low.find(sign) != low.npos; });
}

}  // namespace

Chat::Chat() : place_(make<ChatPlace>()), translator_(make<ChatTranslator>(log_)) {
    ChatPanel& panel = place_.panel;
    panel.tab_chosen.connect(*this, [this] { render_(); });
    panel.entered.connect(*this, &Chat::send_text);
    panel.view.name_pressed.connect(*this, &Chat::open_name_menu);
    place_.changed.connect(*this, [this] { render_(); });

    translator_.refused.connect(*this, [this](const char* why) { add_line(why, SYSTEM_COLOUR); });
    translator_.all_renewed.connect(*this, [this] { render_anew(); });
    translator_.renewed.connect(*this, &Chat::renew);
}

void Chat::ready() {
    auto& net = service<Net>();
    net.on(*this, &Chat::take_said);
    net.on(*this, &Chat::take_number);
    net.on(*this, &Chat::take_npc);
    net.on(*this, &Chat::take_message);
    service<SettingsUi>().value_changed.connect(*this, &Chat::follow_setting);
    // Notes when the player last let go of a pointer or pressed a key. is_answer() measures from
    // it whether a message came soon enough to be a reply.
    ui().input.watchers.connect(*this, [this](const Event& event) {
        const auto* pointer = std::get_if<PointerEvent>(&event);
        const auto* key = std::get_if<KeyEvent>(&event);
        if ((pointer && pointer->kind == PointerEvent::Kind::up) || (key && key->pressed))
            pressed_ms_ = tree().clock().ms();
    });
    rights().premium = false;
    service<UiFeatures>().reset();
    defer([&net] { net.send(BypassRequest{"interface?features"}); });
}

// The rights are kept with the connection's extras, not in the chat, and are made with default
// values when first asked for.
GrantedRights& Chat::rights() {
    auto& net = service<Net>();
    auto* known = net.extra<GrantedRights>();
    return known ? *known : net.set_extra(GrantedRights{});
}

// --- the panel ---

float Chat::top() const { return place_.top(); }
bool Chat::is_open() const { return place_.is_expanded(); }
bool Chat::stays_in_front() const { return place_.is_above_keyboard(); }
void Chat::close() { place_.set_expanded(false); }

void Chat::toggle() {
    place_.set_expanded(!is_open());
    if (is_open()) place_.panel.write();
}

void Chat::follow_setting(const std::string& key) {
    if (key != "sys_msgs") return;
    // Lines already in the strip would otherwise stay there after the player has turned to another
    // mode.
    if (service<SettingsUi>().value(key).as_text() != "strip") place_.strip.forget();
    render_();
}

// --- lines ---

void Chat::add_line(const std::string& text, Colour colour) {
    // The words of this line count as a deed too: a server message within the next second whose
    // only argument occurs in them is taken for an answer.
    keep_deed(text);
    answer({.type = SYSTEM_LINE, .colour = colour, .text = service<I18n>().t(text)});
}

void Chat::answer(ChatLine line) {
    constexpr double SECONDS = 4;
    // Pinning the line to the present tab makes render() show it there even if that tab leaves out
    // its type. A collapsed chat has no tab to pin to.
    if (is_open()) line.tab = place_.panel.tab();
    auto* bar = module<ShortcutsFace>(*this);
    // While the chat is covered, the shortcut bar repeats the answer for a few seconds, if there
    // is such a bar.
    if (bar && place_.is_covered()) bar->hint(as_is(line.text), SECONDS);
    add(std::move(line));
}

// It comes at once. What tells numbers, things or names is of a fight, a gain or somebody else, and
// may come at any time, but for the name of whom the player has just written to or invited.
bool Chat::is_answer(const ServerMessage& message) const {
    constexpr std::int32_t AROUND_LISTS[]{487, 490, 613};  // which windows ask for by themselves
    // After a whisper to "Anna", a message whose only argument is "Anna" is an answer and one
    // about "Boris" is not. An empty argument must be ruled out first, as it would be found in any
    // deed.
    if (message.arguments.size() == 1) {
        const std::string& name = message.arguments[0].text;
        return !name.empty() && deed_.find(text::lower(name)) != deed_.npos;
    }
    // Messages without arguments are judged by time alone: 400 ms after a press is an answer, 1000
    // ms is not. Two or more arguments never make one.
    return tree().clock().ms() - pressed_ms_ < AT_ONCE * 1000 && message.arguments.empty() &&
           std::ranges::count(AROUND_LISTS, message.id) == 0;
}

void Chat::keep_deed(const std::string& words) {
    deed_ = text::lower(words);
    // The former timer has to stop, or it would wipe the new words before their second is over.
    deed_ends_.stop();
    deed_ends_ = after(AT_ONCE, [this] { deed_.clear(); });
}

// Only the game itself may break a text: else one could write in another's name.
void Chat::add(ChatLine line) {
    // A line with a speaker is flattened before the split and so stays one line. A line without
    // one becomes as many log entries as it has breaks, each with the same type and colour.
    if (!line.who.empty()) line.text = one_line(line.text);
    const std::string text = std::exchange(line.text, {});
    for (const auto& part : text::split(text, "\n")) {
        line.text = one_line(part);
        show(log_.add(line));
    }
}

void Chat::show(const ChatLine& line) {
    render_();
    const std::string mode = service<SettingsUi>().value("sys_msgs").as_text();
    // Lines other than system ones get a bubble in every mode. System lines get it in "chat", go
    // to the strip in "strip", and with any other setting appear in neither.
    if (line.type != SYSTEM_LINE || mode == "chat")
        place_.show_bubble(line.who.empty() ? line.text : line.who + ": " + line.text, line.colour);
    else if (mode == "strip")
        place_.strip.show(line);
}

void Chat::render() {
    constexpr std::size_t MOST_COLLAPSED = 5;
    service<HangWatch>().at(HangWatch::PHASE_CHAT);
    ChatView& view = place_.panel.view;
    const Shown wanted{.tab = place_.panel.tab(),
                       .with_system = service<SettingsUi>().value("sys_msgs").as_text() == "chat",
                       .expanded = is_open()};
    // Another tab, mode or size changes which lines belong in the view, so it's emptied and filled
    // from the log again. Otherwise only newer lines are added.
    if (std::exchange(shown_, wanted) != wanted) {
        view.clear();
        newest_shown_ = 0;
    }
    const std::size_t most = wanted.expanded ? ChatLog::MOST_SHOWN : MOST_COLLAPSED;
    const ChatTab& tab = CHAT_TABS[static_cast<std::size_t>(wanted.tab)];
    const auto is_here = [&](const ChatLine& line) {
        return wanted.expanded && line.tab == wanted.tab;
    };
    std::vector<const ChatLine*> coming;  // the newest first
    // Walks back from the newest line until it meets one already handled or has enough. With 40 as
    // the newest shown and 43 in the log, it gathers 43, 42 and 41, which are then added in rising
    // order.
    for (const ChatLine& line : log_.lines() | std::views::reverse) {
        if (line.id <= newest_shown_ || coming.size() == most) break;
        if (tab.shows(line.type, wanted.with_system) || is_here(line)) coming.push_back(&line);
    }
    for (const ChatLine* line : coming | std::views::reverse) view.add(*line, most);
    // Lines the tab leaves out count as handled too, so the next pass doesn't look at them again.
    newest_shown_ = log_.newest();
}

void Chat::render_anew() {
    shown_ = {};
    render_();
}

// Many at once are laid anew together.
void Chat::renew(const ChatLine& line) {
    constexpr double TOGETHER = 0.3;  // seconds
    // A line not yet handled will be read from the log with its new text anyway, and a pending
    // relay covers the others.
    if (line.id > newest_shown_ || renewing_.running()) return;
    if (!place_.panel.view.renew(log_.lines(), line.id))
        renewing_ = after(TOGETHER, [this] { render_anew(); });
}

// --- what the player says ---

void Chat::send_text(const std::string& line) {
    // A command that the macros don't carry out goes on as ordinary speech.
    if (line.starts_with('/'))
        if (auto* macros = module<MacrosFace>(*this); macros && macros->exec_command(line)) return;
    const Say2 said = parse_line(line);
    if (said.type == WHISPER && said.to.empty())
        return add_line("Личное сообщение: \"имя текст", SYSTEM_COLOUR);
    if (said.text.empty()) return;
    const auto& net = service<Net>();
    net.send(said);
    // For a whisper this is the addressee, so a reply naming him is known as an answer. Other
    // speech may leave it empty, which forgets the former deed.
    keep_deed(said.to);
    if (said.type == WHISPER) place_.panel.partner = said.to;
    // The line is added here only when there is no game, under the player's name or, if that is
    // empty, a translated "I".
    if (net.game()) return;
    const std::string me = net.me.name.empty() ? service<I18n>().t("Я") : net.me.name;
    add({.type = said.type, .colour = chat_colour(said.type), .who = me, .text = said.text});
}

// --- what others say ---

void Chat::take_said(const CreatureSay& said) {
    // This type carries a message id instead of words, and take_number() handles it. Each of the
    // two handlers passes over what belongs to the other.
    if (said.type == BY_NUMBER) return;
    // Of spoken lines, only those without a speaker may change the rights; a player who says the
    // same words changes nothing.
    if (said.obj_id == 0) take_right(said.text);
    const bool from_server = said.obj_id == 0 && said.name == "UI";
    if (from_server && take_service(said.text)) return;
    const bool is_own = said.obj_id == service<Net>().player_obj_id();
    // The player's own lines are marked with 0 rather than his object id.
    service<ItemTime>().take(said.text, is_own ? 0 : said.obj_id);
    // What is left of the server's "UI" lines is dropped when said aloud, as is any service text,
    // before it can raise a bubble or enter the log.
    if ((from_server && said.type == SAID_ALOUD) || is_service_text(said.text)) return;

    say_over(said.obj_id, said.text, said.type);
    add({.type = said.type,
         .colour = chat_colour(said.type),
         .who = shows_speaker(said.type) ? one_line(said.name) : "",
         .text = said.obj_id == 0 ? said.text : one_line(said.text)});
}

void Chat::take_number(const SaidByNumber& said) {
    if (said.type != BY_NUMBER) return;
    const auto [text, colour] = service<GameData>().chat_message(said.id, SYSTEM_COLOUR);
    add({.type = SYSTEM_LINE, .colour = colour, .text = text});
}

// What the server tells the client in the form of a line. False: the player may want to read it.
bool Chat::take_service(const std::string& text) {
    constexpr std::string_view TRANSLATION = "TR:", ROLE = "MOD:role=";
    auto& features = service<UiFeatures>();
    // The features have the first look at a line, and only one they don't recognise is compared
    // with the prefixes.
    if (features.parse(text)) {
        if (features.enabled("tr")) translator_.greet();
    } else if (text.starts_with(TRANSLATION)) {
        translator_.take(text.substr(TRANSLATION.size()));
    } else if (text.starts_with(ROLE)) {
        // "MOD:role=2" gives 2, and anything above 0 adds the moderation entries to the name menu.
        // Numbers too large for an int are held at its limit.
        rights().moderator = saturated<int>(leading_int(text.substr(ROLE.size())));
    } else if (text.starts_with("AUC:")) {
        // The line is used up even when no auction module is there, so it doesn't show in the
        // chat.
        if (auto* auction = module<AuctionFace>(*this)) auction->take_line(text);
    } else {
        return text.starts_with("AUTOFARM:");
    }
    return true;
}

void Chat::take_right(const std::string& text) {
    if (text == "Premium=1" || text == "Premium=0") rights().premium = text.ends_with('1');
}

// An NPC's words of this kind only raise a bubble and are not put into the log.
void Chat::take_npc(const NpcSay& said) { say_over(said.obj_id, said.text, said.type); }

void Chat::say_over(std::int32_t obj, const std::string& text, std::int32_t type) {
    // There may be no world yet, and the speaker may be unknown or have no body; then there is
    // simply no bubble.
    auto* world = tree().find_service<World>();
    if (obj == 0 || !world || !raises_bubble(type)) return;
    const Actor* speaker = world->entities.actor(obj);
    if (speaker && speaker->body)
        SpeechBubble::say(*speaker->body, one_line(text), chat_colour(type));
}

void Chat::take_message(const ServerMessage& message) {
    using Argument = ServerMessage::Argument;
    const auto* quiet = service<Net>().extra<QuietAlliance>();
    // For a while after a quiet request, the server's messages about the alliance are swallowed.
    if (quiet && QuietAlliance::concerns(message.id) && tree().clock().awake_ms() < quiet->until_ms)
        return;
    std::vector<std::string> arguments;
    std::string* place = nullptr;
    // `place` points into this vector, so it must not grow beyond its storage while the arguments
    // are added.
    arguments.reserve(message.arguments.size());
    for (const Argument& argument : message.arguments) {
        // A message whose place can't be told is dropped whole rather than shown with a gap.
        if (argument.kind == Argument::PLACE && !argument.place) return;
        arguments.push_back(one_line(shown_argument(*this, argument, Unknown::described)));
        if (argument.kind == Argument::PLACE) place = &arguments.back();
    }
    auto& data = service<GameData>();
    const auto [pattern, colour] = data.chat_message(message.id, SYSTEM_COLOUR);
    std::string text = fill_message(pattern, arguments);
    // If the place is shown only as something in brackets and the text tells of a streak, a zone
    // name takes its spot. Since `place` points at the argument itself, filling the pattern again
    // picks up the change.
    if (place && place->starts_with('(') && tells_of_streak(text)) {
        *place = "Zona PvP";
        text = fill_message(pattern, arguments);
    }
    // Rights and item times are read before the next check, as a text that is hidden from the
    // player may still carry them.
    take_right(text);
    service<ItemTime>().take(text);
    if (is_service_text(text)) return;
    const bool is_notice = message.id >= FIRST_NOTICE && message.id <= LAST_NOTICE &&
                           data.is_product_message(message.id);
    const ChatLine line{
        .type = is_notice ? PRODUCT_NOTICE : SYSTEM_LINE, .colour = colour, .text = text};
    is_answer(message) ? answer(line) : add(line);
}

// --- the menu of a name ---

void Chat::open_name_menu(std::int64_t id) {
    const ChatLine* found = log_.find(id);
    if (!found || found->who.empty() || found->who == service<Net>().me.name) return;
    // A copy, because the menu's entries run later, when the log may no longer hold the line.
    const ChatLine line = *found;
    // A speaker shown as "->Anna" gives the name "Anna" for the commands, while the title keeps
    // the arrow.
    const std::string name = line.who.starts_with("->") ? line.who.substr(2) : line.who;
    auto& menu = make<ModalWindow>(as_is(line.who), 460.0f);
    const auto entry = [&menu](Phrase title, const std::function<void()>& act) {
        // The menu closes before the action, so that whatever the action opens comes after it.
        // `act` is copied, since the parameter is gone by the time of the press.
        const auto press = [&menu, act] {
            menu.close();
            act();
        };
        menu.box.make<PushButton>(std::move(title), press, Vec2(420, 60), 21.0f);
    };
    const auto ask = [this](const std::string& command) {
        service<Net>().send(BypassRequest{command});
    };

    if (service<UiFeatures>().enabled("tr")) {
        // A line without a translation can be sent for one; once it has one, the same place in the
        // menu switches between the two texts.
        if (!line.translation)
            entry("Перевести", [this, line] { translator_.ask(line); });
        else
            entry(line.translation->shown ? "Показать оригинал" : "Показать перевод",
                  [this, id] { turn_over(id); });
    }
    entry("Личное сообщение", [this, name] {
        place_.set_expanded(true);
        place_.panel.write();
        place_.panel.write_to(name);
    });
    entry("Заблокировать", [this, name] { block(name); });
    entry("Пожаловаться", [this, name, text = line.text] {
        if (auto* petition = module<PetitionFace>(*this))
            petition->report(service<I18n>().t("Жалоба на игрока %s: «%s»", name, text));
    });
    if (rights().moderator > 0) {
        entry({"Модерация: %s", name}, [ask, name] { ask("user_chatmod p " + name); });
        entry("Панель модератора", [ask] { ask("user_chatmod"); });
    }
}

void Chat::turn_over(std::int64_t id) {
    // Looked up again by id, since the line may have left the log while the menu was open.
    ChatLine* line = log_.find(id);
    if (!line || !line->translation) return;
    line->translation->shown = !line->translation->shown;
    render_anew();
}

void Chat::block(const std::string& name) {
    auto* friends = module<FriendsFace>(*this);
    // Without the friends module nothing is blocked, so nothing is reported either.
    if (!friends) return;
    friends->block(name);
    const auto text = service<I18n>().t(
        "%s заблокирован: его сообщения не будут видны (снять - Друзья → Блок).", name);
    answer({.type = SYSTEM_LINE, .colour = SYSTEM_COLOUR, .text = text});
}

// Lets other modules name whom the player has just dealt with, so that the server's reply counts
// as an answer. Without a chat it does nothing.
void keep_deed(const Node& from, const std::string& name) {
    if (auto* chat = module<Chat>(from)) chat->keep_deed(name);
}

}  // namespace kv
