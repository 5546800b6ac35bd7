#pragma once

#include "engine/base/geometry.h"
#include "engine/base/node.h"
#include "faces/item.h"

namespace kv {

struct ItemList;
struct ItemUpdate;

// All that the player owns, as the server tells it, and what he can do with it: the only copy in
// the program. A service for the whole run, up to date before anybody in the world hears of a
// change; `inventory(*this)` of kit/items.h reads it.
class Bag : public Node {
public:
    const Items& items() const { return items_; }
    const ItemRecord* find(std::int32_t obj) const { return items_.find(obj); }
    const ItemRecord* spare(std::int32_t obj) const;  // null while it is worn
    Signal<> changed;

    void renew();                // asks the server for everything
    void use(std::int32_t obj);  // a potion is drunk, clothes are put on or taken off

    // These do nothing when the thing has gone or has been put on meanwhile; of a pile from which
    // some has gone, they take the rest at most.
    void drop(std::int32_t obj, std::int64_t count, Vec3i place);  // in server coordinates
    void destroy(std::int32_t obj, std::int64_t count);
    void crystallize(std::int32_t obj);

    void ready() override;

private:
    void take_list(const ItemList& list);
    void take_update(const ItemUpdate& update);
    void admit(const ItemRecord& item);

    Items items_;
};

}  // namespace kv
