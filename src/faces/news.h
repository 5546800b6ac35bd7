#pragma once

namespace kv {

// A module in which something waits for the player, such as mail. Its button in the menu says so.
struct NewsFace {
    virtual bool has_news() const = 0;

protected:
    ~NewsFace() = default;
};

}  // namespace kv
