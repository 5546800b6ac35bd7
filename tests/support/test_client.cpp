/*
 * Sets the look that `PICTURE_LOOK` names, but only when pictures are taken.
 */
#include "support/test_client.h"

#include <cstdlib>

namespace kv {

TestClient::TestClient() {
    if (const char* look = std::getenv("PICTURE_LOOK"); look && picture_folder())
        kit.style.set_look(look);
}
TestClient::~TestClient() { leave(); }

}  // namespace kv
