#pragma once

#include <functional>
#include <map>
#include <memory>
#include <vector>

#include "world/actor.h"

namespace kv {

// What a cast shows is void once its caster begins another one, or cancels it.
struct CastKey {
    Id caster = 0;  // 0: no cast at all
    std::weak_ptr<void> mark;

    bool is_void() const { return caster && mark.expired(); }
};

// Casts whose shots have not flown yet, one for each caster. The server's word releases a cast, but
// hardly before its time, and that about another skill does not; without that word it follows soon
// after its time.
class PendingCasts {
public:
    using Targets = std::vector<Ref<Actor>>;
    using Release = std::function<void(const Targets&)>;

    // A shorter cast, like that of a potion, leaves alone what its caster does besides.
    static constexpr int AT_ONCE_MS = 30;

    explicit PendingCasts(Node& host) : host_(host) {}

    CastKey begin(const Actor& caster, int hit_ms);
    void wait(const CastKey& cast, std::int32_t skill, Release release);
    void launch(const Actor& caster, std::int32_t skill, const Targets& targets);
    void cancel(const Actor& caster) { begin(caster, 0); }
    bool is_casting(const Actor& caster) const;

private:
    struct Cast {
        std::shared_ptr<void> mark;
        std::int64_t due_ms = 0;
        Release release;  // none: there is nothing to wait for
        std::int32_t skill = 0;
    };

    void release(const CastKey& cast, const Targets& targets);

    Node& host_;
    std::map<Id, Cast> casts_;  // by caster
};

}  // namespace kv
