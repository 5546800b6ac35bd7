/*
 * Runs the clan window: a title with name and crests, and six tabs that draw from one ClanRecords
 * node. Changes to the records, the language or the crests set bits in outdated_ and call redraw_,
 * and redraw() then refills the current tab if its bit is set. Opening the window or changing the
 * tab goes through show_tab() instead, which requests fresh data and fills without looking at the
 * bits.
 */
#include "social/clan_window.h"

#include "core/i18n.h"
#include "engine/base/tree.h"
#include "kit/crests.h"
#include "kit/social.h"
#include "net/net.h"
#include "social/clan_tabs.h"
#include "social/clan_target_line.h"

namespace kv {
namespace {

// Each shows the part of the records with its number.
struct Tab {
    const char* title;
    MakeClanTab* make;
};
constexpr Tab TABS[]{{"Клан", make_clan_overview},   {"Состав", make_clan_members},
                     {"Войны", make_clan_wars},      {"Умения", make_clan_skills},
                     {"Альянс", make_clan_alliance}, {"Права", make_clan_rights}};

}  // namespace

ClanWindow::ClanWindow()
    : WindowModule("Клан", GameWindow::Size::screen),
      records_(make<ClanRecords>()),
      crests_(window.bar.head.make<Row>(4.0f)) {
    crests_.move_to(0);
    std::vector<std::string> titles;
    for (const Tab& tab : TABS) titles.emplace_back(tab.title);
    window.body.make<Tabs>(titles, [this](int tab) { show_tab(tab); });
    for (const Tab& tab : TABS) {
        tabs_.push_back(&tab.make(window.body, records_));
        // The size is 1 just after the first tab was added, so that one alone starts visible, in
        // step with tab_ being 0.
        tabs_.back()->set_visible(tabs_.size() == 1);
    }
}

void ClanWindow::ready() {
    register_window("clan");
    make<ClanTargetLine>();
    records_.changed.connect(*this, [this](unsigned parts) {
        outdated_ |= parts;
        redraw_();
    });
    service<I18n>().changed.connect(*this, [this] {
        // Setting all bits makes the current tab redraw whatever its number, since its texts
        // depend on the language.
        outdated_ = ~0u;
        redraw_();
    });
    service<Crests>().arrived.connect(*this, [this](Crests::News, std::int32_t) {
        outdated_ |= ClanRecords::CLAN | ClanRecords::ALLIANCE;
        redraw_();
    });
}

void ClanWindow::exit() { service<Crests>().wait_crest_saves(); }

void ClanWindow::open() {
    // This must come before show_tab(), which neither asks nor fills while the window is closed.
    WindowModule::open();
    if (records_.exists()) service<Net>().send(ClanListRequest{});
    show_title();
    show_tab(tab_);
}

void ClanWindow::show_tab(int tab) {
    tab_ = tab;
    for (int i = 0; ClanTab * each : tabs_) each->set_visible(i++ == tab);
    if (!is_open()) return;
    if (records_.exists()) tabs_[tab]->ask();
    // Filling at once shows the records already held; later changes to them arrive through the
    // changed signal.
    tabs_[tab]->fill();
}

void ClanWindow::redraw() {
    // The bits are cleared even when the window is closed. Nothing is lost, as open() fills the
    // current tab again.
    const unsigned outdated = std::exchange(outdated_, 0);
    if (!is_open()) return;
    show_title();
    // The shift binds before the &, so tab 2 is tested with mask 4: parts 4 or 6 refill it, part 1
    // does not.
    if (outdated & 1u << tab_) tabs_[tab_]->fill();
}

void ClanWindow::show_title() {
    const std::string name = records_.clan_name();
    window.bar.title.set_text(name.empty() ? Phrase("Клан") : Phrase("Клан «%s»", name));
    crests_.free_children();
    auto& crests = service<Crests>();
    const ClanState& clan = records_.state;
    for (const auto& crest :
         {clan.ally_id ? crests.tex(clan.ally_crest, CrestOf::alliance) : nullptr,
          crests.tex(clan.crest)})
        if (crest) make_crest(crests_, crest, 36);
}

}  // namespace kv
