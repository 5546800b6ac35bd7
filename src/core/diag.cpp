#include "core/diag.h"

#include <fmt/ranges.h>

#include <utility>

#include "core/config.h"
#include "core/device.h"
#include "core/error_log.h"
#include "core/platform.h"
#include "engine/base/text.h"
#include "engine/engine.h"
#include "engine/net/http.h"

namespace kv {

Diag::Diag(const Config& config, const Platform& platform, const Device& device, Engine& engine)
    : config_(config), platform_(platform), device_(device), engine_(engine) {}

Diag::~Diag() = default;

void Diag::start() {
    const bool wanted = platform_.is_mobile() || config_.hook("TYV_DIAG") == "1";
    if (!config_.build.development || !wanted) return;
    http_ = std::make_unique<Http>(engine_.schedule, config_.deployment.gateway.trust_anchor);
    catcher_.emplace([this](const log::Entry& entry) {
        add_line(entry.kind == log::Kind::print ? text::trim(entry.text) : describe(entry));
    });

    const Machine& machine = engine_.process->machine();
    add_line(fmt::format("--- старт: {} {}, GPU {} / {}, рендер {}, память {} МБ", machine.model,
                         machine.system, device_.gpu(), engine_.gpu->facts().version,
                         engine_.process->renderer(), device_.ram_mb()));
    engine_.schedule.every(*this, 2, [this] { flush(); });
    engine_.window->notice.connect(*this, [this](Notice notice) {
        if (notice == Notice::paused || notice == Notice::resumed) flush();
    });
}

void Diag::add_line(const std::string& text) {
    constexpr std::size_t MOST = 5000;
    const std::string line = engine_.clock.time_of_day() + " " + text;
    std::lock_guard lock(mutex_);
    if (lines_.size() < MOST) lines_.push_back(line);
}

std::string Diag::log_url() const {
    if (!config_.update_url.starts_with("https://")) return {};
    return platform_.resolve_update_url(config_.update_url) + "/log";
}

void Diag::flush() {
    if (posting_) return;
    std::vector<std::string> lines;
    {
        std::lock_guard lock(mutex_);
        lines = std::exchange(lines_, {});
    }
    const std::string url = log_url();
    if (url.empty() || lines.empty()) return;
    posting_ = true;
    http_->start(*this,
                 {.url = url,
                  .headers = {"Content-Type: text/plain; charset=utf-8"},
                  .post = fmt::format("{}", fmt::join(lines, "\n")),
                  .limit = 5},
                 [this](const HttpAnswer&) { posting_ = false; });
}

}  // namespace kv
