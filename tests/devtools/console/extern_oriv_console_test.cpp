#include "devtools/console/extern_oriv_console.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/value/conversion.h"
#include "devtools/console/bm_console_base.h"
#include "engine/input/input.h"
#include "engine/ui/event_system.h"
#include "framework/errors/utils_error_report.h"
#include "tests/core/started_game.h"
#include "tests/devtools/gui_script.h"

namespace rail {
namespace {

class ConsoleTest : public testing::Test, protected StartedGame {
protected:
    ConsoleTest() { Start(); }
    ~ConsoleTest() override { BMConsoleBase::ChangeStatus(ConsoleStatus::Close); }
};

TEST_F(ConsoleTest, RunsTheLatestHandlerOfACommandOrElseAScript) {
    ExternOrivConsole::ClearCommandDic();
    ExternOrivConsole::Add("Old", "say", [](const auto&) { return Value(); });
    ExternOrivConsole::Add("Say", "say", [](const std::deque<std::string>& words) {
        return Value(String(words.back() + "," + words.front()));
    });
    ASSERT_EQ(ExternOrivConsole::Commands().size(), 1u);
    EXPECT_EQ(TextOf(ExternOrivConsole::Run(" say  one two ")), "two,one");
    EXPECT_EQ(TextOf(ExternOrivConsole::Run("ret 6*7")), "42");
    EXPECT_THAT(TextOf(ExternOrivConsole::Run("cgo")).Str(), testing::HasSubstr("Login\n"));
    EXPECT_THROW(ExternOrivConsole::Run("shout one"), Exception);
}

TEST_F(ConsoleTest, IsUsedByTouchAndCapturesInputOnlyWhileOpen) {
    const bool& isBlocked = engine::PointerInput::Get().isBlocked;
    ExternOrivConsole::ShowAndHide();
    EXPECT_FALSE(isBlocked);
    TapGui("Console");
    EXPECT_TRUE(isBlocked);
    TapGui("进入指令模式");

    const auto enter = [&](const char* line) {
        TapGui("");
        engine::Input::Get().Type(line);
        TapGui("Run");
    };
    enter("nonsense");
    EXPECT_EQ(BMConsoleBase::Lines().back().level, engine::LogLevel::Error);
    EXPECT_FALSE(UtilsErrorReport::ErrorExist());
    enter("openDebugGui");
    EXPECT_FALSE(isBlocked);
    TapGui("打印Hierarchy");
    EXPECT_THAT(BMConsoleBase::Lines().back().text, testing::HasSubstr("Login"));
    TapGui("Close");
    app.Frames(1);
    EXPECT_TRUE(engine::Gui::Get().Elements().empty());
}

}  // namespace
}  // namespace rail
