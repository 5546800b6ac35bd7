#include "skills/skill_row.h"

#include "engine/ui/label.h"

namespace kv {

SkillRow::SkillRow(TexturePtr icon, Phrase text, std::function<void()> when_pressed, float height)
    : ListRow(std::move(when_pressed), height),
      name(expand(content.make<Column>(0, Align::centre)).make<Label>(std::move(text), 16, TEXT)) {
    content.make<IconSlot>(std::move(icon)).move_to(0);
    name.set_wrap(true, 2);
    name.set_ellipsis(true);
}

void SkillRow::add_note(Phrase text, Colour colour) {
    name.parent()->make<Label>(std::move(text), 14, colour).set_ellipsis(true);
}

void make_skill_head(Node& parent, TexturePtr icon, Phrase name, Phrase note, Colour colour) {
    auto& head = parent.make<Row>(10);
    head.make<IconSlot>(std::move(icon), 56.0f);
    auto& texts = expand(head.make<Column>(2, Align::centre));
    texts.make<Paragraph>(std::move(name), 20, GOLD);
    texts.make<Paragraph>(std::move(note), 16, colour);
}

}  // namespace kv
