#pragma once

#include <functional>
#include <string>

#include "core/login_servers.h"
#include "engine/ui/button.h"

namespace kv {

class Accounts;
class LoginRoad;

// Shown after a long press on the logo. Players' builds have little more than the device in it.
class DeveloperPanel : public Panel {
public:
    DeveloperPanel(LoginRoad& road, const Accounts& accounts);
    void ready() override;

    Signal<> used;                               // before anything that it does
    Signal<const LoginAddress&> address_picked;  // to log in there

private:
    Button& add_button(Node& to, const std::string& text, std::function<void()> action);
    void add_tools();
    void show_route();

    LoginRoad& road_;
    const Accounts& accounts_;
    Column& column_;
    Button* route_ = nullptr;
};

}  // namespace kv
