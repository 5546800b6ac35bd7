#pragma once

#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/log.h"
#include "engine/base/object.h"

namespace kv {

class Config;
class Device;
class Engine;
class Http;
class Platform;

// Sends the log of development builds on phones, where nobody sees it, to the update server.
class Diag : public Object {
public:
    Diag(const Config& config, const Platform& platform, const Device& device, Engine& engine);
    ~Diag() override;

    void start();  // nothing happens in players' builds and on the desktop
    void add_line(const std::string& text);  // any thread

private:
    void flush();
    std::string log_url() const;

    const Config& config_;
    const Platform& platform_;
    const Device& device_;
    Engine& engine_;

    std::mutex mutex_;  // guards these
    std::vector<std::string> lines_;

    std::unique_ptr<Http> http_;
    bool posting_ = false;
    std::optional<log::Catcher> catcher_;
};

}  // namespace kv
