#pragma once

#include <deque>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

namespace kv {

class AddressMask;
class Clock;
class Files;

// The lines of the device report, which outlive the run. Any thread.
class ReportFile {
public:
    static constexpr auto PATH = "user:/device_report.txt";
    static constexpr std::size_t REPORT_LINES = 160;  // kept when the file is written anew
    static constexpr std::size_t LINE_MAX_LENGTH = 500;

    ReportFile(Files& files, const Clock& clock, const AddressMask& mask)
        : files_(files), clock_(clock), mask_(mask) {}

    void load();  // what earlier runs have left

    void add(std::string_view text);
    // For a thread that must not hang with the one that writes just now: false when that takes too
    // long.
    bool try_add(std::string_view text);

    std::vector<std::string> lines() const;  // the oldest first

private:
    std::string line_of(std::string_view text) const;
    void store(std::string line);
    bool write_anew();

    Files& files_;
    const Clock& clock_;
    const AddressMask& mask_;

    mutable std::timed_mutex mutex_;  // guards the file and these
    std::deque<std::string> lines_;
    bool file_is_whole_ = false;  // it holds all that came in this run
};

}  // namespace kv
