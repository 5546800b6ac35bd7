#pragma once

#include "engine/render/programs.h"
#include "engine/render/view.h"

namespace kv {

// Works on the finished picture of a view: glow, soft distance, brightness and colours, and the
// step to another size.
class PictureEffects {
public:
    PictureEffects(Gpu& gpu, Programs& programs) : gpu_(gpu), programs_(programs) {}

    // What the programs read.
    struct Block {
        Vec4 adjust;  // brightness, contrast, saturation, 1 / gamma
        Vec4 blur;    // widest radius as a share of the height, where it begins, transition
        Vec4 lens;    // near, far, aspect; 1 for a premultiplied picture
    };
    static Block block_for(const View& view);
    static bool blurs(const View& view);  // what is far away, and reads the depth for it

    // The depth counts only where this blurs.
    void draw(View& view, const GpuTexture& scene, const GpuTexture* depth, const BufferPart& block,
              const GpuTarget& target);

private:
    void make_glow(View& view, const GpuTexture& scene, const BufferPart& block);
    void cover(const GpuTarget& target, const GpuProgram& program,
               std::initializer_list<const GpuTexture*> textures, const BufferPart& block);

    Gpu& gpu_;
    Programs& programs_;
    GpuProgram glow_across_, glow_down_;
    std::array<GpuProgram, 8> finish_;  // by effects
};

}  // namespace kv
