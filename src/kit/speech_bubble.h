#pragma once

#include <string_view>

#include "engine/scene/billboard.h"

namespace kv {

class Label3D;

// What a character has said last, above its name for a while.
class SpeechBubble : public Billboard {
public:
    SpeechBubble();

    static constexpr double SECONDS = 8;
    static constexpr int MOST_LINES = 3;

    // A new message takes the place of the old one. Blank ones show nothing.
    static void say(Node3D& character, std::string_view message, Colour colour = WHITE);

    const Label3D& text() const { return text_; }

    // Among others: that it takes, as `NamePlate::room`, and how far up it gives way.
    Rect room() const;
    void rise(float by);

private:
    void put(std::string_view message, Colour colour);
    bool draw(std::vector<Part>& parts) override;

    Label3D& text_;
    float usual_ = 0, risen_ = 0;  // of its middle, in metres
    Vec2 body_{0, 0};              // without the pointer below; in pixels of the text
    TexturePtr picture_;
    Timer life_;
};

}  // namespace kv
