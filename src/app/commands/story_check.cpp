#include "app/commands/story_check.h"

#include <algorithm>
#include <filesystem>
#include <map>

#include "app/commands/panel_handlers.h"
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

Commands ReadCommands(const TableCheck::Table& plots) {
    Commands commands;
    for (XmlElement row = plots.FirstRow(); row; row = row.Next()) {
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

std::vector<std::string> NamesIn(const std::string& folder) {
    std::vector<std::string> names;
    for (const auto& entry : std::filesystem::directory_iterator(folder)) names.push_back(entry.path().filename());
    return names;
}

class StoryCheck {
public:
    StoryCheck(std::string_view file, const TableCheck::Table& plots, const TableCheck& check,
               const std::string& scriptFolder)
        : _file(file), _plots(plots), _check(check), _scriptFolder(scriptFolder) {}

    void Read(std::string_view whole) {
        ++_lineNumber;
        const std::string_view line = ParseParagraphScript::RemoveNote(whole);
        if (const std::size_t mark = line.find(commandMark); mark != line.npos) {
            ReadCommand(ParseParagraphScript::RemoveNote(line.substr(mark + commandMark.size())));
        } else if (line.find(speechMark) != line.npos) {
            _kind = nullptr;  // the fields after a spoken line aren't a command's
        } else if (const std::size_t equals = line.find('='); equals != line.npos && _kind != nullptr) {
            ReadField(ParseParagraphScript::RemoveNote(line.substr(0, equals)),
                      ParseParagraphScript::RemoveNote(line.substr(equals + 1)));
        }
    }

    std::vector<std::string> faults;

private:
    // A value and its line.
    struct Written {
        std::string_view value;
        int line = 0;
    };

    void Report(std::string_view fault) { ReportAt(_lineNumber, fault); }
    void ReportAt(int line, std::string_view fault) { faults.push_back(Format("{0}:{1}: {2}", _file, line, fault)); }

    // Scripts name a command by its row's name or number.
    void ReadCommand(std::string_view name) {
        _panel = _handler = {};
        auto found = _commands.find(name);
        if (name == plainText || TryParse<std::int32_t>(name)) {
            const std::int32_t id =
                name == plainText ? ParseParagraphScript::baseCaID : ParseParagraphScript::AutoFillID(name);
            found = std::ranges::find(_commands, std::to_string(id), [](const auto& entry) { return entry.second.id; });
        }
        _kind = found == _commands.end() ? nullptr : _plots.factory->GetMod(found->second.kind);
        if (found != _commands.end()) return;
        std::vector<std::string_view> names;
        for (const auto& [known, command] : _commands) names.push_back(known);
        Report(Format("there is no command \"{0}\"{1}", name, DidYouMean(name, names)));
    }

    void ReadField(std::string_view name, std::string_view value) {
        const KindLayout::Column* column = FindField(*_kind, name);
        if (column == nullptr) {
            return Report(Format("the command has no field \"{0}\"{1}", name, DidYouMean(name, FieldsOf(*_kind))));
        }
        if (value == currentParagraph) return;
        const auto row = _commands.find(value);  // its name stands for its id
        const std::string expected = _check.ExpectedIn(*column, row == _commands.end() ? value : row->second.id);
        if (!expected.empty()) Report(Format("{0}: \"{1}\" stands there, expected {2}", name, value, expected));
        if (column->property->name == "prefabName") _panel = {.value = value, .line = _lineNumber};
        if (column->property->name == "callBackName") _handler = {.value = value, .line = _lineNumber};
        if (_panel.line != 0 && _handler.line != 0) CheckButton();
    }

    // The command that presses a button of another panel names its folder of scripts and the button's handler.
    void CheckButton() {
        if (!std::filesystem::is_directory(_scriptFolder)) return;
        const auto handlers = FindHandlers(_scriptFolder, _panel.value);
        if (!handlers) return ReportSlip(_panel, "the folder of a panel's scripts", NamesIn(_scriptFolder));
        if (std::ranges::count(*handlers, _handler.value) == 0)
            ReportSlip(_handler, "a handler of that panel's buttons", *handlers);
    }
    void ReportSlip(const Written& written, std::string_view expected, const std::vector<std::string>& names) {
        ReportAt(written.line,
                 Format("\"{0}\" stands there, expected {1}{2}", written.value, expected,
                        DidYouMean(written.value, std::vector<std::string_view>(names.begin(), names.end()))));
    }

    const std::string_view _file;
    const TableCheck::Table& _plots;
    const TableCheck& _check;
    const std::string& _scriptFolder;
    const Commands _commands = ReadCommands(_plots);
    const ModVO* _kind = nullptr;  // of the current command
    Written _panel, _handler;      // of the button that it presses
    int _lineNumber = 0;
};

}  // namespace

std::vector<std::string> CheckStory(std::string_view file, std::string_view text, const TableCheck::Table& plots,
                                    const TableCheck& check, const std::string& scriptFolder) {
    StoryCheck story(file, plots, check, scriptFolder);
    for (const std::string_view line : Split(text, "\n")) story.Read(line);  // also the empty ones, which count
    return std::move(story.faults);
}

}  // namespace rail
