/*
 * Sends each entry first to the output function as one prefixed line, then without the prefix to
 * the registered catchers, on the calling thread. The list of catchers is shared between threads
 * under a lock; the output function is not locked. A flag for each thread keeps a catcher's own
 * messages from going round in a circle.
 */
#include "engine/base/log.h"

#include <cstdio>
#include <mutex>
#include <shared_mutex>
#include <utility>
#include <vector>

namespace kv::log {
namespace {

struct Receiver {
    const Catcher* owner;
    std::function<void(const Entry&)> receive;
};

struct Receivers {
    std::shared_mutex mutex;  // shared while they are called, so that none vanishes meanwhile
    std::vector<Receiver> list;
};

Receivers& receivers() {
    static Receivers all;
    return all;
}

void print_to_terminal(Kind kind, const std::string& line) {
    std::FILE* out = kind == Kind::print ? stdout : stderr;
    std::fputs(line.c_str(), out);
    std::fflush(out);
}

std::function<void(Kind, const std::string&)>& output() {
    static std::function<void(Kind, const std::string&)> now = print_to_terminal;
    return now;
}

// Also keeps a thread that logs from within a receiver from locking the shared mutex a second
// time.
thread_local bool catching = false;

// A chat line must not be able to fake a log line.
void blank_control_characters(std::string& text) {
    for (char& c : text)
        if (static_cast<unsigned char>(c) < 0x20 || c == 0x7f) c = ' ';
}

}  // namespace

void write(Kind kind, std::string text, std::source_location where) {
    blank_control_characters(text);
    // In the order of Kind, whose value is the index.
    constexpr const char* LEADS[] = {"", "WARNING: ", "ERROR: "};
    output()(kind, LEADS[static_cast<int>(kind)] + text + "\n");

    if (catching) return;
    const Entry entry{kind, std::move(text), where};
    catching = true;
    std::shared_lock lock(receivers().mutex);
    for (const Receiver& receiver : receivers().list) receiver.receive(entry);
    catching = false;
}

void set_output(std::function<void(Kind, const std::string& line)> to) {
    output() = to ? std::move(to) : print_to_terminal;
}

Catcher::Catcher(std::function<void(const Entry&)> receive) {
    std::lock_guard lock(receivers().mutex);
    receivers().list.push_back({this, std::move(receive)});
}

Catcher::~Catcher() {
    // Waits until running receivers are done, so none is called after its catcher is gone. A
    // receiver must therefore not create or destroy a catcher: its own thread holds the lock.
    std::lock_guard lock(receivers().mutex);
    std::erase_if(receivers().list, [this](const auto& r) { return r.owner == this; });
}

}  // namespace kv::log
