#pragma once

#include <string>

namespace kv::realm {

struct Certificate {
    std::string certificate, key;  // PEM
};

// Signed by itself and good for a day: whoever shall believe it takes it as a trust anchor.
Certificate make_certificate(const std::string& hosts);  // as "DNS:a.test,IP:127.0.0.1"

}  // namespace kv::realm
