#include "sampleworld/synth.h"

#include <algorithm>
#include <array>

namespace kv::sample {
namespace {

// What was put in comes out after some time.
class Delay {
public:
    Delay(int rate, float ms)
        : line_(static_cast<std::size_t>(ms * static_cast<float>(rate) / 1000)) {}

    float out() const { return line_[at_]; }
    void put(float in) {
        line_[at_] = in;
        if (++at_ == line_.size()) at_ = 0;
    }

private:
    std::vector<float> line_;
    std::size_t at_ = 0;
};

// Comes back again and again, each time softer and duller.
class Echo {
public:
    Echo(int rate, float ms) : delay_(rate, ms) {}

    float pass(float in) {
        constexpr float BACK = 0.8f, DULLNESS = 0.25f;
        const float out = delay_.out();
        dull_ = out + (dull_ - out) * DULLNESS;
        delay_.put(in + dull_ * BACK);
        return out;
    }

private:
    Delay delay_;
    float dull_ = 0;
};

// Makes a dense sound of single echoes.
class Blur {
public:
    Blur(int rate, float ms) : delay_(rate, ms) {}

    float pass(float in) {
        constexpr float SHARE = 0.6f;
        const float out = delay_.out() - SHARE * in;
        delay_.put(in + SHARE * out);
        return out;
    }

private:
    Delay delay_;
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
        std::array blurs{Blur(pcm_.rate, 5.1f + side), Blur(pcm_.rate, 1.7f + side * 0.4f)};
        for (std::int64_t i = 0; i < 2 * frames(); ++i) {
            const auto frame = static_cast<std::size_t>(i % frames()) * 2;
            const float in = (dry[frame] + dry[frame + 1]) / 2;
            float wet = 0;
            for (Echo& echo : echoes) wet += echo.pass(in);
            for (Blur& blur : blurs) wet = blur.pass(wet);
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
