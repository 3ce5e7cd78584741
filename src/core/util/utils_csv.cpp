/*
 * Reads a whole file and turns it into rows of comma-separated cells, after dropping a UTF-8 byte
 * order mark, one final newline and the carriage return that ends a line.
 */
#include "core/util/utils_csv.h"

#include "base/text/split.h"
#include "engine/platform/files.h"

namespace rail {

std::vector<std::vector<std::string>> UtilsCSV::ReadCSV(const std::string& filePath) {
    const std::string bytes = engine::Files::Read(filePath);
    std::string_view text = bytes;
    if (text.starts_with("\xef\xbb\xbf")) text.remove_prefix(3);
    if (text.ends_with('\n')) text.remove_suffix(1);  // a final newline doesn't start another row

    std::vector<std::vector<std::string>> rows;
    // An empty file has no rows, while a lone newline still counts as a blank line.
    if (text.empty() && bytes.find('\n') == std::string::npos) return rows;
    for (std::string_view line : Split(text, "\n")) {
        if (line.ends_with('\r')) line.remove_suffix(1);
        const std::vector<std::string_view> parts = Split(line, ",");
        rows.emplace_back(parts.begin(), parts.end());
    }
    return rows;
}

}  // namespace rail
