/*
 * Carries letters, with things enclosed and a price if the sender wants one, between players and
 * to those who live here. One list holds the letters of everybody; it is shared by the handlers
 * that add_post() registers, and inbox and outbox are just views of it by name. Enclosed things
 * leave the sender's bag in send() and lie in the Mail until hand_over() gives them to whoever
 * takes or recalls them. Deleting a letter blanks the name on one side, so it drops out of that
 * player's view while the Mail stays in the list.
 */
#include <algorithm>
#include <list>
#include <memory>
#include <utility>

#include "kit/server_message.h"
#include "realm/bag.h"
#include "realm/daylight.h"
#include "realm/refusals.h"
#include "realm/residents.h"
#include "realm/world.h"
#include "social/mail_messages.h"

namespace kv::realm {
namespace {

struct Mail {
    std::int32_t id{};
    // Names, not ids, tie a letter to its players. An empty one means that this side has deleted
    // it.
    std::string from, to, topic, text;
    // Held by the letter alone while it is under way; empty once taken or recalled.
    std::vector<ItemRecord> items = {};
    // What the receiver pays for the things; 0 asks for nothing.
    std::int64_t price = 0;
    bool unread = true;
};
using Post = std::list<Mail>;  // all letters there are, the newest first

constexpr std::int32_t WEEK = 7 * 24 * 60 * 60;  // seconds
enum Answer : std::int32_t {
    TOO_POOR = 2975,
    CANNOT_PAY = 2980,
    NOBODY = 3002,
    SENT = 3009,
    RECALLED = 3011,
    TAKEN = 3012,
    TO_HIMSELF = 3019,
    EMPTIED = 3072,
};

// The name to show is passed in, as the inbox needs the sender and the outbox the receiver. The
// week runs from the moment of listing, since Mail keeps no date.
LetterHead head_of(const Mail& mail, const std::string& who) {
    return {mail.id,     mail.topic,         who, mail.price > 0, unix_now() + WEEK,
            mail.unread, !mail.items.empty()};
}

void show_inbox(const Post& post, const Actor& player) {
    Inbox inbox{unix_now(), {}};
    for (const Mail& mail : post)
        if (same_name(mail.to, player.info.name))
            inbox.letters.push_back({head_of(mail, mail.from)});
    player.say(inbox);
}

void show_outbox(const Post& post, const Actor& player) {
    Outbox outbox{unix_now(), {}};
    for (const Mail& mail : post)
        if (mail.from == player.info.name) outbox.letters.push_back(head_of(mail, mail.to));
    player.say(outbox);
}

// Serves both the received and the sent letter, whose messages share these fields; who is the
// other party.
template <class Message>
Message letter_of(const Mail& mail, const std::string& who) {
    Message letter;
    letter.id = mail.id;
    letter.who = who;
    letter.topic = mail.topic;
    letter.text = mail.text;
    for (const ItemRecord& item : mail.items) letter.items.push_back({item});
    letter.price = mail.price;
    return letter;
}

void hand_over(World& world, Mail& mail, Actor& to) {
    // The things are moved out of the letter before the first is given, so a second request finds
    // it empty. The price goes with them, as nothing is left to pay for.
    for (const ItemRecord& item : std::exchange(mail.items, {})) give(world, to, item);
    mail.price = 0;
}

void announce(World& world, std::string_view receiver) {
    // Somebody who is away hears of it from welcome() when he next enters.
    if (const Actor* player = world.find(receiver)) player->say(MailArrived{});
}

// All checks come before the payment, and the payment before anything leaves the bag, so a refused
// letter costs nothing and moves nothing.
void send(World& world, Post& post, Actor& player, const LetterRequest& wish) {
    constexpr std::int64_t POSTAGE = 100, FOR_EACH = 1000;
    const auto refuse = [&player](Answer why) { player.say(ServerMessage{why}); };
    if (!world.characters.contains(wish.to) && !lives_here(world, wish.to)) return refuse(NOBODY);
    if (same_name(wish.to, player.info.name)) return refuse(TO_HIMSELF);
    Mail mail{world.new_obj_id(), player.info.name, wish.to, wish.topic, wish.text};
    // A letter with 500 coins and a sword costs 100 + 2 * 1000 + 500 = 2600: money enclosed is a
    // thing to carry, and is itself part of the sum.
    std::int64_t money = POSTAGE + FOR_EACH * std::ssize(wish.items);
    for (const auto& [obj, count] : wish.items) {
        const ItemRecord* item = belonging(player, obj);
        // The same obj listed twice is refused, because each entry is compared with the whole
        // pile: 5 and 5 out of 7 would both pass.
        if (!item || !can_part_with(*item) || count < 1 || count > item->count ||
            std::ranges::count(mail.items, obj, &ItemRecord::obj))
            return player.say(ActionRefused{});
        mail.items.push_back(*item);
        mail.items.back().count = count;
        if (item->id == MONEY) money += count;
    }
    if (!take(player, MONEY, money)) return refuse(TOO_POOR);
    for (const ItemRecord& item : mail.items)
        if (item.id != MONEY) remove(player, item.obj, item.count);
    // A price without things is dropped, and a negative one becomes 0.
    mail.price = mail.items.empty() ? 0 : std::max<std::int64_t>(wish.price, 0);
    post.push_front(std::move(mail));
    player.say(LetterOutcome{1});
    player.say(ServerMessage{SENT});
    announce(world, wish.to);
}

// The sender may have recalled it meanwhile.
void take_items(World& world, Post& post, Actor& player, Mail& mail) {
    if (mail.items.empty()) {
        refuse(player, IS_GONE);
        return show_inbox(post, player);
    }
    // Paid before anything is handed over; if he is too poor, the letter stays as it was.
    if (mail.price > 0 && !take(player, MONEY, mail.price))
        return player.say(ServerMessage{CANNOT_PAY});
    // Must come before hand_over(), which sets the price to 0.
    if (mail.price > 0)
        send_to(world, mail.from, {.id = MONEY, .count = saturated<std::int32_t>(mail.price)});
    hand_over(world, mail, player);
    player.say(ServerMessage{TAKEN});
    show_inbox(post, player);
}

void welcome(World& world, Post& post, Actor& player) {
    constexpr std::int32_t POTION = 1060;
    struct Welcome {
        bool sent = false;
    };
    const std::string& name = player.info.name;
    // The flag is set in the same step as it is read, so the letter is written at his first entry
    // only.
    if (!std::exchange(player.extra<Welcome>().sent, true))
        post.push_front({world.new_obj_id(),
                         "Tamsin",
                         name,
                         "For the road",
                         "You left these on the ferry. I have drunk one, for the trouble.\n\nT.",
                         {{.obj = world.new_obj_id(), .id = POTION, .count = 4, .type2 = 5}}});
    // The new letter is unread as well, so one check announces both it and whatever came while he
    // was away.
    if (std::ranges::any_of(
            post, [&](const Mail& mail) { return same_name(mail.to, name) && mail.unread; }))
        player.say(MailArrived{});
}

// What happens to a letter that the player has got, or sent.
using Deed = void (*)(World& world, Post& post, Actor& player, Mail& mail);
template <class Wish>
void on_letter(Scene& scene, std::shared_ptr<Post> post, std::string Mail::*side, Deed deed) {
    // The deeds rely on this check: they run only if the letter exists and the player's name is on
    // the given side of it. Any other request goes unanswered.
    scene.on<Wish>([post, side, deed](World& world, Actor& player, const Wish& wish) {
        const auto found = std::ranges::find(*post, wish.letter, &Mail::id);
        if (found != post->end() && same_name((*found).*side, player.info.name))
            deed(world, *post, player, *found);
    });
}

template <class Removal>
void on_removal(Scene& scene, std::shared_ptr<Post> post, std::string Mail::*side) {
    scene.on<Removal>([post, side](World&, Actor& player, const Removal& wish) {
        for (Mail& mail : *post)
            if (same_name(mail.*side, player.info.name) && mail.items.empty() &&
                std::ranges::count(wish.letters, mail.id))
                (mail.*side).clear();
        // Sent even if nothing was deleted, so the client's list matches again.
        side == &Mail::to ? show_inbox(*post, player) : show_outbox(*post, player);
    });
}

void read_received(World&, Post&, Actor& player, Mail& mail) {
    mail.unread = false;
    player.say(letter_of<ReceivedLetter>(mail, mail.from));
    player.say(LettersRead{1, {{mail.id}}});
}

void return_letter(World& world, Post& post, Actor& player, Mail& mail) {
    // The sender becomes the receiver, so the letter moves to his inbox with its things, and the
    // name announced below is his.
    std::swap(mail.from, mail.to);
    // He gets his own things back without paying for them.
    mail.price = 0;
    mail.unread = true;
    show_inbox(post, player);
    announce(world, mail.to);
}

void recall(World& world, Post& post, Actor& player, Mail& mail) {
    // Asked before hand_over(), which empties the letter in either case. One that had nothing in
    // it from the start is answered with EMPTIED too.
    if (mail.items.empty())
        player.say(
            ServerMessage{EMPTIED, {{.kind = ServerMessage::Argument::TEXT, .text = mail.to}}});
    else
        player.say(ServerMessage{RECALLED});
    hand_over(world, mail, player);
    show_outbox(post, player);
}

}  // namespace

// Letters between players, for clients that know of them. One waits for whoever is new here.
void add_post(Scene& scene) {
    const auto post = std::make_shared<Post>();
    scene.offer("mail");
    scene.on_entry([post](World& world, Actor& player) { welcome(world, *post, player); });
    scene.on<InboxRequest>(
        [post](World&, Actor& player, const InboxRequest&) { show_inbox(*post, player); });
    scene.on<OutboxRequest>(
        [post](World&, Actor& player, const OutboxRequest&) { show_outbox(*post, player); });
    scene.on<SendableItemsRequest>([](World&, Actor& player, const SendableItemsRequest&) {
        SendableItems list;
        // The same test that send() makes, so nothing is offered that it would refuse on that
        // ground.
        for (const auto& [obj, item] : player.extra<Bag>().items)
            if (can_part_with(item)) list.items.push_back(item);
        player.say(list);
    });
    scene.on<LetterRequest>([post](World& world, Actor& player, const LetterRequest& wish) {
        send(world, *post, player, wish);
    });
    on_letter<ReceivedLetterRequest>(scene, post, &Mail::to, read_received);
    on_letter<SentLetterRequest>(scene, post, &Mail::from,
                                 [](World&, Post&, Actor& player, Mail& mail) {
                                     player.say(letter_of<SentLetter>(mail, mail.to));
                                 });
    on_letter<ItemsTake>(scene, post, &Mail::to, take_items);
    on_letter<LetterReturn>(scene, post, &Mail::to, return_letter);
    on_letter<LetterRecall>(scene, post, &Mail::from, recall);
    on_removal<ReceivedLetterRemoval>(scene, post, &Mail::to);
    on_removal<SentLetterRemoval>(scene, post, &Mail::from);
}

}  // namespace kv::realm
