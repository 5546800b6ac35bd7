#pragma once

#include <string>

namespace kv {

// Module "16_controls".
struct HudEditorFace {
    virtual void enter_edit() = 0;                         // the player arranges the HUD
    virtual void edit_element(const std::string& id) = 0;  // and this part of it first

protected:
    ~HudEditorFace() = default;
};

}  // namespace kv
