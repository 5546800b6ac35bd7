#pragma once

#include <functional>
#include <memory>
#include <span>

#include "engine/base/result.h"

namespace kv {

// The system's sound output. It asks for samples on its own thread while it is not paused.
class AudioDevice {
public:
    using Fill = std::function<void(std::span<float>)>;

    // Paused. Any thread.
    static Result<std::unique_ptr<AudioDevice>> open(int rate, int block, Fill fill);
    ~AudioDevice();

    void set_paused(bool paused);  // on return nothing is being asked for
    bool lost() const;             // pulled out, or the system's sound server has ended

private:
    explicit AudioDevice(Fill fill) : fill_(std::move(fill)) {}

    Fill fill_;
    unsigned id_ = 0;
};

}  // namespace kv
