#pragma once

#include "engine/ui/control.h"

namespace kv {

// Every control, style box, text feature and drawing call, on a few pages.
class Gallery : public Control {
public:
    explicit Gallery(int page = 0);
    void ready() override;

private:
    void show(int page);

    int page_;
    Control* room_ = nullptr;  // of the page
};

}  // namespace kv
