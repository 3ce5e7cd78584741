/*
 * Checks one settings file, prints its faults to stderr and returns 0 if there are none, else 1.
 */
#include "app/commands/settings_command.h"

#include <cstdio>
#include <string>
#include <vector>

#include "core/settings/setting_file.h"
#include "engine/engine.h"
#include "engine/platform/files.h"

namespace rail {

int RunSettingsCommand(std::span<char* const> arguments) {
    const engine::Engine engine;
    // A wrong number of arguments and a file that isn't found both leave this empty, so both end
    // in the usage text.
    const auto text = arguments.size() == 1 ? engine::Files::Find(arguments[0]) : std::nullopt;
    if (!text) {
        std::fputs("settings FILE: checks the settings in that file\n", stderr);
        return 2;
    }
    const std::vector<std::string> faults = FindSettingFaults(*text);
    for (const std::string& fault : faults) std::fprintf(stderr, "%s\n", fault.c_str());
    return faults.empty() ? 0 : 1;
}

}  // namespace rail
