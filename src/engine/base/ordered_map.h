/*
 * Keeps each entry in a heap slot of its own and threads two kinds of links through the slots: one
 * list in order of arrival, which loops follow, and chains of slots that share a bucket, which
 * look-ups follow. A look-up hashes the key once and hands the hash on, so adding does not compute
 * it again. Until a ninth entry comes there are no buckets and look-ups walk the list. Growing
 * only relinks slots, so pointers to values stay good until their entry goes.
 */
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <iterator>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

namespace kv {

// A hash map that remembers the order in which its keys came. A replaced value keeps its place; a
// key that was removed and added again goes last. Values never move while their entry lives.
template <class K, class V>
class OrderedMap {
    struct Slot;
    template <class E>
    class Iterator;

public:
    struct Entry {
        // Const because the slot's hash and bucket come from it: a changed key could not be found
        // again.
        const K key;
        V value;
        friend bool operator==(const Entry&, const Entry&) = default;
    };
    // Text keys are looked up without making a string.
    using Key = std::conditional_t<std::is_same_v<K, std::string>, std::string_view, K>;

    OrderedMap() = default;
    OrderedMap(std::initializer_list<std::pair<K, V>> entries) {
        for (const auto& [key, value] : entries) set(key, value);
    }
    OrderedMap(const OrderedMap& other) {
        // The other map's keys are already distinct, so no look-up is needed before each add.
        for (const auto& [key, value] : other) add(key, hash_of(key), value);
    }
    OrderedMap(OrderedMap&& other) noexcept { swap(other); }
    // The argument is already a copy or a moved map. After the swap it destroys the old entries,
    // so assigning a map to itself works too.
    OrderedMap& operator=(OrderedMap other) noexcept {
        swap(other);
        return *this;
    }
    ~OrderedMap() { clear(); }

    std::size_t size() const { return size_; }
    bool empty() const { return size_ == 0; }

    V* find(const Key& key) { return value_of(slot(key, hash_of(key))); }  // null when absent
    const V* find(const Key& key) const { return value_of(slot(key, hash_of(key))); }
    bool contains(const Key& key) const { return find(key) != nullptr; }

    V& operator[](const Key& key) {
        const std::size_t hash = hash_of(key);
        Slot* found = slot(key, hash);
        return found ? found->entry.value : add(key, hash);
    }
    V& set(const Key& key, V value) {
        const std::size_t hash = hash_of(key);
        Slot* found = slot(key, hash);
        return found ? found->entry.value = std::move(value) : add(key, hash, std::move(value));
    }
    bool erase(const Key& key) {
        Slot* found = slot(key, hash_of(key));
        if (found) remove(found);
        return found;
    }
    void clear();

    Entry* first() { return first_ ? &first_->entry : nullptr; }  // the oldest; null when empty
    const Entry* first() const { return first_ ? &first_->entry : nullptr; }

    // For plain loops, `for (auto& [key, value] : map)`, that leave the map's keys alone.
    Iterator<Entry> begin() { return {first_}; }
    Iterator<Entry> end() { return {}; }
    Iterator<const Entry> begin() const { return {first_}; }
    Iterator<const Entry> end() const { return {}; }

    // Order counts.
    friend bool operator==(const OrderedMap& a, const OrderedMap& b) {
        // The sizes come first because std::equal gets no end for the second map and would run
        // past it.
        return a.size() == b.size() && std::equal(a.begin(), a.end(), b.begin());
    }

private:
    struct Slot {
        Entry entry;
        std::size_t hash;
        Slot* previous;          // of the first one: the last
        Slot* next = nullptr;    // of the last one: null
        Slot* bucket = nullptr;  // next in the same bucket
    };

    template <class E>
    class Iterator {
    public:
        using value_type = Entry;
        using difference_type = std::ptrdiff_t;
        using reference = E&;
        using pointer = E*;
        using iterator_category = std::forward_iterator_tag;

        Iterator(Slot* slot = nullptr) : slot_(slot) {}
        E& operator*() const { return slot_->entry; }
        E* operator->() const { return &slot_->entry; }
        Iterator& operator++() {
            slot_ = slot_->next;
            return *this;
        }
        Iterator operator++(int) { return std::exchange(*this, Iterator(slot_->next)); }
        friend bool operator==(const Iterator&, const Iterator&) = default;

    private:
        Slot* slot_;
    };

    static std::size_t hash_of(const Key& key) {
        return std::hash<Key>{}(key)*0x9E3779B97F4A7C15;  // spreads neighbouring numbers
    }
    static V* value_of(Slot* slot) { return slot ? &slot->entry.value : nullptr; }

    // Needs buckets: the top bits of the hash are the index, so 4 bits shift by 60 and give 0 to
    // 15, while 0 bits would shift by all 64, which C++ does not define.
    Slot*& bucket_of(std::size_t hash) const { return buckets_[hash >> (64 - bucket_bits_)]; }

    // Small maps have no buckets: their entries are compared one by one.
    Slot* slot(const Key& key, std::size_t hash) const {
        Slot* at = buckets_ ? bucket_of(hash) : first_;
        while (at && !(at->hash == hash && at->entry.key == key))
            at = buckets_ ? at->bucket : at->next;
        return at;
    }

    template <class... A>
    V& add(const Key& key, std::size_t hash, A&&... value);
    void remove(Slot* slot);
    void grow_buckets();
    void enter_bucket(Slot* slot) { slot->bucket = std::exchange(bucket_of(slot->hash), slot); }
    void swap(OrderedMap& other) noexcept;

    static constexpr std::uint32_t SMALL = 8;

    Slot* first_ = nullptr;
    std::unique_ptr<Slot*[]> buckets_;
    std::uint32_t size_ = 0;
    std::uint32_t bucket_bits_ = 0;
};

// The key must not be in the map yet; nothing here looks for it. With no value given, V() makes
// one, which is how operator[] fills a new entry.
template <class K, class V>
template <class... A>
V& OrderedMap<K, V>::add(const Key& key, std::size_t hash, A&&... value) {
    Slot* slot = new Slot{{K(key), V(std::forward<A>(value)...)}, hash, nullptr};
    if (first_) {
        // The first slot's previous is the last slot, so appending needs no walk and no separate
        // end pointer.
        slot->previous = std::exchange(first_->previous, slot);
        slot->previous->next = slot;
    } else {
        first_ = slot->previous = slot;
    }
    ++size_;
    // The ninth entry brings 16 buckets, the seventeenth 32. Growing enters every slot of the
    // list, this new one included, so it must not be entered again: its chain link would then lead
    // back to itself.
    if (size_ > SMALL && size_ > std::size_t{1} << bucket_bits_) {
        grow_buckets();
    } else if (buckets_) {
        enter_bucket(slot);
    }
    return slot->entry.value;
}

template <class K, class V>
void OrderedMap<K, V>::grow_buckets() {
    bucket_bits_ = buckets_ ? bucket_bits_ + 1 : 4;
    buckets_ = std::make_unique<Slot*[]>(std::size_t{1} << bucket_bits_);
    for (Slot* slot = first_; slot; slot = slot->next) enter_bucket(slot);
}

template <class K, class V>
void OrderedMap<K, V>::remove(Slot* slot) {
    if (buckets_) {
        Slot** link = &bucket_of(slot->hash);
        while (*link != slot) link = &(*link)->bucket;
        *link = slot->bucket;
    }
    (slot->next ? slot->next : first_)->previous = slot->previous;
    (slot == first_ ? first_ : slot->previous->next) = slot->next;
    // By now no link leads to the slot, so a value whose destructor looks into this map meets it
    // in order.
    --size_;
    delete slot;
}

// The map is empty before the first entry is deleted, and each next link is read before its slot
// goes.
template <class K, class V>
void OrderedMap<K, V>::clear() {
    buckets_.reset();
    bucket_bits_ = size_ = 0;
    for (Slot* slot = std::exchange(first_, nullptr); slot;) delete std::exchange(slot, slot->next);
}

// Slots hold no pointer to their map, so trading these members hands over the entries without
// changing the address of a value.
template <class K, class V>
void OrderedMap<K, V>::swap(OrderedMap& other) noexcept {
    std::swap(first_, other.first_);
    std::swap(buckets_, other.buckets_);
    std::swap(size_, other.size_);
    std::swap(bucket_bits_, other.bucket_bits_);
}

}  // namespace kv
