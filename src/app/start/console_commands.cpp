/*
 * Fills the developer console with its commands when the Entrance wakes. The old list is cleared
 * first, so registering again replaces the commands instead of adding to them. Some entries join a
 * label and a command text to a function, others consist of the two texts alone.
 */
#include "app/start/entrance.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "devtools/console/bm_console_base.h"
#include "devtools/console/console_view.h"
#include "devtools/console/extern_oriv_console.h"
#include "engine/log/log.h"
#include "engine/platform/files.h"
#include "engine/scene/game_object.h"
#include "ui/startup/tips_view.h"

namespace rail {

void Entrance::RegisterConsoleCommand() {
    HOT_PATCH(Entrance, RegisterConsoleCommand);
    // The console passes a list of arguments and expects a Value. The wrapper ignores the first
    // and returns an empty one, so a plain function like showDebugGui fits.
    const auto without = [](auto act) {  // wraps an action without arguments or result
        return [act](const std::deque<std::string>&) {
            act();
            return Value();
        };
    };
    // An existing panel is shown again, so repeating the command doesn't add a second one to the
    // same object.
    const auto showDebugGui = [entrance = Ref(*this)] {
        engine::GameObject& owner = entrance->Owner();
        auto* panel = owner.GetComponent<DebugGui>();
        (panel != nullptr ? *panel : owner.AddComponent<DebugGui>()).Show();
        BMConsoleBase::ChangeStatus(ConsoleStatus::Close);
    };

    ui::ConsoleGesture::openConsole = ExternOrivConsole::ShowAndHide;
    ExternOrivConsole::ClearCommandDic();
    ExternOrivConsole::Add("Dump", "dp");
    ExternOrivConsole::Add("进入指令模式", "commandMode",
                           without([] { BMConsoleBase::curStatus = ConsoleStatus::Command; }));
    ExternOrivConsole::Add("连接8180服务器", "link 127.0.0.1:8180");
    ExternOrivConsole::Add("故意报错", "logError", without([] { CBus::ShowError("测试报错"); }));
    // The path is asked for when the command runs, so it is that of the log in use at that moment.
    ExternOrivConsole::Add("报错日志", "openLogFile",
                           without([] { engine::Files::OpenWithDefaultProgram(engine::Log::FilePath()); }));
    ExternOrivConsole::Add("测试面板", "openDebugGui", without(showDebugGui));
    ExternOrivConsole::Add("打印Hierarchy", "cgo");
    ExternOrivConsole::Add("隐藏", "hide");
    ExternOrivConsole::Add("关闭", "quit");
}

}  // namespace rail
