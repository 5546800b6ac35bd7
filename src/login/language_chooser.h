#pragma once

#include "engine/ui/containers.h"

namespace kv {

// The language in use, and below it the others once it is pressed.
class LanguageChooser : public Column {
public:
    void ready() override;

    bool is_open() const { return list_->visible(); }
    void close();

    Signal<> chosen;  // another one, which is in use already

private:
    void toggle();
    void show_languages();

    Control* main_ = nullptr;
    Panel* list_ = nullptr;
};

}  // namespace kv
