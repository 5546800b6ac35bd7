/*
 * Queues missing files for a background task and moves what it has read into the store on the main
 * thread. A file stays in requested_ from fetch until collect stores it, and one task at a time
 * takes the whole queue. Results are handed over in arrivals_, under its mutex.
 */
#include "figures/figure_files.h"

#include <algorithm>

#include "engine/base/tree.h"

namespace kv {

FigureFiles::FigureFiles(const Node& from, std::string task)
    : look_(from.service<Appearance>()),
      workers_(from.service<Workers>()),
      task_name_(std::move(task)) {}

FigureFiles::~FigureFiles() { task_.stop(); }

bool FigureFiles::fetch(const std::vector<std::string>& files) {
    bool all = true;
    for (const std::string& file : files) {
        if (look_.is_cached(file)) continue;
        all = false;
        // The insertion fails for a file that is already on its way, so asking again in each frame
        // neither queues nor counts it twice.
        if (!requested_.insert(file).second) continue;
        queue_.push_back(file);
        ++total_;
    }
    start_task();
    return all;
}

bool FigureFiles::uploaded(const std::vector<std::string>& files) const {
    return std::ranges::all_of(files, [&](const auto& file) { return look_.is_uploaded(file); });
}

void FigureFiles::start_task() {
    if (!task_.done() || queue_.empty()) return;
    // The task holds its own share of the arrivals, and loads outside the lock so that collect
    // doesn't wait for a read.
    task_ = workers_.run(task_name_, Priority::normal,
                         [&look = look_, arrivals = arrivals_,
                          files = std::exchange(queue_, {})](const StopFlag& stop) {
                             for (const std::string& file : files) {
                                 if (stop.stopped()) return;
                                 auto loaded = look.load(file);
                                 std::lock_guard lock(arrivals->mutex);
                                 arrivals->files.emplace_back(file, std::move(loaded));
                             }
                         });
}

bool FigureFiles::collect() {
    Loaded loaded;
    {
        std::lock_guard lock(arrivals_->mutex);
        loaded.swap(arrivals_->files);
    }
    // What nobody asks for any more is kept all the same: it is here already.
    for (auto& [file, content] : loaded) {
        requested_.erase(file);
        look_.store(file, std::move(content));
    }
    start_task();
    return !loaded.empty();
}

float FigureFiles::progress() const {
    // Three waiting of four give 0.25; with nothing asked for, 0 / 1 makes it 1.
    return 1 - std::min(static_cast<float>(waiting()) / std::max(1.0f, static_cast<float>(total_)),
                        1.0f);
}

void FigureFiles::forget() {
    task_.stop();
    requested_.clear();
    queue_.clear();
    total_ = 0;
}

}  // namespace kv
