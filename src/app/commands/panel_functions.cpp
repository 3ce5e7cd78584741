#include "app/commands/panel_functions.h"

#include "base/text/format.h"
#include "base/text/split.h"
#include "base/text/trim.h"
#include "core/files/file_tool.h"

namespace rail {

std::optional<std::vector<std::string>> FindFunctions(const std::string& scriptFolder, std::string_view panel,
                                                      std::string_view module) {
    const auto text = FileTool::Read(Format("{0}/{1}/{1}{2}.lua", scriptFolder, panel, module));
    if (!text || text->empty()) return std::nullopt;
    std::vector<std::string> names;
    for (const std::string_view line : Lines(*text)) {  // each begins a line, perhaps as "table.name"
        const std::size_t mark = line.find('=');
        if (mark == line.npos || line.find("function", mark) == line.npos) continue;
        const std::string_view name = Trim(line.substr(0, mark));
        names.emplace_back(name.substr(name.rfind('.') + 1));
    }
    return names;
}

}  // namespace rail
