#pragma once

#include <string>

namespace kv {

class I18n;

// What the login screen calls a world.
std::string world_label(int id);

// The names that worlds and the routes to them have elsewhere.
class ServerNames {
public:
    explicit ServerNames(const I18n& i18n) : i18n_(i18n) {}
    std::string full(int id) const;

private:
    const I18n& i18n_;
};

}  // namespace kv
