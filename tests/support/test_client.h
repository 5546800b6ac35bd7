#pragma once

#include "core/core.h"
#include "kit/kit.h"
#include "support/test_ui.h"

namespace kv {

// The test engine with the services of the program, made as the program makes them.
class TestClient : public TestUi {
public:
    TestClient();
    ~TestClient();

    Core core{*this};
    Kit kit{core, *this};
};

}  // namespace kv
