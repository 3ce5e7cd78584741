#include "devtools/console/extern_oriv_console.h"

#include <algorithm>
#include <sstream>

#include "devtools/console/bm_console_base.h"
#include "devtools/console/console_view.h"
#include "devtools/console/oriv_console_cpu.h"
#include "devtools/scripts/script_executor.h"

namespace rail {

namespace {

std::vector<ExternOrivConsole::Command>& Registry() {
    static std::vector<ExternOrivConsole::Command> commands;
    return commands;
}

}  // namespace

void ExternOrivConsole::Show() {
    ConsoleView::Ensure();
    BMConsoleBase::ChangeStatus(ConsoleStatus::Lite);
}

void ExternOrivConsole::ShowAndHide() {
    Show();
    BMConsoleBase::ChangeStatus(ConsoleStatus::Hide);
}

void ExternOrivConsole::ClearCommandDic() { Registry().clear(); }
const std::vector<ExternOrivConsole::Command>& ExternOrivConsole::Commands() { return Registry(); }

void ExternOrivConsole::Add(std::string_view name, std::string_view cmd, Handler func) {
    Command command{.name = std::string(name), .cmd = std::string(cmd), .func = std::move(func)};
    const auto known = std::ranges::find(Registry(), cmd, &Command::cmd);
    if (known == Registry().end()) {
        Registry().push_back(std::move(command));
    } else {
        *known = std::move(command);
    }
}

Value ExternOrivConsole::Run(std::string_view line) {
    std::istringstream words{std::string(line)};
    std::string word;
    words >> word;
    std::deque<std::string> arguments;
    for (std::string argument; words >> argument;) arguments.push_back(argument);

    const auto command = std::ranges::find(Registry(), word, &Command::cmd);
    if (command != Registry().end() && command->func) {
        const Handler run = command->func;  // a copy, since the handler may change the registry
        return BMConsoleBase::reg() = run(std::move(arguments));
    }
    const auto cpu = MakeShared<OrivConsoleCpu>();
    if (word == "link") {  // as a script, its address would need quotes
        std::vector<Value> operands{word};
        operands.insert(operands.end(), arguments.begin(), arguments.end());
        return BMConsoleBase::reg() = cpu->exec(std::span<const Value>(operands));
    }
    return BMConsoleBase::reg() = ScriptExecutor(cpu, "Console").Execute(line);
}

}  // namespace rail
