#include "framework/utils/utils_caller.h"

#include <gtest/gtest.h>

namespace rail {

struct Guard {
    [[gnu::noinline]] static String Ask() { return String(UtilsCaller::GetCallerStacks().Str() + "\n"); }
};

struct Station {
    [[gnu::noinline]] static String Ask() { return String(Guard::Ask().Str() + "\n"); }
};

TEST(UtilsCaller, ListsCallersInnermostFirst) {
    const std::string stack = Station::Ask().Str();
    EXPECT_TRUE(stack.starts_with("0:rail::Guard:Ask()\n1:rail::Station:Ask()\n2:")) << stack;
}

}  // namespace rail
