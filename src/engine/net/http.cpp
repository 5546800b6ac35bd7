/*
 * Runs HTTP requests on one thread with curl's multi interface. A request becomes a Transfer that
 * waits in a guarded list, is taken over by the thread, and moves to a list that only the thread
 * touches while it runs. Once ended, it leaves curl, takes its result and is handed to the
 * schedule, which calls `done`. Other threads touch only the waiting list, the flag for the end
 * and curl's wake-up, which may be called from anywhere.
 */
#include "engine/net/http.h"

#include <curl/curl.h>

#include <algorithm>
#include <atomic>
#include <mutex>
#include <utility>

#include "engine/base/workers.h"

namespace kv {
namespace {

constexpr long MOST_REDIRECTS = 5;
constexpr long CONNECT_S = 10, STALL_S = 30;  // the longest without a connection, without a byte

struct Free {
    void operator()(CURL* handle) const { curl_easy_cleanup(handle); }
    void operator()(curl_slist* headers) const { curl_slist_free_all(headers); }
};

}  // namespace

// Must stay at one address while curl has it, as curl keeps pointers to it, to its headers and to
// the body of a post. Members are destroyed from the last to the first, so the handle goes before
// the headers and the request it points to.
struct Http::Transfer {
    HttpRequest request;
    Id owner;
    std::function<void(const HttpAnswer&)> done;

    std::unique_ptr<curl_slist, Free> headers;
    std::unique_ptr<CURL, Free> handle{curl_easy_init()};
    HttpAnswer answer;

    void prepare(const std::string& trust_anchor);
    void finish(CURLcode result);
    static std::size_t take(const char* data, std::size_t, std::size_t size, Transfer* self);
};

void Http::Transfer::prepare(const std::string& trust_anchor) {
    const auto set = [this](CURLoption option, auto value) {
        curl_easy_setopt(handle.get(), option, value);
    };
    for (const auto& line : request.headers)
        headers.reset(curl_slist_append(headers.release(), line.c_str()));

    set(CURLOPT_PRIVATE, this);
    set(CURLOPT_URL, request.url.c_str());
    set(CURLOPT_HTTPHEADER, headers.get());
    // Curl does not copy this body; it stays in the request. The size is given because the text
    // may contain zero bytes.
    if (request.post) {
        set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.post->size()));
        set(CURLOPT_POSTFIELDS, request.post->data());
    }
    set(CURLOPT_FAILONERROR, 1L);

    set(CURLOPT_PROTOCOLS_STR, "https");
    set(CURLOPT_REDIR_PROTOCOLS_STR, "https");
    set(CURLOPT_FOLLOWLOCATION, 1L);
    set(CURLOPT_MAXREDIRS, MOST_REDIRECTS);
    if (!trust_anchor.empty()) {
        // Curl copies the certificate, so this local blob may go out of scope.
        curl_blob anchor{const_cast<char*>(trust_anchor.data()), trust_anchor.size(),
                         CURL_BLOB_COPY};
        set(CURLOPT_CAINFO_BLOB, &anchor);
    }

    set(CURLOPT_CONNECTTIMEOUT, CONNECT_S);
    set(CURLOPT_LOW_SPEED_LIMIT, 1L);
    set(CURLOPT_LOW_SPEED_TIME, STALL_S);
    set(CURLOPT_TIMEOUT, static_cast<long>(request.limit));
    set(CURLOPT_NOSIGNAL, 1L);
    set(CURLOPT_QUICK_EXIT, 1L);  // waits for no name look-up

    set(CURLOPT_WRITEFUNCTION, &take);
    set(CURLOPT_WRITEDATA, this);
}

// Anything but the size ends the transfer.
std::size_t Http::Transfer::take(const char* data, std::size_t, std::size_t size, Transfer* self) {
    // Curl passes 1 as the unnamed size, so the other number is the count of bytes. With a limit
    // of 100 and 90 bytes held, 20 more are refused: the transfer ends with a write error and the
    // answer keeps the 90.
    auto& body = self->answer.body;
    if (body.size() + size > self->request.most_bytes) return 0;
    body.insert(body.end(), data, data + size);
    return size;
}

// The library's general words for the error: its longer ones name the host.
void Http::Transfer::finish(CURLcode result) {
    if (result != CURLE_OK) answer.error = curl_easy_strerror(result);
    // Asked for after a failure too: a 404 gives both an error and its status, and without any
    // answer it stays 0.
    long status = 0;
    curl_easy_getinfo(handle.get(), CURLINFO_RESPONSE_CODE, &status);
    answer.status = static_cast<int>(status);
}

// The thread and what belongs to it. The library's `multi` keeps connections open for later
// requests.
struct Http::Loop {
    using TransferPtr = std::shared_ptr<Transfer>;

    Loop(Schedule& s, std::string anchor)
        : schedule(s),
          trust_anchor(std::move(anchor)),
          thread(Thread::start("http", [this] { run(); })) {}

    // The flag is set before the wake-up, so the woken loop sees it. A wake-up that comes before
    // the wait still ends the next one. The multi is freed last, as the thread uses it to its end.
    ~Loop() {
        ending = true;
        curl_multi_wakeup(multi);
        thread.reset();
        curl_multi_cleanup(multi);
    }

    void run() {
        constexpr int LONGEST_WAIT_MS = 60'000;  // a new request ends it
        while (!ending) {
            start_new();
            int running = 0;
            curl_multi_perform(multi, &running);
            finish_ended();
            curl_multi_poll(multi, nullptr, 0, LONGEST_WAIT_MS, nullptr);
        }
        // Curl wants handles removed before either side is freed. These transfers are not
        // reported, so their `done` is never called.
        for (const auto& transfer : under_way)
            curl_multi_remove_handle(multi, transfer->handle.get());
    }

    void start_new() {
        std::lock_guard lock(mutex);
        for (auto& transfer : waiting) {
            // Preparing here keeps all work on a handle's options on this thread.
            transfer->prepare(trust_anchor);
            curl_multi_add_handle(multi, transfer->handle.get());
            under_way.push_back(std::move(transfer));
        }
        waiting.clear();
    }

    void finish_ended() {
        int left = 0;
        while (const CURLMsg* message = curl_multi_info_read(multi, &left)) {
            // Read before the handle is removed, which makes the message invalid.
            const auto result = message->data.result;
            const auto ended = std::ranges::find(under_way, message->easy_handle,
                                                 [](const auto& t) { return t->handle.get(); });
            // Taken out of the list before erasing, so that the transfer lives on for its report.
            const TransferPtr transfer = std::move(*ended);
            under_way.erase(ended);
            curl_multi_remove_handle(multi, transfer->handle.get());
            transfer->finish(result);
            report(transfer);
        }
    }

    void report(const TransferPtr& transfer) {
        // The function shares the transfer, so the answer lasts until `done` has run.
        schedule.defer(transfer->owner, [transfer] { transfer->done(transfer->answer); });
    }

    Schedule& schedule;
    const std::string trust_anchor;
    CURLM* const multi = curl_multi_init();
    std::mutex mutex;
    std::vector<TransferPtr> waiting;    // guarded
    std::vector<TransferPtr> under_way;  // the thread's own
    std::atomic<bool> ending = false;
    // Declared last, so that it starts when all that run uses is there.
    std::optional<Thread> thread;
};

Http::Http(Schedule& schedule, std::string trust_anchor)
    : loop_(std::make_unique<Loop>(schedule, std::move(trust_anchor))) {}

Http::~Http() = default;

void Http::start(const Object& owner, HttpRequest request,
                 std::function<void(const HttpAnswer&)> done) {
    auto transfer = std::make_shared<Transfer>();
    transfer->request = std::move(request);
    transfer->owner = owner.id();
    transfer->done = std::move(done);
    // Set once in the constructor, so it needs no lock. Without a thread the error takes the same
    // way through the schedule, and `done` is not called from within start.
    if (loop_->thread) {
        std::lock_guard lock(loop_->mutex);
        loop_->waiting.push_back(std::move(transfer));
        curl_multi_wakeup(loop_->multi);
    } else {
        transfer->answer.error = curl_easy_strerror(CURLE_FAILED_INIT);
        loop_->report(transfer);
    }
}

}  // namespace kv
