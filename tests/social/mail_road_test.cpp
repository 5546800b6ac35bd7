#include "net/world_messages.h"
#include "realm/features.h"
#include "social/mail_messages.h"
#include "support/realm_session.h"

namespace kv {
namespace {

constexpr auto ANY = [](const auto&) { return true; };

TEST(MailRoad, what_waits_in_a_letter_is_taken_once) {
    RealmSession session(realm::with(realm::add_bag, realm::add_post));
    ASSERT_TRUE(session.reach_characters() && session.enter_world());
    session.net.send(InboxRequest{});
    const auto inbox = session.hears<Inbox>(ANY);
    ASSERT_TRUE(inbox);
    ASSERT_EQ(inbox->letters.size(), 1);
    const std::int32_t id = inbox->letters[0].id;
    session.net.send(ReceivedLetterRequest{id});
    EXPECT_EQ(session.hears<ReceivedLetter>(ANY)->items.at(0).count, 4);
    session.net.send(ItemsTake{id});
    EXPECT_EQ(session.hears<Inbox>(ANY)->letters.at(0).has_items, 0);
    session.net.send(ItemsTake{id});
    session.net.send(ReceivedLetterRemoval{{id}});
    EXPECT_TRUE(session.hears<Inbox>([](const Inbox& left) { return left.letters.empty(); }));
}

}  // namespace
}  // namespace kv
