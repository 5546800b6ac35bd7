#pragma once

#include <optional>

#include "engine/ui/containers.h"
#include "engine/ui/phrase.h"
#include "skills/macro_messages.h"

namespace kv {

class Label;
class List;
class MacroIcon;
class TextField;

// What a macro is called, how it looks and what it does. The server hears of nothing here.
class MacroEditor : public Column {
public:
    MacroEditor();

    void edit(Macro macro);
    // Or it tells the player what is missing.
    std::optional<Macro> result();

    void ready() override;

private:
    void tell(const Phrase& what_is_wrong);  // below the fields
    void show_icon();
    void follow_name();
    void show_commands();
    void add_row(const MacroCommand& command, std::size_t i);
    void choose(std::size_t place, const MacroCommand& old);  // at the end: a new one
    void move(std::size_t from, int by);
    void remove(std::size_t i);

    Macro macro_;
    bool acronym_follows_ = false;  // the name
    MacroIcon* icon_;
    TextField *name_, *acronym_, *desc_;
    Label *count_, *wrong_;
    List* list_;
};

}  // namespace kv
