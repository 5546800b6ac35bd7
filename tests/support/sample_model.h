#pragma once

#include <string>
#include <utility>
#include <vector>

#include "engine/base/bytes.h"

namespace kv {

// A binary glTF file: a column with a hat, 2 m high, on the bones "Bip01" and "Bip01 Head". Its
// clip "Nod" bends the upper half to the left within 1 s, "Bow" forward within 0.5 s. Texts of the
// description can be exchanged, to damage it.
Bytes sample_model(const std::vector<std::pair<std::string, std::string>>& exchanged = {});

}  // namespace kv
