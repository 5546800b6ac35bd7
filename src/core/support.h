#pragma once

#include <string>

namespace kv {

class Config;
class DeviceReport;
class Engine;
class Node;

// The player's way to those who help.
class Support {
public:
    Support(const Config& config, DeviceReport& report, Engine& engine)
        : config_(config), report_(report), engine_(engine) {}

    void open(Node& from) const;  // where the player reads who helps when no page opens
    // The caller tells that the report can be pasted.
    void copy_report_and_open(
        const std::string& reason = {},
        const std::string& title = "не удалось подключиться") const;  // untranslated

private:
    bool open_page() const;

    const Config& config_;
    DeviceReport& report_;
    Engine& engine_;
};

}  // namespace kv
