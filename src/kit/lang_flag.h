#pragma once

#include <string>

#include "engine/ui/control.h"

namespace kv {

// The small flag beside a language; a grey field for one that has none.
class LangFlag : public Control {
public:
    explicit LangFlag(std::string lang = "ru", Vec2 size = {30, 20});

    void set_lang(std::string lang);
    const std::string& lang() const { return lang_; }

    void draw(Canvas& canvas) override;

private:
    std::string lang_;
};

}  // namespace kv
