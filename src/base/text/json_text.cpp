#include "base/text/json_text.h"

#include "base/text/format.h"

namespace rail {

void AppendJsonText(std::string& out, std::string_view text) {
    constexpr std::string_view escaped = "\"\\\b\f\n\r\t";
    constexpr std::string_view letters = "\"\\bfnrt";
    out += '"';
    for (char c : text) {
        if (const std::size_t found = escaped.find(c); found != std::string_view::npos) {
            out += '\\';
            out += letters[found];
        } else if (static_cast<unsigned char>(c) < 0x20) {
            out += Format("\\u{0:x4}", static_cast<int>(c));
        } else {
            out += c;
        }
    }
    out += '"';
}

}  // namespace rail
