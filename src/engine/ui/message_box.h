#pragma once

#include <string>

#include "engine/ui/containers.h"
#include "engine/ui/popup.h"

namespace kv {

// Tells the player something, or asks for a yes or no. Gone with the answer.
class MessageBox : public Dialog {
public:
    // Without a word for "no" there is only one answer.
    MessageBox(std::string title, std::string text, std::string yes = "OK", std::string no = {});

    Signal<> accepted;

    void set_min_size(Vec2 size) { panel_.set_min_size(size); }

private:
    void accept();

    Panel& panel_;
};

}  // namespace kv
