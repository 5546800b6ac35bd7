/*
 * Sends the freeze counts of one minute as JSON to the address of the deployment. offer lets a
 * minute through if it was bad, the platform is mobile and allowed finds neither the number of
 * reports nor the pause between them in the way. record then joins the minute with what is known
 * of the device and the game at that moment.
 */
#include "core/frame_report.h"

#include "core/config.h"
#include "core/device.h"
#include "core/platform.h"
#include "engine/base/regex.h"
#include "engine/base/text.h"
#include "engine/base/value.h"
#include "engine/engine.h"
#include "engine/net/http.h"

namespace kv {
namespace {

// Two frames of 120 ms are let pass, three are not, and a single one of 300 ms is enough.
bool is_bad(const FrameProf::Minute& minute) {
    return minute.n300 > 0 || minute.ms >= 300 || minute.n100 >= 3;
}

std::string without_time(const std::string& cause) {
    // FrameProf::count puts the time of day before the cause: "14:05:33, шейдеры +3" becomes
    // "шейдеры +3". A cause without a time is only trimmed.
    static const Regex TIME("^\\s*\\d{1,2}:\\d{2}(:\\d{2})?\\s*,?");
    return text::trim(TIME.replace(cause, ""));
}

}  // namespace

FrameReport::FrameReport(const Config& config, const Platform& platform, const Device& device,
                         Engine& engine)
    : config_(config), platform_(platform), device_(device), engine_(engine) {}

// Defined here because the header only declares Http, and unique_ptr needs the whole type to
// delete it.
FrameReport::~FrameReport() = default;

bool FrameReport::allowed() const {
    // The first report need not wait; later ones start at least five minutes after the one before.
    const bool rested = sent_ == 0 || engine_.clock.ms() - sent_at_ >= INTERVAL_MS;
    return !config_.deployment.frame_report_url.empty() && sent_ < MOST && rested;
}

bool FrameReport::offer(const FrameProf::Minute& minute) {
    if (!is_bad(minute) || !platform_.is_mobile() || !allowed()) return false;
    // Counted at the start, whatever the answer, so an address that does not respond costs at most
    // 20 attempts.
    ++sent_;
    sent_at_ = engine_.clock.ms();
    if (!http_) http_ = std::make_unique<Http>(engine_.schedule);
    http_->start(*this,
                 {.url = config_.deployment.frame_report_url,
                  .headers = {"Content-Type: application/json"},
                  .post = record(minute),
                  .limit = 15},
                 [](const HttpAnswer&) {});
    return true;
}

std::string FrameReport::record(const FrameProf::Minute& minute) const {
    const Machine& machine = engine_.process->machine();
    const auto quality = static_cast<std::size_t>(config_.gfx_quality());
    // Only ms, n100, n300, frames and cause belong to the minute. Quality, cap and scene are read
    // now and may differ from those during the freeze.
    return to_text(Value::Map{{"v", config_.build.version},
                              {"os", text::cut(machine.system + " " + machine.system_version, 64)},
                              {"model", text::cut(machine.model, 96)},
                              {"gpu", text::cut(device_.gpu(), 128)},
                              {"ram_mb", device_.ram_mb()},
                              {"quality", Config::GFX_NAMES[quality]},
                              {"fps_cap", engine_.clock.frame_cap()},
                              {"ms", minute.ms},
                              {"n100", minute.n100},
                              {"n300", minute.n300},
                              {"frames", minute.frames},
                              {"cause", text::cut(without_time(minute.cause), 300)},
                              {"scene", text::cut(engine_.scenes.current_name(), 64)},
                              {"ts", static_cast<std::int64_t>(engine_.clock.unix_time())}},
                   Notation::json);
}

}  // namespace kv
