/*
 * Shows the characters of an account: a list of cards to choose from and the details of one.
 * CharacterList builds its cards anew from each list and reports a choice by its place there,
 * while the owner decides what is marked. CharacterDetails builds its controls once and show only
 * writes new values into them. Both take the class and race names from peoples and the remaining
 * time from format_remaining.
 */
#include "lobby/character_views.h"

#include <algorithm>

#include "core/i18n.h"
#include "engine/base/tree.h"
#include "engine/ui/ui.h"
#include "kit/experience.h"
#include "kit/lobby_ui.h"
#include "kit/peoples.h"
#include "kit/stat_bar.h"
#include "kit/ui_style.h"
#include "kit/widgets.h"
#include "net/game_messages.h"

namespace kv {
namespace {

constexpr auto GAP = "  ·  ";
constexpr float NAME_SIZE = 36;
constexpr Colour DOOMED = Colour::hex(0xd08070);

// "Wayfarer  ·  Человек  ·  в клане"
std::string subtitle(const Node& from, const CharacterSummary& character) {
    const auto& i18n = from.service<I18n>();
    std::string text = peoples::class_title(from, character.class_id) + GAP +
                       peoples::race_name(from, character.race);
    if (character.clan_id > 0) text += GAP + i18n.t("в клане");
    // The sign of the timer decides: above zero it is the seconds left until deletion, below zero
    // the character is shown as blocked, and zero adds nothing.
    if (character.delete_timer > 0)
        text += GAP + i18n.t("удал. %s", format_remaining(i18n, character.delete_timer));
    if (character.delete_timer < 0) text += GAP + i18n.t("заблокирован");
    return text;
}

}  // namespace

// Gives the two largest units and drops the rest: 93784 seconds are 1 day and 2 hours, 3725 are 1
// hour and 2 minutes. Anything under a minute counts as one, so it never says 0.
std::string format_remaining(const I18n& i18n, int seconds) {
    constexpr int MINUTE = 60, HOUR = 60 * MINUTE, DAY = 24 * HOUR;
    if (seconds >= DAY) return i18n.t("%d д %d ч", seconds / DAY, seconds % DAY / HOUR);
    if (seconds >= HOUR) return i18n.t("%d ч %d мин", seconds / HOUR, seconds % HOUR / MINUTE);
    return i18n.t("%d мин", std::max(seconds / MINUTE, 1));
}

// --- the list ---

void CharacterList::fill(const std::vector<CharacterSummary>& list) {
    free_children();
    // rows_ only points at the cards, so it has to be emptied together with the children that were
    // just freed.
    rows_.clear();
    if (list.empty()) {
        auto& text = make<OutlinedLabel>("На аккаунте нет персонажей.\nНажмите «Создать».", 20,
                                         LobbyUi::TEXT);
        text.set_wrap(true);
        text.set_align(Align::centre);
        return;
    }
    for (const CharacterSummary& character : list) {
        // Each character adds exactly one card, so the place in rows_ is also the place in the
        // list that `chosen` reports.
        const int place = static_cast<int>(rows_.size());
        auto& card = make<Card>("", [this, place] { chosen.emit(place); });
        card.set_translates(false);
        rows_.push_back(&card);
        auto& row = card.make<Row>(12, Align::centre);
        row.make<ClassIcon>(44).show(character.class_id);
        auto& words = expand(row.make<Column>(0));
        words.set_sizing({.y = Fill::centre, .expand_x = 1});
        // Any timer other than zero gives this colour, so blocked characters get it as well as
        // those awaiting deletion.
        words.make<Label>(character.name, 21, character.delete_timer ? DOOMED : LobbyUi::GOLD)
            .set_ellipsis(true);
        words.make<Label>(subtitle(*this, character), 15, LobbyLook::TEXT_MUTED).set_wrap(true);
        row.make<Label>(kv::fill("%d", character.level), 30, LobbyLook::PALE_GOLD)
            .set_sizing({.y = Fill::centre});
    }
}

void CharacterList::mark(int place) {
    // A place outside the list, such as -1, leaves no card marked.
    for (int i = 0; i < std::ssize(rows_); ++i) rows_[i]->set_on(i == place);
}

// --- the details ---

CharacterDetails::CharacterDetails() : Column(6) {
    // The texts set here are names, numbers and phrases that show has already put through i18n.
    set_translates(false);
    auto& head = make<Row>(14, Align::start);
    icon_ = &head.make<ClassIcon>(56);
    auto& words = expand(head.make<Column>(0));
    name_ = &words.make<OutlinedLabel>("", NAME_SIZE, LobbyUi::GOLD);
    calling_ = &words.make<OutlinedLabel>("", 18, LobbyUi::TEXT);
    calling_->set_wrap(true);
    stats_ = &make<OutlinedLabel>("", 16, LobbyUi::TEXT);
    stats_->set_wrap(true);
    // The bars stand in the order of these calls, below the texts. Their colours are the ones that
    // bar_textures tells the gauges apart by.
    const auto bar = [this](Colour colour) {
        auto& made = make<StatBar>(colour, 15);
        made.set_min_size({0, 22});
        return &made;
    };
    hp_ = bar(UiStyle::HP);
    mp_ = bar(UiStyle::MP);
    exp_ = bar(UiStyle::EXP);
}

void CharacterDetails::show(const CharacterSummary* character) {
    // Null hides the whole column and leaves the old values in it; the next character overwrites
    // them.
    set_visible(character != nullptr);
    if (!character) return;
    const auto& i18n = service<I18n>();
    icon_->show(character->class_id);
    constexpr float ROOM = 308;  // beside the icon: longer names are written smaller
    const float width = ui().fonts().width(character->name, NAME_SIZE);
    // The width is measured at full size and taken to shrink in proportion: a name 385 wide gets
    // 0.8 of 36, which is 28.8. Short names are not enlarged.
    name_->set_style(Measure::font_size, NAME_SIZE * std::min(1.0f, ROOM / width));
    name_->set_text(character->name);
    calling_->set_text(i18n.t("Ур. %d", character->level) + GAP +
                       peoples::class_title(*this, character->class_id) + GAP +
                       peoples::race_name(*this, character->race));

    std::string stats = kv::fill("SP %s     PvP %d  /  PK %d", group_digits(character->sp),
                                 character->pvp, character->pk);
    if (character->karma > 0) stats += "     " + i18n.t("карма %d", character->karma);
    if (character->delete_timer > 0)
        stats +=
            "\n" + i18n.t("Будет удалён через %s", format_remaining(i18n, character->delete_timer));
    stats_->set_text(stats);

    // A gauge without a maximum is hidden. The maximum is still raised to at least 1, because
    // clamp needs an upper limit that is not below the lower one. The text keeps the values as
    // they came, even where the bar is clamped.
    const auto gauge = [](StatBar& bar, const char* name, double value, double max) {
        bar.set_visible(max > 0);
        bar.set_value(std::clamp(value, 0.0, std::max(max, 1.0)), std::max(max, 1.0));
        bar.set_text(kv::fill("%s %d / %d", name, value, max));
    };
    gauge(*hp_, "HP", character->hp, character->max_hp);
    gauge(*mp_, "MP", character->mp, character->max_mp);
    // A share of the way through the level, not a sum of points: 0.4217 fills that much of the bar
    // and reads as 42.17%.
    const double share = level_progress(character->level, character->exp);
    exp_->set_value(share, 1);
    exp_->set_text(kv::fill("EXP %.2f%%", share * 100));
}

}  // namespace kv
