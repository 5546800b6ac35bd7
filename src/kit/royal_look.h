#pragma once

#include <map>
#include <string>

#include "kit/look.h"

namespace kv {

class Engine;

// Dark faces in bevelled gold frames, with ornaments at the corners of windows. Its pictures are
// drawn by code, once for each installation.
class RoyalLook : public Look {
public:
    explicit RoyalLook(Engine& engine) : engine_(engine) {}

    StyleBoxPtr box(const Recipe& recipe) override;
    BoxShape adapted(const BoxShape& own) const override;

private:
    Engine& engine_;
    std::map<std::string, TexturePtr> textures_;  // by key of the picture
};

}  // namespace kv
