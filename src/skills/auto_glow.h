#pragma once

#include "engine/render/canvas.h"

// Around what the program uses by itself: a frame that beats, with two sparks on their way.
namespace kv {

void draw_auto_glow(Canvas& canvas, const Rect& area, double seconds);
void draw_round_auto_glow(Canvas& canvas, Vec2 centre, float radius, double seconds);

}  // namespace kv
