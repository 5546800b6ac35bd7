#pragma once

#include <string>

#include "core/tables.h"
#include "engine/base/bytes.h"

namespace kv {

// What places in the world are called. Main thread.
class ZoneNames {
public:
    explicit ZoneNames(Tables& tables, std::string catalogue = "app:/bundle/zone_names.txt")
        : tables_(tables), catalogue_(std::move(catalogue)) {}

    // Server coordinates; these themselves where no name is known.
    std::string at(int x, int y, int z);

private:
    Tables& tables_;
    const std::string catalogue_;
    std::string square_;  // whose grid is at hand
    Bytes grid_;          // the zone of each cell; empty without one
};

}  // namespace kv
