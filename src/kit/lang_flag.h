#pragma once

#include <string>

#include "engine/ui/control.h"

namespace kv {

// The small flag beside a language; a grey field for one that has none.
class LangFlag : public Control {
public:
    explicit LangFlag(std::string lang);

    void draw(Canvas& canvas) override;

private:
    const std::string lang_;
};

}  // namespace kv
