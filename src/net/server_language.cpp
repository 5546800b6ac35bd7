/*
 * Sends the player's language to the server as bypass commands, on entering the world and when the
 * choice in I18n changes. Both handlers go through ask(), which sends nothing without the build's
 * meta extensions or a known object id.
 */
#include "net/server_language.h"

#include <fmt/format.h>

#include <utility>

#include "core/config.h"
#include "core/i18n.h"
#include "engine/base/tree.h"
#include "net/net.h"
#include "net/world_messages.h"

namespace kv {
namespace {

void ask(const Net& net, std::string_view command, std::string_view language) {
    if (net.service<Config>().build.meta_extensions && net.me.obj_id != 0)
        net.send(BypassRequest{fmt::format("{} {}", command, language)});
}

}  // namespace

void tell_language(Net& net) {
    I18n& i18n = net.service<I18n>();
    net.entered.connect(net, [&](const Me&) { ask(net, "set_Language", i18n.lang()); });
    auto follow = [&, before = i18n.current(), base_before = i18n.lang()]() mutable {
        const auto now = i18n.current(), base = i18n.lang();
        if (std::exchange(base_before, base) != base) ask(net, "set_Language", base);
        const auto previous = std::exchange(before, now);
        // Leaving an extra language must be told too: from "de" to "ru" sends "_tr lang ru", while
        // "ru" to "en" with base "en" sends set_Language alone.
        const bool was_extra = previous != "ru" && previous != "en";
        if (was_extra || now != base) ask(net, "_tr lang", now);
    };
    i18n.changed.connect(net, std::move(follow));
}

}  // namespace kv
