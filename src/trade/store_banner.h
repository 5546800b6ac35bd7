#pragma once

#include "engine/scene/billboard.h"

namespace kv {

class Label3D;
struct Actor;

// What a player's store is about, above him or his chest. Can be read from afar.
class StoreBanner : public Billboard {
public:
    StoreBanner();

    void set_text(const std::string& text, Colour colour);
    void stand_on(const Actor& owner, float chest_top);  // chests are lower than their sellers

    void update(double dt) override;

private:
    bool draw(std::vector<Part>& parts) override;

    Label3D& text_;
    Vec2 size_{0, 0};
    TexturePtr ground_;
};

}  // namespace kv
