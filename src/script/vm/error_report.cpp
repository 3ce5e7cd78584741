/*
 * Builds the texts that describe a machine after an error, and maps its script lines to source
 * lines. `GenerateErrorReport` wraps and shortens what `DescribeState` collects: recent lines, the
 * register, `thisObj` and the local slots. `getDebugContext` shows just the source around the
 * error. Source line numbers count from 1, and -1 means that there is none.
 */
#include "script/vm/error_report.h"

#include "base/text/format.h"
#include "base/text/split.h"
#include "base/text/trim.h"
#include "base/text/utf16.h"
#include "base/value/conversion.h"
#include "script/dynamic/flash_core.h"
#include "script/dynamic/wide_cast.h"
#include "script/vm/program.h"
#include "script/vm/virtual_machine.h"

namespace rail::gs {

namespace {

constexpr std::string_view reportPrefix = "GSVM_ERROR_REPORT::";

std::string_view SourceLineAt(std::span<const std::string_view> lines, std::int32_t index) {
    // A negative index becomes a huge number and so gives an empty line too.
    return static_cast<std::size_t>(index) < lines.size() ? lines[index] : "";
}

std::string VariableText(const Value& value) {
    constexpr std::size_t shown = 12;
    // The opening quote counts towards the 12 units: the text `hello world!` is shown as `"hello
    // world`, and the missing closing quote reveals the cut.
    if (value.Kind() == ValueKind::Text) return utf16::Cut('"' + value.Text().Str(), 0, shown);
    if (as3r::FlashCore::typeof_(value) != "object") return utf16::Cut(TextOf(value), 0, shown);
    if (!as3r::WideCast::ToBoolean(value)) return TextOrNull(value);
    const String type = as3r::FlashCore::getQualifiedClassName(value);
    return Format("[Object {0}]", Split(type, "::").back());
}

std::string OnOneLine(std::string_view text) {
    std::string escaped;
    for (const char c : text) escaped += c == '\r' ? "\\r" : c == '\n' ? "\\n" : std::string_view(&c, 1);
    return escaped;
}

bool HoldsCommand(std::string_view sourceLine) {
    const std::string_view line = Trim(sourceLine);
    // Skips blank lines, comments and lines whose first colon is their last character, such as
    // `start:`. A line without a colon passes.
    return !line.empty() && !line.starts_with("//") && line.find(':') != line.size() - 1;
}

}  // namespace

std::string Abbreviate(std::string_view text, std::size_t length) {
    return utf16::Length(text) > length ? utf16::Cut(text, 0, length) + ".." : std::string(text);
}

OrderedMap<std::int32_t, String> NamesByNumber(const NameTable& table) {
    OrderedMap<std::int32_t, String> names;
    for (const auto& [name, number] : table) names.Set(number, name);
    return names;
}

std::int32_t GSVirtualMachine::getCurrentLine(std::int32_t ptr) const {
    if (_binding == nullptr) return -1;
    const std::span<const BoundLine> lines = _binding->program->Lines();
    const auto index = static_cast<std::size_t>(ptr < 0 ? _ptr : ptr);
    return index < lines.size() ? lines[index].line->sourceLine : -1;
}

// At `_ptr` 0 the subtraction would give -1, which `getCurrentLine` takes as a request for the
// current line, hence the check.
std::int32_t GSVirtualMachine::getPrevLine() const { return _ptr < 1 ? -1 : getCurrentLine(_ptr - 1); }

String GSVirtualMachine::sourceCode() const { return TextOrNull(script()->sourceCode); }

String GSVirtualMachine::scriptName() const { return script()->scriptName; }

void GSVirtualMachine::setScriptName(const String& name) { script()->scriptName = name; }

void GSVirtualMachine::setDebugLogCap(std::int32_t capacity) {
    // Setting the same capacity again keeps the recorded lines; a change forgets them.
    if (std::exchange(_debugLogCap, capacity) != capacity) _recordedLines = 0;
}

std::string GSVirtualMachine::GenerateErrorReport(std::int32_t maxSize) {
    try {
        // The prefix isn't counted in `maxSize`. A negative size is raised to 0, since the
        // conversion would otherwise make it enormous, and leaves only the prefix and "..".
        return std::string(reportPrefix) + Abbreviate(DescribeState(), static_cast<std::size_t>(std::max(maxSize, 0)));
    } catch (const std::exception&) {
        // Describing a broken machine can itself throw, for example without a script, so this
        // fallback gets by with the pointer and the source line.
        return Format("{0}P{1}L{2}生成错误报告失败", reportPrefix, _ptr, getCurrentLine());
    }
}

std::string GSVirtualMachine::DescribeState() {
    const Shared<Script> attached = script();
    std::string text = Format("{0}/{1} P{2}L{3}#{4}||\n", id, attached->name.IsNull() ? "undefined" : attached->name,
                              _ptr, getCurrentLine(), attached->sourceCRC.value_or(-1));

    const std::vector<std::string_view> source = Split(attached->sourceCode, "\n");
    const std::uint64_t remembered = std::min<std::uint64_t>(_recordedLines, _recentLines.size());
    // Goes from the oldest to the newest. If the ring had 8 places and 10 lines were recorded, i
    // would run from 2 to 9 and read places 2 to 7, then 0 and 1.
    for (std::uint64_t i = _recordedLines - remembered; i < _recordedLines; ++i) {
        const std::int32_t ptr = _recentLines[i % _recentLines.size()], line = getCurrentLine(ptr);
        text += Format(">P{0}L{1} \t{2}\n", ptr, line, Trim(SourceLineAt(source, line - 1)));
    }

    text += Format("\n=====变量值=====\n[寄存器] = {0}\n[thisObj对象(不一定等于$this)] = {1}\n",
                   Abbreviate(TextOrNull(reg)), TextOf(thisObj));
    std::vector<Value>& slots = _locals->items;
    // This shortens the machine's own stack, not a copy. `ReserveSlots` lengthens it again before
    // another line runs.
    if (attached->stackSize) slots.resize(std::min(slots.size(), static_cast<std::size_t>(*attached->stackSize)));
    const OrderedMap<std::int32_t, String> names = NamesByNumber(attached->variables);
    for (std::size_t i = 0; i < slots.size(); ++i) {
        const String* name = names.Find(static_cast<std::int32_t>(i));
        text += Format("[v{0}{1}] = {2}\n", i, name == nullptr ? "" : "(" + name->Str() + ")",
                       OnOneLine(VariableText(slots[i])));
    }
    return text;
}

std::string GSVirtualMachine::getDebugContext(const Script* given) const {
    const Script* shown = given != nullptr ? given : script().Get();
    const std::string_view source = shown == nullptr ? "" : shown->sourceCode.View();
    const bool hasLineFeed = source.find('\n') != source.npos, hasReturn = source.find('\r') != source.npos;
    // Without any line feed, carriage returns alone separate the lines; with both characters
    // present, the pair does.
    const std::vector<std::string_view> lines = Split(source, !hasLineFeed ? "\r" : hasReturn ? "\r\n" : "\n");

    // From here on both numbers are indexes from 0, and they are printed that way, one lower than
    // in `DescribeState`. Without a source line the index is -2, which `SourceLineAt` shows as
    // empty.
    const std::int32_t current = getCurrentLine() - 1;
    std::int32_t previous = getPrevLine() - 1;
    const auto isInSource = [&] { return !source.empty() && previous > 0 && previous < std::ssize(lines); };
    while (isInSource() && !HoldsCommand(lines[previous])) --previous;
    return Format("出错后指针P{0} L{1} {2}\n如前一步不是跳转那么问题出现在上一有内容行：\nL{3} {4}", _ptr, current,
                  shown == nullptr ? "无脚本引用" : SourceLineAt(lines, current), previous,
                  SourceLineAt(lines, previous));
}

}  // namespace rail::gs
