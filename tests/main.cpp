#include <gtest/gtest.h>

#include <csignal>
#include <cstdlib>
#include <iostream>
#include <mutex>

#include "engine/base/log.h"

// The thread checker cannot see the locks inside this library.
extern "C" const char* __tsan_default_suppressions() { return "race:libSDL2-2.0.so"; }

namespace {

// Keeps what a test logs, and shows it when the test fails or ends the program.
class QuietLog : public testing::EmptyTestEventListener {
public:
    QuietLog() {
        kv::log::set_output([](auto, const std::string& line) {
            const std::lock_guard lock(mutex);
            text += line;
        });
        for (const int signal : {SIGABRT, SIGSEGV, SIGFPE}) std::signal(signal, show_last);
    }
    void OnTestStart(const testing::TestInfo&) override { take(); }
    void OnTestEnd(const testing::TestInfo& test) override {
        if (test.result()->Failed()) std::cout << take() << std::flush;
    }

private:
    static std::string take() {
        const std::lock_guard lock(mutex);
        return std::exchange(text, {});
    }
    static void show_last(int signal) {
        const auto* test = testing::UnitTest::GetInstance()->current_test_info();
        std::cerr << text << (test ? test->test_suite_name() : "") << "."
                  << (test ? test->name() : "") << " ended the program" << std::endl;
        std::signal(signal, SIG_DFL);
        std::raise(signal);
    }

    static inline std::mutex mutex;
    static inline std::string text;
};

}  // namespace

int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    setenv("SSL_CERT_FILE", "/dev/null", 1);  // no test needs the system's: they take 40 ms to read
    testing::UnitTest::GetInstance()->listeners().Append(new QuietLog);
    return RUN_ALL_TESTS();
}
