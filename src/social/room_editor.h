#pragma once

#include "engine/ui/text_field.h"
#include "kit/amount_picker.h"
#include "kit/modal.h"
#include "social/match_messages.h"

namespace kv {

// Asks for the terms of a room: those of a new one, or others for an old one.
class RoomEditor : public ModalWindow {
public:
    using Done = std::function<void(const RoomRequest&)>;
    RoomEditor(RoomRequest room, Done on_done);
    void ready() override { show_loot(); }

private:
    AmountPicker& add_number(const char* title, std::int32_t value, std::int32_t least,
                             std::int32_t most);
    void show_loot();
    void finish();

    RoomRequest room_;
    const Done on_done_;
    TextField& title_;
    AmountPicker &most_, &min_level_, &max_level_;
    Button& loot_;
};

}  // namespace kv
