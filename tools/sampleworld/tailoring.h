#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "engine/base/bytes.h"
#include "sampleworld/stuff.h"

// Pictures of clothes: belts, laces, seams and borders that no mesh has.
namespace kv::sample {

// The pieces of the picture, each for another part of a figure. Trunk and skirt go once around it,
// the front in the middle; of sleeves, legs and the shafts of boots one sees the same from both
// sides, from the front (left) to the back.
namespace fabric {
extern const Grain TRUNK, SKIRT, SLEEVE, LEG, SHAFT;
extern const Grain CLOTH;  // with folds only
extern const Grain BARE;   // white
}  // namespace fabric

using Svg = std::string;

struct SuitDrawing {
    Svg trunk, skirt;        // 256 wide, 144 and 112 high, as one sees them
    Svg sleeve, leg, shaft;  // 96 wide, 144, 144 and 112 high
};
Bytes picture_of(const SuitDrawing& drawing);  // as PNG, in folds

// --- parts of a drawing; colours have six digits ---

Svg area(std::string_view colour, std::string_view path, float opacity = 1);
Svg line(std::string_view colour, float thick, std::string_view path, float opacity = 1);
Svg band(std::string_view colour, float top, float bottom, float opacity = 1);
Svg all(std::string_view colour);
Svg both(const Svg& side);  // and mirrored at the middle of the front
Svg row(int count, float from, float apart, const std::function<Svg(float)>& each);
Svg laces(std::string_view colour, float top, float bottom, float half);
Svg belt(std::string_view leather, std::string_view metal, float top, float bottom);

}  // namespace kv::sample
