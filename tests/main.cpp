#include <cstdlib>

#include "support/quiet_log.h"

// The thread checker cannot see the locks inside this library.
extern "C" const char* __tsan_default_suppressions() { return "race:libSDL2-2.0.so"; }

int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    setenv("SSL_CERT_FILE", "/dev/null", 1);  // no test needs the system's: they take 40 ms to read
    testing::UnitTest::GetInstance()->listeners().Append(new kv::QuietLog);
    return RUN_ALL_TESTS();
}
