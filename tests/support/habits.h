#pragma once

#include <string_view>
#include <vector>

#include "realm/scene.h"

namespace kv {

// Other servers tell the same as the realm, but in their own way. So does this scene:
//
//     RealmSession anna(with_habit("twice", realm::village()));
realm::Scene with_habit(std::string_view habit, realm::Scene scene);

std::vector<std::string_view> all_habits();

}  // namespace kv
