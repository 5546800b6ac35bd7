/*
 * Builds the party window from top to bottom: an invitation line, the loot rule, a way out of the
 * party and the switch for refusing invitations. What it shows and does about the party goes
 * through the PartyFace found from the calling module; without one the window holds a single line
 * saying so. Texts are read once while building, except on the loot button, which rewrites its own
 * caption.
 */
#include "hud/party_dialog.h"

#include "core/i18n.h"
#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "engine/ui/text_field.h"
#include "faces/party.h"
#include "kit/modal.h"
#include "kit/module.h"
#include "kit/palette.h"
#include "kit/settings_ui.h"
#include "kit/social.h"
#include "kit/widgets.h"

namespace kv {
namespace {

constexpr Vec2 WIDE{480, 58};

void make_invitation(ModalWindow& window, PartyFace& party) {
    auto& row = window.box.make<Row>();
    auto& name = expand(row.make<TextField>());
    name.set_placeholder("Имя игрока");
    name.set_min_size({300, 58});
    name.set_text(target_player(window));
    row.make<PushButton>(
        "Пригласить",
        [&] {
            // A name of nothing but blanks leaves the window open; otherwise the window closes as
            // soon as the invitation is passed on, without waiting for an outcome.
            const std::string wanted = text::trim(name.text());
            if (wanted.empty()) return;
            party.invite(wanted);
            window.close();
        },
        Vec2(170, 58));
}

// In a party the rule is shown on a disabled button with a hint below it; outside one, the button
// steps through the rules for the next party.
void make_loot_choice(ModalWindow& window, PartyFace& party) {
    const auto& i18n = window.service<I18n>();
    if (party.in_party()) {
        window.box
            .make<PushButton>(i18n.t("Добыча группы: %s", party.loot_name(party.loot())), nullptr,
                              WIDE, 18)
            .set_disabled(true);
        window.box.make<Paragraph>(
            "Добычу собранной группы не сменить: выйдите из группы и пригласите заново.", 16, DIM);
        return;
    }
    const auto text = [&i18n, &party] {
        return i18n.t("Добыча новой группы: %s", party.loot_name(party.invite_loot()));
    };
    auto& button = window.box.make<PushButton>(text(), nullptr, WIDE, 18);
    button.pressed.connect(window, [&party, &button, text] {
        // Passes on the current number plus one with no bound here. The caption is then read back
        // from the party, so it shows the value that was kept.
        party.set_invite_loot(party.invite_loot() + 1);
        button.set_text(text());
    });
}

}  // namespace

void open_party_dialog(Module& from, std::function<void()> open_refusals) {
    auto& window = from.make<ModalWindow>("Группа", 520.0f);
    auto* party = module<PartyFace>(from);
    if (!party) {
        window.box.make<Paragraph>("Окно группы недоступно.", 19, TEXT);
        return;
    }
    make_invitation(window, *party);
    make_loot_choice(window, *party);
    if (party->in_party())
        window.box.make<PushButton>(
            "Выйти из группы",
            [&window, party] {
                party->leave();
                window.close();
            },
            WIDE);
    const auto& i18n = from.service<I18n>();
    const bool refuses = from.service<SettingsUi>().value("block_party").as_bool();
    window.box.make<PushButton>(
        i18n.t("Отказ от приглашений: %s", i18n.t(refuses ? "вкл" : "выкл")),
        [&window, open = std::move(open_refusals)] {
            window.close();
            open();
        },
        WIDE, 18);
}

}  // namespace kv
