#pragma once

#include <cstdint>
#include <vector>

#include "engine/base/chance.h"
#include "engine/ui/control.h"

namespace kv {

// Small pictures that rise, fall or drift for a while, drawn at once.
class Particles : public Control {
public:
    template <class T>
    struct Range {
        T from, to;
    };
    struct Form {
        TexturePtr texture;
        Rect source;        // in the control: where they appear
        float rate = 10;    // a second
        Range<float> life;  // seconds
        Range<float> size;
        Range<Vec2> velocity;             // units a second
        Vec2 acceleration{0, 0};          // units a second, each second
        std::vector<Colour> ramp{WHITE};  // evenly over a life; clear ends fade in and out
        bool adds = false;                // light to what lies below, instead of covering it
    };
    explicit Particles(Form form, std::uint64_t seed = 1);

    void enter() override { set_updating(true); }
    void update(double dt) override;
    void prerun(double seconds) { update(seconds); }  // so that the first frame is full
    std::size_t count() const { return particles_.size(); }

    void draw(Canvas& canvas) override;

private:
    struct Particle {
        Vec2 start, velocity;
        float size, life, age;
    };
    void appear(float age);
    Colour colour(float share) const;  // of a life

    Form form_;
    Chance chance_;
    double next_ = 0;  // seconds until another one appears
    std::vector<Particle> particles_;
};

}  // namespace kv
