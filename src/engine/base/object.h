#pragma once

#include <cstdint>
#include <type_traits>

namespace kv {

// Identity of an object: process-wide, never 0, never used again.
using Id = std::uint64_t;

// Anything that others may refer to while it can vanish: nodes, clients, long-lived services.
// Created and destroyed on any thread.
class Object {
public:
    Object();
    virtual ~Object();
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    Id id() const { return id_; }

    // The living object, or null.
    static Object* find(Id id);

private:
    const Id id_;
};

// The only way to keep an object across a call that may run foreign code: null once it is gone.
// A plain number inside, so it may be copied to any thread; `get` belongs to the object's thread.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) : id_(object ? object->id() : 0) {}
    Ref(T& object) : id_(object.id()) {}
    template <class U>
    requires std::is_convertible_v<U*, T*> Ref(const Ref<U>& other) : id_(other.id()) {}

    T* get() const { return static_cast<T*>(Object::find(id_)); }
    T* operator->() const { return get(); }
    T& operator*() const { return *get(); }
    explicit operator bool() const { return get() != nullptr; }
    Id id() const { return id_; }

    friend bool operator==(const Ref& a, const Ref& b) { return a.id_ == b.id_; }

private:
    Id id_ = 0;
};

}  // namespace kv
