#pragma once

#include <vector>

#include "engine/render/canvas.h"

namespace kv {

class CanvasRenderer;
struct GpuTexture;

// What a control draws, besides the quads themselves.
struct CanvasRecord {
    // From this slot on the lane has to hold this page.
    struct Page {
        const GpuTexture* texture;
        int lane, slot;
        friend bool operator==(const Page&, const Page&) = default;
    };

    Rect bounds;
    std::vector<Page> pages;
    std::vector<TexturePtr> textures;  // everything on them
    std::vector<TexturePtr> awaited;   // without an image so far
};

// Where and how an item is shown in this frame. A change costs a few bytes and no draw call.
struct Placement {
    Transform2 transform;  // from the item's units to those of the screen
    Colour tint;
    Rect clip;  // on the screen, upright

    friend bool operator==(const Placement&, const Placement&) = default;
};

// What one control draws, kept on the graphics card until it is recorded again. Empty until then.
class CanvasItem {
public:
    CanvasItem() = default;
    CanvasItem(const CanvasItem&) = delete;
    ~CanvasItem();

    // A picture that it shows has arrived since, or the screen has other pixels: record it again.
    bool outdated() const;

private:
    friend class CanvasRenderer;

    // Slots in the table of quads.
    struct Run {
        int first = 0, count = 0;
        friend bool operator==(const Run&, const Run&) = default;
    };

    CanvasRenderer* renderer_ = nullptr;
    int place_ = -1;  // in the table of items
    Run run_;
    CanvasRecord record_;
    float density_ = 0;            // pixels in a unit when it was recorded
    mutable Placement placement_;  // as the card has it
};

}  // namespace kv
