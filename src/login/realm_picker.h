#pragma once

#include <string>

#include "engine/ui/containers.h"

namespace kv {

class LoginRoad;

// All realms side by side, to choose one.
class RealmPicker : public Column {
public:
    explicit RealmPicker(LoginRoad& road);

    void open(const std::string& chosen);

    Signal<const std::string&> picked;  // id of the realm

private:
    Row* cards_;
};

}  // namespace kv
