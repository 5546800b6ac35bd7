/*
 * Declares the window that draws or removes symbols. The four handlers with a body here pass their
 * message on to show_list() or show_details(), which both modes share; draws_ keeps the modes
 * apart.
 */
#pragma once

#include "activities/henna_messages.h"
#include "kit/palette.h"
#include "kit/widgets.h"
#include "kit/window_module.h"

namespace kv {

struct HennaInfo;
struct ServerMessage;

// Draws symbols on the player's skin, or removes them. The server opens it.
class HennaWindow : public WindowModule {
public:
    static constexpr std::string_view MODULE = "76_henna";

    HennaWindow();
    void ready() override;

private:
    // The list is filled before the window opens, so it never opens with the previous content.
    void take_offers(const HennaDrawList& list) { show_list(list, true), open(); }
    void take_own(const HennaRemovalList& list) { show_list(list, false), open(); }
    void take_draw_details(const HennaDrawDetails& details) { show_details(details); }
    void take_removal_details(const HennaRemovalDetails& details) { show_details(details); }
    void take_change(const HennaInfo&);
    void take_message(const ServerMessage& message);

    void show_list(const HennaList& list, bool draws);
    void show_means();
    void add_row(const HennaOffer& offer);
    void choose(const HennaOffer& offer);
    void show_details(const HennaDetails& details);
    void explain(Phrase text);
    void ask();

    std::string symbol_name(const HennaOffer& offer) const;

    // Without the offers whose symbol is 0. Its money and free_slots are updated as later messages
    // arrive.
    HennaList list_;
    bool draws_ = true;  // else it removes
    // Symbol 0 means that nothing is chosen.
    HennaOffer chosen_;
    bool waits_ = false;  // for the answer to a symbol that is being drawn
    Label& means_ = window.bar.head.make<Label>("", 17, DIM);
    List* offers_;
    // One group shared by the rows, which are made anew with each list.
    const std::shared_ptr<ButtonGroup> rows_ = std::make_shared<ButtonGroup>();
    Column* details_;
    PushButton* action_;
};

}  // namespace kv
