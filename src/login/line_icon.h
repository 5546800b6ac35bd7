#pragma once

#include "engine/ui/control.h"

namespace kv {

// A line drawing in the middle of its control.
class LineIcon : public Control {
public:
    enum Kind : std::uint8_t {
        USER,
        USERS,
        LOCK,
        EYE,
        EYE_OFF,
        TRASH,
        DOOR,
        REFRESH,
        GEAR,
        HELP,
        DOT,
        ORNAMENT_LEFT,  // of a title
        ORNAMENT_RIGHT,
        LINE,
    };
    // With a size of 0 it takes what its container has for it.
    LineIcon(Kind kind, Colour colour, float size = 28);

    void set(Kind kind, Colour colour);
    Kind kind() const { return kind_; }
    void draw(Canvas& canvas) override;

private:
    Kind kind_;
    Colour colour_;
};

}  // namespace kv
