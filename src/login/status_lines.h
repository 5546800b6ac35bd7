#pragma once

#include "engine/ui/containers.h"

namespace kv {

class LoginRoad;

// How the login goes, and once it has gone wrong the offer to write to support.
class StatusLines : public Column {
public:
    explicit StatusLines(LoginRoad& road);

private:
    void copy_log();

    LoginRoad& road_;
};

}  // namespace kv
