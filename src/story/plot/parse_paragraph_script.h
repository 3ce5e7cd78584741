#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/object/object.h"
#include "base/object/shared.h"
#include "base/text/string.h"
#include "engine/lua/value.h"

namespace rail::story {

inline constexpr std::string_view defaultSection = "剧本", plainText = "文本", currentParagraph = "this";

// A line of a story script:
//
//     [剧本]
//     --文本                  // a header starts a copy of a plot record, given by name or number
//     文本类型 = ManText      // sets a field, by label or name
//     甲 :: 你好              // a dialogue line
//     乙 :: 笑 :: 再见        // the same with a face
//     voice = 3               // after a dialogue line, this goes into that line's `extend`
//     [/剧本]
struct StoryLine {
    enum class Kind : std::uint8_t { Command, Speech, Field, Unknown };  // the game reads the last as a nameless field

    Kind kind;
    std::ptrdiff_t number;
    std::string_view text;                // without its comment
    std::vector<std::string_view> parts;  // before, between and after the marks; of a command only its name
};

// The game reads scripts with these, and the build looks for mistakes. The results are parts of the script.
std::optional<std::string_view> FindSection(std::string_view script, const std::string& name);  // a regular expression
std::vector<StoryLine> ReadLines(std::string_view script, std::string_view part);

// Reads one section of a story script into the command tables that the Lua story player runs.
class ParseParagraphScript final : public Object {
public:
    class PlotData final : public Object {
    public:
        Shared<engine::LuaTable> plotBaseCAs;  // one table per command, from index 1 on
    };

    static constexpr std::int32_t baseCaID = 20601979;  // the record that "--文本" copies

    // `pattern` names the section and is a regular expression; empty means "剧本". Logs and returns null for a missing
    // file, section or record and for a malformed dialogue line. A bad field throws, with its line number.
    Shared<PlotData> Parse(const String& path, const String& pattern);
    // The same for text that is already loaded; `path` only appears in messages.
    static Shared<PlotData> ParseText(std::string_view text, std::string_view path, std::string_view pattern);

    // The record that a header names by its number or by "文本"; nullopt if it gives a name.
    static std::optional<std::int32_t> NumberedRecord(std::string_view header);
    static std::int32_t AutoFillID(std::string_view id);           // "1979" gives 20601979
    static std::string_view RemoveNote(std::string_view rowText);  // cuts off a "//" comment and trims
    // Replaces "this" by the current paragraph's id, or null, and a plot record's name by its id.
    static String ParseFactory(std::string_view info);
    static void Message(std::string_view content);  // logs an error for the writers
};

}  // namespace rail::story
