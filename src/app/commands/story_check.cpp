#include "app/commands/story_check.h"

#include <algorithm>
#include <filesystem>
#include <map>
#include <optional>

#include "app/commands/panel_handlers.h"
#include "base/text/format.h"
#include "base/text/number_text.h"
#include "base/text/similar_name.h"
#include "base/text/split.h"
#include "data/framework/factory_base.h"
#include "data/framework/kind_layout.h"
#include "engine/platform/files.h"
#include "story/plot/parse_paragraph_script.h"

namespace rail {

namespace {

using story::ParseParagraphScript;

constexpr std::string_view commandMark = "--", speechMark = "::", plainText = "文本", speechKind = "文本剧情",
                           currentParagraph = "this", defaultSection = "剧本";

struct Command {
    std::string id, kind;
    XmlElement row;
};
using Commands = std::map<std::string, Command, std::less<>>;

Commands ReadCommands(const TableCheck::Table& plots) {
    Commands commands;
    for (XmlElement row = plots.FirstRow(); row; row = row.Next()) {
        commands[std::string(row.Attribute("idCN"))] = {
            .id = std::string(row.Attribute("id")), .kind = row.Child("mod").InnerText(), .row = row};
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

struct Script {
    std::string file, text;
    std::vector<std::string> sections;
};

// "[name]" alone on a line begins a section, and "[/name]" ends it.
std::optional<std::string_view> FindTag(std::string_view line) {
    if (!line.starts_with('[') || !line.ends_with(']')) return std::nullopt;
    return line.substr(1, line.size() - 2);
}

// A section's name is a regular expression, so a special one may match any.
bool HasSection(const Script& script, std::string_view name) {
    return std::ranges::count(script.sections, name) > 0 || name.find_first_of(R"(\^$.|?*+()[]{})") != name.npos;
}

std::vector<std::string_view> ViewsOf(const std::vector<std::string>& names) { return {names.begin(), names.end()}; }

// The scripts that paragraphs play, by path, and which paragraph plays which.
class Scripts {
public:
    Scripts(const TableCheck::Table& paragraphs, const std::string& assetFolder) : _assetFolder(assetFolder) {
        for (XmlElement row = paragraphs.FirstRow(); row; row = row.Next()) {
            const std::string path = row.Child("path").InnerText(), girlPath = row.Child("girlPath").InnerText();
            const std::string pattern = row.Child("pattern").InnerText(), girls = row.Child("girlPattern").InnerText();
            const Script* const script = Find(path);
            _scriptOf[std::string(row.Attribute("id"))] = script;
            ExpectSection(paragraphs.Place(row), script, pattern);
            if (girlPath.empty() && girls.empty()) continue;
            ExpectSection(paragraphs.Place(row), girlPath.empty() ? script : Find(girlPath),
                          girls.empty() ? pattern : girls);
        }
    }

    const std::map<std::string, Script>& All() const { return _scripts; }
    // Null for a paragraph without a script.
    const Script* Of(std::string_view paragraph) const {
        const auto found = _scriptOf.find(paragraph);
        return found == _scriptOf.end() ? nullptr : found->second;
    }

    std::vector<std::string> faults;

private:
    // Null if there is no such file, which another check names.
    const Script* Find(const std::string& path) {
        if (const auto known = _scripts.find(path); known != _scripts.end()) return &known->second;
        const std::string file = Format("{0}/{1}.txt", _assetFolder, path);
        if (path.empty() || !std::filesystem::exists(file)) return nullptr;
        Script& script = _scripts[path];
        script = {.file = file, .text = engine::Files::Read(file), .sections = {}};
        for (const std::string_view line : Lines(script.text)) {
            const auto tag = FindTag(ParseParagraphScript::RemoveNote(line));
            if (tag && !tag->starts_with('/')) script.sections.emplace_back(*tag);
        }
        return &script;
    }

    void ExpectSection(const std::string& place, const Script* script, const std::string& pattern) {
        const std::string_view section = pattern.empty() ? defaultSection : pattern;
        if (script == nullptr || HasSection(*script, section)) return;
        faults.push_back(Format("{0}: {1} has no section [{2}]{3}", place, script->file, section,
                                DidYouMean(section, ViewsOf(script->sections))));
    }

    const std::string _assetFolder;
    std::map<std::string, Script> _scripts;
    std::map<std::string, const Script*, std::less<>> _scriptOf;
};

class StoryCheck {
public:
    StoryCheck(const Script& script, const Scripts& scripts, const TableCheck::Table& plots, const TableCheck& check,
               const std::string& scriptFolder)
        : _script(script), _scripts(scripts), _plots(plots), _check(check), _scriptFolder(scriptFolder) {}

    TableCheck::Report Run() {
        for (const std::string_view line : Split(_script.text, "\n")) {  // also the empty ones, which count
            ++_lineNumber;
            Read(ParseParagraphScript::RemoveNote(line));
        }
        EndSection();
        return std::move(_report);
    }

private:
    // A value and its line.
    struct Written {
        std::string value;
        int line = 0;
    };

    void Report(std::string_view fault) { ReportAt(_lineNumber, fault); }
    void ReportAt(int line, std::string_view fault) {
        _report.faults.push_back(Format("{0}:{1}: {2}", _script.file, line, fault));
    }

    void Read(std::string_view line) {
        if (line.empty()) return;
        if (const auto tag = FindTag(line)) return ReadTag(*tag);
        if (_section.line == 0) return;  // the game doesn't read it
        if (const std::size_t mark = line.find(commandMark); mark != line.npos) {
            EndCommand();
            ReadCommand(ParseParagraphScript::RemoveNote(line.substr(mark + commandMark.size())));
        } else if (line.find(speechMark) != line.npos) {
            if (_kind != nullptr && _kind->name != speechKind) Report("only the command 文本 has spoken lines");
            if (Split(line, speechMark).size() > 3) Report("a spoken line has at most a speaker, a face and a text");
            _isSpoken = true;
        } else if (const std::size_t equals = line.find('='); equals == line.npos) {
            Report(
                Format("\"{0}\" is neither a field, \"name = value\", nor a spoken line, \"speaker :: text\"", line));
        } else if (_kind != nullptr && !_isSpoken) {  // a field after a spoken line belongs to that
            ReadField(ParseParagraphScript::RemoveNote(line.substr(0, equals)),
                      ParseParagraphScript::RemoveNote(line.substr(equals + 1)));
        }
    }

    void ReadTag(std::string_view tag) {
        if (!tag.starts_with('/')) {
            EndSection();
            _section = {.value = std::string(tag), .line = _lineNumber};
            return;
        }
        const bool isOpen = _section.line != 0;
        if (!isOpen) Report(Format("[{0}] ends no section", tag));
        if (isOpen && tag.substr(1) != _section.value)
            Report(Format("[{0}] stands there, expected [/{1}]", tag, _section.value));
        _section.line = 0;
        EndCommand();
    }

    void EndSection() {
        EndCommand();
        if (_section.line != 0) ReportAt(_section.line, Format("[{0}] has no end mark [/{0}]", _section.value));
        _section.line = 0;
    }

    // Scripts name a command by its row's name or number.
    void ReadCommand(std::string_view name) {
        auto found = _commands.find(name);
        if (name == plainText || TryParse<std::int32_t>(name)) {
            const std::int32_t id =
                name == plainText ? ParseParagraphScript::baseCaID : ParseParagraphScript::AutoFillID(name);
            found = std::ranges::find(_commands, std::to_string(id), [](const auto& entry) { return entry.second.id; });
        }
        if (found != _commands.end()) {
            _kind = _plots.factory->GetMod(found->second.kind);
            _row = found->second.row;
        } else if (_plots.isReadable) {
            std::vector<std::string_view> names;
            for (const auto& [known, command] : _commands) names.push_back(known);
            Report(Format("there is no command \"{0}\"{1}", name, DidYouMean(name, names)));
        }
    }

    void ReadField(std::string_view name, std::string_view value) {
        const KindLayout::Column* column = FindField(*_kind, name);
        if (column == nullptr) {
            return Report(Format("the command has no field \"{0}\"{1}", name, DidYouMean(name, FieldsOf(*_kind))));
        }
        _fields[column->property->name.Str()] = {.value = std::string(value), .line = _lineNumber};
        if (value == currentParagraph) return;
        const auto row = _commands.find(value);  // its name stands for its id
        const std::string expected = _check.ExpectedIn(*column, row == _commands.end() ? value : row->second.id);
        if (!expected.empty()) Report(Format("{0}: \"{1}\" stands there, expected {2}", name, value, expected));
    }

    // What the command has in this field: from the script, or else from its row.
    Written FieldOf(const std::string& name) const {
        const auto written = _fields.find(name);
        if (written != _fields.end()) return written->second;
        return {.value = _row.Child(name).InnerText(), .line = _commandLine};
    }

    // Checks what depends on several fields.
    void EndCommand() {
        if (_kind != nullptr) {
            CheckButton(FieldOf("prefabName"), FieldOf("callBackName"));
            CheckJump(FieldOf("insertParagraph"), FieldOf("insertLabel"));
            CheckOptions();
        }
        _kind = nullptr;
        _row = {};
        _fields.clear();
        _isSpoken = false;
        _commandLine = _lineNumber;
    }

    // The command that presses a button of another panel names its folder of scripts and the button's handler.
    void CheckButton(const Written& panel, const Written& handler) {
        if (panel.value.empty() || handler.value.empty() || !std::filesystem::is_directory(_scriptFolder)) return;
        const auto handlers = FindHandlers(_scriptFolder, panel.value);
        if (!handlers) return ReportSlip(panel, "the folder of a panel's scripts", NamesIn(_scriptFolder));
        ExpectOneOf(handler, "a handler of that panel's buttons", *handlers);
    }

    void CheckOptions() {
        std::vector<Written> idle;  // options that lead nowhere
        int optionCount = 0;
        for (const char* number : {"1", "2", "3"}) {
            const std::string place = std::string("_") + number;
            const Written text = FieldOf("text" + place), paragraph = FieldOf("paragraph" + place);
            CheckJump(paragraph, FieldOf("parg" + place));
            if (text.value.empty()) continue;
            ++optionCount;
            if (paragraph.value.empty() && !_row.Child("plotList" + place).HasContent()) idle.push_back(text);
        }
        if (std::ssize(idle) == optionCount) return;  // their choice matters later
        for (const Written& option : idle) {
            _report.warnings.push_back(Format("{0}:{1}: the option \"{2}\" leads nowhere, unlike the others",
                                              _script.file, option.line, option.value));
        }
    }

    void CheckJump(const Written& paragraph, const Written& label) {
        if (paragraph.value.empty()) {
            if (!label.value.empty())
                ReportAt(label.line, Format("the section \"{0}\" needs a paragraph", label.value));
            return;
        }
        const bool isHere = paragraph.value == currentParagraph;
        const Script* const script = isHere ? &_script : _scripts.Of(paragraph.value);
        if (isHere && label.value.empty())
            return ReportAt(paragraph.line, "the jump needs a section, or the scene begins again");
        if (script != nullptr && !label.value.empty() && !HasSection(*script, label.value))
            ReportSlip(label, "a section of " + script->file, script->sections);
    }

    void ExpectOneOf(const Written& written, std::string_view expected, const std::vector<std::string>& names) {
        if (std::ranges::count(names, written.value) == 0) ReportSlip(written, expected, names);
    }
    void ReportSlip(const Written& written, std::string_view expected, const std::vector<std::string>& names) {
        ReportAt(written.line, Format("\"{0}\" stands there, expected {1}{2}", written.value, expected,
                                      DidYouMean(written.value, ViewsOf(names))));
    }

    const Script& _script;
    const Scripts& _scripts;
    const TableCheck::Table& _plots;
    const TableCheck& _check;
    const std::string& _scriptFolder;
    const Commands _commands = ReadCommands(_plots);
    TableCheck::Report _report;
    int _lineNumber = 0;
    Written _section;  // line 0 outside of sections

    // Of the current command:
    const ModVO* _kind = nullptr;
    XmlElement _row;
    std::map<std::string, Written> _fields;  // by the names of their columns
    bool _isSpoken = false;                  // it has had a spoken line
    int _commandLine = 0;
};

}  // namespace

TableCheck::Report CheckStories(std::span<const TableCheck::Table> tables, const TableCheck& check,
                                const std::string& assetFolder, const std::string& scriptFolder) {
    const auto find = [&](std::string_view name) {
        return std::ranges::find_if(tables, [&](const auto& table) { return table.factory->alias == name; });
    };
    const auto paragraphs = find("ParagraphFactory"), plots = find("PlotFactory");
    if (paragraphs == tables.end() || plots == tables.end()) return {};
    const Scripts scripts(*paragraphs, assetFolder);
    TableCheck::Report report{.faults = scripts.faults, .warnings = {}};
    for (const auto& [path, script] : scripts.All())
        report.Add(StoryCheck(script, scripts, *plots, check, scriptFolder).Run());
    return report;
}

}  // namespace rail
