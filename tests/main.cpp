#include <cstdlib>

#include "support/quiet_log.h"

int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    setenv("SSL_CERT_FILE", "/dev/null", 1);  // no test needs the system's: they take 40 ms to read
    testing::UnitTest::GetInstance()->listeners().Append(new kv::QuietLog);
    return RUN_ALL_TESTS();
}
