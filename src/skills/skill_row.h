#pragma once

#include "kit/palette.h"
#include "kit/widgets.h"

namespace kv {

class Label;

// A line of a list: the picture of a skill or an action, its name, and notes below.
class SkillRow : public ListRow {
public:
    SkillRow(TexturePtr icon, Phrase name, std::function<void()> when_pressed, float height = 64);
    void add_note(Phrase text, Colour colour = DIM);

    Label& name;
};

// The same as a tile, for what is known by its picture.
class SkillTile : public ListRow {
public:
    SkillTile(TexturePtr icon, Phrase name, std::function<void()> when_pressed = {});
};

// Picture, name and note above a description.
void make_skill_head(Node& parent, TexturePtr icon, Phrase name, Phrase note, Colour colour = DIM);

}  // namespace kv
