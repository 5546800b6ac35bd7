#pragma once

#include "kit/window_module.h"
#include "trade/store_messages.h"

namespace kv {

class List;

// Has another player make things from one's own materials.
class WorkshopWindow : public WindowModule {
public:
    static constexpr std::string_view MODULE = "62_workshop";

    WorkshopWindow();
    void ready() override;

private:
    void hear(ByteView body);
    void take_workshop(const Workshop& workshop);
    void take_answer(const WorkshopAnswer& answer);
    void take_closed(std::int32_t owner);

    void show_list();
    void show_means();
    void choose(const Workshop::Line& line);
    void show_chosen();
    void make_it();
    void say(Phrase text, Colour colour);

    Workshop workshop_;
    Workshop::Line chosen_;  // without a recipe the list is shown
    Timer waiting_;          // for the result
    Phrase said_;            // of the last one
    Colour said_colour_;
    Coalesced show_chosen_{*this, &WorkshopWindow::show_chosen};

    Column *all_, *one_;
    Label *text_, *money_, *own_money_, *mana_, *status_;
    List *list_, *details_;
    Button* make_;
};

}  // namespace kv
