#pragma once

#include "engine/base/node.h"
#include "net/actor_info.h"

namespace kv {

class Net;
struct Me;
struct StatusUpdate;

// All that the server has told of the player's character. Stays for the whole run: in the lobby it
// is still the last one's. A service, up to date before anybody in the world hears of a change.
class OwnCharacter : public Node {
public:
    UserInfo info;          // without an `obj_id` until the first character is in the world
    bool complete = false;  // else only the start of `info` is known, as at the entry
    HennaInfo henna;

    Signal<const UserInfo&> renewed;  // a whole new `info`
    enum class Change { gauges, looks };
    Signal<Change> changed;  // single values of `info`; gauges are those for life and weight
    Signal<> henna_changed;

    void set_mana(std::int32_t now, std::int32_t max);  // as told in answer to something else

    void ready() override;

private:
    void begin(const Me& me);
    void take_info(const UserInfo& info);
    void take_status(const StatusUpdate& status);
    void take_henna(const HennaInfo& henna);
};

}  // namespace kv
