/*
 * Runs queued work on a fixed set of threads and meters amounts between them. `run` puts an entry
 * in one of three queues; `serve` takes the most urgent one its thread may have, runs it and marks
 * it done, which wakes whoever joined the Job. One mutex guards the queues, the running list and
 * the ending flag, while the entry's atomic `taken` settles whether a thread or `drop` gets it.
 * The threads are the pool's last member, so they are joined before the queues go.
 */
#include "engine/base/workers.h"

#include <pthread.h>

#include <algorithm>
#include <chrono>
#include <system_error>

namespace kv {
namespace {

const std::thread::id MAIN_THREAD = std::this_thread::get_id();

// The system takes 15 characters.
void name_thread(pthread_t thread, const std::string& name) {
    pthread_setname_np(thread, name.substr(0, 15).c_str());
}

}  // namespace

bool is_main_thread() { return std::this_thread::get_id() == MAIN_THREAD; }

std::optional<Thread> Thread::start(const std::string& name, std::function<void()> run) {
    try {
        std::thread thread(std::move(run));
        name_thread(thread.native_handle(), name);
        return Thread(std::move(thread));
    } catch (const std::system_error&) {
        return std::nullopt;
    }
}

void Thread::join() {
    if (thread_.joinable()) thread_.join();
}

void Job::Work::end() {
    // Frees what the work captured before anybody waiting learns that it is done and may tear down
    // what the captures refer to.
    run = nullptr;
    done = true;
    done.notify_all();
}

void Job::stop() const {
    if (work_) work_->stop.stop();
}

void Job::join() {
    if (work_) work_->done.wait(false);
    work_.reset();
}

void Job::drop() {
    if (!work_) return;
    // Only one side gets false from this exchange. If it is this one, the entry stays in its queue
    // and `serve` passes over it later.
    if (work_->taken.exchange(true)) {
        stop();
        return join();
    }
    work_->end();
    work_.reset();
}

Workers::Workers(int threads) {
    if (threads == 0) threads = std::max(4, static_cast<int>(std::thread::hardware_concurrency()));
    for (int i = 0; i < threads; ++i) {
        auto thread = Thread::start("worker " + std::to_string(i), [this, i] { serve(i); });
        if (thread) threads_.push_back(std::move(*thread));
    }
}

Workers::~Workers() {
    {
        std::lock_guard lock(mutex_);
        // Set under the mutex, so a thread that has just found nothing can't miss the wake-up
        // between its check and its wait.
        ending_ = true;
        stop_all();
    }
    wake_.notify_all();
}

void Workers::stop_all() {
    for (const auto& work : running_) work->stop.stop();
    for (const auto& queue : waiting_)
        for (const auto& work : queue) work->stop.stop();
}

bool Workers::idle() {
    std::lock_guard lock(mutex_);
    return running_.empty() &&
           std::ranges::all_of(waiting_, [](const auto& queue) { return queue.empty(); });
}

void Workers::finish(const std::function<void()>& serve) {
    {
        std::lock_guard lock(mutex_);
        stop_all();
    }
    while (!idle()) {
        serve();
        std::this_thread::sleep_for(std::chrono::microseconds(500));
    }
}

Job Workers::run(std::string description, Priority priority, std::function<void(StopFlag)> work) {
    auto entry = std::make_shared<Job::Work>();
    entry->description = std::move(description);
    entry->run = std::move(work);
    {
        std::lock_guard lock(mutex_);
        if (ending_) entry->stop.stop();
        waiting_[static_cast<int>(priority)].push_back(entry);
    }
    // Each thread takes what is urgent, only some take the rest.
    priority == Priority::low ? wake_.notify_all() : wake_.notify_one();
    return Job(entry);
}

// The first two threads take no low work, or slow background jobs would hold up what a loading
// screen waits for.
std::shared_ptr<Job::Work> Workers::next(int thread) {
    const int kinds = thread < 2 && !ending_ ? 2 : 3;
    for (int kind = 0; kind < kinds; ++kind) {
        auto& queue = waiting_[kind];
        if (queue.empty()) continue;
        auto work = std::move(queue.front());
        queue.pop_front();
        return work;
    }
    return nullptr;
}

// Work still waiting at exit runs too, with its stop flag set: somebody may be waiting for it.
void Workers::serve(int thread) {
    std::unique_lock lock(mutex_);
    while (true) {
        auto work = next(thread);
        if (!work) {
            if (ending_) return;
            wake_.wait(lock);
            continue;
        }
        if (work->taken.exchange(true)) continue;
        // Still under the lock that took it off the queue, so `idle` can't find it missing from
        // both places.
        running_.push_back(work);
        lock.unlock();
        name_thread(pthread_self(), work->description);
        work->run(work->stop);
        work->end();
        lock.lock();
        std::erase(running_, work);
    }
}

void Gate::enter(std::int64_t amount) {
    std::unique_lock lock(mutex_);
    // With an allowance of 100 and 60 out, 40 passes and 50 waits; 150 waits until nothing is out.
    freed_.wait(lock, [&] { return out_ == 0 || out_ + amount <= allowance_; });
    out_ += amount;
}

void Gate::give_back(std::int64_t amount) {
    {
        std::lock_guard lock(mutex_);
        out_ -= amount;
    }
    // All are woken, since what is free now may suit one waiter and not another.
    freed_.notify_all();
}

}  // namespace kv
