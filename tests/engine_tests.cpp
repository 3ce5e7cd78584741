#include <gtest/gtest.h>

#include "tests/quiet_log.h"

// The main function of the engine's tests.
int main(int count, char** arguments) {
    testing::InitGoogleTest(&count, arguments);
    testing::UnitTest::GetInstance()->listeners().Append(new QuietLog(arguments[0]));  // takes ownership
    return RUN_ALL_TESTS();
}
