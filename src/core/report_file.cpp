/*
 * Keeps the report's lines both in memory and in a file. Text is stamped, masked and cut before
 * the lock is taken; under it, store() appends the line or has the file written anew. load()
 * belongs before the first add(), or old lines would land after new ones.
 */
#include "core/report_file.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include <chrono>

#include "core/address_mask.h"
#include "engine/base/clock.h"
#include "engine/base/text.h"
#include "engine/files/files.h"
#include "engine/files/quick_write.h"

namespace kv {

void ReportFile::load() {
    constexpr std::size_t LARGEST = 1 << 20;
    const std::string old = files_.read_text(PATH, LARGEST);
    std::lock_guard lock(mutex_);
    // file_is_whole_ stays false here, so the first line stored afterwards rewrites the file.
    for (const auto& line : text::split(old, "\n", text::Empty::drop))
        lines_.push_back(mask_(line));
}

void ReportFile::add(std::string_view text) {
    std::string line = line_of(text);
    std::lock_guard lock(mutex_);
    store(std::move(line));
}

bool ReportFile::try_add(std::string_view text) {
    constexpr std::chrono::milliseconds PATIENCE(200);
    std::string line = line_of(text);
    const std::unique_lock lock(mutex_, PATIENCE);
    if (lock) store(std::move(line));
    return lock.owns_lock();
}

std::vector<std::string> ReportFile::lines() const {
    std::lock_guard lock(mutex_);
    return {lines_.begin(), lines_.end()};
}

// A line break inside the text would make load() see two entries. The mask gets the whole text,
// before it is cut.
std::string ReportFile::line_of(std::string_view text) const {
    const std::string one_line = text::replace(text::replace(text, "\r", " "), "\n", " ");
    return clock_.time_of_day() + " " + text::cut(mask_(one_line), LINE_MAX_LENGTH);
}

void ReportFile::store(std::string line) {
    lines_.push_back(std::move(line));
    // Up to 320 lines are appended one by one; the 321st has the file rewritten with the last 160.
    // A failed append leaves file_is_whole_ false, so the next line rewrites it too.
    const bool room = lines_.size() <= 2 * REPORT_LINES;
    const bool goes_on = file_is_whole_ && room && files_.exists(PATH);
    file_is_whole_ = goes_on ? files_.append(PATH, bytes_of(lines_.back() + "\n")) : write_anew();
}

bool ReportFile::write_anew() {
    while (lines_.size() > REPORT_LINES) lines_.pop_front();
    return write_quickly(files_, PATH, fmt::format("{}\n", fmt::join(lines_, "\n")));
}

}  // namespace kv
