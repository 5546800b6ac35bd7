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
                    for (int waited_ms = 0; waited_ms < 100 && !stop.stopped(); waited_ms += 10)
                        std::this_thread::sleep_for(std::chrono::milliseconds(10));
                });
}

}  // namespace kv
