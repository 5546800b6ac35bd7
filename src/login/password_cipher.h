#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/base/crypto.h"

namespace kv {

class Engine;

// Makes texts of passwords that only this device can read again.
class PasswordCipher {
public:
    explicit PasswordCipher(Engine& engine);

    std::string encrypt_password(std::string_view password) const;  // another text each time
    std::string decrypt_password(std::string_view text) const;      // "" for what was not made here

private:
    std::vector<crypto::Digest> keys_;  // the first one writes
};

}  // namespace kv
