/*
 * Shows one item of the bag with its facts, time, bonuses and story, and the buttons to act on it.
 * The item is known by obj_, and its record is looked up anew at each step, because it may change
 * or vanish while the card or a question is open. describe fills in the texts, then calls refresh
 * for the buttons and fit for the height. Buttons that act on the item first hide the card through
 * take_leave, and those that throw away or destroy it ask as well.
 */
#include "items/item_card.h"

#include <algorithm>

#include "core/game_data.h"
#include "core/i18n.h"
#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "engine/ui/picture.h"
#include "engine/ui/rich_text.h"
#include "engine/ui/scroll_area.h"
#include "engine/ui/ui.h"
#include "faces/coordinates.h"
#include "faces/skills.h"
#include "items/bag_order.h"
#include "items/card_texts.h"
#include "kit/bag.h"
#include "kit/forms.h"
#include "kit/item_bonuses.h"
#include "kit/item_time.h"
#include "kit/items.h"
#include "kit/module.h"
#include "net/net.h"
#include "world/entities.h"
#include "world/world.h"

namespace kv {

namespace {

constexpr float WIDTH = 620;

bool can_crystallize(const Node& from, const ItemRecord& item) {
    constexpr int CRYSTALLIZE = 248, LAST_GEAR = 2;
    const auto* skills = module<SkillsFace>(from);
    const int level = skills ? skills->skill_level(CRYSTALLIZE) : 0;
    const int rank = grade_rank(text::lower(from.service<GameData>().item(item.id).grade));
    // The level must reach the rank of the grade: level 2 is enough for "d", 1, and "c", 2, but
    // not for "b", 3. Without the skills module the level is 0, and nothing can be crystallized.
    return !item.equipped && item.type2 <= LAST_GEAR && rank >= 1 && rank <= level;
}

// Where the player stands, in server coordinates.
Vec3i feet(const Node& from) {
    // Without a world, the position that Net holds is used.
    const auto* world = from.tree().find_service<World>();
    return world ? scene_to_server(world->entities.own.at()) : from.service<Net>().me.pos;
}

}  // namespace

ItemCard::ItemCard() : GameWindow(Phrase()) {
    set_min_size({WIDTH, 0});
    bar.title.set_wrap(true);
    auto& head = body.make<Row>(12);
    icon_ = &head.make<IconSlot>(nullptr, 68.0f).picture;
    auto& lines = expand(head.make<Column>(4, Align::centre));
    facts_ = &lines.make<Paragraph>("", 17, DIM);
    time_ = &lines.make<Label>("", 18, BAD);
    texts_ = &body.make<ScrollArea>();
    auto& texts = texts_->make<Column>();
    bonuses_ = &texts.make<RichText>();
    story_ = &texts.make<Paragraph>("", 18, TEXT);
    add_buttons();
}

void ItemCard::add_buttons() {
    auto& rows = body.make<Grid>(3);
    // Returns the button, so that those which refresh changes later can be kept.
    const auto add = [&rows](const char* text, Task press, Colour colour = GOLD) {
        auto& button = expand(rows.make<PushButton>(text, std::move(press), Vec2(0, 60)));
        button.set_style(Tone::text, colour);
        return &button;
    };
    // refresh gives it its text, which depends on the item.
    use_ = add("", [this] {
        if (const ItemRecord* item = take_leave()) service<Bag>().use(item->obj);
    });
    add("На панель", [this] {
        if (const ItemRecord* item = take_leave()) to_bar.emit(*item);
    });
    add("Информация", [this] {
        // Hides the story or shows it again, but an empty one stays hidden. The height depends on
        // it, hence the call to fit.
        story_->set_visible(!story_->visible() && !story_->text().empty());
        fit();
    });
    drop_ = add("Выбросить", [this] {
        if (const ItemRecord* item = take_leave()) ask_drop(item->obj);
    });
    destroy_ = add(
        "Удалить", [this] { ask_destroy(); }, BAD);
    crystallize_ = add(
        "Кристаллизовать", [this] { ask_crystallize(); }, Colour::hex(0x8fb4ff));
}

void ItemCard::ready() {
    GameWindow::ready();
    service<I18n>().changed.connect(*this, [this] {
        // A hidden card needs nothing now, since show describes the item anew.
        if (visible()) describe();
    });
    every(1, [this] {
        if (visible()) show_time();
    });
}

// --- what it says ---

void ItemCard::show(std::int32_t obj) {
    if (!service<Bag>().find(obj)) return;
    obj_ = obj;
    // Before open, so that the card appears with its new texts and height.
    describe();
    open();
}

void ItemCard::describe() {
    const ItemRecord* item = service<Bag>().find(obj_);
    if (!item) return;
    icon_->set_texture(service<GameData>().item_icon(item->id));
    bar.title.set_text(as_is(item_name(*this, item->id, item->enchant)));
    facts_->set_text(as_is(card_facts(*this, *item)));
    show_time();

    // append adds to what is there, so the bonuses of the item shown before must go first.
    bonuses_->clear();
    const auto bonuses = item_bonuses(*this, item->id, worn_items(service<Bag>().items()), 17);
    bonuses_->set_visible(!bonuses.empty());
    if (!bonuses.empty()) bonuses_->append(bonuses);
    const std::string story = card_story(*this, *item);
    story_->set_text(as_is(story));
    story_->set_visible(!story.empty());
    // Must come before fit, because it may show or hide the button for crystals, and fit measures
    // the whole card.
    refresh();
    fit();
}

void ItemCard::show_time() {
    const ItemRecord* item = service<Bag>().find(obj_);
    const std::string time = item ? service<ItemTime>().line(*item) : "";
    time_->set_text(as_is(time));
    time_->set_visible(!time.empty());
}

// Also called by the inventory window when the bag changes, so this is where the card closes once
// its item is gone.
void ItemCard::refresh() {
    constexpr int QUEST = 3, MONEY = 4;  // of `ItemRecord::type2`
    const ItemRecord* item = service<Bag>().find(obj_);
    if (!item) return set_visible(false);
    // A body other than 0 means that the item can be worn.
    use_->set_text(item->equipped ? "Снять" : item->body ? "Надеть" : "Использовать");
    use_->set_disabled(item->type2 == QUEST || item->type2 == MONEY);
    drop_->set_disabled(item->equipped);
    destroy_->set_disabled(item->equipped);
    crystallize_->set_visible(can_crystallize(*this, *item));
}

// As high as its texts, as far as the screen allows.
void ItemCard::fit() {
    constexpr float LEAST = 60, MARGIN = 24;
    Control& texts = *texts_->child<Column>();
    const bool any = bonuses_->visible() || story_->visible();
    texts_->set_visible(any);
    // Without this, the measure of the card below would include the height the texts were given
    // last time.
    texts_->set_min_size({0, 0});
    const float wanted = any ? texts.measure(texts_->view().size.x).y : 0;
    // What the screen leaves for the texts: 720 high, with 400 for the rest of the card, gives 720
    // - 24 - 400 = 296. Texts that want 500 get 296 and scroll, and those that want 100 get 100.
    // If only 30 were left, they would get up to 60 all the same.
    const float room = ui().size().y - MARGIN - measure(WIDTH).y;
    texts_->set_min_size({0, std::min(wanted, std::max(LEAST, room))});
    texts_->scroll_to({0, 0});
}

// --- what it does ---

const ItemRecord* ItemCard::take_leave() {
    // Hidden first, so that the card is not in the way of the question that may follow. The result
    // is null if the item has gone, which each caller checks.
    set_visible(false);
    return service<Bag>().find(obj_);
}

// The inventory window calls this too, after a drag, so it cannot rely on the button being
// disabled for worn items. A stack asks for a number, a single item only for a yes.
void ItemCard::ask_drop(std::int32_t obj) {
    const ItemRecord* item = service<Bag>().find(obj);
    if (!item || item->equipped || item->count < 1) return;
    if (item->count > 1)
        return ask_count(
            *this, *item, "Выбросить",
            [this, obj](std::int64_t count) { service<Bag>().drop(obj, count, feet(*this)); }, 1);
    ask_yes_no(*this,
               {.text = {"Выбросить «%s»?", item_name(*this, item->id, item->enchant)},
                .yes = "Выбросить",
                .no = "Отмена"},
               [this, obj](bool yes) {
                   // The place is taken when the answer comes, as the player may have walked on
                   // since the question.
                   if (yes) service<Bag>().drop(obj, 1, feet(*this));
               });
}

void ItemCard::ask_destroy() {
    const ItemRecord* item = take_leave();
    if (!item) return;
    // The object id and the name are copied, since the record may be gone by the time the player
    // answers.
    const auto ask = [this, obj = item->obj,
                      name = item_name(*this, item->id, item->enchant)](std::int64_t count) {
        // The number is named only for more than one: 5 adds " x5", and 1 adds nothing.
        const std::string amount = count > 1 ? " x" + group_digits(count) : "";
        ask_yes_no(
            *this,
            {.text = {"Удалить навсегда «%s»%s?", name, amount}, .yes = "Удалить", .no = "Отмена"},
            [this, obj, count](bool yes) {
                if (yes) service<Bag>().destroy(obj, count);
            });
    };
    // Two steps: first the number, then ask has the player confirm it, because this cannot be
    // undone.
    ask_count(*this, *item, "Удалить", ask, 1);
}

void ItemCard::ask_crystallize() {
    const ItemRecord* item = take_leave();
    if (!item) return;
    ask_yes_no(*this,
               {.text = {"Кристаллизовать «%s»?\nПредмет будет уничтожен, взамен вы получите "
                         "кристаллы %s-грейда.",
                         item_name(*this, item->id, item->enchant),
                         text::upper(service<GameData>().item(item->id).grade)},
                .yes = "Кристаллизовать",
                .no = "Отмена"},
               [this, obj = item->obj](bool yes) {
                   // Only the object id is kept for the answer, not the pointer to the record.
                   if (yes) service<Bag>().crystallize(obj);
               });
}

}  // namespace kv
