#pragma once

#include <memory>
#include <mutex>
#include <set>
#include <string>
#include <vector>

#include "engine/base/workers.h"
#include "figures/appearance.h"

namespace kv {

class Node;

// Reads the files of figures off the main thread, one batch after the other, and stores them where
// figures are built. Main thread.
class FigureFiles {
public:
    FigureFiles(const Node& from, std::string task);
    ~FigureFiles();

    bool fetch(const std::vector<std::string>& files);  // true: all are there. Else they will come
    bool uploaded(const std::vector<std::string>& files) const;  // with all their pictures
    bool collect();                                              // in each frame; whether any came

    int waiting() const { return static_cast<int>(requested_.size()); }
    float progress() const;  // from 0 to 1, of all that were asked for since the count began
    void begin_count() { total_ = waiting(); }
    void forget();  // nobody needs them any more

private:
    using Loaded = std::vector<std::pair<std::string, Appearance::File>>;

    void start_task();

    Appearance& look_;
    Workers& workers_;
    const std::string task_name_;
    std::set<std::string> requested_;
    std::vector<std::string> queue_;  // not handed to the task yet
    struct Arrivals {
        std::mutex mutex;
        Loaded files;
    };
    const std::shared_ptr<Arrivals> arrivals_ = std::make_shared<Arrivals>();  // the task's, too
    Job task_;
    int total_ = 0;
};

}  // namespace kv
