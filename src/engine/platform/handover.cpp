#include "engine/platform/handover.h"

#include <unistd.h>

#include <algorithm>
#include <cstdlib>

#include "engine/base/numbers.h"

namespace kv {
namespace {

// Names the end of a pipe to read from.
constexpr const char* PIPE = "KORVANE_HANDOVER";
constexpr std::size_t MOST = 4096;  // fits into any pipe while nobody reads

}  // namespace

void hand_over(std::string_view text) {
    int ends[2];
    if (text.empty() || text.size() > MOST || ::pipe(ends) != 0) return;
    if (::write(ends[1], text.data(), text.size()) == std::ssize(text))
        setenv(PIPE, std::to_string(ends[0]).c_str(), 1);
    ::close(ends[1]);
}

std::string handed_over() {
    const char* named = std::getenv(PIPE);
    const int end = static_cast<int>(strict_int(named ? named : "").value_or(-1));
    unsetenv(PIPE);
    if (end < 0) return {};
    std::string text(MOST, 0);
    text.resize(std::max<ssize_t>(::read(end, text.data(), text.size()), 0));
    ::close(end);
    return text;
}

}  // namespace kv
