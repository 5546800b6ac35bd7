#include "core/device_report.h"

#include <fmt/ranges.h>

#include <algorithm>
#include <ranges>

#include "core/address_mask.h"
#include "core/config.h"
#include "core/device.h"
#include "core/error_log.h"
#include "core/exit_reasons.h"
#include "core/network_text.h"
#include "core/platform.h"
#include "core/report_file.h"
#include "engine/base/text.h"
#include "engine/engine.h"

namespace kv {
namespace {

// As "2026-03-31T08:05:59".
std::string date_and_time(const CalendarTime& time) {
    return fmt::format("{}-{:02}-{:02}T{:02}:{:02}:{:02}", time.year, time.month, time.day,
                       time.hour, time.minute, time.second);
}

}  // namespace

DeviceReport::DeviceReport(const Config& config, const Platform& platform, const AddressMask& mask,
                           ErrorLog& errors, ReportFile& file, Device& device, Engine& engine)
    : config_(config),
      platform_(platform),
      mask_(mask),
      errors_(errors),
      file_(file),
      device_(device),
      engine_(engine) {}

void DeviceReport::start() {
    file_.load();
    note_device();
    note_exits();
    device_.noted.connect(*this, [this](const std::string& text) { note("device: " + text); });
    engine_.schedule.every(*this, 1, [this] {
        for (const std::string& error : errors_.take_new_errors()) note("error: " + error);
    });
}

void DeviceReport::note_device() {
    const Machine& machine = engine_.process->machine();
    note("--- session " + date_and_time(Clock::local(engine_.clock.unix_time())));
    note(fmt::format("device={} os={} arch={} apk={}", machine.model, machine.system_version,
                     machine.architecture, platform_.package_version()));
    note(fmt::format("gpu={} driver={} renderer={}", device_.gpu(), engine_.gpu->facts().version,
                     engine_.process->renderer()));
    note_memory();
}

void DeviceReport::note_exits() {
    constexpr std::size_t MOST = 3;
    const auto exits = engine_.process->exit_records();
    if (exits.empty()) return;
    note(fmt::format("exit_records={}", exits.size()));
    for (const ExitRecord& exit : exits | std::views::take(MOST))
        note(fmt::format("exit timestamp_ms={} reason={}({}) status={} pss_kb={} rss_kb={}",
                         exit.unix_ms, exit_word(exit), exit.reason, exit.status,
                         exit.proportional_kb, exit.resident_kb));
}

void DeviceReport::note(const std::string& text) { file_.add(text); }

void DeviceReport::note_memory() { note("memory " + device_.memory_line()); }

std::string DeviceReport::report() const {
    return fmt::format("Korvane diagnostic report\n{}", fmt::join(file_.lines(), "\n"));
}

std::string DeviceReport::support_text(const std::string& reason, const std::string& title) {
    note_memory();
    std::string text = text::cut(head(reason, title), SUPPORT_TEXT_MAX);
    auto room = SUPPORT_TEXT_MAX - text::length(text);
    const auto lines = file_.lines();
    auto first = lines.end();
    while (first != lines.begin()) {
        const auto needed = text::length(*std::prev(first)) + 1;
        if (needed > room) break;
        room -= needed;
        --first;
    }
    for (; first != lines.end(); ++first) text += "\n" + *first;
    return text;
}

std::string DeviceReport::head(const std::string& reason, const std::string& title) const {
    const Machine& machine = engine_.process->machine();
    std::string text = fmt::format("Korvane: {}\n", title);
    if (!reason.empty()) text += fmt::format("Ошибка: {}\n", text::replace(reason, "\n", " "));
    const CalendarTime now = Clock::local(engine_.clock.unix_time());
    text += fmt::format("Время: {} (UTC{:+} мин)\n", date_and_time(now), now.offset_minutes);
    text += fmt::format("Игра {}, APK {}, {}, {} {}, {}\n", config_.build.version,
                        platform_.package_version(), machine.model, machine.system,
                        machine.system_version, machine.architecture);
    text += fmt::format("Сеть: {}\n", network_text(*engine_.process));
    const std::string errors = errors_.text(SUPPORT_ERRORS);
    if (!errors.empty()) text += fmt::format("Ошибки игры:\n{}\n", errors);
    return mask_(text + "Журнал:");  // untranslated
}

}  // namespace kv
