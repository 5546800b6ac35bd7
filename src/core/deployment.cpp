/*
 * Turns one settings file, and the key files it names, into a `Deployment`. Nothing here stops the
 * start: a missing or unreadable value becomes empty or leaves a default. The order counts at the
 * end, where the complete list of gateways decides whether the port, the certificate and the
 * extensions are taken from the file.
 */
#include "core/deployment.h"

#include <algorithm>

#include "engine/base/crypto.h"
#include "engine/base/log.h"
#include "engine/files/config_file.h"

namespace kv {
namespace {

bool is_this_machine(const GatewaySettings& gateway) {
    const auto loopback = [](const std::string& host) {
        return host.starts_with("127.") && host.find_first_not_of("0123456789.") == host.npos;
    };
    return loopback(gateway.primary) && std::ranges::all_of(gateway.backups, loopback);
}

}  // namespace

Deployment Deployment::read(const Files& files, const std::string& path, bool development) {
    ConfigFile file;
    if (file.read(files, path) == ConfigFile::Loaded::damaged)
        log::print("[config] {} has lines that can't be read; the others count", path);
    const auto key = [&](std::string_view name) { return file.get("keys", name).as_text(); };
    // Text that isn't hex ends up empty, just like a key that isn't there.
    const auto bytes = [&](std::string_view name) {
        return crypto::from_hex(key(name)).value_or(Bytes{});
    };
    // The labels are one list under one name and are told apart by position, so their order in the
    // file matters.
    const auto label = [&](std::string_view name, std::size_t index) {
        return file.get("keys", name)[index].as_text();
    };
    // The settings hold the path of a key file, not the key; at most 64 KiB of it are read.
    const auto pem = [&](std::string_view section, std::string_view name) {
        constexpr std::size_t LARGEST = 64 << 10;
        return files.read_text(file.get(section, name).as_text(), LARGEST);
    };

    Deployment read{
        .gateway = {.primary = file.get("gateway", "primary").as_text(),
                    .hmac_key = key("request_hmac"),
                    .access_token = key("access_token")},
        .channel = {.master = bytes("channel_master"),
                    .labels = {label("channel_labels", 0), label("channel_labels", 1),
                               label("channel_labels", 2), label("channel_labels", 3),
                               label("channel_labels", 4)}},
        .link = {.public_key_pem = pem("keys", "link_key_file"),
                 .labels = {label("link_labels", 0), label("link_labels", 1),
                            label("link_labels", 2), label("link_labels", 3)}},
        .container_key = bytes("containers"),
        .site = file.get("site", "domain").as_text(),
        .account_site = file.get("site", "accounts").as_text(),
        .frame_report_url = file.get("telemetry", "frames").as_text(),
        .guest = {file.get("guest", "login").as_text(), file.get("guest", "password").as_text()},
    };
    // These two have defaults, which are replaced only by a value of the same length. A missing,
    // misspelt or shortened key leaves the default in place.
    for (auto [name, known] :
         {std::pair{"login_key", &read.login_key}, {"game_key_tail", &read.game_key_tail}})
        if (Bytes own = bytes(name); own.size() == known->size()) *known = std::move(own);
    // Must come before the check below, which looks at the backups too: one remote backup is
    // enough to fail it.
    for (const Value& host : file.get("gateway", "backups").list())
        read.gateway.backups.push_back(host.as_text());
    // In other builds with remote gateways, these three keep their defaults even if the file sets
    // them. With no port in the file it is 443.
    if (development || is_this_machine(read.gateway)) {
        read.gateway.port = static_cast<int>(file.get("gateway", "port").as_int(443));
        read.gateway.trust_anchor = pem("gateway", "ca_file");
        read.gateway.extensions = file.get("gateway", "extensions").as_bool();
    }
    return read;
}

}  // namespace kv
