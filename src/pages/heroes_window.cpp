/*
 * Keeps the last list of heroes and shows it as rows in a window that opens by itself. A list from
 * the net goes through take_heroes(), which replaces the kept copy, the count and the rows. A
 * crest that arrives later only has the rows made anew from that copy, so nothing has to come from
 * the net again.
 */
#include "pages/heroes_window.h"

#include "engine/base/tree.h"
#include "engine/ui/picture.h"
#include "kit/crests.h"
#include "kit/palette.h"
#include "kit/peoples.h"
#include "kit/widgets.h"
#include "net/net.h"
#include "pages/mobile_controls.h"
#include "pages/page_messages.h"

namespace kv {

HeroesWindow::HeroesWindow()
    : WindowModule("Герои"),
      count_(window.bar.head.make<Label>("", 18, DIM)),
      list_(window.body.make<List>("Героев сейчас нет.")) {
    window.set_size({840, 580});
}

// Stands here because the header only declares Hero, and a vector needs the whole type to destroy
// its elements.
HeroesWindow::~HeroesWindow() = default;

void HeroesWindow::ready() {
    service<Net>().on(*this, &HeroesWindow::take_heroes);
    service<Crests>().arrived.connect(*this, [this](Crests::News news, std::int32_t id) {
        const auto has_it = [&](const Hero& hero) {
            return id == (news == Crests::News::ally_crest ? hero.ally_crest : hero.clan_crest);
        };
        // News of a clan name is left out, since names are taken from the list itself.
        if (is_open() && news != Crests::News::clan_name && std::ranges::any_of(heroes_, has_it))
            show_again_();
    });
}

void HeroesWindow::take_heroes(const HeroList& list) {
    heroes_ = list.heroes;
    // add_row() reads *hero.times without a test, so heroes that lack it must go before any row is
    // made. The count then covers only those left.
    std::erase_if(heroes_, [](const Hero& hero) { return !hero.times; });
    count_.set_text("Героев: %d", heroes_.size());
    count_.set_visible(!heroes_.empty());
    list_.scroll_to({0, 0});
    show_again();
    open();
}

void HeroesWindow::show_again() {
    list_.renew(heroes_, [this](const Hero& hero) { add_row(hero); });
}

void HeroesWindow::add_row(const Hero& hero) {
    auto& row = list_.rows.make<ListRow>().content;
    auto& lines = expand(row.make<Column>(0, Align::centre));
    auto& name = lines.make<Row>(10);
    name.make<Label>(as_is(hero.name), 22, GOLD);
    expand(add_line(name, peoples::class_title(*this, hero.class_id), 18));

    auto& people = lines.make<Row>(6);
    const auto add_crest = [&](std::int32_t id, CrestOf whose, float width) {
        if (auto crest = service<Crests>().tex(id, whose))
            people.make<Picture>(std::move(crest), Vec2(width, 18));
    };
    add_crest(hero.ally_crest, CrestOf::alliance, 16);
    add_crest(hero.clan_crest, CrestOf::clan, 24);
    auto& clan = expand(people.make<Label>("без клана", 17, DIM));
    // Clan "A" in alliance "B" gives "A  ·  B". An alliance without a clan is not shown, and the
    // words set above stay.
    if (!hero.clan.empty())
        clan.set_text(as_is(hero.clan + (hero.ally.empty() ? "" : "  ·  " + hero.ally)));
    clan.set_ellipsis(true);

    auto& times = row.make<Label>("", 17, DIM);
    times.set_text("героем: %d", *hero.times);
    times.set_sizing({.y = Fill::centre});
}

}  // namespace kv
