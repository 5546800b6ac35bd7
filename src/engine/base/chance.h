#pragma once

#include <cstdint>
#include <random>

namespace kv {

// The game's dice; what must stay secret comes from `crypto::random_bytes`. Main thread.
class Chance {
public:
    void seed(std::uint64_t seed) { source_.seed(seed); }

    double real(double from, double to) {  // without `to`
        return std::uniform_real_distribution(from, to)(source_);
    }
    std::int64_t whole(std::int64_t from, std::int64_t to) {  // with `to`
        return std::uniform_int_distribution(from, to)(source_);
    }

private:
    std::mt19937_64 source_{std::random_device{}()};
};

}  // namespace kv
