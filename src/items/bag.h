#pragma once

#include "engine/base/node.h"
#include "faces/item.h"

namespace kv {

struct ItemList;
struct ItemUpdate;

// All that the player owns, as the server tells it, and what he can do with it. The only copy in
// the program.
class Bag : public Node {
public:
    const Items& items() const { return items_; }
    const ItemRecord* find(std::int32_t obj) const { return items_.find(obj); }
    Signal<> changed;

    void renew();  // asks the server for everything
    void use(std::int32_t obj);
    void drop(std::int32_t obj, std::int64_t count);  // at the player's feet
    void destroy(std::int32_t obj, std::int64_t count);
    void crystallize(std::int32_t obj);
    bool can_crystallize(const ItemRecord& item) const;

    void ready() override;

private:
    void take_list(const ItemList& list);
    void take_update(const ItemUpdate& update);
    void admit(const ItemRecord& item);

    Items items_;
};

}  // namespace kv
