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

constexpr std::string_view commandMark = "--", speechMark = "::", plainText = "文本", currentParagraph = "this";

struct Command {
    std::string id, kind;
};
using Commands = std::map<std::string, Command, std::less<>>;

Commands ReadCommands(const XmlDocument& plotTable) {
    Commands commands;
    for (XmlElement row = plotTable.Root().Child("items").FirstChild(); row; row = row.Next()) {
        commands[std::string(row.Attribute("idCN"))] = {.id = std::string(row.Attribute("id")),
                                                        .kind = row.Child("mod").InnerText()};
    }
    return commands;
}

// The names by which a script may set the kind's columns.
std::vector<std::string_view> FieldsOf(const ModVO& kind) {
    std::vector<std::string_view> names;
    for (const ModPropertyVO* column : kind.propertyList) {
        if (!column->isPrimary || column->IsList() || column->type == PropertyType::SysLine) continue;
        names.push_back(column->name.View());
        names.push_back(column->des.View().substr(0, column->des.View().find('|')));
    }
    return names;
}

// Null if the kind has no such field.
const KindLayout::Column* FindField(const ModVO& kind, std::string_view nameOrLabel) {
    const ModPropertyVO* property = kind.GetPrimaryPropertyVO(kind.GetPropertyKeyByDes(nameOrLabel));
    const auto& columns = kind.Layout().Columns();
    const auto found = std::ranges::find(columns, property, &KindLayout::Column::property);
    return property == nullptr || found == columns.end() ? nullptr : &*found;
}

}  // namespace

std::vector<std::string> CheckStory(std::string_view file, std::string_view text, const TableCheck::Table& plots,
                                    const TableCheck& check) {
    const Commands commands = ReadCommands(plots.content);
    std::vector<std::string_view> commandNames;
    for (const auto& [name, command] : commands) commandNames.push_back(name);
    std::vector<std::string> faults;
    const ModVO* kind = nullptr;  // of the current command, if its row is known
    bool hasSpoken = false;       // what follows a spoken line belongs to that
    int lineNumber = 0;
    const auto report = [&](std::string_view fault) {
        faults.push_back(Format("{0}:{1}: {2}", file, lineNumber, fault));
    };
    for (const std::string_view whole : Lines(text)) {
        ++lineNumber;
        const std::string_view line = ParseParagraphScript::RemoveNote(whole);
        if (const std::size_t mark = line.find(commandMark); mark != line.npos) {
            const std::string_view name = ParseParagraphScript::RemoveNote(line.substr(mark + commandMark.size()));
            const auto found = commands.find(name);
            kind = found == commands.end() ? nullptr : plots.factory->GetMod(found->second.kind);
            hasSpoken = false;
            if (found != commands.end() || name == plainText || TryParse<std::int32_t>(name)) continue;
            report(Format("there is no command \"{0}\"{1}", name, DidYouMean(name, commandNames)));
        } else if (line.find(speechMark) != line.npos) {
            hasSpoken = true;
        } else if (const std::size_t equals = line.find('='); equals != line.npos && kind != nullptr && !hasSpoken) {
            const std::string_view field = ParseParagraphScript::RemoveNote(line.substr(0, equals));
            const KindLayout::Column* column = FindField(*kind, field);
            if (column == nullptr) {
                report(Format("the command has no field \"{0}\"{1}", field, DidYouMean(field, FieldsOf(*kind))));
                continue;
            }
            const std::string_view written = ParseParagraphScript::RemoveNote(line.substr(equals + 1));
            if (written == currentParagraph) continue;
            const auto row = commands.find(written);  // its name stands for its id
            const std::string expected = check.ExpectedIn(*column, row == commands.end() ? written : row->second.id);
            if (!expected.empty()) report(Format("{0}: \"{1}\" stands there, expected {2}", field, written, expected));
        }
    }
    return faults;
}

}  // namespace rail
