#pragma once

#include <set>
#include <span>
#include <string>
#include <vector>

#include "engine/base/flow.h"

namespace kv {

class World;

// The effects, as the one-time warm-up asks for them: batch after batch.
class WarmedEffects {
public:
    using Names = std::set<std::string>;

    virtual std::vector<std::string> all_fx_names() const = 0;
    // Reads those that are not known yet, and has them drawn. Answers which these are.
    virtual Names warm_batch(std::span<const std::string> names) = 0;
    virtual bool warm_idle() const = 0;             // nothing is left to read or to draw
    virtual int warm_trim(const Names& batch) = 0;  // forgets them again; answers how many
    virtual int warmed() const = 0;                 // kinds of surfaces, drawn so far

protected:
    ~WarmedEffects() = default;
};

// Has everything drawn once that a world can need, behind the loading screen, so that no fight ever
// waits for the graphics card to build a program. Once for each card, driver, quality and version
// of the game, even when it is cut short; in every run where programs are not kept. Stands below
// the world.
class ShaderWarm : public Node {
public:
    static bool needed(const Node& from);  // any node in the tree

    void start(World& world);
    float progress() const;  // from 0 to 0.99, and 1 when it has finished
    bool finished = false;

private:
    Flow warm_up(World& world);

    int steps_ = 0, done_ = 0;
};

}  // namespace kv
