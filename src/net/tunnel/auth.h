#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "core/deployment.h"

// The headers by which the gateway knows a client of ours. Any thread.
namespace kv::auth {

// The name of the first secret that the deployment lacks or that has a wrong form; null: none.
const char* unusable_key(const GatewaySettings& settings);

// None when a secret is missing or the clock is plainly wrong.
std::vector<std::pair<std::string, std::string>> build_headers(const GatewaySettings& settings,
                                                               const std::string& host,
                                                               const std::string& path,
                                                               std::int64_t unix_seconds);

// "" when a part does not have its form.
std::string sign_request(std::string_view host, std::string_view path, std::int64_t unix_seconds,
                         std::string_view nonce_hex, std::string_view key);

}  // namespace kv::auth
