#include "devtools/console/bm_console_base.h"

#include "core/util/one_instance.h"
#include "engine/ui/event_system.h"

namespace rail {

namespace {

struct ConsoleContent {
    std::deque<engine::LogLine> lines;
    Value reg;
};

}  // namespace

void BMConsoleBase::ChangeStatus(ConsoleStatus status) {
    curStatus = status;
    engine::PointerInput::Get().isBlocked = status != ConsoleStatus::Close && status != ConsoleStatus::Hide;
}

void BMConsoleBase::Log(std::string_view text, engine::LogLevel level) {
    constexpr std::size_t mostLines = 500;
    std::deque<engine::LogLine>& lines = OneInstance<ConsoleContent>::Get().lines;
    if (lines.size() == mostLines) lines.pop_front();
    lines.push_back({.level = level, .text = std::string(text)});
}

const std::deque<engine::LogLine>& BMConsoleBase::Lines() { return OneInstance<ConsoleContent>::Get().lines; }

Value& BMConsoleBase::reg() { return OneInstance<ConsoleContent>::Get().reg; }

}  // namespace rail
