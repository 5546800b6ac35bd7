#pragma once

#include "login/autologin.h"
#include "login/framed_field.h"
#include "login/login_look.h"

namespace kv {

class Accounts;
class CheckBox;
class LoginRoad;
struct AccountRecord;
struct PendingLogin;

// Where the player gives login and password. Its options go into the accounts file at once.
class LoginForm : public LoginPanel {
public:
    LoginForm(LoginRoad& road, Accounts& accounts);
    void ready() override;

    TextField& login_field() { return login_->field; }
    TextField& password_field() { return password_->field; }
    Autologin& autologin() { return *autologin_; }

    void set_realm(const std::string& name) { realm_->set_text(name); }
    void fill_from_account(const AccountRecord& account);

    Signal<> submitted;            // log in with what stands there
    Signal<> realm_asked;          // the player wants another one
    Signal<> passwords_forgotten;  // of all accounts

private:
    void add_head(Column& column);
    void add_site_buttons(Column& column);
    void add_fields(Column& column);
    void add_options(Column& column);
    void add_links(Column& column);

    void submit();
    void remember_passwords(bool on);
    void log_in_by_itself(bool on);
    void show_state();

    LoginRoad& road_;
    Accounts& accounts_;
    Label* realm_ = nullptr;
    FramedField *login_ = nullptr, *password_ = nullptr;
    Row* options_ = nullptr;
    CheckBox *remember_ = nullptr, *by_itself_ = nullptr;
    Autologin* autologin_ = nullptr;
    Button* enter_ = nullptr;
    Row* links_ = nullptr;
};

}  // namespace kv
