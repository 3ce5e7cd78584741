/*
 * Lists names by looking at the text of a Lua module line by line, without parsing Lua. A missing
 * file and an empty one both give nullopt.
 */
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
    for (std::string_view line : Lines(*text)) {  // "name = …", "table.name = …" or "function table.name(…)"
        constexpr std::string_view keyword = "function ";
        line = Trim(line);
        const bool isFunction = line.starts_with(keyword);
        const std::size_t end = line.find(isFunction ? '(' : '=');
        if (end == line.npos) continue;
        const std::string_view name = Trim(line.substr(0, end).substr(isFunction ? keyword.size() : 0));
        // From "function a.b:Click(" this keeps "Click". Without a dot or colon, find_last_of
        // gives npos, and npos + 1 wraps round to 0, which keeps the whole name.
        names.emplace_back(name.substr(name.find_last_of(".:") + 1));
    }
    return names;
}

}  // namespace rail
