#pragma once

#include <string>
#include <vector>

#include "engine/base/flow.h"

namespace kv {

// Reads the data tables ahead of need, so that no window and no fight waits for one. Begins when it
// enters the tree, and again when the language changes.
class DataPrefetch : public Node {
public:
    ~DataPrefetch() override;
    void ready() override;

private:
    struct Table {
        std::string path;
        bool large;
    };
    std::vector<Table> unread() const;  // in the order in which they are needed
    Flow run();
    Job read(std::vector<Table> tables);

    Job job_;
};

}  // namespace kv
