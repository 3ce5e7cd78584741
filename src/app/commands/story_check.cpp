/*
 * Checks the story scripts that paragraphs play against the tables, without running them.
 * CheckStories finds the paragraph and plot tables, and Scripts loads the files that the paragraph
 * rows name and remembers which paragraph plays which. Then a StoryCheck goes through one script
 * section by section: Read takes a line and gathers the fields of the current command, and
 * EndCommand checks what depends on several of them. Scripts must be complete before the first
 * StoryCheck runs, because a command may jump into another paragraph's script.
 */
#include "app/commands/story_check.h"

#include <algorithm>
#include <filesystem>
#include <map>
#include <optional>

#include "app/commands/panel_functions.h"
#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/text/similar_name.h"
#include "base/text/split.h"
#include "base/text/utf16.h"
#include "data/framework/factory_base.h"
#include "data/framework/kind_layout.h"
#include "engine/platform/files.h"
#include "story/plot/parse_paragraph_script.h"

namespace rail {

namespace {

using story::ParseParagraphScript;
using story::StoryLine;

constexpr std::string_view speechKind = "文本剧情";

struct Command {
    std::string id, kind;
    XmlElement row;
};
using Commands = std::map<std::string, Command, std::less<>>;

// Keys the rows by idCN, the name that scripts use. If two rows share a name, the later one
// replaces the earlier.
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
        // Leaves out the columns that a script can't be expected to set, so that they are never
        // suggested for a misspelt name.
        if (!column->isPrimary || column->IsList() || column->type == PropertyType::SysLine) continue;
        names.push_back(column->name.View());
        // The label is what stands before the first bar: "speed|in metres" gives "speed". Without
        // a bar, find gives npos and the whole text is kept.
        names.push_back(column->des.View().substr(0, column->des.View().find('|')));
    }
    return names;
}

// Null if the kind has no such field.
const KindLayout::Column* FindField(const ModVO& kind, std::string_view nameOrLabel) {
    const ModPropertyVO* property = kind.GetPrimaryPropertyVO(kind.GetPropertyKeyByDes(nameOrLabel));
    const auto& columns = kind.Layout().Columns();
    // The layout's column is found by the address of its property, so both must come from the same
    // kind.
    const auto found = std::ranges::find(columns, property, &KindLayout::Column::property);
    return property == nullptr || found == columns.end() ? nullptr : &*found;
}

std::vector<std::string> NamesIn(const std::string& folder) {
    std::vector<std::string> names;
    for (const auto& entry : std::filesystem::directory_iterator(folder)) names.push_back(entry.path().filename());
    return names;
}

// The views point into the strings of the argument, which must outlive them. A temporary argument
// is fine within a single full expression, as in CheckButton.
std::vector<std::string_view> ViewsOf(const std::vector<std::string>& names) { return {names.begin(), names.end()}; }

// A loaded script and its sections. The sections are views into the script's own text, so a copy's
// sections would still point into the original, and changing the text would invalidate them.
struct Script {
    struct Section {
        std::string_view name, text;
        bool hasEnd;
    };

    std::string file, text;
    std::vector<Section> sections;

    // As the game looks for it: the name is a regular expression.
    bool Has(const std::string& section) const try {
        // The plain comparison comes first because a name may contain characters that are special
        // in a pattern: as a regular expression, "Choice (1)" would look for "Choice 1". A name
        // that is no valid pattern counts as not found.
        return std::ranges::count(sections, section, &Section::name) > 0 || story::FindSection(text, section);
    } catch (const ArgumentException&) {
        return false;
    }
    std::vector<std::string_view> Names() const {
        std::vector<std::string_view> names;
        for (const Section& section : sections) names.push_back(section.name);
        return names;
    }
};

// The sections that begin with "[name]" alone on a line. Elsewhere, brackets may be part of what people say.
std::vector<Script::Section> SectionsIn(std::string_view script) {
    std::vector<Script::Section> sections;
    for (const std::string_view line : Lines(script)) {
        const std::string_view tag = ParseParagraphScript::RemoveNote(line);
        // The first closing bracket must be the last character. "[Start]" passes, while "[Start]
        // hello", "[a][b]" and the end mark "[/Start]" don't.
        if (!tag.starts_with('[') || tag.starts_with("[/") || tag.find(']') != tag.size() - 1) continue;
        // The rest runs from behind the tag to the end of the whole script, which requires that
        // the tag is a view into that script and not a copy.
        const std::string_view name = tag.substr(1, tag.size() - 2), rest(tag.end(), script.end());
        const std::size_t end = rest.find(Format("[/{0}]", name));
        const bool hasEnd = end != rest.npos;
        // Without its end mark, a section stops before the next line that begins with a bracket,
        // or at the end of the script. So its lines are still checked, and StoryCheck reports the
        // missing mark.
        sections.push_back({.name = name, .text = rest.substr(0, hasEnd ? end : rest.find("\n[")), .hasEnd = hasEnd});
    }
    return sections;
}

// The scripts that paragraphs play, by path, and which paragraph plays which.
class Scripts {
public:
    Scripts(const TableCheck::Table& paragraphs, const std::string& assetFolder) : _assetFolder(assetFolder) {
        for (XmlElement row = paragraphs.FirstRow(); row; row = row.Next()) {
            const std::string path = row.Child("path").InnerText(), girlPath = row.Child("girlPath").InnerText();
            const std::string pattern = row.Child("pattern").InnerText(), girls = row.Child("girlPattern").InnerText();
            const Script* const script = Find(path);
            // The pointer stays valid while more scripts are loaded, since a std::map doesn't move
            // its elements. It is null if the script couldn't be loaded, which later makes jumps
            // to this paragraph pass unchecked.
            _scriptOf[std::string(row.Attribute("id"))] = script;
            ExpectSection(paragraphs.Place(row), script, pattern);
            // The girl's version falls back to the common one for whichever of its two columns is
            // empty. With just a girlPattern "B", section B is expected in the common script. With
            // neither, there is nothing more to check.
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
        // A script that several paragraphs share is read once. Files that fail aren't kept, so
        // they are tried again for the next paragraph.
        if (const auto known = _scripts.find(path); known != _scripts.end()) return &known->second;
        const std::string file = Format("{0}/{1}.txt", _assetFolder, path);
        if (path.empty() || !std::filesystem::exists(file)) return nullptr;
        const std::string text = engine::Files::Read(file);
        if (!utf16::IsUtf8(text)) {
            const std::string fault = file + " has another encoding, expected UTF-8";
            if (std::ranges::count(faults, fault) == 0) faults.push_back(fault);  // several paragraphs may play it
            return nullptr;
        }
        Script& script = _scripts[path];
        script = {.file = file, .text = text, .sections = {}};
        // The sections must be cut from the text in its final place in the map. Views into the
        // local text would dangle after the return.
        script.sections = SectionsIn(script.text);
        return &script;
    }

    void ExpectSection(const std::string& place, const Script* script, const std::string& pattern) {
        // An empty pattern means the default section.
        const std::string section(pattern.empty() ? story::defaultSection : pattern);
        if (script == nullptr || script->Has(section)) return;
        faults.push_back(Format("{0}: {1} has no section [{2}]{3}", place, script->file, section,
                                DidYouMean(section, script->Names())));
    }

    const std::string _assetFolder;
    std::map<std::string, Script> _scripts;
    std::map<std::string, const Script*, std::less<>> _scriptOf;
};

// Checks a single script. It keeps references to what it is given, so those objects must outlive
// it, and its state for the current command is valid from that command's line until EndCommand.
class StoryCheck {
public:
    StoryCheck(const Script& script, const Scripts& scripts, const TableCheck::Table& plots, const TableCheck& check,
               const std::string& scriptFolder)
        : _script(script), _scripts(scripts), _plots(plots), _check(check), _scriptFolder(scriptFolder) {}

    TableCheck::Report Run() {
        for (const auto& [name, text, hasEnd] : _script.sections) {
            if (!hasEnd) {
                Report(1 + std::count(_script.text.data(), name.data(), '\n'),
                       Format("[{0}] has no end mark [/{0}]", name));
            }
            const std::vector<StoryLine> lines = story::ReadLines(_script.text, text);
            if (!lines.empty() && lines.front().kind != StoryLine::Kind::Command)
                Warn(lines.front().number, "the game skips what stands before the first command");
            for (const StoryLine& line : lines) Read(line);
            // The last command of a section has no successor that would end it. Without this call
            // its combined checks would be put off, and its fields would leak into the next
            // section.
            EndCommand();
        }
        return std::move(_report);
    }

private:
    // A value and its line.
    struct Written {
        std::string value;
        std::ptrdiff_t line = 0;
    };

    void Report(std::ptrdiff_t line, std::string_view fault) {
        _report.faults.push_back(Format("{0}:{1}: {2}", _script.file, line, fault));
    }

    void Warn(std::ptrdiff_t line, std::string_view warning) {
        _report.warnings.push_back(Format("{0}:{1}: {2}", _script.file, line, warning));
    }

    // An Exception thrown while a line is read becomes a fault of that line, and Run goes on with
    // the next one.
    void Read(const StoryLine& line) try {
        // There is no kind before the first command or after an unknown one. Skipping the lines
        // that follow keeps one misspelt command from causing a fault for each of its fields.
        if (_kind == nullptr && line.kind != StoryLine::Kind::Command) return;
        switch (line.kind) {
            case StoryLine::Kind::Command:
                // This must come before the new line number is stored, because the faults of the
                // old command use _commandLine for values that come from its row.
                EndCommand();
                _commandLine = line.number;
                return ReadCommand(line.parts[0]);
            case StoryLine::Kind::Speech:
                if (_kind->name != speechKind) Report(line.number, "only the command 文本 has spoken lines");
                if (line.parts.size() > 3)
                    Report(line.number, "a spoken line has at most a speaker, a face and a text");
                _isSpoken = true;
                return;
            case StoryLine::Kind::Field:
                if (!_isSpoken) ReadField(line);  // after a spoken line it belongs to that
                return;
            case StoryLine::Kind::Unknown:
                return Report(
                    line.number,
                    Format("\"{0}\" is neither a field, \"name = value\", nor a spoken line, \"speaker :: text\"",
                           line.text));
        }
    } catch (const Exception& error) {
        Report(line.number, error.Message());
    }

    // Scripts name a command by its row's name or number.
    void ReadCommand(std::string_view name) {
        auto found = _commands.find(name);
        // If the name is the numbered form, the search by id replaces the result of the search by
        // name.
        if (const auto id = ParseParagraphScript::NumberedRecord(name)) {
            found =
                std::ranges::find(_commands, std::to_string(*id), [](const auto& entry) { return entry.second.id; });
        }
        if (found != _commands.end()) {
            _kind = _plots.factory->GetMod(found->second.kind);
            _row = found->second.row;
        } else if (_plots.IsReadable()) {
            std::vector<std::string_view> names;
            for (const auto& [known, command] : _commands) names.push_back(known);
            Report(_commandLine, Format("there is no command \"{0}\"{1}", name, DidYouMean(name, names)));
        }
    }

    void ReadField(const StoryLine& line) {
        const std::string_view name = line.parts[0], value = line.parts[1];
        const KindLayout::Column* column = FindField(*_kind, name);
        if (column == nullptr) {
            return Report(line.number,
                          Format("the command has no field \"{0}\"{1}", name, DidYouMean(name, FieldsOf(*_kind))));
        }
        // The value is stored before it is checked, so even a wrong one takes part in the checks
        // of EndCommand. If a field is written twice, the later value counts.
        _fields[column->property->name.Str()] = {.value = std::string(value), .line = line.number};
        // This word stands for the paragraph being played and is no value of a table. CheckJump
        // deals with it.
        if (value == story::currentParagraph) return;
        const std::string expected = ExpectedIn(*column, value);
        if (!expected.empty())
            Report(line.number, Format("{0}: \"{1}\" stands there, expected {2}", name, value, expected));
    }

    // Scripts have more words for a bool than tables, and what isn't one of them means true, even "FALSE".
    std::string ExpectedIn(const KindLayout::Column& column, std::string_view value) const {
        constexpr std::string_view bools[] = {"",  "0",     "1",    "F",     "T",    "f",
                                              "t", "False", "True", "false", "true", "TRUE"};
        if (column.property->type == PropertyType::Bool)
            return std::ranges::count(bools, value) > 0 ? "" : "true or false";
        const auto row = _commands.find(value);  // its name stands for its id
        return _check.ExpectedIn(column, row == _commands.end() ? value : row->second.id);
    }

    // What the command has in this field: from the script, or else from its row.
    Written FieldOf(const std::string& name) const {
        // A field that the script sets to an empty value counts as written and hides the value in
        // the row.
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
        // Clears what belongs to the command. A second call in a row therefore checks nothing, as
        // when a section ends and the next one begins with a command.
        _kind = nullptr;
        _row = {};
        _fields.clear();
        _isSpoken = false;
    }

    // The command that presses a button of another panel names its folder of scripts and the button's handler.
    void CheckButton(const Written& panel, const Written& handler) {
        // Without a folder of scripts there is nothing to compare with, so the check is left out
        // instead of failing for every button.
        if (panel.value.empty() || handler.value.empty() || !std::filesystem::is_directory(_scriptFolder)) return;
        const auto handlers = FindFunctions(_scriptFolder, panel.value, "ViewFunction");
        // No module means that the panel's name is at fault, so the suggestions are folder names.
        // In the other case they are the handlers of the panel that was found.
        if (!handlers) return ReportSlip(panel, "the folder of a panel's scripts", ViewsOf(NamesIn(_scriptFolder)));
        if (std::ranges::count(*handlers, handler.value) == 0)
            ReportSlip(handler, "a handler of that panel's buttons", ViewsOf(*handlers));
    }

    void CheckOptions() {
        std::vector<Written> idle;  // options that lead nowhere
        int optionCount = 0;
        for (const char* number : {"1", "2", "3"}) {
            const std::string place = std::string("_") + number;
            const Written text = FieldOf("text" + place), paragraph = FieldOf("paragraph" + place);
            // The jump is checked even if the option has no text and so doesn't count as an option
            // below.
            CheckJump(paragraph, FieldOf("parg" + place));
            if (text.value.empty()) continue;
            ++optionCount;
            // An option also leads somewhere if the row gives it a plotList, even without a
            // paragraph.
            if (paragraph.value.empty() && !_row.Child("plotList" + place).HasContent()) idle.push_back(text);
        }
        // Also returns if there are no options, as 0 equals 0. With three options of which one is
        // idle, that one gets a warning; if all three are idle, none does.
        if (std::ssize(idle) == optionCount) return;  // their choice matters later
        for (const Written& option : idle)
            Warn(option.line, Format("the option \"{0}\" leads nowhere, unlike the others", option.value));
    }

    // Checks a target made of a paragraph and a section. A section alone is a fault, and so is a
    // jump within the current paragraph that names no section. Another paragraph may stand without
    // a section. If its script isn't known, the section can't be checked and passes.
    void CheckJump(const Written& paragraph, const Written& label) {
        if (paragraph.value.empty()) {
            if (!label.value.empty()) Report(label.line, Format("the section \"{0}\" needs a paragraph", label.value));
            return;
        }
        const bool isHere = paragraph.value == story::currentParagraph;
        const Script* const script = isHere ? &_script : _scripts.Of(paragraph.value);
        if (isHere && label.value.empty())
            return Report(paragraph.line, "the jump needs a section, or the scene begins again");
        if (script != nullptr && !label.value.empty() && !script->Has(label.value))
            ReportSlip(label, "a section of " + script->file, script->Names());
    }

    void ReportSlip(const Written& written, std::string_view expected, std::span<const std::string_view> names) {
        Report(written.line, Format("\"{0}\" stands there, expected {1}{2}", written.value, expected,
                                    DidYouMean(written.value, names)));
    }

    const Script& _script;
    const Scripts& _scripts;
    const TableCheck::Table& _plots;
    const TableCheck& _check;
    const std::string& _scriptFolder;
    // Members are initialized in the order of their declaration, so this must stay below _plots,
    // from which it is read.
    const Commands _commands = ReadCommands(_plots);
    TableCheck::Report _report;

    // Of the current command:
    const ModVO* _kind = nullptr;
    XmlElement _row;
    std::map<std::string, Written> _fields;  // by the names of their columns
    bool _isSpoken = false;                  // it has had a spoken line
    std::ptrdiff_t _commandLine = 0;
};

}  // namespace

TableCheck::Report CheckStories(std::span<const TableCheck::Table> tables, const TableCheck& check,
                                const std::string& assetFolder, const std::string& scriptFolder) {
    const auto find = [&](std::string_view name) {
        return std::ranges::find_if(tables, [&](const auto& table) { return table.factory->alias == name; });
    };
    const auto paragraphs = find("ParagraphFactory"), plots = find("PlotFactory");
    // Both tables are needed: one names the scripts, the other the commands. If either is absent
    // the report is empty.
    if (paragraphs == tables.end() || plots == tables.end()) return {};
    const Scripts scripts(*paragraphs, assetFolder);
    TableCheck::Report report{.faults = scripts.faults, .warnings = {}};
    // Goes through the scripts by path, so a script that several paragraphs play is checked once.
    // The faults found while loading come first in the report.
    for (const auto& [path, script] : scripts.All())
        report.Add(StoryCheck(script, scripts, *plots, check, scriptFolder).Run());
    return report;
}

}  // namespace rail
