#pragma once

#include <map>

#include "login/login_look.h"

namespace kv {

class LoginRoad;
class ScrollArea;
class ServerCard;

// The worlds, or the proxies of one, as cards. Whatever the road offers appears here.
class ChoicePanel : public LoginPanel {
public:
    explicit ChoicePanel(LoginRoad& road);
    void ready() override;

private:
    void show_choice();
    void fill_choice();
    void press(int id);
    void mark_picked();

    LoginRoad& road_;
    TitleRow* title_;
    Label* subtitle_;
    ScrollArea* scroll_;
    Column* list_;
    Button* play_;
    std::map<int, ServerCard*> cards_;
};

}  // namespace kv
