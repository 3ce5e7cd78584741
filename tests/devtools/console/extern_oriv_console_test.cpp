#include "devtools/console/extern_oriv_console.h"

#include <gtest/gtest.h>

#include "base/error/exception.h"
#include "base/value/conversion.h"

namespace rail {
namespace {

TEST(ExternOrivConsole, RunsTheLatestHandlerOfACommandWithItsArguments) {
    ExternOrivConsole::ClearCommandDic();
    ExternOrivConsole::Add("Dump", "dp");
    ExternOrivConsole::Add("Old", "say", [](const auto&) { return Value(); });
    ExternOrivConsole::Add("Say", "say", [](const std::deque<std::string>& words) {
        return Value(String(words.back() + "," + words.front()));
    });
    EXPECT_EQ(TextOf(ExternOrivConsole::Run(" say  one two ")), "two,one");
    ASSERT_EQ(ExternOrivConsole::Commands().size(), 2u);
    EXPECT_EQ(ExternOrivConsole::Commands()[1].name, "Say");
    for (const char* unknown : {"", "dp", "shout one"})
        EXPECT_THROW(ExternOrivConsole::Run(unknown), MissingKeyException);
    ExternOrivConsole::ClearCommandDic();
}

}  // namespace
}  // namespace rail
