/*
 * Names, counts and shows items for lists and grids, and asks how many of a pile to take. Rows,
 * cells and the question share item_name(), which looks at a few special ids before the game's
 * data. A row is made of child controls and gets its picture once it is in the tree. A cell has no
 * children for its parts: show() stores a record, and draw() paints picture, cover and corners
 * from it.
 */
#include "kit/items.h"
#include "kit/bag.h"

#include <algorithm>
#include <glm/common.hpp>

#include "core/game_data.h"
#include "core/i18n.h"
#include "engine/base/fill.h"
#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "engine/render/texture.h"
#include "engine/ui/label.h"
#include "kit/fitting_text.h"
#include "kit/forms.h"
#include "kit/item_info.h"
#include "kit/ui_style.h"

namespace kv {
namespace {

struct Special {
    std::int32_t id;
    const char* name;
};
constexpr Special SPECIAL_ITEM_NAMES[]{
    {-100, "Очки PC-клуба"}, {-200, "Репутация клана"}, {-300, "Слава"}};

}  // namespace

// The special names come first and ignore the enchant.
std::string item_name(const Node& from, std::int32_t id, int enchant) {
    const auto* special = std::ranges::find(SPECIAL_ITEM_NAMES, id, &Special::id);
    if (special != std::end(SPECIAL_ITEM_NAMES)) return from.service<I18n>().t(special->name);
    const std::string name = from.service<GameData>().item_name(id);
    return enchant > 0 ? fill("+%d %s", enchant, name) : name;
}

const Items& inventory(const Node& from) { return from.service<Bag>().items(); }

// Several piles of the same id are added up.
std::int64_t count_owned(const Items& items, std::int32_t id) {
    std::int64_t count = 0;
    for (const auto& [obj, item] : items)
        if (item.id == id && !item.equipped) count += item.count;
    return count;
}

std::string short_count(std::int64_t count) {
    // Division cuts off the rest: 12 999 999 gives "12kk" and 9 999 999 gives "9999k", while 99
    // 999 is written in full.
    if (count >= 10'000'000) return std::to_string(count / 1'000'000) + "kk";
    if (count >= 100'000) return std::to_string(count / 1000) + "k";
    return std::to_string(count);
}

Colour grade_colour(std::string_view grade) {
    // The letters are compared as they are, so an upper-case "D" gets the grey of the unknown. The
    // result of item_grade() is upper-case and would not match.
    static constexpr std::pair<std::string_view, Colour> COLOURS[]{{"d", Colour::hex(0x9fc3e6)},
                                                                   {"c", Colour::hex(0x8fd18f)},
                                                                   {"b", Colour::hex(0xe0c060)},
                                                                   {"a", Colour::hex(0xe89a5a)},
                                                                   {"s", Colour::hex(0xe07a7a)}};
    for (const auto& [letter, colour] : COLOURS)
        if (letter == grade) return colour;
    return DIM;
}

// --- a line of a list ---

ItemRow::ItemRow(Line line, std::function<void()> when_pressed)
    : ListRow(when_pressed ? std::move(when_pressed)
                           : [this] { show_item_info(*this, id_, enchant_); }),
      id_(line.id),
      enchant_(line.enchant),
      icon_(content.make<IconSlot>(nullptr, 52.0f)) {
    auto& texts = expand(content.make<Column>(0, Align::centre));
    name_ = &texts.make<Label>(as_is(std::move(line.name)), 18, TEXT);
    name_->set_ellipsis(true);
    // Without a note the name may wrap to two lines. With one, the note takes that room.
    name_->set_wrap(line.note.empty(), 2);
    if (!line.note.empty())
        texts.make<Label>(std::move(line.note), 15, line.note_colour).set_ellipsis(true);
    if (!line.right.empty()) content.make<Label>(std::move(line.right), 18, GOLD);
}

void ItemRow::ready() {
    icon_.picture.set_texture(service<GameData>().item_icon(id_));
    // A name given by the caller is kept and does not follow a change of language. Otherwise the
    // item's own name is set now and again after each change.
    if (!name_->text().empty()) return;
    const auto show_name = [this] { name_->set_text(as_is(item_name(*this, id_, enchant_))); };
    show_name();
    service<I18n>().changed.connect(*this, show_name);
}

// --- a cell ---

ItemCell::ItemCell(float size, std::function<void()> when_pressed)
    : SlotButton({}, std::move(when_pressed)) {
    set_min_size(Vec2(size));
    clips = true;
}

void ItemCell::show(Shown item) {
    // Callers may pass the same record again and again: without a difference in some field nothing
    // is redrawn.
    if (item == item_) return;
    item_ = std::move(item);
    redraw();
}

// Null means that there is nothing to paint yet or at all, and draw() then writes the name or the
// caption instead.
TexturePtr ItemCell::picture() const {
    auto& data = service<GameData>();
    if (item_.id) return data.item_icon(item_.id);
    return empty_.empty() ? nullptr : data.picture(empty_);
}

void ItemCell::draw(Canvas& canvas) {
    constexpr Colour GREYED{0.55f, 0.55f, 0.55f, 0.8f};
    // A cell narrower than 60 gets the small margin. One of 84 keeps the large one, which leaves
    // 68 for the picture.
    constexpr float LARGE = 60, MARGIN = 8, SMALL_MARGIN = 4;
    SlotButton::draw(canvas);
    if (const TexturePtr shown = picture()) {
        const Rect room = area().shrunk(size().x < LARGE ? SMALL_MARGIN : MARGIN);
        canvas.texture(shown, aspect_fit(shown->size(), room), item_.grey ? GREYED : WHITE);
    } else {
        const std::string text = item_.id ? item_name(*this, item_.id) : item_.caption;
        const float alpha = item_.id ? 1 : 0.6f;
        canvas.text_block(area().shrunk(5), text, {.size = 13, .colour = DIM.with_alpha(alpha)}, 0,
                          Align::centre);
    }
    // A covered cell gets the tiles in place of its corner texts, and a grey one goes without
    // those texts too.
    if (item_.covered) return draw_cover(canvas);
    if (!item_.grey) draw_corners(canvas);
}

void ItemCell::draw_cover(Canvas& canvas) const {
    const TexturePtr tile = service<UiStyle>().tex("ZrUI.InventoryWnd.Icon_dualcap");
    // The tile's size is the step of the loops below. A step of zero would never end them, and a
    // tiny one would draw far too many tiles.
    if (!tile || tile->size().x < 2 || tile->size().y < 2) return;  // it has yet to come
    const Vec2 step = tile->size();
    // The last tiles may reach past the right and lower edges, where the cell's clipping cuts them
    // off.
    for (float y = 0; y < size().y; y += step.y)
        for (float x = 0; x < size().x; x += step.x)
            canvas.texture(tile, {{x, y}, step}, WHITE.with_alpha(0.8f));
}

void ItemCell::draw_corners(Canvas& canvas) const {
    // A single item shows no number, even if `pile` has a text.
    const std::string pile = item_.count <= 1     ? ""
                             : item_.pile.empty() ? short_count(item_.count)
                                                  : item_.pile;
    const struct {
        std::string text;
        Align x;
        bool top;
        float size;
        Colour colour;
    } CORNERS[]{
        {item_.enchant > 0 ? fill("+%d", item_.enchant) : "", Align::start, true, 15, GOLD},
        {item_.time_left, Align::end, true, 15, BAD},
        {text::upper(item_.grade), Align::start, false, 16, grade_colour(item_.grade)},
        {pile, Align::end, false, 15, WHITE},
    };
    constexpr float MARGIN = 5, LEAST = 8;
    const float room = this->size().x - 2 * MARGIN;
    for (const auto& [text, x, top, usual, colour] : CORNERS) {
        if (text.empty()) continue;
        // The size must be fitted before the text is placed, as the height of a top corner depends
        // on it: at 15 the text stands at 5 + 12 = 17.
        const float size = fitting_size(canvas.fonts(), text, room, usual, LEAST);
        canvas.text({MARGIN, top ? MARGIN + size * 0.8f : this->size().y - MARGIN}, text,
                    {.size = size, .colour = colour, .outline = 4}, room, x);
    }
}

void ask_count(Node& from, const ItemRecord& item, const std::string& title,
               std::function<void(std::int64_t)> on_done, std::int64_t start) {
    // Here on_done runs before ask_count() returns. With a larger pile it waits for the form, so
    // callers must not count on either.
    if (item.count <= 1) return on_done(1);
    const auto& i18n = from.service<I18n>();
    const std::string question =
        i18n.t("%s\n%s (есть %s)", i18n.t(title), item_name(from, item.id, item.enchant),
               group_digits(item.count));
    // A negative start means the whole pile. Others are brought into range: for a pile of 20, 0
    // becomes 1 and 500 becomes 20.
    start = start < 0 ? item.count : std::clamp<std::int64_t>(start, 1, item.count);
    number_form(from, question, {{"Кол-во", start, item.count}},
                [on_done = std::move(on_done)](const auto& numbers) {
                    // An answer of zero ends the matter without calling on_done.
                    if (numbers[0] > 0) on_done(numbers[0]);
                });
}

}  // namespace kv
