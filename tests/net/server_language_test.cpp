/*
 * Checks which bypass commands tell the server the player's language, by changing it in a session
 * that has entered the world and collecting the commands heard after one frame.
 */
#include <gmock/gmock.h>

#include "net/world_messages.h"
#include "support/test_session.h"

namespace kv {
namespace {

using testing::ElementsAre;

TEST(ServerLanguage, is_told_to_servers_that_offer_it) {
    TestSession session;
    const auto told_after = [&](const char* language) {
        session.core.i18n.set_language(language);
        session.frame();
        std::vector<std::string> commands;
        for (const auto& request : session.heard<BypassRequest>())
            commands.push_back(request.command);
        return commands;
    };
    session.core.config.build.meta_extensions = true;
    session.enter_world();
    session.net.entered.emit(session.net.me);
    EXPECT_THAT(told_after("ru"), ElementsAre("set_Language ru"));
    EXPECT_THAT(told_after("es"), ElementsAre("set_Language en", "_tr lang es"));
    // The server was left at en when es was told, so set_Language is not sent again; the _tr line
    // alone takes back es.
    EXPECT_THAT(told_after("en"), ElementsAre("_tr lang en"));
    EXPECT_THAT(told_after("ru"), ElementsAre("set_Language ru"));
    session.core.config.build.meta_extensions = false;
    EXPECT_THAT(told_after("es"), ElementsAre());
}

}  // namespace
}  // namespace kv
