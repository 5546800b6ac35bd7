/*
 * Gathers facts on the hardware, the system and the running game into titled sections of rows. A
 * short-lived collector looks up its services through the tree, and each section is built from
 * fresh readings and formatted at once. Values are translated here, while titles and keys stay as
 * written, for whoever shows them to translate. The same sections feed both the dialog and the
 * plain text that is copied.
 */
#include "kit/device_info.h"

#include <fmt/ranges.h>

#include "core/config.h"
#include "core/device.h"
#include "core/exit_reasons.h"
#include "core/i18n.h"
#include "core/network_text.h"
#include "core/platform.h"
#include "core/power.h"
#include "engine/base/numbers.h"
#include "engine/engine.h"
#include "kit/settings_ui.h"
#include "net/net.h"
#include "net/session_report.h"

namespace kv {
namespace {

class Collector {
public:
    explicit Collector(const Tree& tree) : tree_(tree) {}

    InfoSection device() const {
        const Screen screen = process_.screen();
        const std::string rate = screen.refresh_rate > 0 ? t(", %d Гц", screen.refresh_rate) : "";
        return {"Устройство",
                {{"Модель", machine_.model},
                 {"Система", machine_.system + " " + machine_.system_version},
                 {"Процессор", t("%s · %d ядер · %s", machine_.processor, machine_.processors,
                                 machine_.architecture)},
                 {"Экран",
                  fmt::format("{} × {}, {} dpi{}", screen.size.x, screen.size.y, screen.dpi, rate)},
                 {"Класс", tier(), device_.tier() == Tier::WEAK}},
                {}};
    }

    InfoSection graphics() const {
        return {"Графика",
                {{"Видеочип",
                  fmt::format("{} · {}", device_.gpu(), service<Engine>().gpu->facts().version)},
                 {"Отрисовка", process_.renderer()},
                 {"Качество / 3D", quality()}},
                {}};
    }

    InfoSection memory() const {
        constexpr double FEW = 0.15;
        const auto ram = device_.ram_mb(), available = device_.avail_mb();
        // If either number is unknown, the free share counts as 1: no warning, and a gauge at 0.
        const bool known = ram > 0 && available >= 0;
        // With 4000 MB in all and 500 available the share is 0.125. That is below 0.15, so the row
        // is marked, and the gauge stands at 0.875.
        const double free = known ? static_cast<double>(available) / static_cast<double>(ram) : 1;
        // The reading is in KB; this makes it MB, and the next lines GB.
        const auto swap = process_.memory().swap / KB_IN_MB;
        const std::string kind = t("виртуальной");
        const std::string more = swap > 0 ? t(" (+%.0f ГБ %s)", swap / MB_IN_GB, kind) : "";
        return {"Память",
                {{"ОЗУ всего", gigabytes(ram) + more},
                 {"Свободно сейчас", gigabytes(available), free < FEW},
                 {"Занимает игра", own_memory()}},
                static_cast<float>(1 - free)};
    }

    InfoSection storage() const {
        constexpr int LITTLE_MB = 1024;
        const auto& files = service<Files>();
        const std::string packs = service<Config>().packs_dir();
        const auto free = files.free_space();
        // The shift drops what is less than a whole MB.
        const auto mb = [](std::uint64_t bytes) { return static_cast<double>(bytes >> 20); };
        // Without an answer on the free space the row shows "?" and isn't marked. With 1023 MB it
        // reads "1.0 ГБ" and is marked, with 1024 MB it reads the same and is not.
        return {"Место на устройстве",
                {{"Свободно", free ? gigabytes(mb(*free)) : "?", free && mb(*free) < LITTLE_MB},
                 {"Ресурсы игры", gigabytes(mb(files.folder_size(packs, Files::Depth::flat)))}},
                {}};
    }

    InfoSection game() const {
        const auto& platform = service<Platform>();
        const auto ios_build = platform.ios_build();
        const std::string pings = ping_summary(service<Net>());
        // The first record stands for the last exit, both for the text and for the mark. With no
        // records, front() must not be called, hence the two checks of empty().
        const auto exits = process_.exit_records();
        const bool crashed = !exits.empty() && kind_of(exits.front()) == ExitKind::crash;
        return {"Игра",
                {{"Версия игры", service<Config>().build.version},
                 ios_build > 0 ? InfoSection::Row{"Приложение (iOS)", std::to_string(ios_build)}
                               : InfoSection::Row{"Приложение (APK)", platform.package_version()},
                 {"Прошлый выход", exits.empty() ? no_data() : last_exit(exits.front()), crashed},
                 {"Тип сети", t(network_text(process_))},
                 {"Пинг", pings.empty() ? no_data() : pings}},
                {}};
    }

private:
    static constexpr double KB_IN_MB = 1024, MB_IN_GB = 1024;

    template <class T>
    const T& service() const {
        return tree_.service<T>();
    }
    template <class... A>
    std::string t(std::string_view text, const A&... values) const {
        return service<I18n>().t(text, values...);
    }
    std::string no_data() const { return t("нет данных"); }

    // Takes MB; a negative amount means unknown.
    std::string gigabytes(double mb) const { return mb < 0 ? "?" : t("%.1f ГБ", mb / MB_IN_GB); }

    // The class, with what is known of its grounds in brackets: the graphics chip only if it
    // counts as weak, the RAM whenever it is known, in whole GB. Without either the name stands
    // alone.
    std::string tier() const {
        std::vector<std::string> reasons;
        if (device_.weak_gpu()) reasons.push_back(device_.gpu());
        if (const auto ram = device_.ram_mb(); ram > 0)
            reasons.push_back(t("%.0f ГБ", static_cast<double>(ram) / MB_IN_GB));
        const std::string name = t(device_.tier_name());
        return reasons.empty() ? name : fmt::format("{} ({})", name, fmt::join(reasons, ", "));
    }

    std::string quality() const {
        const Power& power = service<Power>();
        const auto wanted = service<SettingsUi>().value("res3d").as_int();
        // The scale in use can differ from the one set, and is added only then: 100 set and 0.7 in
        // use give "100% (3D 70%)". Rounding to a whole percent keeps tiny fractions from counting
        // as a difference.
        const auto shown = rounded(power.scale_3d() * 100);
        return fmt::format(
            "{} · {}%{} · {} FPS", t(Config::GFX_NAMES[service<Config>().gfx_quality()]), wanted,
            shown == wanted ? "" : fmt::format(" (3D {}%)", shown), power.fps_limit());
    }

    // Prefers the proportional size and falls back on the resident one. The label tells which it
    // is, as the two can't be compared: RSS counts shared pages in full, PSS only a share of them.
    std::string own_memory() const {
        const Memory memory = process_.memory();
        const bool proportional = memory.proportional > 0;
        const auto kb = proportional ? memory.proportional : memory.resident;
        if (kb <= 0) return no_data();
        return fmt::format("{} ({})", gigabytes(kb / KB_IN_MB), proportional ? "PSS" : "RSS");
    }

    std::string last_exit(const ExitRecord& exit) const {
        const char* known = exit_text(exit);
        const std::string text = known ? t(known) : exit_name(exit);
        // Less than 1 MB is left out. 512000 KB would be 500 MB and read "0.5 ГБ".
        if (exit.proportional_kb < KB_IN_MB) return text;
        return fmt::format("{} (PSS {})", text, gigabytes(exit.proportional_kb / KB_IN_MB));
    }

    // The order of these members matters: each of the later ones is initialised through an earlier
    // one, beginning with the tree.
    const Tree& tree_;
    const Process& process_ = service<Process>();
    const Machine& machine_ = process_.machine();
    const Device& device_ = service<Device>();
};

}  // namespace

// The device dialog puts the first two sections on the left and the rest on the right, so a new or
// moved section changes its columns.
std::vector<InfoSection> device_info(const Tree& tree) {
    const Collector all(tree);
    return {all.device(), all.graphics(), all.memory(), all.storage(), all.game()};
}

// Each section becomes a line "[title]" followed by lines "key: value". Marks and gauges are left
// out.
std::string text_of(const std::vector<InfoSection>& info) {
    std::string text = "Korvane: диагностика устройства";  // untranslated
    for (const InfoSection& section : info) {
        text += fmt::format("\n[{}]", section.title);
        for (const auto& row : section.rows) text += fmt::format("\n{}: {}", row.key, row.value);
    }
    return text;
}

}  // namespace kv
