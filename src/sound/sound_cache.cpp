/*
 * Loads sound files in batches on a worker and keeps them by path, with a null for those that are
 * missing. Requests go through queue_ to a batch, whose results come back through finished_ under
 * the mutex. collect then stores them, which serves the waiting callers, and starts the next
 * batch. Entries with a use number of 0 are exempt from dropping; droppable_ counts the rest and
 * must change whenever an entry joins or leaves them.
 */
#include "sound/sound_cache.h"

#include <algorithm>

#include "engine/base/discard.h"
#include "engine/base/log.h"

namespace kv {
namespace {

constexpr std::size_t LARGEST_FILE = 64 << 20;
constexpr int MOST_SOUNDS = 1200;
constexpr int DROPPED_TOGETHER = 50;  // more than needed, so that it happens rarely
constexpr std::size_t BATCH = 32;

bool is_music(std::string_view path) { return path.starts_with("music/"); }

}  // namespace

SoundCache::SoundCache(const Files& files, Workers& workers, std::string folder)
    : files_(files), workers_(workers), folder_(std::move(folder)) {}

SoundCache::~SoundCache() {
    // The job works on this object, so it is dropped before the members go.
    if (batch_) batch_->drop();
    discard(workers_, std::move(entries_));
}

// "click" becomes "sfx/click.ogg", while "music/a.ogg" stays as it is.
std::string SoundCache::path_of(std::string_view ref) {
    return ref.ends_with(".ogg") ? std::string(ref) : fmt::format("sfx/{}.ogg", ref);
}

void SoundCache::fetch(std::string_view ref, Use use) {
    const std::string path = path_of(ref);
    if (const auto known = find(path)) {
        if (*known) use(*known);
        return;
    }
    waiting_.emplace(path, std::move(use));
    const bool is_new = queued_.insert(path).second;
    // A path that was waiting moves to the front. One that is in queued_ but not in queue_ belongs
    // to the running batch and is not queued a second time.
    if (is_new || std::erase(queue_, path) > 0) queue_.push_front(path);
    if (!batch_) start_batch();
}

std::optional<SoundPtr> SoundCache::find(const std::string& path) {
    const auto found = entries_.find(path);
    if (found == entries_.end()) return std::nullopt;
    Entry& entry = found->second;
    // A 0 must stay 0, or a pinned or missing sound would become droppable without being counted.
    if (entry.used > 0) entry.used = ++uses_;
    return entry.sound;
}

SoundPtr SoundCache::load(const std::string& path) const {
    if (auto bytes = files_.read(folder_ + path, LARGEST_FILE))
        if (auto sound = Sound::from_ogg(std::move(*bytes))) return *sound;
    if (debug) log::print("audio: нет файла {}{}", folder_, path);
    return nullptr;
}

void SoundCache::store(const std::string& path, const SoundPtr& sound) {
    // A missing music file is still remembered when memory is low, since a null takes hardly any
    // room and saves another read.
    const bool kept = !(sound && is_music(path) && memory_low);
    // Somebody who loads by himself may have stored the path already; the first entry stays and is
    // counted once.
    if (kept && !entries_.contains(path)) {
        const bool droppable = sound && !pinned_.contains(path);
        entries_[path] = {sound, droppable ? ++uses_ : 0};
        droppable_ += droppable;
        if (droppable_ > MOST_SOUNDS) drop_oldest();
    }
    stored.emit(path, sound);
    // Each use leaves waiting_ before it is called, so it may fetch other sounds without upsetting
    // this loop. For a missing sound the uses are dropped uncalled.
    while (const auto use = waiting_.extract(path))
        if (sound) use.mapped()(sound);
}

void SoundCache::drop_oldest() {
    std::vector<std::int64_t> uses;
    for (const auto& [path, entry] : entries_)
        if (entry.used > 0) uses.push_back(entry.used);
    // With 1201 droppable sounds this is index 50, the 51st oldest use. Everything up to it goes,
    // which leaves 1150, or one more if the playing music is among them.
    const auto last = uses.begin() + (droppable_ - MOST_SOUNDS + DROPPED_TOGETHER - 1);
    std::ranges::nth_element(uses, last);
    droppable_ -= static_cast<int>(std::erase_if(entries_, [&](const auto& item) {
        const Entry& entry = item.second;
        return entry.used > 0 && entry.used <= *last && entry.sound != music;
    }));
}

void SoundCache::trim() {
    droppable_ -= static_cast<int>(std::erase_if(entries_, [this](const auto& item) {
        const auto& [path, entry] = item;
        // Pinned music has a use number of 0 and stays, too.
        return entry.used > 0 && is_music(path) && entry.sound != music;
    }));
}

void SoundCache::prefetch(const Value& refs, Pin pin) {
    add(refs, pin);
    if (!batch_) start_batch();
}

void SoundCache::add(const Value& refs, Pin pin) {
    for (const Value& item : refs.list()) add(item, pin);
    for (const auto& [key, item] : refs.map()) add(item, pin);
    const std::string& ref = refs.text();
    // A text with a space in it is not taken for a ref.
    if (ref.empty() || ref.find(' ') != std::string::npos) return;

    const std::string path = path_of(ref);
    const auto found = entries_.find(path);
    // The pin is noted even when the sound is not loaded yet, so that store gives it a 0 later. A
    // loaded one leaves the droppable count, unless it was a missing sound, which never was in it.
    if (pin == Pin::yes && pinned_.insert(path).second && found != entries_.end()) {
        droppable_ -= found->second.used > 0;
        found->second.used = 0;
    }
    if (found == entries_.end() && queued_.insert(path).second) queue_.push_back(path);
    find(path);  // counts as a use
}

// Callers make sure that no batch is running, as the new job takes the place of batch_.
void SoundCache::start_batch() {
    if (queue_.empty()) return;
    const auto end = queue_.begin() + std::min(queue_.size(), BATCH);
    std::vector<std::string> paths(queue_.begin(), end);
    queue_.erase(queue_.begin(), end);
    batch_ = workers_.run("tyv audio prefetch", Priority::normal,
                          [this, paths = std::move(paths)](StopFlag stop) {
                              for (const std::string& path : paths) {
                                  if (stop.stopped()) return;
                                  SoundPtr sound = load(path);
                                  std::lock_guard lock(mutex_);
                                  finished_.emplace_back(path, std::move(sound));
                              }
                          });
}

void SoundCache::collect() {
    if (!batch_) return;
    // Asked before the results are taken. The other way round, a job could add its last sound and
    // end in between, and that sound would be left behind once batch_ is reset.
    const bool done = batch_->done();
    std::vector<std::pair<std::string, SoundPtr>> finished;
    {
        // The lock covers just the swap, so the uses called by store run without it.
        std::lock_guard lock(mutex_);
        finished.swap(finished_);
    }
    for (const auto& [path, sound] : finished) {
        queued_.erase(path);
        store(path, sound);
    }
    if (!done) return;
    // Uses that fetched more during store found batch_ still set and only queued their paths; the
    // next batch takes them up.
    batch_.reset();
    start_batch();
}

}  // namespace kv
