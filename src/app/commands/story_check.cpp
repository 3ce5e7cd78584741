#include "app/commands/story_check.h"

#include <algorithm>
#include <map>

#include "base/text/format.h"
#include "base/text/number_text.h"
#include "base/text/similar_name.h"
#include "base/text/split.h"
#include "data/framework/factory_base.h"
#include "data/framework/kind_layout.h"
#include "story/plot/parse_paragraph_script.h"

namespace rail {

namespace {

using story::ParseParagraphScript;

constexpr std::string_view commandMark = "--", speechMark = "::", plainText = "文本";

// The row's kind, by its name.
std::map<std::string, std::string, std::less<>> ReadCommands(const XmlDocument& plotTable) {
    std::map<std::string, std::string, std::less<>> kinds;
    for (XmlElement row = plotTable.Root().Child("items").FirstChild(); row; row = row.Next()) {
        kinds[std::string(row.Attribute("idCN"))] = row.Child("mod").InnerText();
    }
    return kinds;
}

std::string Guess(std::string_view name, const std::vector<std::string_view>& names) {
    const std::string_view similar = FindSimilarName(name, names);
    return similar.empty() ? "" : Format("; did you mean \"{0}\"?", similar);
}

// The names by which a script may set the kind's columns.
std::vector<std::string_view> FieldsOf(const ModVO& kind) {
    std::vector<std::string_view> names;
    for (const ModPropertyVO* column : kind.propertyList) {
        names.push_back(column->name.View());
        names.push_back(column->des.View().substr(0, column->des.View().find('|')));
    }
    return names;
}

}  // namespace

std::vector<std::string> CheckStory(std::string_view file, std::string_view text, const FactoryBase& plots,
                                    const XmlDocument& plotTable) {
    const auto commands = ReadCommands(plotTable);
    std::vector<std::string_view> commandNames;
    for (const auto& [name, kind] : commands) commandNames.push_back(name);
    std::vector<std::string> faults;
    const ModVO* kind = nullptr;  // of the current command, if its row is known
    bool hasSpoken = false;       // what follows a spoken line belongs to that
    int lineNumber = 0;
    for (const std::string_view whole : Lines(text)) {
        ++lineNumber;
        const std::string_view line = ParseParagraphScript::RemoveNote(whole);
        if (const std::size_t mark = line.find(commandMark); mark != line.npos) {
            const std::string_view name = ParseParagraphScript::RemoveNote(line.substr(mark + commandMark.size()));
            const auto found = commands.find(name);
            kind = found == commands.end() ? nullptr : plots.GetMod(found->second);
            hasSpoken = false;
            if (found != commands.end() || name == plainText || TryParse<std::int32_t>(name)) continue;
            faults.push_back(Format("{0}:{1}: there is no command \"{2}\"{3}", file, lineNumber, name,
                                    Guess(name, commandNames)));
        } else if (line.find(speechMark) != line.npos) {
            hasSpoken = true;
        } else if (const std::size_t equals = line.find('='); equals != line.npos && kind != nullptr && !hasSpoken) {
            const std::string_view field = ParseParagraphScript::RemoveNote(line.substr(0, equals));
            const std::vector<std::string_view> fields = FieldsOf(*kind);
            if (std::ranges::count(fields, field) > 0) continue;
            faults.push_back(Format("{0}:{1}: the command has no field \"{2}\"{3}", file, lineNumber, field,
                                    Guess(field, fields)));
        }
    }
    return faults;
}

}  // namespace rail
