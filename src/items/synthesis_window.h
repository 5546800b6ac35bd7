/*
 * Declares a window over a `Synthesis` that it only refers to: the reference is bound at
 * construction, so that object has to outlive the window.
 */
#pragma once

#include "items/synthesis.h"
#include "kit/window_module.h"

namespace kv {

class ItemChoice;
class StatBar;
class SynthesisSlot;

// Only for servers that offer it; the bag opens it.
class SynthesisWindow : public WindowModule {
public:
    static constexpr std::string_view MODULE = "87_synthesis";

    SynthesisWindow();
    void ready() override;
    void open() override;
    void close() override;

private:
    void refresh();
    void show_product();
    void show_choice();

    Synthesis& synthesis_;
    // Starts as nulls, unlike the plain pointers below, which hold nothing usable until the
    // constructor sets them.
    std::array<SynthesisSlot*, Synthesis::SLOTS> slots_{};
    SynthesisSlot* product_;
    Label *chance_, *title_, *status_;
    ItemChoice* choice_;
    StatBar* progress_;
    Button* action_;
    Coalesced refresh_{*this, &SynthesisWindow::refresh};
};

}  // namespace kv
