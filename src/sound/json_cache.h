#pragma once

#include <map>
#include <memory>
#include <string>

#include "engine/base/tree.h"
#include "engine/base/value.h"
#include "engine/files/files.h"

namespace kv {

// Parsed JSON files, kept from one scene to the next. A file is read again once its length differs.
class JsonCache {
public:
    explicit JsonCache(const Files& files) : files_(files) {}
    static JsonCache& of(Tree& tree);  // the program's

    std::shared_ptr<const Value> load(const std::string& path);  // null when there is nothing

private:
    struct Entry {
        std::uint64_t length;
        std::shared_ptr<const Value> value;
    };
    const Files& files_;
    std::map<std::string, Entry> entries_;
};

}  // namespace kv
