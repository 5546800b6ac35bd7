#include <gtest/gtest.h>

// The thread checker cannot see the locks inside this library.
extern "C" const char* __tsan_default_suppressions() { return "race:libSDL2-2.0.so"; }

int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    return RUN_ALL_TESTS();
}
