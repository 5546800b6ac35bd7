/*
 * Describes the device's connection in words and derives its kind from those words. `network_text`
 * goes through the network interfaces, sorts them by the start of their names and prefers what the
 * system itself reports as the active connection, if it reports one. `network_kind` then reads
 * only the beginning of that text, so the wording and the order of its parts are more than
 * decoration.
 */
#include "core/network_text.h"

#include <fmt/ranges.h>

#include <algorithm>
#include <array>

#include "engine/base/text.h"
#include "engine/platform/process.h"

namespace kv {
namespace {

struct Link {
    std::string_view start;                   // of its name
    NetworkKind kind = NetworkKind::unknown;  // a VPN's
};
// Names are compared from their start, so "tun" does not catch "utun0". Entries without a kind are
// VPNs.
constexpr std::array LINKS{Link{"en0", NetworkKind::wifi},
                           Link{"wlan", NetworkKind::wifi},
                           Link{"pdp_ip", NetworkKind::mobile},
                           Link{"rmnet", NetworkKind::mobile},
                           Link{"ccmni", NetworkKind::mobile},
                           Link{"utun"},
                           Link{"ipsec"},
                           Link{"ppp"},
                           Link{"tun"},
                           Link{"tap"},
                           Link{"wg"}};

// Loopback and link-local addresses reach nothing beyond the device or its own link. A tunnel with
// only an "fe80" address is therefore not reported as a VPN.
bool leads_out(const std::string& address) {
    constexpr std::array LOCAL{"fe80", "169.254.", "127."};
    return address != "::1" &&
           std::ranges::none_of(LOCAL, [&](auto start) { return address.starts_with(start); });
}

std::string describe(const Connectivity& active) {
    if (active.type.empty()) return "нет активной сети";  // untranslated
    return fmt::format("{} {}, подключена: {}", active.type, active.subtype, active.connected);
}

}  // namespace

std::string network_text(const Process& process) {
    bool wifi = false, mobile = false;
    std::vector<std::string> vpns;
    for (const auto& [name, addresses] : process.network_interfaces()) {
        const std::string folded = text::lower(name);
        const auto link = std::ranges::find_if(
            LINKS, [&](const Link& known) { return folded.starts_with(known.start); });
        // An interface without addresses is passed over too, since none of them leads out.
        if (link == LINKS.end() || std::ranges::none_of(addresses, leads_out)) continue;
        wifi |= link->kind == NetworkKind::wifi;
        mobile |= link->kind == NetworkKind::mobile;
        if (link->kind == NetworkKind::unknown) vpns.push_back(name);
    }

    std::vector<std::string> parts;
    if (const auto active = process.connectivity()) {
        parts.push_back(describe(*active));
    } else {
        if (wifi) parts.push_back("Wi-Fi");
        if (mobile) parts.push_back("сотовая");  // untranslated
    }
    if (!vpns.empty()) parts.push_back(fmt::format("VPN ({})", fmt::join(vpns, ", ")));
    if (parts.empty()) return "нет данных";  // untranslated
    return fmt::format("{}", fmt::join(parts, ", "));
}

NetworkKind network_kind(const Process& process) {
    const std::string text = text::upper(network_text(process));
    const auto starts = [&](const char* word) { return text.starts_with(word); };
    // These words must match what `network_text` puts first; change them together. With Wi-Fi and
    // mobile both up and no answer from the system, Wi-Fi stands first and wins. A VPN alone is
    // unknown.
    if (starts("MOBILE") || starts("СОТОВАЯ")) return NetworkKind::mobile;  // untranslated
    return starts("WIFI") || starts("WI-FI") ? NetworkKind::wifi : NetworkKind::unknown;
}

}  // namespace kv
