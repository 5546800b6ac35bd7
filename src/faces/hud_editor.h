#pragma once

namespace kv {

// Module "16_controls".
struct HudEditorFace {
    virtual void enter_edit() = 0;  // the player arranges the HUD

protected:
    ~HudEditorFace() = default;
};

}  // namespace kv
