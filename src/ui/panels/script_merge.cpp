/*
 * Brings a Lua handler module in line with the names a panel calls, while keeping the code of
 * existing handlers. MergeViewFunctions splits the module into lines, finds the table and sorts
 * its lines into a kept and an unused part. LuaNesting tells it when it is between handlers, and
 * HandlerStartedBy then reads the name of the next one. Names that weren't found get a
 * HandlerStub, placed ahead of the unused part.
 */
#include <algorithm>
#include <cctype>
#include <span>
#include <utility>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/text/split.h"
#include "base/text/trim.h"
#include "ui/panels/script_generator.h"
#include "ui/support/extension.h"

namespace rail::ui {

namespace {

constexpr std::string_view unusedMarker = "之前版本保留的，并且目前无用的";

struct StubRow {
    std::string_view nameEnd;
    std::string_view parameters;
};

// The first match counts.
constexpr StubRow stubRows[] = {
    {"SetGrid", "element, elementIndex"},
    {"SetPage", "element, elementIndex"},
    {"SetPageNew", "element, elementIndex"},
    {"Tab", "index"},
    {"PageDragComplete", "index"},
    {"PageNewDragComplete", "index"},
    {"PageDrag", "dragOffsetPos"},
    {"_PageDragBegin", "dragOffsetPos"},
    {"PageNewDragBegin", "dragOffsetPos"},
    {"Drag", "direction, dragPos"},
    {"BeginDrag_MO", "uiBtn, clickParam, pointerEventData"},
    {"OnDrag_MO", "uiBtn, clickParam, pointerEventData"},
    {"EndDrag_MO", "uiBtn, clickParam, pointerEventData"},
    {"Slider", "slider, value"},
    {"SliderDown", "slider"},
    {"SliderUp", "slider"},
    {"Toggle", "toggle, value"},
};

// Shop_PageDrag ends with both "PageDrag" and "Drag" and gets dragOffsetPos, because the longer
// ending stands earlier in the table. A new row must likewise come before any shorter ending of
// it. Without a match the parameters are "btn, str".
std::string HandlerStub(std::string_view name) {
    const auto* row =
        std::ranges::find_if(stubRows, [&](const StubRow& r) { return Extension::CustomEndsWith(name, r.nameEnd); });
    return Format("    {0} = function({1})\n    end,\n", name,
                  row == std::end(stubRows) ? "btn, str" : row->parameters);
}

// Counts the open Lua blocks line by line, skipping comments and strings.
class LuaNesting {
public:
    bool IsOutside() const { return _depth <= 0 && _longEnd.empty(); }

    void Read(std::string_view line) {
        while (!line.empty()) line.remove_prefix(std::min(ReadToken(line), line.size()));
    }

private:
    // Returns the token's length, which may exceed the line.
    std::size_t ReadToken(std::string_view rest) {
        if (!_longEnd.empty()) {
            const std::size_t end = rest.find(_longEnd);
            return end == std::string_view::npos ? end : end + std::exchange(_longEnd, {}).size();
        }
        // For "--[[" just the dashes are consumed: _longEnd is now set, and the next call searches
        // for the end. A plain comment takes the rest of the line.
        if (rest.starts_with("--")) return OpensLongBracket(rest.substr(2)) ? 2 : rest.size();
        if (OpensLongBracket(rest)) return 1;
        if (rest[0] == '"' || rest[0] == '\'') {
            // A backslash takes the next character with it, so an escaped quote doesn't end the
            // string.
            std::size_t end = 1;
            while (end < rest.size() && rest[end] != rest[0]) end += rest[end] == '\\' ? 2 : 1;
            return end + 1;
        }
        const auto isInWord = [](unsigned char c) { return std::isalnum(c) != 0 || c == '_'; };
        const std::string_view word(rest.begin(), std::ranges::find_if_not(rest, isInWord));
        // Loops count through their "do", and "repeat" is absent because "until" closes it. Whole
        // words are compared, so "elseif" doesn't count as another "if".
        if (word == "function" || word == "if" || word == "do") ++_depth;
        if (word == "end") --_depth;
        // Punctuation gives an empty word, and the minimum of 1 keeps Read from looping forever.
        return std::max<std::size_t>(word.size(), 1);
    }

    bool OpensLongBracket(std::string_view rest) {
        // For "[==[" this is 3, which puts two equals signs into the end "]==]". An index such as
        // "[1]" is turned down, as no second bracket follows.
        const std::size_t second = rest.find_first_not_of('=', 1);
        if (!rest.starts_with('[') || second == std::string_view::npos || rest[second] != '[') return false;
        _longEnd = ']' + std::string(second - 1, '=') + ']';
        return true;
    }

    int _depth = 0;
    std::string _longEnd;  // of the long comment or string that is open
};

// The name of the handler that starts in this line, or an empty string.
std::string_view HandlerStartedBy(std::string_view line, std::string_view prefix) {
    const std::string_view name = Trim(line.substr(0, line.find('=')));
    return name.starts_with(prefix) && line.find("function") != std::string_view::npos ? name : std::string_view();
}

std::string JoinLines(std::span<const std::string_view> lines) {
    std::string text;
    for (const std::string_view line : lines) text.append(line) += '\n';
    return text;
}

}  // namespace

std::string MergeViewFunctions(std::string_view module, std::string_view prefix, std::vector<String> names) {
    std::vector<std::string_view> lines = Split(module, "\n");
    for (std::string_view& line : lines) line.remove_suffix(line.ends_with('\r') ? 1 : 0);
    if (lines.back().empty()) lines.pop_back();
    const auto opening = std::ranges::find_if(lines, [](auto line) { return line.starts_with("local ViewFunction"); });
    // The reverse search gives the position after the last lone "}", or the beginning if there is
    // none. A missing opening gives the end, so the single comparison below catches both cases.
    const auto afterClosing =
        std::find_if(lines.rbegin(), lines.rend(), [](auto line) { return Trim(line) == "}"; }).base();
    if (opening >= afterClosing)
        throw FormatException("The handlers can't be merged: expected the lines \"local ViewFunction = {\" and \"}\"");

    std::string kept, unused;
    std::string* block = nullptr;  // where the current handler goes
    LuaNesting nesting;
    for (const std::string_view line : std::span(opening + 1, afterClosing - 1)) {
        // The separator is dropped here and written anew below, so repeated runs don't pile it up.
        if (line.find(unusedMarker) != std::string_view::npos) continue;
        if (nesting.IsOutside()) {
            const std::string_view name = HandlerStartedBy(line, prefix);
            // Chosen between handlers, so a body follows its first line. An unused handler that is
            // called again returns to the kept part. Erasing the name also saves it from getting a
            // stub.
            block = name.empty() ? nullptr : std::erase(names, name) > 0 ? &kept : &unused;
        }
        // Comes after the choice above, since the handler's first line itself raises the depth.
        nesting.Read(line);
        if (block == nullptr || !line.empty()) (block != nullptr ? *block : kept).append(line) += '\n';
    }
    for (const String& name : names) kept += HandlerStub(name);
    if (!unused.empty()) kept += Format("--------------{0}----------------\n{1}", unusedMarker, unused);
    return JoinLines({lines.begin(), opening + 1}) + kept + JoinLines({afterClosing - 1, lines.end()});
}

}  // namespace rail::ui
