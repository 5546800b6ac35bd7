/*
 * Lists the servers that the road offers as cards and lets the player enter one. The first press
 * on a card marks it in the road; a press on the marked card, or on the play button, chooses it.
 * The choice itself lives in `road_`, and `cards_` serves to find the cards that need a new look
 * or have to be scrolled to. `offered` and a change of language rebuild the cards, while `changed`
 * only renews the play button.
 */
#include "login/choice_panel.h"

#include <fmt/ranges.h>

#include <algorithm>

#include "core/i18n.h"
#include "engine/base/tree.h"
#include "engine/ui/progress_bar.h"
#include "engine/ui/scroll_area.h"
#include "kit/lobby_ui.h"
#include "kit/ui_royal.h"
#include "login/login_road.h"
#include "login/server_names.h"
#include "login/status_lines.h"

namespace kv {
namespace {

struct Load {
    float below;  // share of the places that are taken
    const char* name;
    Colour colour;
};
// In rising order, because the first limit above the share wins: 45 of 100 places give 0.45 and so
// the second entry. The share is at most 1, so the last limit, 2, catches a full server and the
// search does not run off the end.
constexpr Load LOADS[]{{0.3f, "Свободно", LoginLook::GREEN},
                       {0.6f, "Средне", LoginLook::GREEN},
                       {0.9f, "Много игроков", LobbyUi::GOLD},
                       {2, "Заполнен", LoginLook::RED}};

void add_load(Control& card, const ServerEntry& server) {
    // At least one place, so that a maximum of 0 does not lead to a division by zero.
    const float places = std::max<float>(1, server.max);
    const float share = std::min(static_cast<float>(server.online) / places, 1.0f);
    const Load& load = *std::ranges::find_if(LOADS, [&](const Load& l) { return share < l.below; });
    auto& column = card.make<Column>(5, Align::centre);
    column.set_min_size({130, 0});
    column.make<Label>(load.name, 15, load.colour).set_align(Align::end);
    auto& bar = column.make<ProgressBar>();
    bar.set_min_size({0, 5});
    bar.set_style(Box::background, LoginLook::box({BLACK.with_alpha(0.5f), CLEAR, 0, 2}));
    bar.set_style(Box::fill, LoginLook::box({load.colour, CLEAR, 0, 2}));
    // An empty server still shows a sliver: 0.04 of a bar 130 wide is about 5.
    bar.set_share(std::max(share, 0.04f));
}

}  // namespace

// Outside the unnamed namespace, because the header declares it in `kv`. `name_` is null until
// `ready` has built the content, so `select` must not be called earlier.
class ServerCard : public Button {
public:
    ServerCard(const LoginRoad& road, const ServerEntry& server, std::function<void()> pressed)
        : Button({}, std::move(pressed)), road_(road), server_(server) {
        second_tap = SecondTap::same;  // it chooses what the first one has marked
    }

    void ready() override {
        const bool world = road_.choice().kind == ServerChoice::WORLD;
        set_min_size({0, world ? 66.0f : 56.0f});
        // Has to come before `select` below, which asks `disabled()` for the colour of the name.
        set_disabled(!server_.up());
        auto& row = make<Row>(14);
        row.make<LineIcon>(LineIcon::DOT, server_.up() ? LoginLook::GREEN : LoginLook::RED, 18.0f);
        auto& texts = expand(row.make<Column>(1, Align::centre));
        texts.set_translates(false);
        name_ = &texts.make<Label>(road_.label(server_.id), 20, LobbyUi::TEXT);
        texts.make<Label>(details(), 15, LoginLook::TEXT_MUTED);
        // A proxy shows no load, nor does a world that is down.
        if (world && server_.up()) add_load(row, server_);
        select(road_.choice().picked == server_.id);
    }

    // Also takes the mark back, so the boxes of all four slots are set in both cases. The margins
    // are the same, which keeps the content in place when the look changes.
    void select(bool picked) {
        constexpr Colour DARK{0.05f, 0.055f, 0.08f, 0.9f}, WARM{0.19f, 0.14f, 0.07f, 0.95f};
        constexpr Colour GREY{0.5f, 0.5f, 0.5f};
        const Sides margins{14, 6, 14, 6};
        if (picked) {
            const auto box = LoginLook::glowing_box({WARM, LobbyUi::GOLD, 2}, margins);
            for (const Box slot : SLOTS) set_style(slot, box);
        } else {
            const auto plain = LoginLook::box({DARK, LobbyUi::GOLD_DIM.with_alpha(0.35f)}, margins);
            const auto hovered = LoginLook::box({DARK, LobbyUi::GOLD}, margins);
            for (const Box slot : SLOTS) set_style(slot, slot == Box::normal ? plain : hovered);
            set_style(Box::disabled, plain);
        }
        name_->set_colour(picked ? LobbyUi::GOLD : disabled() ? GREY : LobbyUi::TEXT);
        service<UiRoyal>().restyle(*this);
    }

private:
    static constexpr Box SLOTS[]{Box::normal, Box::hover, Box::pressed, Box::hover_pressed};

    // For instance "Работает · PvP · последний". The parts are translated one by one, which is why
    // the column that holds the label does not translate.
    std::string details() const {
        const auto& i18n = service<I18n>();
        std::vector<std::string> parts{i18n.t(server_.up() ? "Работает" : "Выключен")};
        if (server_.up() && server_.pvp) parts.emplace_back("PvP");
        if (server_.id == road_.choice().last) parts.push_back(i18n.t("последний"));
        return fmt::format("{}", fmt::join(parts, " · "));
    }

    const LoginRoad& road_;
    const ServerEntry server_;
    Label* name_ = nullptr;
};

ChoicePanel::ChoicePanel(LoginRoad& road) : LoginPanel(true), road_(road) {
    auto& column = make<Column>(10);
    title_ = &column.make<TitleRow>();
    subtitle_ = &column.make<Label>("", 16, LoginLook::TEXT_MUTED);
    subtitle_->set_align(Align::centre);
    subtitle_->set_translates(false);
    scroll_ = &expand(column.make<ScrollArea>(), 0, 1);
    list_ = &scroll_->make<Column>(8);
    column.make<StatusLines>(road);
    auto& buttons = column.make<Row>(12);
    buttons.make<Button>("Назад", [this] { road_.leave_choice(); }).set_min_size({130, 52});
    play_ = &expand(
        buttons.make<GoldButton>("Играть", [this] { road_.choose_server(road_.choice().picked); }));
}

void ChoicePanel::ready() {
    road_.offered.connect(*this, &ChoicePanel::show_choice);
    road_.changed.connect(*this, &ChoicePanel::mark_picked);
    // The subtitle and the cards hold text translated when they were built, so a new language
    // needs them built again.
    service<I18n>().changed.connect(*this, &ChoicePanel::show_choice);
}

void ChoicePanel::show_choice() {
    const auto& i18n = service<I18n>();
    const ServerChoice& choice = road_.choice();
    const std::string account = i18n.t("Аккаунт: %s", road_.login());
    const bool world = choice.kind == ServerChoice::WORLD;
    title_->set_text(world ? "Выбор мира" : "Выбор прокси");
    subtitle_->set_text(world ? account
                              : fmt::format("{} · {}", world_label(choice.world), account));
    fill_choice();
    mark_picked();
}

void ChoicePanel::fill_choice() {
    list_->free_children();
    // These pointers lead to the children just freed.
    cards_.clear();
    const ServerChoice& choice = road_.choice();
    for (const ServerEntry& server : choice.servers)
        cards_[server.id] =
            &list_->make<ServerCard>(road_, server, [this, id = server.id] { press(id); });
    // The picked id may belong to no card; the list is then not scrolled.
    if (const auto picked = cards_.find(choice.picked); picked != cards_.end())
        scroll_->show_child(*picked->second);
}

// With 3 picked, a press on 5 takes the frame from 3 and gives it to 5, and a second press on 5
// enters. The old id has to be read before `pick` replaces it, and it may have no card. Only these
// two cards change, so the list is not rebuilt and keeps its scroll position.
void ChoicePanel::press(int id) {
    if (id == road_.choice().picked) return road_.choose_server(id);
    const int before = road_.choice().picked;
    road_.pick(id);
    for (const int changed : {before, id})
        if (const auto card = cards_.find(changed); card != cards_.end())
            card->second->select(changed == id);
}

// The road decides when the choice can be entered; until then the button is disabled.
void ChoicePanel::mark_picked() { play_->set_disabled(!road_.choice().ready); }

}  // namespace kv
