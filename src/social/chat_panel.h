#pragma once

#include <string>

#include "engine/ui/text_field.h"
#include "kit/widgets.h"
#include "social/chat_view.h"

namespace kv {

// The lines of the chat, with tabs above them and a field to write in below.
class ChatPanel : public Panel {
    Column& parts_ = make<Column>(4.0f, Align::end);
    Tabs& tabs_;

public:
    ChatPanel();

    ChatView& view;
    Signal<> tab_chosen;
    Signal<const std::string&> entered;  // what the player says, with the sign of its channel
    Signal<> left;                       // by its button

    struct Form {
        float width = 520;
        int lines = 5;
        bool has_tabs = false, has_field = false;
    };
    void take(const Form& form);
    static int lines_in(float height, bool has_tabs);  // above the field
    static float height(const Form& form);

    int tab() const { return tabs_.current(); }
    void select_tab(int tab) { tabs_.show(tab); }
    int channel() const { return channel_; }
    void set_channel(int channel);
    void close_channels();

    void write() { field_->grab_focus(); }
    void write_to(const std::string& name);
    void stop_writing() { field_->release_focus(); }
    bool is_writing() const { return field_->editing(); }
    std::string partner;  // whom the player has whispered to last

protected:
    void on_language() override { set_channel(channel_); }  // it is named in the field

private:
    void choose_tab(int tab);
    void open_channels();
    void submit();

    Row& entry_;
    Button* channel_button_;
    TextField* field_;
    Ref<Control> channels_;
    int channel_ = 0;
};

}  // namespace kv
