/*
 * Runs one macro at a time, one command per firing of a single timer. start_or_stop copies the
 * macro and calls go_on, which publishes the progress, sets the next wait and then carries out one
 * command. A command that needs longer than the usual gap replaces that wait, and the server's
 * news of a cast replaces it again. Past the last command, or on the player's death, a lost
 * connection or the removal of the running macro, stop clears the timer and the progress.
 */
#include "skills/macro_runner.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "faces/chat.h"
#include "kit/items.h"
#include "kit/module.h"
#include "net/input_modifiers.h"
#include "net/net.h"
#include "skills/macro_commands.h"
#include "skills/orders.h"
#include "skills/shortcuts.h"
#include "world/entities.h"
#include "world/targeting.h"
#include "world/world.h"

namespace kv {

void MacroRunner::ready() {
    auto& net = service<Net>();
    net.on(*this, &MacroRunner::take_cast);
    net.on(*this, &MacroRunner::take_death);
    net.connection_lost.connect(*this, [this](const std::string&) { stop(); });
    shortcuts_.macros.removed.connect(*this, [this](std::int32_t id) {
        if (shortcuts_.macros.runs(id)) stop();
    });
}

// --- its course ---

void MacroRunner::start_or_stop(std::int32_t id) {
    MacroList& macros = shortcuts_.macros;
    if (macros.runs(id)) {
        stop();
        return commands_.tell("Макрос остановлен");
    }
    const Macro* macro = macros.find(id);
    if (!macro) return commands_.tell("Макрос не найден");
    // Another macro may still be running; it ends here, even when the new one turns out to be
    // empty.
    stop();
    if (macro->commands.empty()) return commands_.tell("В макросе нет команд");
    macro_ = *macro;
    // Later commands run from the timer, so the state at the start is kept and applied to each of
    // them.
    mods_suppressed_ = service<InputModifiers>().mods_suppressed;
    step_ = 0;
    log::print("[macros] выполнение {} ({} команд)", macro_.name, macro_.commands.size());
    go_on();
}

void MacroRunner::stop() {
    next_.stop();
    casting_ = 0;
    if (shortcuts_.macros.progress()) shortcuts_.macros.set_progress({});
}

void MacroRunner::go_on() {
    constexpr double GAP = 0.15;
    const int steps = static_cast<int>(macro_.commands.size());
    if (step_ == steps) return stop();
    shortcuts_.macros.set_progress(MacroList::Progress{macro_.id, step_, steps});
    // What follows is meant for whom the last command has chosen.
    const auto* world = tree().find_service<World>();
    // The step has not moved on yet, so the same command is tried again 0.15 s later, until the
    // choice is no longer awaited.
    if (world && world->entities.targeting.awaited_id()) return wait(GAP);
    casting_ = 0;
    // This must come before the command: a cast or a delay calls wait itself, and a call after it
    // would cut that pause to 0.15 s.
    wait(GAP);
    service<InputModifiers>().with_suppressed(mods_suppressed_,
                                              [this] { carry_out(macro_.commands[step_++]); });
}

void MacroRunner::wait(double seconds) {
    next_.stop();
    next_ = after(seconds, [this] { go_on(); });
}

// --- commands ---

void MacroRunner::carry_out(const MacroCommand& command) {
    const std::int64_t value = command.value;
    switch (command.type) {
        case MacroCommand::SKILL:
            return cast(cast_request(command.value, command.text));
        case MacroCommand::ACTION:
            return orders_.act(command.value);
        case MacroCommand::TEXT:
            return say(text::trim(command.text));
        case MacroCommand::SHORTCUT:
            return commands_.use_slot(value * Shortcuts::CELLS + command.cell, command.text);
        case MacroCommand::ITEM:
            return use_item(command.value);
        case MacroCommand::DELAY:
            return wait(command.value);
    }
}

// The server tells how long it takes, or nothing when it refuses.
void MacroRunner::cast(const SkillRequest& skill) {
    constexpr double ANSWER = 0.8;
    if (skill.skill <= 0) return;
    casting_ = skill.skill;
    wait(ANSWER);
    service<Net>().send(skill);
}

void MacroRunner::take_cast(const MagicSkillUse& cast) {
    constexpr int LONGEST_MS = 12'000;
    constexpr double PAUSE = 0.18;
    if (casting_ == 0 || cast.skill != casting_ || cast.caster != service<Net>().player_obj_id())
        return;
    // Counted from the arrival of this message, in place of the 0.8 s set by cast: a hit_ms of
    // 1500 gives 1.68 s, and the clamp keeps the whole between 0.18 and 12.18 s.
    wait(std::clamp(cast.hit_ms, 0, LONGEST_MS) / 1000.0 + PAUSE);
}

void MacroRunner::use_item(std::int32_t kind) {
    // The macro holds a kind, while the order needs one object of it, so the first match is used.
    for (const auto& [obj, item] : inventory(*this))
        if (item.id == kind) return orders_.use({Shortcut::ITEM, obj});
    commands_.tell(Phrase("Нет предмета: %s", item_name(*this, kind)));
}

void MacroRunner::say(const std::string& text) {
    constexpr std::string_view DELAY = "/delay";
    // "/delay 2.5" waits 2.5 s; a rest that cannot be read as a number counts as 0.
    if (text::lower(text).starts_with(DELAY))
        return wait(strict_real(text::trim(text.substr(DELAY.size()))).value_or(0));
    if (const auto skill = commands_.skill_of(text)) return cast(*skill);
    if (text.starts_with('/')) {
        if (!commands_.carry_out(text))
            commands_.tell(Phrase("Неизвестная команда: %s", text.substr(0, text.find(' '))));
    } else if (auto* chat = module<ChatFace>(*this); chat && !text.empty()) {
        chat->send_text(text);
    }
}

// --- what ends it ---

void MacroRunner::take_death(const Die& death) {
    if (death.obj_id == service<Net>().player_obj_id()) stop();
}

}  // namespace kv
