/*
 * Reads the sound emitters of a map square and ranks the ones a listener can hear. AmbientSquare
 * lists each emitter in the grid cells its radius may touch, so near() needs to look at just one
 * cell. ambient_candidates() scores what it finds there, drops the faint and sorts the rest, and
 * choose_ambients() takes the best from that order. Candidates point at emitters held by the
 * squares, so they must not outlive them.
 */
#include "sound/ambient_emitters.h"

#include <algorithm>
#include <functional>
#include <glm/geometric.hpp>
#include <optional>

namespace kv {
namespace {

// Compared with the score before any muffling by obstacles.
constexpr float WORTH_HEARING = 0.02f;

// None for a record that can't be meant: what the numbers are used for would go wrong later.
std::optional<AmbientEmitter> read_emitter(const Value& record, const Value& sounds) {
    enum { X, Y, Z, SOUND, RADIUS, VOLUME, PITCH, WHEN, CHANCE, FIELDS };
    const auto number = [&](std::size_t field) {
        // The clamp keeps huge values finite as floats.
        return static_cast<float>(std::clamp(record[field].as_real(), -1e9, 1e9));
    };
    const auto when = record[WHEN].as_int(-1);
    const auto sound = static_cast<std::size_t>(record[SOUND].as_int(-1));
    AmbientEmitter emitter{
        .at = {number(X), number(Y), number(Z)},
        .sound = sounds[sound].text(),
        .radius = number(RADIUS),
        .volume = number(VOLUME) / 255,
        .pitch = number(PITCH) / 64,
        .when = static_cast<AmbientEmitter::When>(when),
        .chance = number(CHANCE),
    };
    // A record needs exactly nine fields. The radius must be positive because ambient_score()
    // divides by it.
    if (record.list().size() != FIELDS || emitter.sound.empty() || emitter.radius <= 0 ||
        when < 0 || when > 3)
        return std::nullopt;
    return emitter;
}

bool sounds_now(AmbientEmitter::When when, const AmbientListener& listener) {
    using When = AmbientEmitter::When;
    // A swimmer hears only underwater emitters, and nobody else hears those.
    if (listener.swimming || when == When::under_water)
        return listener.swimming && when == When::under_water;
    // For what is neither constant nor underwater, the emitter's night flag must equal the
    // listener's, so a daytime one passes when it isn't night.
    return when == When::always || (when == When::by_night) == listener.night;
}

}  // namespace

float ambient_score(const AmbientEmitter& emitter, const AmbientListener& listener) {
    constexpr float NEAR = 350, FAR = 900;  // heights, between which another floor fades
    const float distance = glm::distance(emitter.at, listener.at);
    if (distance >= emitter.radius || !sounds_now(emitter.when, listener)) return 0;
    const float height = std::abs(emitter.at.z - listener.at.z);
    // Falls linearly with distance, then with height. Volume 0.8, radius 2000, distance 1000 and a
    // height of 625 give 0.8 * 0.5 * 0.5 = 0.2.
    return emitter.volume * (1 - distance / emitter.radius) *
           std::clamp((FAR - height) / (FAR - NEAR), 0.0f, 1.0f);
}

AmbientSquare::AmbientSquare(const Value& file, Square square) : square_(square) {
    for (const Value& record : file["o"].list())
        if (auto emitter = read_emitter(record, file["sounds"]))
            emitters_.push_back(std::move(*emitter));
    // Without emitters there is no grid, which near() checks for.
    if (emitters_.empty()) return;
    cells_.resize(SIDE * SIDE);
    for (int i = 0; i < std::ssize(emitters_); ++i) {
        // The reach is a box, so a cell may list emitters that are too far away; the distance
        // check in ambient_score() sorts them out.
        const Vec3 reach(emitters_[i].radius);
        const Cell first = cell_at(emitters_[i].at - reach),
                   last = cell_at(emitters_[i].at + reach);
        // Cuts the reach at the square's edges, as the grid has no cells beyond them.
        for (int y = std::max(first.y, 0); y <= std::min(last.y, SIDE - 1); ++y)
            for (int x = std::max(first.x, 0); x <= std::min(last.x, SIDE - 1); ++x)
                cells_[y * SIDE + x].push_back(i);
    }
}

AmbientSquare::Cell AmbientSquare::cell_at(Vec3 point) const {
    const auto index = [](float coordinate, int square) {
        const float cell = (coordinate - static_cast<float>(square) * Square::SIZE) / CELL;
        // Points outside end up at -1 or SIDE, which near() rejects. Clamping comes before the
        // cast because converting an oversized float to int is undefined, and floor keeps -0.5
        // from becoming cell 0.
        return static_cast<int>(std::floor(std::clamp(cell, -1.0f, static_cast<float>(SIDE))));
    };
    return {index(point.x, square_.x - 1 - Square::ORIGIN_X),
            index(point.y, square_.y - 1 - Square::ORIGIN_Y)};
}

std::span<const int> AmbientSquare::near(Vec3 point) const {
    const auto [x, y] = cell_at(point);
    const bool inside = x >= 0 && x < SIDE && y >= 0 && y < SIDE;
    if (!inside || cells_.empty()) return {};
    return cells_[y * SIDE + x];
}

std::vector<AmbientCandidate> ambient_candidates(const std::map<Square, AmbientSquare>& squares,
                                                 const AmbientListener& listener) {
    std::vector<AmbientCandidate> found;
    for (const auto& [square, record] : squares) {
        for (const int number : record.near(listener.at)) {
            const AmbientEmitter& emitter = record.emitters()[number];
            const float score = ambient_score(emitter, listener);
            if (score > WORTH_HEARING) found.push_back({{square, number}, score, &emitter});
        }
    }
    sort_by_score(found);
    return found;
}

void sort_by_score(std::vector<AmbientCandidate>& candidates) {
    // Stable, so equal scores keep their order and the choice between them doesn't flip from one
    // step to the next.
    std::ranges::stable_sort(candidates, std::greater(), &AmbientCandidate::score);
}

// Expects the best first. If the top three share a sound, the third is passed over and the next
// different one gets its place.
std::vector<AmbientCandidate> choose_ambients(std::span<const AmbientCandidate> sorted,
                                              std::size_t players) {
    constexpr int MOST_OF_ONE_SOUND = 2;
    std::vector<AmbientCandidate> chosen;
    for (const AmbientCandidate& candidate : sorted) {
        if (chosen.size() == players) break;
        const auto same = std::ranges::count(
            chosen, candidate.emitter->sound,
            [](const auto& c) -> const auto& { return c.emitter->sound; });
        if (same < MOST_OF_ONE_SOUND) chosen.push_back(candidate);
    }
    return chosen;
}

}  // namespace kv
