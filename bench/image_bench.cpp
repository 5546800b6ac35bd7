/*
 * Times PNG encoding at level 1 of a generated picture whose hills, grain and flat panel give the
 * encoder both uneven and uniform areas.
 */
#include <benchmark/benchmark.h>

#include <cmath>

#include "engine/files/image_codec.h"

namespace kv {
namespace {

// Like a view of the world: soft hills with grain under flat panels.
Image screenshot() {
    Image image(1280, 720);
    std::uint32_t grain = 1;
    for (int y = 0; y < image.height(); ++y)
        for (int x = 0; x < image.width(); ++x) {
            grain = grain * 1664525 + 1013904223;
            const float hill = 0.5f + 0.3f * std::sin(static_cast<float>(x) / 90) *
                                          std::cos(static_cast<float>(y) / 70);
            // hill lies between 0.2 and 0.8 and the grain adds at most 255 / 4096, about 0.06, so
            // light stays below 1 and no colour is cut off.
            const float light = hill + static_cast<float>(grain >> 24) / 4096;
            image.set(x, y, {light * 0.8f, light, light * 0.6f, 1});
        }
    image.fill({40, 40, 400, 500}, Colour::hex(0x17181e));
    return image;
}

void encode(benchmark::State& state) {
    const Image image = screenshot();
    for (auto _ : state) benchmark::DoNotOptimize(encode_png(image, 1));
}
BENCHMARK(encode)->Name("png/1280 x 720 at level 1 (limit 120 ms)");

}  // namespace
}  // namespace kv
