#include "engine/audio/mixer.h"

#include <algorithm>
#include <cmath>

namespace kv {
namespace {

// A smooth curve through four neighbours, between the second and the third.
float between(float a, float b, float c, float d, float t) {
    return b + 0.5f * t * (c - a + t * (2 * a - 5 * b + 4 * c - d + t * (3 * (b - c) + d - a)));
}

constexpr double ONE_FRAME = 4'294'967'296;  // of a phase

// Adds the frames from `phase` on and returns where it has come to. The gains change by frame.
template <int WIDTH>
std::uint64_t resample(const float* in, std::uint64_t phase, std::uint64_t step, Gains gains,
                       Gains change, std::span<float> out) {
    for (std::size_t i = 0; i < out.size(); i += 2, phase += step) {
        const float* p = in + (phase >> 32) * WIDTH;
        // 31 bits, since only signed numbers are quickly converted.
        const auto fraction = static_cast<std::int32_t>((phase & 0xffff'ffff) >> 1);
        const float t = static_cast<float>(fraction) * static_cast<float>(2 / ONE_FRAME);
        const float l = between(p[0], p[WIDTH], p[2 * WIDTH], p[3 * WIDTH], t);
        const float r = WIDTH == 1 ? l : between(p[1], p[3], p[5], p[7], t);
        out[i] += l * gains.left;
        out[i + 1] += r * gains.right;
        gains.left += change.left;
        gains.right += change.right;
    }
    return phase;
}

}  // namespace

void Mixer::add(Playback& playback) {
    playback.next = new_;
    while (!new_.compare_exchange_weak(playback.next, &playback)) {
    }
}

void Mixer::take_new() {
    Playback* playback = new_.exchange(nullptr);
    while (playback) {
        Playback* const next = playback->next;
        playback->next = playing_;
        playing_ = playback;
        playback = next;
    }
}

void Mixer::mix(std::span<float> out) {
    take_new();
    do {
        const auto block = out.first(std::min<std::size_t>(out.size(), 2 * BLOCK));
        mix_block(block);
        out = out.subspan(block.size());
    } while (!out.empty());
}

void Mixer::mix_block(std::span<float> out) {
    std::ranges::fill(out, 0.0f);
    for (Playback** link = &playing_; *link;) {
        Playback& playback = **link;
        if (add_to(out, playback)) {
            link = &playback.next;
            continue;
        }
        *link = playback.next;
        playback.over = true;  // from here on it may be gone
    }
    limit(out);
}

// Puts the next frames behind those of the window, and silence behind the last one.
std::optional<int> Mixer::fetch(Playback& playback, int width, int count) {
    const int kept = Playback::WINDOW * width;
    std::copy_n(playback.window.data(), kept, frames_.data());
    float* const start = frames_.data() + kept;
    const auto got = playback.source->read(start, count);
    if (!got) return got;
    if (playback.channels > width)
        for (int i = 0; i < *got; ++i) start[i] = (start[2 * i] + start[2 * i + 1]) / 2;
    std::fill(start + *got * width, start + count * width, 0.0f);
    return got;
}

bool Mixer::add_to(std::span<float> out, Playback& playback) {
    const bool stop = playback.stop;
    const auto ramp = std::min<std::size_t>(RAMP, out.size() / 2);
    if (ramp == 0) return !stop;
    if (stop) out = out.first(2 * ramp);

    const auto step =
        static_cast<std::uint64_t>(std::min<double>(playback.step, MOST_STEP) * ONE_FRAME);
    const int fresh = static_cast<int>((playback.phase + out.size() / 2 * step) >> 32);
    const int width = playback.channels == 2 && !playback.folded ? 2 : 1;
    const auto got = fetch(playback, width, fresh);
    if (!got) {
        playback.gains = {};  // so it comes back softly
        return !stop;
    }
    if (*got == 0 && fresh > 0) return false;

    const auto add = width == 2 ? resample<2> : resample<1>;
    const Gains from = playback.gains;
    const Gains to = stop ? Gains{} : Gains{playback.left, playback.right};
    const Gains change{(to.left - from.left) / ramp, (to.right - from.right) / ramp};
    auto phase = add(frames_.data(), playback.phase, step, from, change, out.first(2 * ramp));
    phase = add(frames_.data(), phase, step, to, {}, out.subspan(2 * ramp));

    playback.gains = to;
    playback.phase = phase & 0xffff'ffff;
    std::copy_n(frames_.data() + fresh * width, Playback::WINDOW * width, playback.window.data());
    playback.played += *got;
    return !stop;
}

// Too loud a sum is turned down at once and comes back by 20 dB a second.
void Mixer::limit(std::span<float> out) {
    constexpr float LOUDEST = 0.99f;
    constexpr float RECOVERY = 1.000048f;  // a frame
    for (std::size_t i = 0; i < out.size(); i += 2) {
        const float peak = std::max(std::abs(out[i]), std::abs(out[i + 1]));
        level_ = std::min(1.0f, level_ * RECOVERY);
        if (peak * level_ > LOUDEST) level_ = LOUDEST / peak;
        out[i] *= level_;
        out[i + 1] *= level_;
    }
}

}  // namespace kv
