#pragma once

#include <cassert>
#include <optional>
#include <string>
#include <utility>

namespace kv {

struct Failure {
    std::string text;
};

// A value, or the reason why there is none: the form for bad data from files, servers and players.
template <class T>
class [[nodiscard]] Result {
public:
    Result(T value) : value_(std::move(value)) {}
    Result(Failure failure) : failure_(std::move(failure)) {}

    explicit operator bool() const { return value_.has_value(); }
    const T& operator*() const { return *value_; }
    T& operator*() { return *value_; }
    const T* operator->() const { return &*value_; }
    T* operator->() { return &*value_; }
    T value_or(T other) const { return value_.value_or(std::move(other)); }

    const std::string& error() const {
        assert(!value_);
        return failure_.text;
    }

private:
    std::optional<T> value_;
    Failure failure_;
};

}  // namespace kv
