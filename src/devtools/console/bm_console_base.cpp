#include "devtools/console/bm_console_base.h"

#include "engine/ui/event_system.h"

namespace rail {

void BMConsoleBase::ChangeStatus(ConsoleStatus status) {
    curStatus = status;
    engine::PointerInput::Get().isBlocked = status != ConsoleStatus::Close && status != ConsoleStatus::Hide;
}

}  // namespace rail
