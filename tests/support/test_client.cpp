#include "support/test_client.h"

namespace kv {

TestClient::TestClient() = default;
TestClient::~TestClient() { leave(); }

}  // namespace kv
