#pragma once

#include "engine/scene/billboard.h"

namespace kv {

class Label3D;
struct Actor;

// What a player's store is about, above him or his chest.
class StoreBanner : public Billboard {
public:
    StoreBanner();

    static constexpr Sight SIGHT{.end = 25, .margin = 1};

    void set_text(const std::string& text, Colour colour);
    void stand_on(const Actor& owner, float chest_top);  // chests are lower than their sellers

    // From wherever one looks it is as large: the size in a picture one metre before the eye.
    Vec2 seen_size() const;
    void rise(float away, float lift, double dt);  // so far from the eye; `lift` is in that picture

private:
    bool draw(std::vector<Part>& parts) override;

    Label3D& text_;
    Vec2 size_{0, 0};
    float lift_ = 0;
    TexturePtr ground_;
};

}  // namespace kv
