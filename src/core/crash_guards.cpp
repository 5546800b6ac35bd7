/*
 * Works out from the marks in `state` and the system's exit record how the last run ended, and
 * answers failures with lower settings. The checks take their marks away as they read them, so one
 * end is counted once. They share `quality`, `res3d` and `renderers`, so a later check goes on
 * from what an earlier one lowered. Nothing is applied here: the owner reads the changed fields,
 * `notes`, `restart` and `state.message`, of which the last message written wins.
 */
#include "core/crash_guards.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <utility>

#include "core/exit_reasons.h"
#include "engine/base/fill.h"
#include "engine/base/log.h"

namespace kv {
namespace {

// Raising it makes `give_first_settings` run once more on devices that have stored a lower one.
constexpr int FIRST_SETTINGS = 2;  // their version
constexpr int LOW_RES3D = 75;      // percent

// Parts of the names of graphics chips that crash with Vulkan.
constexpr std::array VULKAN_CRASHES{"PowerVR", "BXM-", "BXE-", "DXT-", "IMG B", "IMG D"};

constexpr auto CLOSED_BY_SYSTEM =
    "Игру закрыла система (не хватило памяти или сбой): %s. Графика: Меню > Настройки > Графика.";

// One failure may be anything; two in a row are no accident.
bool is_time_to_act(int& failures, bool certain) {
    // Uncertain failures go 1, then 2, which acts and sets the count back to 0, so that the
    // lowered setting gets two tries as well. A certain one acts at once.
    ++failures;
    if (!certain && failures < 2) return false;
    failures = 0;
    return true;
}

std::string joined(const std::vector<std::string>& texts) {
    return fmt::format("{}", fmt::join(texts, ", "));
}

std::string or_nothing(const std::string& change) {
    return change.empty() ? "понижать уже нечего" : change;  // untranslated
}

}  // namespace

template <class... A>
void CrashGuards::note(const char* pattern, const A&... values) {
    notes.push_back(kv::fill(pattern, values...));
}

void CrashGuards::tell(const char* message, const std::vector<std::string>& changes) {
    // A list with one empty text also counts as no change, which is what `lower` leaves when
    // nothing can be lowered.
    if (joined(changes).empty()) return;
    // The "%s" is left unfilled; the changes follow, each on a line of its own.
    state.message = message;
    for (const auto& change : changes) state.message += "\n" + change;
}

void CrashGuards::run() {
    give_first_settings();
    check_world_load();
    check_stay_in_world();
    check_renderer_switch();
    check_lobby();
    // After `check_lobby`, which may have chosen OpenGL ES already: then `may_switch_to_gl` says
    // no, and the lobby's message stays.
    replace_vulkan();
}

// The record of an end that came after the mark was set.
const ExitRecord* CrashGuards::exit_since(std::int64_t mark) const {
    constexpr int SLACK = 5;  // seconds, since the two clocks may differ
    // With a mark at 1000 s, a record of 996 still counts and one of 994 doesn't. The pointer
    // leads into `last_exit`.
    return last_exit && last_exit->unix_ms / 1000 + SLACK >= mark ? &*last_exit : nullptr;
}

void CrashGuards::give_first_settings() {
    // The version is stored on strong devices too, so this is decided once for each version,
    // whatever the device is taken for later.
    if (std::exchange(state.first_settings, FIRST_SETTINGS) >= FIRST_SETTINGS || !weak) return;
    std::vector<std::string> changes;
    if (!quality_chosen && quality > 0) {
        quality = 0;
        changes.emplace_back("качество графики «Низкое»");
    }
    // Any resolution already chosen is kept, even a full one.
    if (!res3d) {
        res3d = LOW_RES3D;
        changes.emplace_back("разрешение 3D 75%");
    }
    if (changes.empty()) return;
    note("слабое устройство, начальные настройки: %s", joined(changes));
    tell(phone ? "Настройки для слабого телефона: %s. Изменить: Меню > Настройки > Графика."
               : "Настройки для слабого компьютера: %s. Изменить: Меню > Настройки > Графика.",
         changes);
}

void CrashGuards::check_world_load() {
    if (!std::exchange(state.loading, false)) return;
    const ExitRecord* exit = exit_since(state.loading_since);
    // A clean end breaks the row of failures; a missing record doesn't, and counts as a failure
    // that is not certain.
    if (exit && kind_of(*exit) == ExitKind::clean) {
        state.failed_loads = 0;
        return note("загрузка мира прервана: %s", exit_name(*exit));
    }
    note("прошлая загрузка мира не завершилась (подряд %d%s)", state.failed_loads + 1,
         exit ? ", вылет" : "");
    // The pointer serves as `certain`: with a record of an end that wasn't clean, the first
    // failure is enough.
    if (!is_time_to_act(state.failed_loads, exit)) return;
    const std::string change = lower();
    note("страховка: %s", or_nothing(change));
    tell("Прошлая загрузка мира не завершилась: %s. Вернуть: Меню > Настройки > Графика.",
         {change});
}

void CrashGuards::check_stay_in_world() {
    // No mark means that the last run didn't end in the world, so the row is broken.
    if (!std::exchange(state.in_world, false)) {
        state.failed_stays = 0;
        return;
    }
    if (ios) return check_ios_stay();
    const ExitRecord* exit = exit_since(state.in_world_since);
    // Unlike a load, a stay without a record is not counted, since nothing tells that it failed.
    if (!exit) return;
    if (kind_of(*exit) != ExitKind::crash) return note("игра в мире закрыта: %s", exit_name(*exit));
    const std::string change = ran_out_of_memory(*exit, ram_mb) ? save_memory_or_lower() : lower();
    note("игру в мире закрыла система (%s, PSS %d МБ): %s", exit_name(*exit),
         exit->proportional_kb / 1024, or_nothing(change));
    tell(CLOSED_BY_SYSTEM, {change});
}

// The mark goes whenever the game leaves the screen, so one that still stands means an end on it.
void CrashGuards::check_ios_stay() {
    // A warning counts only if it came during this very stay; an older one says nothing about its
    // end.
    const bool warned = state.in_world_since > 0 && state.memory_warning >= state.in_world_since;
    note("прошлая игра в мире закрылась на экране (подряд %d%s)", state.failed_stays + 1,
         warned ? ", было предупреждение о памяти" : "");
    if (!is_time_to_act(state.failed_stays, warned)) return;
    const std::string change = warned ? save_memory_or_lower() : lower();
    note("страховка: %s", or_nothing(change));
    tell(CLOSED_BY_SYSTEM, {change});
}

void CrashGuards::check_renderer_switch() {
    const std::string wanted = std::exchange(state.expected_renderer, "");
    if (!wanted.empty()) {
        log::print("[device] рендер после перезапуска: {} (ожидался {})", renderers.now, wanted);
        // When Vulkan was wanted, any renderer but OpenGL ES will do; otherwise the names must
        // match.
        const bool worked = renderers.now == wanted ||
                            (wanted == Renderers::VULKAN && renderers.now != Renderers::GL);
        note("смена отрисовки после перезапуска: %s, сейчас %s",
             worked ? "подействовала" : "НЕ подействовала", renderers.now);
    }
    if (crashes_with_vulkan())
        note(
            "видеочип из списка вылетов Vulkan: отрисовка %s, следующая %s, авто-OpenGL %d, "
            "смена %s",
            renderers.now, renderers.next, state.renderer_replaced ? 1 : 0,
            renderers.switchable ? "доступна" : "недоступна");
}

void CrashGuards::check_lobby() {
    // Time and mark in one: 0 means that no lobby was open.
    const auto since = std::exchange(state.lobby_since, 0);
    if (since == 0) return;
    const ExitRecord* exit = exit_since(since);
    if (exit && kind_of(*exit) == ExitKind::clean) {
        state.failed_lobbies = 0;
        return note("лобби закрыто: %s", exit_name(*exit));
    }
    note("прошлый запуск закрылся в лобби (подряд %d%s), отрисовка %s", state.failed_lobbies + 1,
         exit ? ", вылет: " + exit_name(*exit) : "", renderers.now);
    if (!is_time_to_act(state.failed_lobbies, exit)) return;
    // The count is already back at 0 here, so this note comes again only after new failures.
    if (!may_switch_to_gl())
        return note(
            "страховка лобби: сменить отрисовку нельзя (уже OpenGL ES или старое приложение)");
    note("страховка лобби: OpenGL ES, перезапуск");
    restart_with_gl(
        "Игра закрывалась при входе: включена отрисовка OpenGL ES. "
        "Изменить: Меню > Настройки > Графика.");
}

// Once: the player may choose Vulkan again.
void CrashGuards::replace_vulkan() {
    if (state.renderer_replaced || !crashes_with_vulkan() || !may_switch_to_gl()) return;
    // Set only when the switch is really made; a device that can't switch yet is asked again at
    // the next run.
    state.renderer_replaced = true;
    note("видеочип %s: Vulkan у него падает - OpenGL ES, перезапуск", gpu);
    restart_with_gl(
        "Для вашего видеочипа включена отрисовка OpenGL ES (с Vulkan игра на нём вылетает). "
        "Изменить: Меню > Настройки > Графика.");
}

// Takes one step a call. From quality 1 with no resolution chosen, the first call sets quality 0,
// the second 75% (none counts as 100), the third OpenGL ES for the next start; after that the
// answer is empty. A picture that isn't `scalable` skips the second step.
std::string CrashGuards::lower() {
    if (quality > 0) {
        quality = 0;
        return "качество графики понижено до «Низкое»";
    }
    if (scalable && res3d.value_or(100) > LOW_RES3D) {
        res3d = LOW_RES3D;
        return "разрешение 3D понижено до 75%";
    }
    if (may_switch_to_gl()) {
        renderers.next = Renderers::GL;
        return "со следующего запуска - отрисовка OpenGL ES";
    }
    return "";
}

std::string CrashGuards::save_memory_or_lower() {
    // The first call only turns `lean` on; once it is on, the ordinary steps follow.
    if (std::exchange(state.lean, true)) return lower();
    return "в памяти держится меньше мира вокруг персонажа";
}

bool CrashGuards::crashes_with_vulkan() const {
    return std::ranges::any_of(VULKAN_CRASHES,
                               [&](const char* name) { return gpu.find(name) != gpu.npos; });
}

bool CrashGuards::may_switch_to_gl() const {
    // A switch that already waits for the next start is not made twice.
    return renderers.switchable && renderers.now != Renderers::GL &&
           renderers.next != Renderers::GL;
}

void CrashGuards::restart_with_gl(const char* message) {
    renderers.next = Renderers::GL;
    restart = true;
    state.message = message;
}

}  // namespace kv
