/*
 * Turns one section of a story script into Lua tables, one per command. `ParseText` finds the
 * section between its tags, `ReadLines` strips comments and sorts the lines into kinds, and
 * `SectionReader` takes them in order. A header closes the command before it and opens a copy of a
 * plot record, which the fields and dialogue lines below it change until the next header or
 * `Finish`. Lines, parts and dialogue texts are views into the script, so its text must stay alive
 * until the parse is over. A line that the reader rejects discards the whole result.
 */
#include "story/plot/parse_paragraph_script.h"

#include <algorithm>
#include <memory>
#include <string>
#include <vector>

#include "base/text/format.h"
#include "base/text/number_text.h"
#include "base/text/split.h"
#include "base/text/trim.h"
#include "base/text/utf16.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/find_record.h"
#include "engine/assets/text_asset.h"
#include "engine/log/log.h"
#include "engine/lua/environment.h"
#include "records/paragraph_ca.h"
#include "records/plot_text_ca.h"
#include "records/plot_text_fvo.h"
#include "resources/loading/held_assets.h"
#include "script/dynamic/sparse_array.h"
#include "script/library/regex_handler.h"
#include "story/plot/paragraph.h"
#include "story/plot/plot_manager.h"

namespace rail::story {

namespace {

constexpr std::string_view commentMark = "//", commandMark = "--", speechMark = "::";
constexpr std::size_t notFound = std::string_view::npos;

// Writers indent with ideographic spaces and paste no-break ones.
std::string_view TrimWide(std::string_view text) {
    // Ordinary and wide spaces can alternate, so the passes go on until one removes nothing.
    for (std::size_t before = notFound; before != text.size();) {
        before = text.size();
        text = Trim(text);
        for (const std::string_view space : {"\u3000", "\u00a0"}) {
            if (text.starts_with(space)) text.remove_prefix(space.size());
            if (text.ends_with(space)) text.remove_suffix(space.size());
        }
    }
    return text;
}

// Returns the first "[name]" as a part of `text`.
std::optional<std::string_view> FindTag(std::string_view text, const std::string& name) {
    // A name without special characters is searched for as plain text, which needs no conversion
    // to UTF-16.
    if (name.find_first_of(R"(\^$.|?*+()[]{})") == notFound) {
        const std::size_t start = text.find("[" + name + "]");
        return start == notFound ? std::nullopt : std::optional(text.substr(start, name.size() + 2));
    }
    const as3r::RegexHandler expression(String("\\[" + name + "\\]"));
    const String whole = text;
    const std::int32_t index = expression.Search(whole);
    if (index < 0) return std::nullopt;
    // The expression counts in UTF-16 units and the view in bytes, so both the start and the
    // length are converted: "[剧本]" is 4 units but 8 bytes.
    text.remove_prefix(utf16::OffsetOf(text, static_cast<std::size_t>(index)));
    return text.substr(0, utf16::OffsetOf(text, utf16::Length(expression.Match(whole)->At(0).TextView())));
}

// The marks are tried in a fixed order, wherever they stand in the line: "--" wins over "::", and
// "::" over "=". A field splits at its first "=", so "a = b=c" gives "a" and "b=c".
StoryLine ReadLine(std::string_view text, std::ptrdiff_t number) {
    using enum StoryLine::Kind;
    const auto line = [&](StoryLine::Kind kind, std::vector<std::string_view> parts) {
        std::ranges::transform(parts, parts.begin(), TrimWide);
        return StoryLine{.kind = kind, .number = number, .text = text, .parts = std::move(parts)};
    };
    if (const std::size_t mark = text.find(commandMark); mark != notFound)
        return line(Command, {text.substr(mark + commandMark.size())});
    if (text.find(speechMark) != notFound) return line(Speech, Split(text, speechMark));
    if (const std::size_t mark = text.find('='); mark != notFound)
        return line(Field, {text.substr(0, mark), text.substr(mark + 1)});
    // Without a mark the key is empty and the value starts after the first UTF-16 unit: "abc"
    // gives "" and "bc".
    return line(Unknown, {"", text.substr(utf16::OffsetOf(text, 1))});
}

FactoryBase& PlotTable() { return *CBus::Instance().GetFactory("PlotFactory"); }

const std::int32_t* FindPlotId(FactoryBase& plots, std::string_view idCN) {
    const Shared<FactoryData>& data = plots.GetFactoryData();
    return data == nullptr || idCN.empty() ? nullptr : data->idCN2IdDic().Find(idCN);
}

// Builds the commands of one section, line by line. Its functions return false after logging a mistake.
class SectionReader {
public:
    SectionReader(std::string_view path, std::string_view section) : _path(path), _section(section) {
        _result->plotBaseCAs = CBus::Instance().luaEnv().NewTable();
    }

    // Fields and dialogue lines are skipped, without an error, while no command is open.
    bool ReadLine(const StoryLine& line) {
        if (line.kind == StoryLine::Kind::Command) return ReadHeader(line.parts.front());
        if (_command == nullptr) return true;
        if (line.kind == StoryLine::Kind::Speech) return ReadSpeech(line);
        ReadField(line.parts[0], line.parts[1]);
        return true;
    }

    Shared<ParseParagraphScript::PlotData> Finish() {
        Emit();
        return _result;
    }

private:
    struct Speech {
        std::string_view speaker, content;
        std::int32_t faceId;
        std::string extend;
    };

    static bool Fail(std::string_view message) {
        ParseParagraphScript::Message(message);
        return false;
    }

    bool ReadHeader(std::string_view name) {
        const PlotBaseCA* original = nullptr;
        if (const std::optional<std::int32_t> number = ParseParagraphScript::NumberedRecord(name)) {
            if (!HasRow(_plots, *number)) {
                return Fail(Format("剧情脚本[{0}]/[{1}]尝试调用不存在的剧情::{2}", _path, _section, *number));
            }
            original = &_plots.GetCA<PlotBaseCA>(*number);
        } else {
            const std::int32_t* id = FindPlotId(_plots, name);
            if (id == nullptr) return Fail(name);
            original = FindCA<PlotBaseCA>(_plots, *id);  // null for "设置UI", whose lines are then skipped
        }
        // The lookup comes first because it can fail. Closing the previous command leaves
        // `_command` null, and it stays so if there is no record to copy.
        Emit();
        // The script's changes go into a copy, since other headers may name the same record.
        if (original != nullptr) _command = _plots.CloneCA(*original, true);
        return true;
    }

    bool ReadSpeech(const StoryLine& line) {
        // `Emit` relies on this check when it casts the command to `PlotTextCA` without testing it
        // again.
        if (dynamic_cast<PlotTextCA*>(_command.get()) == nullptr) return Fail(Format("{0} 缺少(--文本) ", line.text));
        const std::vector<std::string_view>& parts = line.parts;
        if (parts.size() > 3) return Fail(Format("{0} 引号(::)过多 ", line.text));
        // Two parts are speaker and content; with three, the face stands between them. Without a
        // face the id is -1, which an unknown face gives too.
        _speeches.push_back({.speaker = parts.front(),
                             .content = parts.back(),
                             .faceId = parts.size() == 3 ? FaceId(parts[0], parts[1]) : -1,
                             .extend = {}});
        return true;
    }

    std::int32_t FaceId(std::string_view speaker, std::string_view face) const {
        if (face == "关闭") return 0;
        const std::int32_t* id = FindPlotId(_plots, Format("头像/{0}/{1}", speaker, face));
        return id == nullptr ? -1 : *id;
    }

    // The place of a field decides its target: above the first dialogue line it sets a property of
    // the command, below one it joins that line's `extend`, as in "voice=3&&speed=2". Only the
    // first kind goes through `ParseFactory`.
    void ReadField(std::string_view key, std::string_view value) {
        if (_speeches.empty()) {
            _command->SetValueCompatible(_command->modVO->GetPropertyKeyByDes(key),
                                         ParseParagraphScript::ParseFactory(value), true);
            return;
        }
        std::string& extend = _speeches.back().extend;
        extend.append(extend.empty() ? "" : "&&").append(key).append("=").append(value);
    }

    // The dialogue lines must be in the record before its table is generated, because the record
    // is dropped right afterwards. The count is raised before it is used, so the indices start at
    // 1, like Lua arrays.
    void Emit() {
        if (_command == nullptr) return;
        if (!_speeches.empty()) AppendSpeeches(static_cast<PlotTextCA&>(*_command).contextList);
        _result->plotBaseCAs->Set(++_commandCount, _command->GenerateLuaTableNotCache(0));
        _command = nullptr;
        _speeches.clear();
    }

    // Builds one array for the record's own lines followed by the script's. With 1 line in the
    // record and 2 in the script it has 3 places, and `item` starts writing at the second.
    void AppendSpeeches(RecordList<PlotTextFVO>& list) const {
        const auto items = MakeShared<RecordArray>(PlotTextFVO::recordClass, list.size() + _speeches.size());
        auto* item = std::ranges::copy(list, static_cast<PlotTextFVO*>(items->Item(0))).out;
        for (const Speech& speech : _speeches) {
            item->speakerName = speech.speaker;
            item->content = speech.content;
            item->faceID = speech.faceId;
            item->extend = speech.extend;
            ++item;
        }
        list = RecordList<PlotTextFVO>(items);
    }

    const std::string_view _path, _section;
    FactoryBase& _plots = PlotTable();
    const Shared<ParseParagraphScript::PlotData> _result = MakeShared<ParseParagraphScript::PlotData>();
    int _commandCount = 0;
    std::unique_ptr<CABase> _command;
    std::vector<Speech> _speeches;  // of `_command`, whose list can't grow in place
};

}  // namespace

std::optional<std::string_view> FindSection(std::string_view script, const std::string& name) {
    const auto opening = FindTag(script, name), closing = FindTag(script, "/" + name);
    // Both tags are searched for from the start of the script, so a closing tag that comes first
    // makes the section count as missing. Nothing between the tags is a valid, empty section.
    if (!opening || !closing || closing->data() < opening->data() + opening->size()) return std::nullopt;
    return std::string_view(opening->data() + opening->size(), closing->data());
}

std::vector<StoryLine> ReadLines(std::string_view script, std::string_view part) {
    std::vector<StoryLine> lines;
    std::ptrdiff_t number = 1;
    const char* counted = script.data();
    for (const std::string_view line : Lines(part)) {
        // `part` must lie inside `script`, because newlines are counted from the script's start up
        // to each line. Each step counts only the stretch since the previous line, and the numbers
        // fit the whole file rather than the section.
        number += std::count(std::exchange(counted, line.data()), line.data(), '\n');
        const std::string_view text = ParseParagraphScript::RemoveNote(line);
        if (!text.empty()) lines.push_back(ReadLine(text, number));
    }
    return lines;
}

Shared<ParseParagraphScript::PlotData> ParseParagraphScript::Parse(const String& path, const String& pattern) {
    HOT_PATCH(ParseParagraphScript, Parse, path, pattern);
    if (const auto file = LoadAsset<engine::TextAsset>(path, {})) return ParseText(file->Text(), path, pattern);
    Message(Format("找不到剧情脚本文件[{0}]", path));
    return nullptr;
}

Shared<ParseParagraphScript::PlotData> ParseParagraphScript::ParseText(std::string_view text, std::string_view path,
                                                                       std::string_view pattern) {
    const std::string name(pattern.empty() ? defaultSection : pattern);
    const std::optional<std::string_view> section = FindSection(text, name);
    if (!section) {
        Message(Format("解析剧本[{0}]出现错误，标签[{1}]的剧本不存在或为空", path, name));
        return nullptr;
    }
    SectionReader reader(path, name);
    for (const StoryLine& line : ReadLines(text, *section)) {
        try {
            if (reader.ReadLine(line)) continue;
            engine::Log::Error(Format("{0} line {1} can't be read: {2}", path, line.number, line.text));
            return nullptr;
        } catch (Exception& error) {
            error.AddPlace(Format("{0} line {1}", path, line.number));
            throw;
        }
    }
    // The last command has no header after it to close it.
    return reader.Finish();
}

std::optional<std::int32_t> ParseParagraphScript::NumberedRecord(std::string_view header) {
    if (header == plainText) return baseCaID;
    return TryParse<std::int32_t>(header) ? std::optional(AutoFillID(header)) : std::nullopt;
}

std::int32_t ParseParagraphScript::AutoFillID(std::string_view id) {
    constexpr std::size_t idLength = 8;
    // Eight digits or more are taken as a full id, and returning here keeps the subtraction below
    // from going under zero.
    if (id.size() >= idLength) return rail::Parse<std::int32_t>(id);
    // Six or seven digits give an id that is too long, so those must be written in full.
    std::string filled = "206";
    // The zeros fill up to eight digits: "5" is put after "2060000", which gives 20600005.
    filled.resize(std::max(filled.size(), idLength - id.size()), '0');
    return rail::Parse<std::int32_t>(filled.append(id));
}

std::string_view ParseParagraphScript::RemoveNote(std::string_view rowText) {
    // Cuts at the first "//" anywhere, even inside a value.
    return TrimWide(rowText.substr(0, rowText.find(commentMark)));
}

String ParseParagraphScript::ParseFactory(std::string_view info) {
    if (info == currentParagraph) {
        const Ref<Paragraph>& current = CBus::Instance().Get<PlotManager>().currentParagraph;
        return current ? String(std::to_string(current->ca().id)) : String();
    }
    const std::int32_t* id = FindPlotId(PlotTable(), info);
    // Text that names no record is an ordinary value and stays as it is.
    return id == nullptr ? String(info) : String(std::to_string(*id));
}

void ParseParagraphScript::Message(std::string_view content) {
    engine::Log::Error(Format("<color=white>文案看下剧情配置==>    </color>{0}<color=white>    <<==</color>", content));
}

}  // namespace rail::story
