/*
 * Plays the sample from the command line and turns its outcome into an exit code. The working
 * folder is checked first, then output and logging are set up, and only then is the game built,
 * since building it already writes to the log. Told lines go to standard output, while a wrong
 * folder, an unreadable setting or another exception is reported on standard error with code 2.
 */
#include "app/sample/play.h"

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <initializer_list>
#include <string>
#include <vector>

#include "app/sample/sample_game.h"
#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/text/number_text.h"
#include "base/text/split.h"
#include "engine/log/console.h"
#include "engine/log/log.h"

namespace rail {

namespace {

// From the environment: SCREEN=1024x768 in pixels, and MEMORY=2 in GB.
SamplePhone ChosenPhone() {
    SamplePhone phone;
    const auto read = [](const char* variable, const char* example, std::initializer_list<int*> numbers) {
        const char* const text = std::getenv(variable);
        if (text == nullptr) return;
        const std::vector<std::string_view> parts = Split(text, "x");
        bool isValid = parts.size() == numbers.size();
        for (std::size_t i = 0; isValid && i < parts.size(); ++i) {
            // Numbers are written straight into the phone as they are read. A part that isn't a
            // number becomes 0 and fails the same test as a zero, so "1024x0" and "1024xabc" are
            // both refused, while "1024" alone is refused for its count of parts.
            int& number = *numbers.begin()[i];
            number = TryParse<std::int32_t>(parts[i]).value_or(0);
            isValid = number > 0;
        }
        if (!isValid)
            throw FormatException(Format("{0}={1} can't be read. Write it like {0}={2}", variable, text, example));
    };
    read("SCREEN", "1024x768", {&phone.width, &phone.height});
    read("MEMORY", "2", {&phone.gigabytes});
    return phone;
}

}  // namespace

int PlaySample(std::string_view name) {
    if (!std::filesystem::is_directory("content/streaming")) {
        const std::string here = std::filesystem::current_path().string();
        std::fprintf(stderr, "The sample game isn't in %s: run this in the project's folder\n", here.c_str());
        return 2;
    }
    std::setvbuf(stdout, nullptr, _IOLBF, BUFSIZ);  // line-buffered, so a crash doesn't lose the last output
    // When one stretch is chosen, the whole log is shown, because some stretches demonstrate what is logged.
    engine::SetConsoleLog(name.empty() ? engine::ConsoleLog::Problems : engine::ConsoleLog::All);
    std::filesystem::create_directory("build");
    engine::Log::SetFilePath("build/play.log");
    int errorCount = 0;
    const auto print = [](std::string_view line) { std::puts(std::string(line).c_str()); };
    constexpr const char* pictures = "build/pictures";
    try {
        // The game is a temporary that is destroyed at the end of this condition. Errors logged
        // while it shuts down are therefore in errorCount before the lines below read it.
        if (!SampleGame(print, errorCount, pictures, ChosenPhone()).Play(name)) return 2;
    } catch (const Exception& error) {
        std::fprintf(stderr, "%s\n", error.Message().c_str());
        return 2;
    }
    std::printf("Pictures of this are in %s\n", pictures);
    if (errorCount > 0) std::fputs("There were errors, see above\n", stderr);
    return errorCount == 0 ? EXIT_SUCCESS : EXIT_FAILURE;
}

}  // namespace rail
