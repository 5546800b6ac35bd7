#pragma once

#include "core/core.h"
#include "support/test_ui.h"

namespace kv {

// The test engine with the core services, made as the program makes them.
class TestClient : public TestUi {
public:
    ~TestClient() { leave(); }

    Core core{*this};
};

}  // namespace kv
