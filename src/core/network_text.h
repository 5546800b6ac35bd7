#pragma once

#include <string>

namespace kv {

class Process;

// What the device is connected by, for reports, as "Wi-Fi, VPN (tun0)".
std::string network_text(const Process& process);

enum class NetworkKind { unknown, wifi, mobile };
NetworkKind network_kind(const Process& process);

}  // namespace kv
