#include <cstdio>
#include <string_view>

#include "app/commands/jab_command.h"
#include "app/commands/list_command.h"
#include "app/commands/pack_command.h"
#include "app/commands/panel_command.h"
#include "app/commands/settings_command.h"
#include "app/commands/table_command.h"
#include "app/describe_all.h"
#include "app/sample/play.h"
#include "base/registry/class_registry.h"
#include "engine/log/console.h"

using namespace rail;

// `play`, the default, plays the sample game. `pack` builds asset bundles, `panel` writes a panel's scripts, `table`
// converts tables between XML and binary, `settings` checks the settings file, and for hot updates `jab` packs folders
// and `list` lists what the publisher signs.
int main(int count, char** arguments) {
    ClassRegistry::Get().Include(DescribeAll);
    const std::string_view command = count < 2 ? "play" : arguments[1];
    if (command == "play") return PlaySample(count < 3 ? "" : arguments[2]);
    engine::SetConsoleLog(engine::ConsoleLog::Problems);  // the other commands print their own results
    if (command == "jab") return RunJabCommand({arguments + 2, arguments + count});
    if (command == "list") return RunListCommand({arguments + 2, arguments + count});
    if (command == "pack") return RunPackCommand({arguments + 2, arguments + count});
    if (command == "panel") return RunPanelCommand({arguments + 2, arguments + count});
    if (command == "settings") return RunSettingsCommand({arguments + 2, arguments + count});
    if (command == "table") return RunTableCommand({arguments + 2, arguments + count});
    std::fprintf(stderr, "There is no command %s, only play, pack, panel, settings, table, jab and list\n",
                 arguments[1]);
    return 2;
}
