#pragma once

#include <memory>

#include "engine/render/canvas.h"

namespace kv {

class CanvasRenderer;
class Glyphs;
class Gpu;

// What one control draws, kept on the graphics card until it is recorded again. Empty until then.
class CanvasItem {
public:
    CanvasItem();
    ~CanvasItem();
    CanvasItem(CanvasItem&&) noexcept;
    CanvasItem& operator=(CanvasItem&&) noexcept;

    // A picture that it shows has arrived since, or the screen has other pixels: record it again.
    bool outdated() const;
};

// Where and how an item is shown in this frame. A change costs a few bytes and no draw call.
struct Placement {
    Transform2 transform;  // from the item's units to those of the screen
    Colour tint;
    Rect clip;  // on the screen, upright

    friend bool operator==(const Placement&, const Placement&) = default;
};

// Draws the interface. A frame is `begin`, `place` for every visible item in drawing order, `draw`.
// Main thread.
class CanvasRenderer {
public:
    CanvasRenderer(Gpu& gpu, Glyphs& glyphs);
    ~CanvasRenderer();

    // The screen in interface units and in pixels. Texts are made for these pixels.
    void set_screen(Vec2 size, Vec2 pixels);

    // Replaces what the item draws. The canvas is good until the next call of the renderer.
    //
    //     control.draw(renderer.record(control.item_));
    Canvas& record(CanvasItem& item);

    void begin();
    void place(const CanvasItem& item, const Placement& placement);
    void draw();
};

}  // namespace kv
