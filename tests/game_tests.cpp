#include <gtest/gtest.h>

#include "app/describe_all.h"
#include "base/registry/class_registry.h"

// The frame of the test programs of all game rooms.
int main(int count, char** arguments) {
    testing::InitGoogleTest(&count, arguments);
    rail::ClassRegistry::Get().Include(rail::DescribeAll);
    return RUN_ALL_TESTS();
}
