#pragma once

#include <cassert>
#include <functional>
#include <optional>
#include <string>
#include <utility>

#include "engine/base/workers.h"

namespace kv {

// One piece of work at a time for the pool, whose result the owner fetches when it is ready. The
// work ends before this object does, or never begins.
template <class T>
class Errand {
public:
    explicit Errand(Workers& workers) : workers_(workers) {}
    ~Errand() { job_.drop(); }
    Errand(const Errand&) = delete;
    Errand& operator=(const Errand&) = delete;

    bool running() const { return running_; }  // until the result has been taken

    void start(std::string description, std::function<T(StopFlag)> work) {
        assert(!running_);
        running_ = true;
        job_ =
            workers_.run(std::move(description), Priority::normal,
                         [this, work = std::move(work)](StopFlag stop) { result_ = work(stop); });
    }

    std::optional<T> take() {
        if (!running_ || !job_.done()) return std::nullopt;
        running_ = false;
        return std::exchange(result_, std::nullopt);
    }

private:
    Workers& workers_;
    std::optional<T> result_;
    Job job_;
    bool running_ = false;
};

}  // namespace kv
