#pragma once

#include <gtest/gtest.h>

#include <csignal>
#include <iostream>
#include <mutex>
#include <string>
#include <utility>

#include "engine/base/log.h"

namespace kv {

// Keeps what a test logs, and shows it when the test fails or ends the program.
class QuietLog : public testing::EmptyTestEventListener {
public:
    QuietLog() {
        log::set_output([](auto, const std::string& line) {
            const std::lock_guard lock(mutex);
            text += line;
        });
        for (const int signal : {SIGABRT, SIGSEGV, SIGFPE}) std::signal(signal, show_last);
    }
    void OnTestStart(const testing::TestInfo&) override { forget(); }
    void OnTestEnd(const testing::TestInfo& test) override {
        if (test.result()->Failed()) std::cout << take() << std::flush;
    }

    static void forget() { take(); }  // what went well, on the way to what is tested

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

}  // namespace kv
