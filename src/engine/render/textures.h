#pragma once

#include <deque>
#include <mutex>
#include <optional>

#include "engine/base/clock.h"
#include "engine/base/workers.h"
#include "engine/files/block_image.h"
#include "engine/render/atlas.h"

namespace kv {

// Where the pixels of a texture lie on the card.
struct TexturePlace {
    const GpuTexture* page;
    int lane;     // of the 2D shader
    Rect part;    // of the page, as shares from 0 to 1
    Vec2 pixels;  // of that part
    bool premultiplied;
};

// Brings textures to the card: at their first use, or a few in each frame. Main thread, except
// where noted.
class Textures {
public:
    Textures(Gpu& gpu, const Clock& clock) : gpu_(gpu), clock_(clock), atlas_(gpu) {}

    Atlas& atlas() { return atlas_; }

    // Nothing while its image is awaited.
    std::optional<TexturePlace> find(const Texture& texture);

    // --- the upload queue ---

    double budget_ms = 3;  // a frame; 40 behind a loading cover

    // Any thread. An empty image stands for one that failed: a small grey one takes its place.
    // Blocks are unpacked where the card doesn't read them. A worker waits here while too much is
    // under way.
    void deliver(std::shared_ptr<Texture> texture, TextureImage image);
    void deliver(std::shared_ptr<Texture> texture, Image image);
    // At least one piece, and more while the time lasts.
    void serve_queue(double milliseconds);
    void serve_queue() { serve_queue(budget_ms); }
    std::size_t queued() const;

private:
    struct Load {
        TextureImage levels;
        std::size_t level = 0;
        int row = 0;  // the first that has not gone up
    };
    struct Delivery {
        std::shared_ptr<Texture> texture;
        Vec2 size;  // before it was made to fit the card
        std::int64_t allowance = 0;
        Load load;
    };

    bool upload(const Texture& texture, Load& load);

    static constexpr std::int64_t GATE = 64 << 20;  // bytes

    Gpu& gpu_;
    const Clock& clock_;
    Atlas atlas_;
    int lanes_given_ = 0;

    Gate gate_{GATE};
    mutable std::mutex mutex_;  // guards queue_
    std::deque<Delivery> queue_;
};

}  // namespace kv
