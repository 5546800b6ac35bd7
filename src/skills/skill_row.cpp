/*
 * Builds the rows, tiles and headings that show a skill or an action with its picture.
 */
#include "skills/skill_row.h"

#include "engine/ui/label.h"

namespace kv {

// The reference to the name has to be bound in the initialiser list, so its column is made before
// the icon, which is then moved to the front.
SkillRow::SkillRow(TexturePtr icon, Phrase text, std::function<void()> when_pressed, float height)
    : ListRow(std::move(when_pressed), height),
      name(expand(content.make<Column>(0, Align::centre)).make<Label>(std::move(text), 16, TEXT)) {
    content.make<IconSlot>(std::move(icon)).move_to(0);
    name.set_wrap(true, 2);
    name.set_ellipsis(true);
}

void SkillRow::add_note(Phrase text, Colour colour) {
    // The parent is the column made in the constructor, so notes stand below the name in the order
    // they are added. Moving the name elsewhere would take the notes with it.
    name.parent()->make<Label>(std::move(text), 14, colour).set_ellipsis(true);
}

SkillTile::SkillTile(TexturePtr icon, Phrase name, std::function<void()> when_pressed)
    : ListRow(std::move(when_pressed)) {
    constexpr Vec2 SIZE{106, 112};
    set_min_size(SIZE);
    set_fits_content(false);
    auto& column = expand(content.make<Column>(2));
    column.make<IconSlot>(std::move(icon), 52.0f).set_sizing({Fill::centre});
    auto& text = column.make<Paragraph>(std::move(name), 14, TEXT);
    text.set_align(Align::centre);
    text.set_wrap(true, 2);
    text.set_ellipsis(true);
}

void make_skill_head(Node& parent, TexturePtr icon, Phrase name, Phrase note, Colour colour) {
    auto& head = parent.make<Row>(10);
    head.make<IconSlot>(std::move(icon), 56.0f);
    auto& texts = expand(head.make<Column>(2, Align::centre));
    texts.make<Paragraph>(std::move(name), 20, GOLD);
    texts.make<Paragraph>(std::move(note), 16, colour);
}

}  // namespace kv
