#pragma once

#include "engine/ui/button.h"

namespace kv {

// A button that is nothing but a picture.
class ImageButton : public Button {
public:
    struct Pictures {
        TexturePtr normal, hover, pressed;  // the last two may be missing
        const TexturePtr& at(Box state) const;
    };
    explicit ImageButton(Pictures pictures) : pictures_(std::move(pictures)) {}
    void set_pictures(Pictures pictures);

    void draw(Canvas& canvas) override;

private:
    Pictures pictures_;
};

}  // namespace kv
