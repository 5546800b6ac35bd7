#pragma once

#include <string>

namespace kv {

struct MacrosFace {
    static constexpr std::string_view MODULE = "75_macros";

    virtual bool exec_command(const std::string& line) = 0;  // "/sit"; false: there is no such one

protected:
    ~MacrosFace() = default;
};

}  // namespace kv
