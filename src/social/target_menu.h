#pragma once

#include "engine/ui/containers.h"

namespace kv {

class Button;
class Party;

// A button beside the panel of a targeted player, and what one can do with him.
class TargetMenu : public Control {
public:
    explicit TargetMenu(Party& party);
    void place();  // each frame while there is a target
    void ready() override;

private:
    void add(const char* text, std::function<void(std::int32_t obj, const std::string& name)> act);

    Party& party_;
    Button* open_;
    Column* choices_;
    Button* store_;
    std::int32_t target_ = 0;
};

}  // namespace kv
