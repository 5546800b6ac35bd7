#pragma once

#include "faces/petition.h"
#include "kit/window_module.h"

namespace kv {

class TextArea;

// A letter to the game masters. They answer in the chat.
class PetitionWindow : public WindowModule, public PetitionFace {
public:
    PetitionWindow();
    void ready() override;

    void report(const std::string& text) override;

private:
    void show_length();
    void send();

    int type_ = 0;
    std::vector<Button*> types_;
    TextArea* text_;
    Label* length_;
};

}  // namespace kv
