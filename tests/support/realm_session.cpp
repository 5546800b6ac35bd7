/*
 * Joins a test client to a realm and takes it through login and entry. The realm's deployment goes
 * into the client's user folder before `Net` is made, and the signals of `Net` then fill
 * `failures` and `heard_`. Each step draws frames until its goal or a failure ends the wait.
 */
#include "support/realm_session.h"

#include "kit/bag.h"
#include "kit/ui_root.h"
#include "net/world_messages.h"
#include "sampleworld/tables.h"
#include "support/quiet_log.h"
#include "world/own_character.h"

namespace kv {
namespace {

// A number alone tells players nothing. The client itself has the texts about letters.
void expect_words(std::int32_t message) {
    constexpr std::int32_t FIRST_OF_LETTERS = 2969, LAST_OF_LETTERS = 3073;
    static const Value WORDS = sample::sysmsg(sample::Tongue::english);
    const bool about_letter = FIRST_OF_LETTERS <= message && message <= LAST_OF_LETTERS;
    EXPECT_TRUE(about_letter || !WORDS[std::to_string(message)].is_null()) << message;
}

}  // namespace

// Runs as the initialiser of `net`: `realm` is already bound, but `failures` and `heard_` do not
// exist yet. That is why the signals are connected later, in `listen`.
Net& RealmSession::make_net() {
    const auto file = realm.write_deployment(files.system_path("user:/")).string();
    core.config.deployment = Deployment::read(files, file, true);
    return tree.root().make<Net>(tree);
}

RealmSession::RealmSession(realm::Scene scene)
    : own_realm_(std::make_unique<realm::Realm>(clock, std::move(scene))), realm(*own_realm_) {
    listen();
}

RealmSession::RealmSession(realm::Realm& others) : realm(others) { listen(); }

void RealmSession::listen() {
    net.failed.connect(net, [this](const std::string& text) { failures.push_back(text); });
    net.packet.connect(net, [this](ByteView body) {
        heard_.emplace_back(body.begin(), body.end());
        if (is<MessageNumber>(body) && expected_warnings != ANY)
            expect_words(read<MessageNumber>(body).id);
    });
}

bool RealmSession::reach_characters(const std::string& login, const std::string& password) {
    bool reached = false;
    const Object listener;
    net.characters.connect(listener, [&](const auto&) { reached = true; });
    // A failure left from an earlier attempt would end the wait below after its first frame.
    failures.clear();
    net.connect_to("127.0.0.1", 443, login, password);
    until([&] { return reached || !failures.empty(); });
    return reached;
}

bool RealmSession::select(int slot) {
    net.game()->select_character(slot);
    until([&] { return net.game()->in_world() || !failures.empty(); });
    if (net.game()->in_world()) QuietLog::forget();
    return net.game()->in_world();
}

bool RealmSession::enter_world(int slot) {
    const bool entered = select(slot);
    net.drain();
    return entered;
}

bool RealmSession::enter_world(const Modules& interface) {
    tree.root().make<OwnCharacter>();
    tree.root().make<Bag>();
    const bool entered = select(0);
    // The windows must be open before `drain`, or they would miss what the realm says on entry.
    open<UiRoot>(interface);
    net.drain();
    return entered;
}

}  // namespace kv
