#pragma once

#include <map>

namespace kv {

// Hands out pieces of a line, and joins what comes back.
class Spans {
public:
    explicit Spans(int length = 0) { grow(length); }

    int length() const { return length_; }
    void grow(int by);

    int take(int length);  // the start, or -1 when no free piece is long enough
    void give_back(int start, int length);

private:
    std::map<int, int> free_;  // length by start
    int length_ = 0;
};

}  // namespace kv
