#pragma once

#include <optional>

#include "engine/base/flow.h"
#include "engine/base/ordered_map.h"
#include "kit/window_module.h"
#include "trade/preview_messages.h"
#include "world/tried_on.h"

namespace kv {

class List;
class World;
struct MessageNumber;

// A merchant's things that the player can see on himself for a while.
class PreviewWindow : public WindowModule {
public:
    static constexpr std::string_view MODULE = "85_preview";

    PreviewWindow();
    void ready() override;

private:
    void take_list(const PreviewList& list);
    void take_start(const PreviewStart&);
    void take_message(const MessageNumber& message);

    void add_cell(Node& row, const PreviewList::Item& item);
    void pick(const PreviewList::Item& item);
    bool is_picked(const PreviewList::Item& item) const;
    std::uint32_t place_of(const PreviewList::Item& item) const;
    void redraw();
    void show_sum();
    void send();
    Flow dress(World& world, std::vector<OfferedItem> items);

    PreviewList list_;
    OrderedMap<std::uint32_t, std::int32_t> picked_;  // kinds, by where they are worn
    std::vector<OfferedItem> asked_for_;              // until the server refuses
    Timer waiting_;
    std::optional<Flow> dressing_;
    Coalesced show_sum_{*this, &PreviewWindow::show_sum};

    Label *money_, *status_, *sum_;
    List* cells_;
    Button* action_;
};

}  // namespace kv
