#include "core/error_log.h"

#include <fmt/ranges.h>

#include <filesystem>
#include <utility>

#include "core/address_mask.h"
#include "engine/base/text.h"

namespace kv {

std::string describe(const log::Entry& entry) {
    const auto file = std::filesystem::path(entry.where.file_name()).filename();
    return fmt::format("{}: {} ({}:{})", entry.kind == log::Kind::error ? "ERROR" : "WARNING",
                       entry.text, file.string(), entry.where.line());
}

ErrorLog::ErrorLog(const AddressMask& mask)
    : mask_(mask), catcher_([this](const log::Entry& entry) { take(entry); }) {}

void ErrorLog::take(const log::Entry& entry) {
    if (entry.kind != log::Kind::error) return;
    const std::string whole = mask_(describe(entry));
    const std::string line = text::cut(whole, LINE_MAX_LENGTH);
    std::lock_guard lock(mutex_);
    lines_.push_back(line);
    if (lines_.size() > MAX) lines_.pop_front();
    if (seen_.size() < NEW_MAX && seen_.insert(whole).second) new_.push_back(line);
}

std::string ErrorLog::text(std::size_t most) const {
    std::lock_guard lock(mutex_);
    const auto count = static_cast<std::ptrdiff_t>(std::min(most, lines_.size()));
    return fmt::format("{}", fmt::join(lines_.end() - count, lines_.end(), "\n"));
}

std::vector<std::string> ErrorLog::take_new_errors() {
    std::lock_guard lock(mutex_);
    return std::exchange(new_, {});
}

}  // namespace kv
