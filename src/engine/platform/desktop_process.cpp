/*
 * Describes a Linux desktop to the engine and acts on it. Facts that don't change are read once,
 * on creation, mostly from files of the system; memory, screen, language and network are asked for
 * at each call. What can't be found comes out as an empty text, or as -1 for an amount of memory,
 * and not as an error. Screen, language, clipboard and links go through SDL.
 */
#include <SDL.h>
#include <ifaddrs.h>
#include <malloc.h>
#include <netdb.h>
#include <netinet/in.h>
#include <sys/utsname.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <fstream>
#include <mutex>
#include <thread>

#include "engine/base/crypto.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/platform/process.h"

namespace kv {
namespace {

// A file that can't be opened leaves `line` empty, which is then the result.
std::string first_line(const char* path) {
    std::ifstream file(path);
    std::string line;
    std::getline(file, line);
    return text::trim(text::repaired(line));
}

// The value of the first line "name: value" or "name=value".
std::string entry(const char* path, std::string_view name) {
    std::ifstream file(path);
    for (std::string line; std::getline(file, line);) {
        // Only the first separator splits, so a value may contain more of them. From
        // `PRETTY_NAME="Some Linux"` comes `Some Linux`, without the quotes.
        const auto end = line.find_first_of(":=");
        if (end == line.npos || text::trim(line.substr(0, end)) != name) continue;
        return text::trim(text::replace(text::repaired(line.substr(end + 1)), "\"", ""));
    }
    return {};
}

std::int64_t kilobytes(const char* path, std::string_view name) {
    const std::string value = entry(path, name);
    // The line `MemTotal:  16309340 kB` gives the value `16309340 kB`, of which the leading number
    // counts. The -1 tells a missing entry from a true 0, as of a machine without swap.
    return value.empty() ? -1 : leading_int(value);
}

// Only a view: the text must outlive it.
ByteView bytes(std::string_view text) {
    return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}

// The machine's own id is not to be handed on, only what is made from it.
std::string unique_id() {
    const std::string id = first_line("/etc/machine-id");
    // The same machine gets the same id as long as the fixed text stays; another text would change
    // all ids. Without a machine id the result is empty, or all such machines would share one
    // hash.
    return id.empty() ? "" : crypto::hex(crypto::hmac_sha256(bytes(id), bytes("unique device id")));
}

Machine this_machine() {
    // Zeroed, so that the names are empty should `uname` fail.
    utsname names{};
    uname(&names);
    return {.model = first_line("/sys/class/dmi/id/product_name"),
            .system = names.sysname,
            .system_version = entry("/etc/os-release", "PRETTY_NAME"),
            .architecture = names.machine,
            .processor = entry("/proc/cpuinfo", "model name"),
            .processors = static_cast<int>(std::thread::hardware_concurrency()),
            .unique_id = unique_id()};
}

class DesktopProcess final : public Process {
public:
    const Machine& machine() const override { return machine_; }

    Memory memory() const override {
        return {.total = kilobytes("/proc/meminfo", "MemTotal"),
                .available = kilobytes("/proc/meminfo", "MemAvailable"),
                .swap = kilobytes("/proc/meminfo", "SwapTotal"),
                .resident = kilobytes("/proc/self/status", "VmRSS")};
    }

    std::int64_t allocated() const override {
        using Clock = std::chrono::steady_clock;
        constexpr auto GOOD_FOR = std::chrono::milliseconds(1);
        std::lock_guard lock(counting_);
        // `count_again_` begins at the clock's zero, so the first call counts.
        if (Clock::now() < count_again_) return allocated_;
        const auto heap = mallinfo2();
        // The time is taken after counting: a count that lasts 5 ms would otherwise be out of date
        // before it is stored.
        count_again_ = Clock::now() + GOOD_FOR;
        // `uordblks` leaves out the large blocks that malloc maps on their own; `hblkhd` adds
        // them.
        return allocated_ = static_cast<std::int64_t>(heap.uordblks + heap.hblkhd);
    }

    Screen screen() const override {
        // SDL knows the current window per thread, so this needs the thread that holds the GL
        // context. Elsewhere the display is -1, SDL refuses it, and the zeros above are returned.
        SDL_Window* window = SDL_GL_GetCurrentWindow();
        SDL_DisplayMode mode{};
        float dpi = 0;
        const int display = window ? SDL_GetWindowDisplayIndex(window) : -1;
        SDL_GetDesktopDisplayMode(display, &mode);
        SDL_GetDisplayDPI(display, &dpi, nullptr, nullptr);
        return {Vec2(mode.w, mode.h), static_cast<int>(dpi), mode.refresh_rate};
    }

    std::string language() const override {
        SDL_Locale* locales = SDL_GetPreferredLocales();
        // The list is in order of preference, and its text must be copied before the list is
        // freed.
        const std::string first = locales && locales->language ? locales->language : "";
        SDL_free(locales);
        return first;
    }

    std::vector<NetworkInterface> network_interfaces() const override {
        ifaddrs* all = nullptr;
        if (getifaddrs(&all) != 0) return {};
        std::vector<NetworkInterface> found;
        for (const ifaddrs* one = all; one; one = one->ifa_next) {
            // The system lists an interface once per address: three entries for eth0, of which two
            // are IPv4 and IPv6, become one interface with two addresses. One without such an
            // address is still listed.
            auto known = std::ranges::find(found, one->ifa_name, &NetworkInterface::name);
            // Inserting may move the vector's contents, so `known` takes the new position.
            if (known == found.end()) known = found.insert(known, {one->ifa_name, {}});
            const std::string address = numeric(one->ifa_addr);
            if (!address.empty()) known->addresses.push_back(address);
        }
        freeifaddrs(all);
        return found;
    }

    std::string clipboard() const override {
        char* held = SDL_GetClipboardText();
        const std::string text = text::repaired(held);
        SDL_free(held);
        return text;
    }
    void set_clipboard(const std::string& text) override { SDL_SetClipboardText(text.c_str()); }

    // Ends without destructors, exit handlers or flushing of C streams.
    void end_now() override { std::_Exit(EXIT_SUCCESS); }

private:
    // The library starts xdg-open itself, with the address as its one argument.
    bool browse(const std::string& address) override { return SDL_OpenURL(address.c_str()) == 0; }

    static std::string numeric(const sockaddr* address) {
        // An interface without an address has a null pointer here.
        if (!address || (address->sa_family != AF_INET && address->sa_family != AF_INET6))
            return {};
        const auto size =
            address->sa_family == AF_INET ? sizeof(sockaddr_in) : sizeof(sockaddr_in6);
        // Stays empty if the conversion fails, and the caller then skips it.
        char host[NI_MAXHOST] = "";
        getnameinfo(address, size, host, sizeof host, nullptr, 0, NI_NUMERICHOST);
        return host;
    }

    const Machine machine_ = this_machine();

    // The system looks at every free piece of memory to tell how much is taken: a matter of
    // milliseconds after an evening's play, and whoever creates many things asks about each.
    mutable std::mutex counting_;
    mutable std::chrono::steady_clock::time_point count_again_;
    mutable std::int64_t allocated_ = 0;
};

}  // namespace

std::unique_ptr<Process> desktop_process() { return std::make_unique<DesktopProcess>(); }

}  // namespace kv
