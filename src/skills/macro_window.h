#pragma once

#include "faces/macros.h"
#include "kit/window_module.h"
#include "skills/macro_messages.h"

namespace kv {

class BarModel;
class List;
class MacroEditor;
class MacroList;

// The player's macros, to start, to put on the shortcut bar and to change. The
// bar carries them out.
class MacroWindow : public WindowModule, public MacrosFace {
public:
    MacroWindow();
    bool exec_command(const std::string& line) override;
    void edit(const Macro& macro);  // with the id 0: a new one
    void open() override;
    void close() override;
    void ready() override;

private:
    void show_list();
    void show_all();
    void add_row(const Macro& macro);
    void show_details();
    const Macro* selected() const;  // null: none

    void save();
    void start_or_stop();
    void put_on_bar();
    void ask_removal();

    BarModel* bar_ = nullptr;  // of the shortcut bar
    MacroList* macros_ = nullptr;

    Label* full_;  // says so
    Row* overview_;
    List* list_;
    Label* name_;
    List* commands_;
    Button* start_;
    std::vector<Button*> for_selected_;
    MacroEditor* editor_;
    Button *add_, *cancel_, *save_;

    std::int32_t selected_ = -1;
    std::string saved_;  // the name of a new macro that the server has yet to list

    Coalesced renew_{*this, &MacroWindow::show_all};
};

}  // namespace kv
