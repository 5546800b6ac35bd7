#pragma once

#include "engine/base/node.h"
#include "engine/render/texture.h"

namespace kv {

class Row;

// Clan and alliance of the player's target, below the name in the target's panel.
class ClanTargetLine : public Node {
public:
    void ready() override;

private:
    struct Content {
        TexturePtr ally_crest, crest;
        std::string text;
        bool operator==(const Content&) const = default;
    };
    Content content() const;
    void show();

    Row* line_ = nullptr;
    Content shown_;
    Coalesced show_{*this, &ClanTargetLine::show};
};

}  // namespace kv
