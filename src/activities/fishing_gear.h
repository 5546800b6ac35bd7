#pragma once

#include "kit/game_window.h"
#include "kit/widgets.h"

namespace kv {

struct ItemData;
struct ItemRecord;

bool is_rod(const ItemData& item);

// Rods, lures and charges of the player, to put on before he casts.
class FishingGear : public GameWindow {
public:
    explicit FishingGear(Task cast);

    void renew();

private:
    void add_row(const ItemRecord& item);

    List& list_ = body.make<List>();
};

}  // namespace kv
