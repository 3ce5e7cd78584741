#include "app/sample/play.h"

#include <cstdio>
#include <cstdlib>
#include <string>

#include "app/sample/sample_game.h"
#include "engine/log/console.h"
#include "engine/platform/screen.h"
#include "engine/platform/system_info.h"

namespace rail {

namespace {

// The player's device, from the environment: SCREEN=1024x768 in pixels, MEMORY=2 in GB. A device with little memory
// gets low graphics settings.
void SimulateDevice() {
    if (const char* size = std::getenv("SCREEN")) {
        int width = 0, height = 0;
        std::sscanf(size, "%dx%d", &width, &height);
        engine::Screen& screen = engine::Screen::Get();
        screen.SetResolution(width, height, screen.fullScreenMode);
    }
    if (const char* gigabytes = std::getenv("MEMORY")) {
        engine::SystemInfo::Get().systemMemorySize = std::atoi(gigabytes) * 1024;
    }
}

}  // namespace

int PlaySample(std::string_view name) {
    std::setvbuf(stdout, nullptr, _IOLBF, BUFSIZ);  // line-buffered, so a crash doesn't lose the last output
    engine::ShowInfoOnConsole(!name.empty());       // some stretches are about what the systems log
    int errorCount = 0;
    const auto print = [](std::string_view line) { std::puts(std::string(line).c_str()); };
    constexpr const char* pictures = "build/pictures";
    {
        SampleGame game(print, errorCount, pictures);
        SimulateDevice();
        if (!game.Play(name)) return 2;
    }
    std::printf("Pictures of this are in %s\n", pictures);
    if (errorCount > 0) std::fprintf(stderr, "%d errors, see above\n", errorCount);
    return errorCount == 0 ? EXIT_SUCCESS : EXIT_FAILURE;
}

}  // namespace rail
