#pragma once

#include <chrono>
#include <memory>
#include <thread>
#include <utility>

#include "engine/base/workers.h"

namespace kv {

// Lets go of something large that any thread may destroy: a worker takes it apart. It waits a
// little, since whoever leaves a scene frees much himself, and both would hold each other up.
template <class T>
void discard(Workers& workers, T thing) {
    workers.run("discard", Priority::low,
                [kept = std::make_shared<T>(std::move(thing))](StopFlag stop) {
                    constexpr int WAIT_MS = 100;
                    for (int ms = 0; ms < WAIT_MS && !stop.stopped(); ++ms)
                        std::this_thread::sleep_for(std::chrono::milliseconds(1));
                });
}

}  // namespace kv
