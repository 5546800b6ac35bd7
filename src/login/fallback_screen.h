#pragma once

#include <string>

#include "engine/ui/picture.h"

namespace kv {

// Lies over a login screen that nobody can see, and tells those who help what is known of it.
class FallbackScreen : public ColourRect {
public:
    explicit FallbackScreen(std::string why);
    void ready() override;

private:
    const std::string why_;
};

}  // namespace kv
