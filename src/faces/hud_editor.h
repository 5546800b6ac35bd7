#pragma once

#include <string>

namespace kv {

struct HudEditorFace {
    static constexpr std::string_view MODULE = "16_controls";

    virtual void enter_edit() = 0;                         // the player arranges the HUD
    virtual void edit_element(const std::string& id) = 0;  // and this part of it first

protected:
    ~HudEditorFace() = default;
};

}  // namespace kv
