#pragma once

#include <string>

namespace kv {

class Net;
class Node;

struct LoginFailure {
    std::string text;  // the reason, and what the player can do about it
    bool wrong_password = false;
};
LoginFailure explain_failure(const Node& from, const std::string& reason, const std::string& login);

// Whether the login server has not even taken the credentials.
bool login_unreached(const Net& net);

}  // namespace kv
