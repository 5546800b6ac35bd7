/*
 * Collects the drawing calls for one canvas item as cells for the table of quads, together with a
 * record of what the item needs besides them. The renderer calls start with the item's place,
 * hands the recorder out as a canvas, and later copies the cells and compares the pages before
 * finish takes the record away. The renderer has one recorder for its items, so cells and record
 * belong to a single item at a time.
 */
#pragma once

#include <vector>

#include "engine/render/canvas_item.h"
#include "engine/render/canvas_shader.h"
#include "engine/render/gpu_table.h"
#include "engine/render/text_canvas.h"
#include "engine/render/textures.h"

namespace kv {

// Turns drawing into quads for the 2D shader.
class CanvasRecorder : public TextCanvas {
public:
    CanvasRecorder(Textures& textures, Glyphs& glyphs) : TextCanvas(glyphs), textures_(textures) {}

    // `item` is a place in the shader's table of items, `pixel` the size of one in units.
    void start(int item, float pixel);
    const std::vector<GpuTable::Cell>& cells() const { return cells_; }  // of whole slots
    const CanvasRecord& record() const { return record_; }
    // Takes the record and leaves the other's memory for the next one.
    void finish(CanvasRecord& record);

    void box(const Rect& area, const BoxShape& shape) override;
    void dashed_frame(const Rect& area, Colour colour, float width, float dash) override;
    void line(std::span<const Vec2> points, Colour colour, float width, bool closed) override;
    void disc(Vec2 centre, float radius, Colour colour) override;
    void arc(Vec2 centre, float radius, float from, float to, Colour colour, float width,
             int segments) override;
    void polygon(std::span<const Vec2> points, Colour colour) override;
    void texture(const TexturePtr& texture, const Rect& area, Colour tint) override;
    void light(const TexturePtr& texture, const Rect& area, Colour tint) override;
    void texture_part(const TexturePtr& texture, const Rect& part, const Rect& area,
                      Colour tint) override;
    void nine_patch(const TexturePtr& texture, const Sides& margins, const Rect& area,
                    Colour tint) override;
    void textured_polygon(const TexturePtr& texture, std::span<const Vec2> points,
                          std::span<const Vec2> coordinates, Colour tint) override;

private:
    // Bit 0 of a corner's index is its column and bit 1 its row, as the vertex shader splits
    // gl_VertexID.
    struct Corner {
        Vec2 at;
        Vec2 coordinates{0, 0};
    };
    using Corners = std::array<Corner, 4>;  // two rows of two

    std::optional<TexturePlace> find(const TexturePtr& texture);
    void add(canvas_shader::Kind kind, const TexturePlace* place, std::uint32_t size, Colour colour,
             GpuTable::Cell second, GpuTable::Cell third);
    // The low three bits of the first cell's x must be 0, as the shader reads them as the kind of
    // a separate slot.
    void add_more(GpuTable::Cell first, GpuTable::Cell second, GpuTable::Cell third);
    void add_picture(const TexturePlace& place, const Rect& part, const Rect& area, Colour tint);
    // The sign of `away` matters: 2 puts the corners of a row at 0 and 2 from the middle of the
    // width, -2 puts them at -2 and 2, so one quad spans both edges.
    void add_shape(const Corners& corners, const TexturePlace* place, Colour colour,
                   float half_width, float away);
    void fill(std::span<const Vec2> points, std::span<const Vec2> coordinates,
              const TexturePlace* place, Colour colour);
    void cover(const Rect& area);

    Textures& textures_;
    std::vector<GpuTable::Cell> cells_;
    CanvasRecord record_;
    // The renderer skips an item whose recorded bounds miss the clip, so drawing left out of them
    // could vanish at the edge.
    Vec2 least_{0}, most_{0};  // bounds so far
    int item_ = 0;
    bool light_ = false;  // what is being added
    float pixel_ = 1;
};

}  // namespace kv
