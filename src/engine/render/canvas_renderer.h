#pragma once

#include <array>
#include <memory>
#include <vector>

#include "engine/render/canvas_item.h"
#include "engine/render/canvas_recorder.h"
#include "engine/render/programs.h"
#include "engine/render/spans.h"

namespace kv {

// Draws the interface. A frame is `begin`, `place` for every visible item in drawing order, `end`;
// an unchanged one uploads nothing. Main thread; outlives its items.
class CanvasRenderer {
public:
    CanvasRenderer(Gpu& gpu, Textures& textures, Programs& programs, Glyphs& glyphs);

    // Replaces what the item draws. The canvas is good until the next call of the renderer.
    //
    //     control.draw(renderer.record(control.item_));
    Canvas& record(CanvasItem& item);

    // The size of the screen in interface units and in pixels.
    void begin(Vec2 size, Vec2 pixels);
    void place(const CanvasItem& item, const Placement& placement);
    bool end();  // whether anything lies elsewhere than in the last frame

    // What the last frame shows, in drawing order: for tests.
    struct Shown {
        const CanvasItem* item;
        Rect area;  // on the screen, clipped
        Colour colour;
        bool picture;  // a letter is one too
    };
    std::vector<Shown> shown() const;

private:
    friend class CanvasItem;
    using Run = CanvasItem::Run;

    struct Placed {
        const CanvasItem* item;
        Run run;
        friend bool operator==(const Placed&, const Placed&) = default;
    };
    // Neighbours in drawing order whose pictures fit into the lanes.
    struct Batch {
        int first = 0;  // index
        std::array<const GpuTexture*, canvas_shader::LANES> lanes{};
    };

    void finish_record();
    void release(CanvasItem& item);
    int take_place();
    int take_slots(int count);
    void update_order();
    void add_to_batches(const Placed& placed);
    void upload_indices();

    Gpu& gpu_;
    Programs& programs_;
    Glyphs& glyphs_;
    CanvasRecorder recorder_;
    CanvasItem* recording_ = nullptr;
    float density_ = 1;  // pixels in a unit

    GpuTable quads_, items_;
    Spans slots_;                   // of quads_
    std::vector<int> free_places_;  // in items_
    int places_ = 0;

    std::vector<Placed> placed_, last_placed_;
    bool moved_ = false;          // an item, in this frame
    bool pages_changed_ = false;  // of any item since the last frame
    std::vector<Batch> batches_;
    std::vector<std::uint32_t> indices_, last_indices_;
    int index_count_ = 0;
    GpuBuffer index_buffer_, screen_buffer_;
    Vec4 screen_{0};  // as the shader has it
    GpuProgram program_;
};

}  // namespace kv
