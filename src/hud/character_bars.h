#pragma once

#include "engine/ui/containers.h"
#include "kit/stat_bar.h"

namespace kv {

struct UserInfo;

// In a line of its own, behind its caption.
StatBar& make_named_bar(Node& lines, const char* caption, Colour colour);

// How the player's character fares, and how much of the level is done.
struct CharacterBars : Column {
    explicit CharacterBars(float gap);

    StatBar &cp, &hp, &mp, &experience;

    void show(const UserInfo& who);
};

}  // namespace kv
