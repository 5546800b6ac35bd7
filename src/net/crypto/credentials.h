#pragma once

#include <array>
#include <string>

#include "engine/base/bytes.h"

namespace kv {

using Modulus = std::array<std::uint8_t, 128>;  // of the login server's RSA key, big-endian

Modulus unscrambled(Modulus modulus);  // from the form in which the login server sends it

// What proves the account to the login server: one block, or two when the login is long. Empty when
// the modulus is of no use. Slow: a matter for a worker.
Bytes encrypt_credentials(std::string_view login, std::string_view password,
                          const Modulus& modulus);

}  // namespace kv
