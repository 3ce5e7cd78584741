/*
 * Makes a readable call stack by creating an exception for its trace, then keeping and rewriting
 * the lines that are frames.
 */
#include "framework/utils/utils_caller.h"

#include <string>
#include <string_view>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/text/split.h"

namespace rail {

namespace {

constexpr std::string_view frameStart = "  at ";

// Turns "Owner::Method(int) const" into "Owner:Method()".
std::string Describe(std::string_view function) {
    // Cutting at the first "(" keeps any "::" in the arguments out of the search for the scope.
    const std::string_view name = function.substr(0, function.find('('));
    const std::size_t scope = name.rfind("::");
    if (scope == std::string_view::npos) return Format("Unknown:{0}()", name);
    return Format("{0}:{1}()", name.substr(0, scope), name.substr(scope + 2));
}

// Matches by text, to keep the frames of the reporting code itself out of the list.
bool IsReporter(std::string_view function) {
    return function.find("UtilsCaller") != std::string_view::npos ||
           function.find("UtilsErrorReport") != std::string_view::npos ||
           function.find("Exception::Exception") != std::string_view::npos;
}

}  // namespace

String UtilsCaller::GetCallerStacks() {
    const std::string trace = Exception("").Trace();
    std::string lines;
    int number = 0;
    for (const std::string_view line : Split(trace, "\n")) {
        // Skipped lines don't use up a number, so the kept frames count from 0 without gaps.
        if (!line.starts_with(frameStart) || IsReporter(line)) continue;
        if (number > 0) lines += '\n';
        lines += Format("{0}:{1}", number++, Describe(line.substr(frameStart.size())));
    }
    return number == 0 ? String() : String(lines);
}

}  // namespace rail
