/*
 * Lays out a portrait, lines of text and a row of crests once, then rewrites them from a UserInfo
 * at each show. show fills the left side and ends with show_clan, which asks the crest service for
 * the names and pictures of the right one. What that service does not have yet gives a general
 * word, an empty text or no crest, so show is to be called again when something arrives.
 */
#include "hud/character_head.h"

#include "core/i18n.h"
#include "engine/base/tree.h"
#include "engine/ui/label.h"
#include "kit/crests.h"
#include "kit/menu_icons.h"
#include "kit/name_plate.h"
#include "kit/palette.h"
#include "kit/peoples.h"
#include "kit/social.h"
#include "kit/ui_style.h"
#include "kit/widgets.h"
#include "net/actor_info.h"

namespace kv {

CharacterHead::CharacterHead() : Row(12) {
    constexpr Vec2 MARK{24, 24};
    set_translates(false);
    portrait_ = &make<IconSlot>(nullptr, 68);
    auto& words = make<Column>(0, Align::centre);
    words.set_sizing({.expand_x = 1});
    auto& first = words.make<Row>(6);
    name_ = &first.make<Label>("", 22, GOLD);
    hero_ = &first.make<Picture>(nullptr, MARK);
    noble_ = &first.make<Picture>(nullptr, MARK);
    calling_ = &words.make<Label>("", 17, TEXT);
    title_ = &words.make<Label>("", 16, TEXT);
    for (Label* label : {calling_, title_}) label->set_ellipsis(true);

    auto& clan = make<Column>(0, Align::centre);
    auto& line = clan.make<Row>(6, Align::end);
    crests_ = &line.make<Row>(4);
    clan_ = &line.make<Label>("", 18, GOLD);
    ally_ = &clan.make<Label>("", 15, DIM);
    ally_->set_align(Align::end);
}

void CharacterHead::show(const UserInfo& who) {
    constexpr auto BETWEEN = "  ·  ";
    const auto& i18n = service<I18n>();
    const auto picture = peoples::class_icon(*this, who.class_id);
    portrait_->picture.set_texture(picture ? picture : service<MenuIcons>().tex("character"));
    // An obj_id of 0 means that no character is known yet, and a placeholder takes the place of
    // the name.
    name_->set_text(who.obj_id ? who.name : i18n.t("Персонаж (нет данных)"));
    calling_->set_text(i18n.t("ур. %d", who.level) + BETWEEN + peoples::race_name(*this, who.race) +
                       BETWEEN + peoples::class_title(*this, who.class_id));
    title_->set_text(who.title);
    title_->set_visible(!who.title.empty());
    title_->set_colour(title_colour(who.title_color));

    // Visibility follows the texture and not the flag: a mark whose picture is not found is hidden
    // too.
    const auto mark = [this](Picture& shown, bool on, const char* name) {
        shown.set_texture(on ? service<UiStyle>().tex(name) : nullptr);
        shown.set_visible(shown.texture() != nullptr);
    };
    mark(*hero_, who.hero, "ZrUI_CH3.PlayerStatusWnd.myinfo_heroicon");
    mark(*noble_, who.noble, "ZrUI_CH3.PlayerStatusWnd.myinfo_nobleicon");
    show_clan(who);
}

void CharacterHead::show_clan(const UserInfo& who) {
    const auto& i18n = service<I18n>();
    auto& crests = service<Crests>();
    // Comes before the early return, so that the crests also go when the character has left his
    // clan; without it they would pile up with each call.
    crests_->free_children();
    clan_->set_colour(who.clan_id ? GOLD : DIM);
    if (who.clan_id == 0) {
        clan_->set_text(i18n.t("Без клана"));
        ally_->set_text("");
        return;
    }
    const std::string clan = crests.clan_name(who.clan_id), ally = crests.ally_name(who.clan_id);
    clan_->set_text(clan.empty() ? i18n.t("Клан") : clan);
    ally_->set_text(ally.empty() ? "" : i18n.t("Альянс %s", ally));
    // The alliance's crest goes first. Either may be missing, and is then left out.
    for (const auto& crest :
         {crests.tex(who.ally_crest, CrestOf::alliance), crests.tex(who.clan_crest)})
        if (crest) make_crest(*crests_, crest);
}

}  // namespace kv
