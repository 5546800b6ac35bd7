/*
 * Builds a row with money, load and number of items, and buttons for synthesis and help. The
 * constructor lays out pictures without textures, ready() fills them in once the services can be
 * reached, and refresh() writes the current numbers from the inventory and the character.
 */
#include "items/bag_footer.h"

#include "engine/base/tree.h"
#include "engine/ui/label.h"
#include "items/synthesis_window.h"
#include "kit/items.h"
#include "kit/modal.h"
#include "kit/module.h"
#include "kit/palette.h"
#include "kit/ui_features.h"
#include "kit/ui_style.h"
#include "kit/weight_gauge.h"
#include "kit/widgets.h"
#include "world/own_character.h"

namespace kv {
namespace {

constexpr auto HELP =
    "Касание предмета - меню: надеть/снять, использовать, «На панель», информация, выбросить, "
    "удалить.\nУдержание предмета - перетащить его на ячейку панели ярлыков (или на экипировку - "
    "надеть).\nКасание тату - название и бонусы.";

void show_help(Node& from) {
    auto& form = module_of(from)->make<ModalFrame>(620.0f);
    form.box.make<Paragraph>(HELP, 19, TEXT);
    // The button sits inside the form that it closes, so its reference to the form holds as long
    // as it can be pressed.
    form.box.make<Row>(0, Align::centre)
        .make<PushButton>(
            "OK", [&form] { form.close(); }, Vec2(160, 56));
}

}  // namespace

BagFooter::BagFooter() : Row(10) {
    make<Picture>(nullptr, Vec2(28));
    money_ = &make<Label>("", 20, GOLD);
    // The empty control takes the spare width and pushes what follows to the right end.
    expand(make<Control>());
    make<Picture>(nullptr, Vec2(24));
    weight_ = &make<WeightGauge>();
    weight_->set_min_size({220, 22});
    weight_->set_sizing({.y = Fill::centre});
    make<Picture>(nullptr, Vec2(24));
    count_ = &make<Label>("", 18, TEXT);
    synthesis_ = &make<PushButton>(
        "Синтез",
        [this] {
            // Looked up at each press; without that window the button does nothing.
            if (auto* window = module<SynthesisWindow>(*this)) window->toggle();
        },
        Vec2(110, 44), 18.0f);
    make<PushButton>(
        "?", [this] { show_help(*this); }, Vec2(48, 44));
}

void BagFooter::ready() {
    constexpr const char* PICTURES[]{"ZrUI.WindowIcon.dider", "ZrUI.WindowIcon.weight",
                                     "ZrUI.WindowIcon.MainInventory_small"};
    // Names and pictures are matched by order alone: money, weight, number of items. A picture
    // added to the row needs its name at the same place in PICTURES, or the later ones shift and
    // the index runs past the end.
    for (int i = 0; const auto& child : children())
        if (auto* picture = dynamic_cast<Picture*>(child.get())) {
            picture->set_texture(service<UiStyle>().tex(PICTURES[i++]));
            // A picture whose texture is not found is hidden, so that it leaves no blank.
            picture->set_visible(picture->texture() != nullptr);
        }
    service<UiFeatures>().bind(*synthesis_, "combine");
}

void BagFooter::refresh() {
    const Items& items = inventory(*this);
    // Stays 0 when the bag holds no money, for then there is no such record.
    std::int64_t money = 0;
    for (const auto& [obj, item] : items)
        if (item.id == MONEY) money = item.count;
    money_->set_text(as_is(group_digits(money)));
    const UserInfo& who = service<OwnCharacter>().info;
    weight_->show(who.cur_load, who.max_load);
    // Without a known limit the number stands alone: 57 instead of 57 / 80.
    if (who.inventory_limit > 0)
        count_->set_text("%d / %d", items.size(), who.inventory_limit);
    else
        count_->set_text("%d", items.size());
}

}  // namespace kv
