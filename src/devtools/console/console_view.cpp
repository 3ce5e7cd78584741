#include "devtools/console/console_view.h"

#include "base/error/exception.h"
#include "base/value/conversion.h"
#include "devtools/console/bm_console_base.h"
#include "devtools/console/extern_oriv_console.h"
#include "engine/scene/game_object.h"
#include "engine/ui/gui.h"

namespace rail {

namespace {

constexpr float consoleRowHeight = 48, consoleButtonWidth = 320, consoleTextWidth = 1200;

engine::Rect ButtonPlace(std::size_t row) {
    return {0, static_cast<float>(row) * consoleRowHeight, consoleButtonWidth, consoleRowHeight};
}

engine::Rect TextPlace(std::size_t row) {
    return {consoleButtonWidth, static_cast<float>(row) * consoleRowHeight, consoleTextWidth, consoleRowHeight};
}

// A mistyped command must not raise the error report, so failures go to the console's lines.
void RunAndEcho(const std::string& line) {
    BMConsoleBase::Log("> " + line, engine::LogLevel::Info);
    try {
        const Value result = ExternOrivConsole::Run(line);
        if (!result.IsNull() && !result.IsUndefined()) BMConsoleBase::Log(TextOf(result), engine::LogLevel::Info);
    } catch (const Exception& error) {
        BMConsoleBase::Log(error.Message(), engine::LogLevel::Error);
    }
}

// From the second row on.
void DrawCommandButtons() {
    const std::vector<ExternOrivConsole::Command>& commands = ExternOrivConsole::Commands();
    for (std::size_t i = 0; i < commands.size(); ++i) {
        if (engine::Gui::Get().Button(ButtonPlace(i + 1), commands[i].name)) RunAndEcho(std::string(commands[i].cmd));
    }
}

void DrawLatestLines() {
    const std::deque<engine::LogLine>& lines = BMConsoleBase::Lines();
    const std::size_t shown = std::min<std::size_t>(lines.size(), 20);
    for (std::size_t row = 0; row < shown; ++row) {
        engine::Gui::Get().Label(TextPlace(row + 1), lines[lines.size() - shown + row].text);
    }
}

}  // namespace

void ConsoleView::Ensure() {
    static Ref<ConsoleView> view;
    if (view) return;
    engine::GameObject& object = engine::GameObject::Create("OrivConsole");
    engine::GameObject::KeepAcrossScenes(object);
    view = object.AddComponent<ConsoleView>();
}

void ConsoleView::Update() {
    const ConsoleStatus status = BMConsoleBase::curStatus;
    engine::Gui& gui = engine::Gui::Get();
    if (status == ConsoleStatus::Close) return;
    if (status == ConsoleStatus::Hide) {
        if (gui.Button(ButtonPlace(0), "Console")) BMConsoleBase::ChangeStatus(ConsoleStatus::Lite);
        return;
    }
    if (status != ConsoleStatus::Lite) {
        _typed = gui.TextField(TextPlace(0), _typed, 1000);
        if (gui.Button(ButtonPlace(0), "Run")) RunAndEcho(std::exchange(_typed, "").Str());
    }
    if (status != ConsoleStatus::Command) DrawCommandButtons();
    DrawLatestLines();
}

void DebugGui::Update() {
    if (!_isShown || BMConsoleBase::curStatus != ConsoleStatus::Close) return;
    if (engine::Gui::Get().Button(ButtonPlace(0), "Close")) _isShown = false;
    DrawCommandButtons();
}

}  // namespace rail
