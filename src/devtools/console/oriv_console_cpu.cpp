#include "devtools/console/oriv_console_cpu.h"

#include "devtools/console/bm_console_base.h"

namespace rail {

OrivConsoleCpu::OrivConsoleCpu() {
    for (const auto& [word, meaning] : {std::pair{"dp", "dump"}, {"cgo", "logHierarchy"}, {"link", "connectZelt"}}) {
        AddExtension(word, extensionDic.Get(meaning));
    }
    const auto changeTo = [](ConsoleStatus status) {
        return [status](gs::Arguments) {
            BMConsoleBase::ChangeStatus(status);
            return Value();
        };
    };
    AddExtension("hide", changeTo(ConsoleStatus::Hide));
    AddExtension("quit", changeTo(ConsoleStatus::Close));
}

}  // namespace rail
