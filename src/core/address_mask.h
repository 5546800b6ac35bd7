#pragma once

#include <string>
#include <string_view>

#include "engine/base/regex.h"

namespace kv {

class Config;

std::string host_of(std::string_view url);  // without its port

// Takes the addresses of servers and players out of what a player hands on. Whoever also cuts the
// text does so afterwards: half an address would stay. Any thread.
class AddressMask {
public:
    explicit AddressMask(const Config& config);

    std::string operator()(std::string_view text) const;

private:
    const std::string site_;  // may be named
    const Regex hosts_;
};

}  // namespace kv
