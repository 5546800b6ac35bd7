#pragma once

#include <map>

#include "engine/base/node.h"
#include "skills/macro_messages.h"

namespace kv {

class Net;

// The player's macros. The server keeps them: what is saved comes back from there.
class MacroList : public Node {
public:
    explicit MacroList(Net& net) : net_(net) {}

    static constexpr std::size_t MOST = 24, MOST_COMMANDS = 12;

    const std::map<std::int32_t, Macro>& all() const { return macros_; }
    const Macro* find(std::int32_t id) const;  // null: there is none
    // Else the server is still telling them, one after the other.
    bool is_whole() const { return macros_.size() >= count_; }

    void save(Macro macro);
    void remove(std::int32_t id);

    // The one that is carried out now.
    struct Progress {
        std::int32_t macro;
        int step, steps;  // from 0
    };
    const std::optional<Progress>& progress() const { return progress_; }
    bool runs(std::int32_t id) const { return progress_ && progress_->macro == id; }
    void set_progress(std::optional<Progress> progress);

    Signal<> changed;
    Signal<std::int32_t> removed;  // by the player

    void ready() override;

private:
    void take_news(const MacroNews& news);

    Net& net_;
    std::map<std::int32_t, Macro> macros_;
    std::size_t count_ = 0;  // as the server has told
    std::int32_t revision_ = -1;
    std::optional<Progress> progress_;
};

}  // namespace kv
