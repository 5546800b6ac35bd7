/*
 * Moves effects along straight lines: start() queues a playing effect with its way, and step()
 * moves each by the time passed, ends it on arrival and then runs its task.
 */
#include "effects/flights.h"

#include <algorithm>

#include "effects/fx_store.h"

namespace kv {

void Flights::start(const FxPlay& play, Way way) {
    const bool is_read = effects_.store.fx_data(play.act.fx) != nullptr;
    if (Fx* fx = is_read ? effects_.play_act(play) : nullptr)
        flights_.push_back({fx, std::move(way)});
    else
        way.on_arrive();
}

void Flights::step(float dt) {
    // Tasks run after the sweep, since one that calls start() would grow flights_ while erase_if
    // walks it.
    std::vector<Task> arrived;  // may start others
    std::erase_if(flights_, [&](Flight& flight) {
        Way& way = flight.way;
        flight.elapsed += dt;
        const float share = std::min(flight.elapsed / way.seconds, 1.0f);
        if (const Actor* end = present(way.follow)) way.to = end->centre();
        if (flight.fx) flight.fx->set_position(glm::mix(way.from, way.to, share));
        // An effect that is gone counts as arrived, so that its task still runs.
        if (share < 1 && flight.fx) return false;
        if (flight.fx) flight.fx->end();
        arrived.push_back(std::move(way.on_arrive));
        return true;
    });
    for (const Task& task : arrived) task();
}

}  // namespace kv
