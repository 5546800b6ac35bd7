#pragma once

#include <string>
#include <string_view>

namespace kv {

// What the "action" of a link or button asks for.
struct PageRequest {
    enum class Kind : std::uint8_t { bypass, link, url };  // two requests to the server, a website
    Kind kind;
    std::string value;
    friend bool operator==(const PageRequest&, const PageRequest&) = default;
};
PageRequest request_of(std::string_view action);

// The command "user_mfarm", which is never sent.
bool is_farm_action(std::string_view action);

// The address of a website that may be opened; "" for anything else.
std::string safe_url(std::string_view url);

}  // namespace kv
