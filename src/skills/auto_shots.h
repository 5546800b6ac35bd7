#pragma once

#include <map>
#include <set>

#include "engine/base/node.h"
#include "engine/ui/phrase.h"

namespace kv {

struct AutoShotState;

// Shots that the server puts into every blow and spell. It alone says which are on.
class AutoShots : public Node {
public:
    bool is_on(std::int32_t item) const { return on_.contains(item); }
    bool any_on() const { return !on_.empty(); }
    void ask(std::int32_t item, bool on);

    Signal<> changed;
    Signal<const Phrase&> told;  // to the player

    void go_on();
    void ready() override;

private:
    void take(const AutoShotState& news);
    void ask_again();
    void choose(std::int32_t item);
    void save();
    void drop_used_up();

    std::string owner_;  // of the settings
    std::set<std::int32_t> on_;
    std::set<std::int32_t> chosen_;  // by the player, on or not: the next time he has them again
    std::map<std::int32_t, std::int64_t> asked_;  // until when an answer may come, in ms
};

}  // namespace kv
