#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "core/frame_prof.h"

namespace kv {

class Device;
class Http;

// Tells the makers of the game of a minute full of freezes, when the deployment names an address.
class FrameReport : public Object {
public:
    FrameReport(const Config& config, const Platform& platform, const Device& device,
                Engine& engine);
    ~FrameReport() override;

    static constexpr int MOST = 20, INTERVAL_MS = 300'000;

    bool offer(const FrameProf::Minute& minute);  // whether it is on its way
    std::string record(const FrameProf::Minute& minute) const;

private:
    bool allowed() const;

    const Config& config_;
    const Platform& platform_;
    const Device& device_;
    Engine& engine_;
    std::unique_ptr<Http> http_;
    int sent_ = 0;
    std::int64_t sent_at_ = 0;  // ms
};

}  // namespace kv
