#pragma once

#include <optional>

#include "engine/base/flow.h"
#include "engine/ui/control.h"
#include "faces/go_back.h"
#include "login/accounts.h"
#include "login/line_icon.h"
#include "login/login_road.h"

namespace kv {

class AccountsPanel;
class Announce;
class ChoicePanel;
class Column;
class ContentGate;
class DeveloperPanel;
class LanguageChooser;
class LoginBackdrop;
class LoginForm;
class RealmPicker;
class SettingsWindow;

// Where players give their account and choose a world. It shows what the road tells, one view at a
// time.
class LoginScreen : public Control, public GoBack {
public:
    void ready() override;
    void update(double dt) override;
    bool on_go_back() override;

private:
    enum class View { none, form, choice, realms };

    void build();
    void build_corner();
    void build_tools();
    void add_corner_button(Column& corner, LineIcon::Kind icon, const char* text, Task action);
    void connect_parts();
    void place_parts();
    void build_updates(Column& corner);
    void start();
    bool start_by_hooks();

    void show_view(View view);
    void fill_accounts();
    void open_realm_picker();
    void pick_realm(const std::string& id);
    void take_account(const std::string& key);
    void remove_account(const std::string& key);

    void start_login(std::optional<LoginAddress> target = {}, bool auto_world = false);
    void toggle_debug();
    void show_tools(bool on);
    Flow self_check();
    void note_places();

    std::optional<Accounts> accounts_;
    std::string realm_id_;
    bool env_login_ = false;  // the hooks have started it: nothing is saved

    LoginRoad* road_ = nullptr;
    ContentGate* gate_ = nullptr;  // these two only with an update server
    Announce* news_ = nullptr;
    LoginBackdrop* backdrop_ = nullptr;
    Control* root_ = nullptr;  // of everything but the backdrop, within the safe part of the screen
    Control* logo_ = nullptr;  // where it rests
    Control* panels_ = nullptr;  // but for the realms
    AccountsPanel* saved_ = nullptr;
    LoginForm* form_ = nullptr;
    ChoicePanel* choice_ = nullptr;
    RealmPicker* realms_ = nullptr;
    LanguageChooser* languages_ = nullptr;
    SettingsWindow* settings_ = nullptr;
    DeveloperPanel* tools_ = nullptr;
    Control* badge_ = nullptr;  // of the developer mode
    View view_ = View::none;
    Timer long_press_;  // on the logo
};

}  // namespace kv
