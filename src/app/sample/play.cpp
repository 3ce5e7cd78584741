#include "app/sample/play.h"

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>

#include "app/sample/sample_game.h"
#include "base/error/exception.h"
#include "engine/log/console.h"

namespace rail {

int PlaySample(std::string_view name) {
    if (!std::filesystem::is_directory("content/streaming")) {
        const std::string here = std::filesystem::current_path().string();
        std::fprintf(stderr, "The sample game isn't in %s: run this in the project's folder\n", here.c_str());
        return 2;
    }
    std::setvbuf(stdout, nullptr, _IOLBF, BUFSIZ);  // line-buffered, so a crash doesn't lose the last output
    engine::ShowInfoOnConsole(!name.empty());       // some stretches are about what the systems log
    int errorCount = 0;
    const auto print = [](std::string_view line) { std::puts(std::string(line).c_str()); };
    try {
        if (!SampleGame(print, errorCount).Play(name)) return 2;
    } catch (const Exception& error) {
        std::fprintf(stderr, "%s\n", error.Message().c_str());
        return 2;
    }
    if (errorCount > 0) std::fprintf(stderr, "%d errors, see above\n", errorCount);
    return errorCount == 0 ? EXIT_SUCCESS : EXIT_FAILURE;
}

}  // namespace rail
