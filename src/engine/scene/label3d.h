#pragma once

#include <string>

#include "engine/render/fonts.h"
#include "engine/scene/billboard.h"

namespace kv {

// Text in the world, as it stands: nobody translates it. Its middle lies at its place.
class Label3D : public Billboard {
public:
    struct Look {
        TextStyle text{.size = 28};  // in pixels of the font
        float pixel = 0.0025f;       // scene units to each of them
        bool depth_test = true;
        int priority = 0, outline_priority = -1;

        friend bool operator==(const Look&, const Look&) = default;
    };

    explicit Label3D(const std::string& text = {}) : Label3D(text, Look()) {}
    Label3D(const std::string& text, const Look& look);

    const std::string& text() const { return text_; }  // as much as is shown
    void set_text(std::string text);
    const Look& look() const { return look_; }
    void set_look(const Look& look);

    std::unique_ptr<Node> twin() const override;

private:
    bool draw(std::vector<Part>& parts) override;

    std::string text_;
    Look look_;
};

}  // namespace kv
