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

// The same above a description, as large as it gets.
void make_skill_head(Node& parent, TexturePtr icon, Phrase name, Phrase note, Colour colour = DIM);

}  // namespace kv
