#pragma once

#include <string>

#include "engine/ui/image_button.h"

namespace kv {

// Has the server withhold experience from the character, or give it again. The server never tells
// which it does, so the last choice is kept for each name.
class ExperienceLock : public ImageButton {
public:
    ExperienceLock();

    void set_character(const std::string& name);

private:
    void toggle();
    void show();

    std::string name_;
    bool locked_ = false;
};

}  // namespace kv
