#pragma once

#include <atomic>
#include <condition_variable>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <thread>
#include <vector>

namespace kv {

enum class Priority { high, normal, low };

// Asked by long work at convenient places: true means "give up".
class StopFlag {
public:
    bool stopped() const { return *flag_; }
    void stop() const { *flag_ = true; }

private:
    std::shared_ptr<std::atomic<bool>> flag_ = std::make_shared<std::atomic<bool>>(false);
};

// A thread with a name that debuggers and reports show. Joined at destruction unless detached.
class Thread {
public:
    // None when the system refuses another thread.
    static std::optional<Thread> start(const std::string& name, std::function<void()> run);

    Thread(Thread&&) = default;
    Thread& operator=(Thread&&) = delete;
    ~Thread() { join(); }

    void join();
    void detach() { thread_.detach(); }

private:
    explicit Thread(std::thread thread) : thread_(std::move(thread)) {}
    std::thread thread_;
};

// Whether the caller runs on the thread that started the program.
bool is_main_thread();

// Work handed to the pool. Dropping a Job leaves the work to the pool, which ends it at exit.
class Job {
public:
    Job() = default;

    bool done() const { return !work_ || work_->done; }  // never blocks
    void stop() const;
    void join();  // a second call does nothing
    void drop();  // unless it has begun it never runs; else it is stopped and waited for

private:
    friend class Workers;
    struct Work {
        std::string description;
        std::function<void(StopFlag)> run;
        StopFlag stop;
        std::atomic<bool> taken = false;  // by a thread of the pool, or by who dropped it
        std::atomic<bool> done = false;

        void end();
    };
    explicit Job(std::shared_ptr<Work> work) : work_(std::move(work)) {}
    std::shared_ptr<Work> work_;
};

// The shared pool. Work never waits for the main thread (except at a Gate), and hands its results
// over by `Schedule::defer` or through a list of its owner. Any thread.
class Workers {
public:
    explicit Workers(int threads = 0);  // 0: by the number of processors, at least 4
    ~Workers();

    // The thread bears the description as its name meanwhile.
    Job run(std::string description, Priority priority, std::function<void(StopFlag)> work);

    // Ends all work that is under way or waits, as the program's services need before they go.
    // Work may still need the main thread: `serve` is called until all is done.
    void finish(const std::function<void()>& serve);

private:
    bool idle();
    void stop_all();  // the mutex is held
    void serve(int thread);
    std::shared_ptr<Job::Work> next(int thread);

    std::mutex mutex_;
    std::condition_variable wake_;
    std::deque<std::shared_ptr<Job::Work>> waiting_[3];
    std::vector<std::shared_ptr<Job::Work>> running_;
    bool ending_ = false;
    std::vector<Thread> threads_;
};

// Lets workers make only so much at a time for the main thread to take.
class Gate {
public:
    explicit Gate(std::int64_t allowance) : allowance_(allowance) {}

    // Waits until the amount fits. More than the whole allowance passes when nothing else is out.
    void enter(std::int64_t amount);
    void give_back(std::int64_t amount);

private:
    const std::int64_t allowance_;
    std::mutex mutex_;
    std::condition_variable freed_;
    std::int64_t out_ = 0;
};

}  // namespace kv
