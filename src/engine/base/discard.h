#pragma once

#include <memory>
#include <utility>

#include "engine/base/workers.h"

namespace kv {

// Lets go of something large that any thread may destroy: a worker takes it apart.
template <class T>
void discard(Workers& workers, T thing) {
    workers.run("discard", Priority::low,
                [kept = std::make_shared<T>(std::move(thing))](StopFlag) {});
}

}  // namespace kv
