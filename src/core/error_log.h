#pragma once

#include <deque>
#include <mutex>
#include <set>
#include <string>
#include <vector>

#include "engine/base/log.h"

namespace kv {

class AddressMask;

// Keeps the last errors of the program, without addresses. Any thread.
class ErrorLog {
public:
    static constexpr std::size_t MAX = 20, NEW_MAX = 12, LINE_MAX_LENGTH = 300;

    explicit ErrorLog(const AddressMask& mask);

    std::string text(std::size_t most = MAX) const;  // the last ones, a line each

    // Those that have not been taken yet; each text counts once, and only the first NEW_MAX of a
    // run.
    std::vector<std::string> take_new_errors();

private:
    void take(const log::Entry& entry);

    const AddressMask& mask_;
    mutable std::mutex mutex_;  // guards these
    std::deque<std::string> lines_;
    std::set<std::string> seen_;
    std::vector<std::string> new_;
    const log::Catcher catcher_;
};

// With the place in the code that reports it.
std::string describe(const log::Entry& entry);

}  // namespace kv
