/*
 * Runs the registered benchmarks and prints a line for each through Figures. The limits are only
 * text within the names: nothing here compares them with the results, but the unit in a name
 * decides the unit of its figure.
 */
#include <benchmark/benchmark.h>
#include <fmt/format.h>

#include <cstdio>

#include "engine/base/log.h"
#include "engine/platform/heap.h"

namespace {

// A line each: what was measured, with its limit in brackets, then the figure in the same unit.
class Figures : public benchmark::BenchmarkReporter {
public:
    bool ReportContext(const Context&) override { return true; }

    void ReportRuns(const std::vector<Run>& runs) override {
        for (const Run& run : runs) {
            std::string name = run.run_name.function_name;
            if (!run.run_name.args.empty()) name += "/" + run.run_name.args;
            fmt::print("{:<90}{}", name, time(run, name));
            for (const auto& [what, count] : run.counters)
                fmt::print("  {}={:.6g}", what, count.value);
            fmt::print("\n");
            // Shows each line as soon as it is there, even when the output goes to a pipe or file.
            std::fflush(stdout);
        }
    }

private:
    static std::string time(const Run& run, const std::string& name) {
        // Must come before the division, as a run that failed may have no iterations.
        if (run.real_accumulated_time == 0) return "  failed";
        // Benchmarks marked UseRealTime go by the wall clock, the others by processor time.
        const bool by_the_clock = run.run_name.time_type == "real_time";
        const double seconds =
            (by_the_clock ? run.real_accumulated_time : run.cpu_accumulated_time) /
            static_cast<double>(run.iterations);
        // "(limit 500 ns)" gives nanoseconds: 2 s over 4,000,000 iterations print as 500 ns. A
        // name without a unit gets milliseconds.
        if (name.find(" ns") != name.npos) return fmt::format("{:8.3g} ns", seconds * 1e9);
        if (name.find(" us") != name.npos) return fmt::format("{:8.3g} us", seconds * 1e6);
        return fmt::format("{:8.3g} ms", seconds * 1e3);
    }
};

}  // namespace

int main(int count, char** arguments) {
    kv::set_up_heap();  // as in the game
    kv::log::set_output([](auto, const std::string&) {});
    benchmark::Initialize(&count, arguments);
    Figures figures;
    benchmark::RunSpecifiedBenchmarks(&figures);
}
