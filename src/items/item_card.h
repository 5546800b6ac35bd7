#pragma once

#include "kit/game_window.h"

namespace kv {

class Picture;
class RichText;
class ScrollArea;
struct ItemRecord;

// What an item of the bag is, and what can be done with it.
class ItemCard : public GameWindow {
public:
    ItemCard();

    void show(std::int32_t obj);
    void refresh();                    // closes when the item is gone
    Signal<const ItemRecord&> to_bar;  // the player wants a shortcut for it

    void ask_drop(std::int32_t obj);

    void ready() override;

private:
    void add_buttons();
    void describe();
    void fit();
    void show_time();
    void ask_destroy();
    void ask_crystallize();
    // The item, if it is still there; the card closes.
    const ItemRecord* take_leave();

    std::int32_t obj_ = 0;
    Picture* icon_;
    Label *facts_, *time_, *story_;
    RichText* bonuses_;
    ScrollArea* texts_;
    Button *use_, *drop_, *destroy_, *crystallize_;
};

}  // namespace kv
