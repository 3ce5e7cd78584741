#include <gtest/gtest.h>

#include "app/describe_all.h"
#include "base/registry/class_registry.h"

// The main function of the game rooms' tests.
int main(int count, char** arguments) {
    testing::InitGoogleTest(&count, arguments);
    rail::ClassRegistry::Get().Include(rail::DescribeAll);
    return RUN_ALL_TESTS();
}
