#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/base/errand.h"
#include "engine/base/node.h"

namespace kv {

// Finds items by their names in the player's language. The names are collected by a worker, so the
// first search may have to wait.
class ItemSearch : public Node {
public:
    bool prepare();  // whether it can search now; ask again in a later frame

    // Kinds of items, the likeliest first. "#57" and "57" also find the item with that number.
    static constexpr std::size_t USUAL = 40;
    std::vector<std::int32_t> find(const std::string& query, std::size_t most = USUAL) const;

    void ready() override;

private:
    struct Name {
        std::int32_t id;
        std::string text;  // in lower case
    };
    using Names = std::vector<Name>;
    static Names collect(const std::string& table, const std::string& path);

    std::string path_;  // of the table with these names
    Names names_;
    std::unique_ptr<Errand<Names>> collecting_;
    std::string collected_path_;
};

// The text as the auction's server can take it: "-" for none.
std::string search_text(const std::string& typed);

}  // namespace kv
