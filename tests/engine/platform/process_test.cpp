/*
 * Checks what the program asks of its system: opening links, and facts about memory, processors
 * and network. The rules for links are tried on a test process that only records them, the real
 * desktop process with a fake browser. Facts that a desktop cannot tell are expected as -1 or as
 * empty values.
 */
#include "engine/platform/process.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <thread>

#include "support/test_platform.h"

namespace kv {
namespace {

TEST(Process, opens_only_web_addresses) {
    const std::pair<const char*, bool> cases[]{
        {"https://example.org/a?b=c&d#e", true},
        {"HTTP://example.org", true},
        {"file:///etc/passwd", false},
        {"javascript:alert(1)", false},
        {"http:/example.org", false},
        {"-https://example.org", false},
        {"https://example.org/a b", false},
        {"https://example.org/\n", false},
        {"", false},
    };
    for (const auto& [address, opened] : cases) {
        // A new process for each address, so that the number of links shows this one alone.
        TestProcess process;
        EXPECT_EQ(process.open_link(address), opened) << address;
        EXPECT_EQ(process.links.size(), opened ? 1u : 0u) << address;
    }
}

TEST(Process, hands_a_link_to_the_browser_as_one_argument) {
    namespace fs = std::filesystem;
    const auto folder = fs::temp_directory_path() / ("link_test_" + std::to_string(getpid()));
    fs::create_directory(folder);
    // The fake takes the name of the desktop's opener and is found first, because its folder is
    // put in front of PATH.
    const auto browser = folder / "xdg-open", heard = folder / "heard";
    // The script notes the number of its arguments and the first one. It writes to a second file
    // and renames it, so that the loop below never reads a half-written line.
    std::ofstream(browser) << "#!/bin/sh\necho \"$# $1\" > " << heard << ".new\nmv " << heard
                           << ".new " << heard << "\n";
    fs::permissions(browser, fs::perms::owner_all);
    const std::string path = std::getenv("PATH");
    setenv("PATH", (folder.string() + ":" + path).c_str(), 1);

    // Full of characters that a shell would act on. If one took part, the address would arrive
    // changed or split.
    const std::string address = "https://example.org/;touch${IFS}x&$(id)'\"`";
    EXPECT_TRUE(desktop_process()->open_link(address));
    // The browser runs on its own, so its note is awaited for up to 500 * 10 ms, five seconds.
    for (int i = 0; i < 500 && !fs::exists(heard); ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    std::string line;
    std::getline(std::ifstream(heard) >> std::ws, line);
    EXPECT_EQ(line, "1 " + address);

    // The environment belongs to the whole test program, so later tests need the old path back.
    setenv("PATH", path.c_str(), 1);
    fs::remove_all(folder);
}

TEST(Process, reads_what_the_desktop_knows_and_admits_what_it_does_not) {
    const auto process = desktop_process();
    const auto memory = process->memory();
    EXPECT_GT(memory.total, 0);
    EXPECT_GT(memory.available, 0);
    EXPECT_LE(memory.available, memory.total);
    EXPECT_GT(memory.resident, 1000);
    EXPECT_LT(memory.resident, memory.total);
    EXPECT_EQ(process->machine().system, "Linux");
    EXPECT_GT(process->machine().processors, 0);

    const auto interfaces = process->network_interfaces();
    const auto loopback = std::ranges::find(interfaces, "lo", &NetworkInterface::name);
    // Has to stop the test here, since the next line looks into the entry that was found.
    ASSERT_NE(loopback, interfaces.end());
    EXPECT_EQ(std::ranges::count(loopback->addresses, "127.0.0.1"), 1);

    // -1 stands for unknown, so that it cannot be mistaken for an empty battery.
    EXPECT_EQ(process->battery().percent, -1);
    EXPECT_EQ(process->thermal_status(), -1);
    EXPECT_FALSE(process->connectivity());
    EXPECT_FALSE(process->move_to_background());
}

}  // namespace
}  // namespace kv
