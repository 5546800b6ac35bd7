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
        net.send(write(BypassRequest{fmt::format("{} {}", command, language)}));
}

}  // namespace

void tell_language(Net& net) {
    const I18n& i18n = net.service<I18n>();
    net.entered.connect(net, [&](const Me&) { ask(net, "set_Language", i18n.lang()); });
    net.service<I18n>().changed.connect(net,
                                        [&, before = i18n.current(), base = i18n.lang()]() mutable {
                                            if (std::exchange(base, i18n.lang()) != base)
                                                ask(net, "set_Language", base);
                                            const bool was_extra = before != "ru" && before != "en";
                                            before = i18n.current();
                                            if (was_extra || before != base)
                                                ask(net, "_tr lang", before);
                                        });
}

}  // namespace kv
