#pragma once

#include <vector>

#include "engine/base/object.h"
#include "engine/ui/style.h"

namespace kv {

class Control;
class Engine;
class Node;
class UiStyle;

// Fits every control that enters the tree into the look in force, at the end of that frame: boxes
// of another look are built again, the flat boxes and the colours of a screen's own are adapted.
// Whoever changes boxes later asks for it again.
class UiRoyal : public Object {
public:
    UiRoyal(UiStyle& style, Engine& engine);

    void restyle(Control& control);
    void restyle_tree(Node& root);  // with everything below

    void adapt_flat(StyleBox& box);

private:
    void restyle(Control& control, Box slot);
    void restyle(Control& control, Tone tone);
    void restyle_waiting();

    UiStyle& style_;
    Engine& engine_;
    std::vector<Ref<Control>> waiting_;
};

}  // namespace kv
