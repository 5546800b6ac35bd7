#pragma once

#include <string>

namespace kv {

// Module "75_macros".
struct MacrosFace {
    virtual bool exec_command(const std::string& line) = 0;  // "/sit"; false: there is no such one

protected:
    ~MacrosFace() = default;
};

}  // namespace kv
