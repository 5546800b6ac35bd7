#pragma once

#include <span>
#include <vector>

#include "engine/render/frame_stream.h"
#include "engine/render/gpu_table.h"
#include "engine/render/picture_effects.h"
#include "engine/render/programs.h"
#include "engine/render/surface_shader.h"
#include "engine/render/textures.h"
#include "engine/render/view.h"

namespace kv {

// Draws views: the shadows of the sun, solid things by program and material, the sky, blended
// things from far to near, and the effects on the whole picture. Main thread.
class ViewRenderer {
public:
    ViewRenderer(Gpu& gpu, Textures& textures, Programs& programs);

    // All views of a frame at once: what they need goes up in one piece.
    void draw(std::span<View* const> views, double seconds);  // game time, below 3600
    // A view drawn in this frame, scaled to the target.
    void show(View& view, const GpuTarget& target);

    int objects() const { return objects_; }  // drawn by the last call, over all passes

private:
    struct Item {
        const Drawable* drawable;
        float fade = 1;
        float distance = 0;  // of its group
    };
    // Neighbours that one call draws.
    struct Batch {
        const Drawable* drawable;
        int variant;
        DrawState state;
        std::size_t at;  // of the first instance, in the stream
        int count;
    };
    struct Pass {
        View* view;
        bool shadows;
        std::size_t block_at;    // in the stream
        std::size_t first, end;  // batches
    };

    void resize(View& view);
    void prepare(View& view);
    surface_shader::ViewBlock block_for(const View& view);
    void collect(const View& view, std::span<const Plane> planes);
    void collect_casters(const View& view, std::span<const Plane> around);
    void sort_solid();
    void add_sky(View& view);
    void add_batches(std::span<const Item> items, int pass, std::span<const Plane> planes);
    int add_instances(const Item& item, bool skinned, std::span<const Plane> planes);
    float first_bone(const Pose& pose);
    void upload_bones();
    void run(const Pass& pass);
    void run(const Batch& batch, const Pass& pass);

    Gpu& gpu_;
    Textures& textures_;
    Programs& programs_;
    PictureEffects effects_;

    std::vector<Item> solid_, blended_;
    std::vector<std::pair<std::uint64_t, Item>> sorting_;  // room for `sort_solid`
    std::vector<Batch> batches_;
    std::vector<Pass> passes_;
    std::vector<Surroundings::Lamp> lamps_;
    FrameStream stream_;

    std::vector<Pose::Bone> bones_;
    std::array<GpuTexture, Gpu::FRAME_SLOTS> bone_tables_;
    std::int64_t drawing_ = 0;  // number of the call

    GpuTexture white_, no_shadows_;
    const std::shared_ptr<const Mesh> sky_mesh_;
    float seconds_ = 0;
    int objects_ = 0;
};

}  // namespace kv
