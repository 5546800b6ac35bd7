#include "sampleworld/synth.h"

#include <algorithm>
#include <array>

namespace kv::sample {
namespace {

// Gives back what it was given some time ago, and again and again, each time softer and duller.
class Echo {
public:
    Echo(int rate, float ms)
        : line_(static_cast<std::size_t>(ms * static_cast<float>(rate) / 1000)) {}

    float pass(float in) {
        constexpr float BACK = 0.8f, DULLNESS = 0.35f;
        float& cell = line_[at_];
        if (++at_ == line_.size()) at_ = 0;
        const float out = cell;
        dull_ = out + (dull_ - out) * DULLNESS;
        cell = in + dull_ * BACK;
        return out;
    }

private:
    std::vector<float> line_;
    std::size_t at_ = 0;
    float dull_ = 0;
};

}  // namespace

// Goes round twice: the second time the echoes of the end sound at the start.
void Tape::add_hall(float share) {
    constexpr std::array MS{31.3f, 37.9f, 41.7f, 47.3f, 53.9f};
    const std::vector<float> dry = pcm_.samples;
    for (int side = 0; side < 2; ++side) {
        std::vector<Echo> echoes;
        for (const float ms : MS)
            echoes.emplace_back(pcm_.rate, ms + static_cast<float>(side) * 0.9f);
        for (std::int64_t i = 0; i < 2 * frames(); ++i) {
            const auto frame = static_cast<std::size_t>(i % frames()) * 2;
            const float in = (dry[frame] + dry[frame + 1]) / 2;
            float wet = 0;
            for (Echo& echo : echoes) wet += echo.pass(in);
            if (i >= frames()) at(i, side) += wet * share / MS.size();
        }
    }
}

void Tape::level(float peak) {
    float loudest = 1e-6f;
    for (const float sample : pcm_.samples) loudest = std::max(loudest, std::abs(sample));
    for (float& sample : pcm_.samples) sample *= peak / loudest;
}

}  // namespace kv::sample
