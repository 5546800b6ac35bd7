#include "core/address_mask.h"

#include <fmt/format.h>

#include "core/config.h"
#include "engine/base/text.h"

namespace kv {
namespace {

// Names under the usual domains, and those of our own servers wherever they are.
std::string host_pattern(const Config& config) {
    std::vector<std::string> own = config.deployment.gateway.backups;
    own.push_back(config.deployment.gateway.primary);
    for (const std::string& url : config.build.update_sources) own.push_back(host_of(url));
    own.push_back(host_of(config.update_url));

    std::string names;
    for (const std::string& host : own)
        if (!host.empty()) names += fmt::format("\\Q{}\\E|", host);
    return fmt::format("(?i)\\b(?:{}(?:[a-z0-9-]+\\.)+(?:net|com|org|ru|io|me))\\b", names);
}

}  // namespace

std::string host_of(std::string_view url) {
    const auto scheme = url.find("://");
    if (scheme != url.npos) url.remove_prefix(scheme + 3);
    url = url.substr(0, url.find_first_of("/?#"));
    // Before an "@" stands no site, but whatever somebody wants it to look like.
    url.remove_prefix(url.rfind('@') + 1);
    return std::string(url.substr(0, url.find(':', url.rfind(']') + 1)));  // [::1]:80
}

AddressMask::AddressMask(const Config& config)
    : site_(text::lower(config.deployment.site)), hosts_(host_pattern(config)) {}

std::string AddressMask::operator()(std::string_view text) const {
    static const Regex IP("\\b\\d{1,3}(?:\\.\\d{1,3}){3}\\b");
    const auto hide = [this](const Regex::Groups& host) {
        return text::lower(host[0]) == site_ ? host[0] : "адрес скрыт";  // untranslated
    };
    return IP.replace(hosts_.replace(text, hide), "IP скрыт");  // untranslated
}

}  // namespace kv
