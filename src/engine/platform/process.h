#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/bytes.h"
#include "engine/base/geometry.h"
#include "engine/base/result.h"

namespace kv {

// What the system does not tell is "", 0 or none, and -1 where 0 is a possible answer.

struct Machine {
    std::string model;
    std::string system;  // "Linux", "Android" or "iOS"
    std::string system_version;
    std::string architecture;  // "x86_64", "aarch64"
    std::string processor;
    int processors = 0;
    bool low_ram = false;   // the system itself counts it among the weak
    std::string unique_id;  // stays the same for this device; keys are made from it
};

struct Memory {  // in kB
    std::int64_t total = -1, available = -1, swap = -1;
    std::int64_t resident = -1, proportional = -1;  // of this process
};

struct Screen {
    Vec2 size{0, 0};  // pixels
    int dpi = 0;
    int refresh_rate = 0;  // Hz
};

struct ScreenKeyboard {
    bool present = false;
    int height = 0;  // window pixels that it covers now
};

struct Battery {
    int percent = -1;
    bool charging = false;
};

struct NetworkInterface {
    std::string name;
    std::vector<std::string> addresses;
};

struct Connectivity {
    std::string type, subtype;  // "" without an active network
    bool connected = false;
};

// How an earlier run of the program ended.
struct ExitRecord {
    int reason = 0;  // Android's number
    int status = 0;  // exit status or signal
    std::string description;
    std::int64_t unix_ms = 0;
    std::int64_t proportional_kb = 0, resident_kb = 0;
};

// Keys that never leave the system's own store.
class KeyStore {
public:
    struct Point {
        Bytes x, y;  // big-endian, signed
    };

    virtual ~KeyStore() = default;
    // Of the P-256 pair with this name, which is made when it is missing.
    virtual Result<Point> public_key(const std::string& name) = 0;
    virtual Result<Bytes> sign(const std::string& name, ByteView digest) = 0;  // DER
    virtual bool verify(const std::string& name, ByteView digest, ByteView signature) = 0;
};

// What the system offers the program beside its window. Main thread.
class Process {
public:
    virtual ~Process() = default;

    virtual const Machine& machine() const = 0;
    virtual Memory memory() const = 0;
    virtual std::int64_t allocated() const = 0;  // bytes that the program has asked for and holds
    virtual Screen screen() const = 0;
    virtual std::string language() const = 0;  // the player's first choice, as "ru"
    virtual std::vector<NetworkInterface> network_interfaces() const = 0;

    virtual std::string clipboard() const = 0;
    virtual void set_clipboard(const std::string& text) = 0;

    // In the player's browser. Addresses come from servers too, so only http and https are opened.
    bool open_link(const std::string& address);

    virtual void end_now() = 0;  // at once; nothing is tidied up

    // --- what only phones have ---

    virtual Rect safe_area() const { return {}; }  // of the window, in pixels; empty: all of it
    virtual ScreenKeyboard keyboard() const { return {}; }
    virtual Battery battery() const { return {}; }
    virtual int thermal_status() const { return -1; }  // from 0, cool, to 6, shutting down
    virtual std::optional<Connectivity> connectivity() const { return {}; }
    virtual std::vector<ExitRecord> exit_records() const { return {}; }  // the last one first
    virtual KeyStore* key_store() { return nullptr; }
    virtual std::string renderer() const { return "gl_compatibility"; }  // or "mobile": Vulkan

    // False when the system cannot do it.
    virtual bool vibrate(int milliseconds) { return false; }
    virtual bool move_to_background() { return false; }
    virtual bool set_in_world(bool in_world) { return false; }  // keeps the connection alive

private:
    virtual bool browse(const std::string& address) = 0;
};

std::unique_ptr<Process> desktop_process();

}  // namespace kv
