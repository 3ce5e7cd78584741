/*
 * Traces a script as it runs, turning lines, operands and jumps into readable log text. For each
 * traced line the name indexes are refreshed, the line is described from the state before it runs,
 * and then the register and pointer are compared with what they were. Describing a pre-line also
 * records the operand it fills, so that the target line, described later, can name the source of
 * the injected value.
 */
#include "script/vm/debugger.h"

#include <array>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/text/split.h"
#include "base/value/conversion.h"
#include "script/bytes/byte_array.h"
#include "script/containers/seq.h"
#include "script/dynamic/culture_order.h"
#include "script/dynamic/framework_log.h"
#include "script/dynamic/sparse_array.h"
#include "script/vm/error_report.h"

namespace rail::gs {

namespace {

// Empty for operands that are not shown as jump targets.
std::string_view TargetCaption(Role role) {
    // A caption also makes a line count as a jump: ShowsJumpTarget looks for one that isn't empty.
    // A role added without a caption therefore gets no jump report.
    switch (role) {
        case Role::JumpTarget: return "跳转";
        case Role::TakenTarget: return "成立跳转";
        case Role::TrueTarget: return "为true跳转";
        case Role::FalseTarget: return "为false跳转";
        case Role::FailureTarget: return "如失败跳到";
        case Role::EndTarget: return "结束位置";
        case Role::DefaultTarget: return "default位置";
        case Role::LoopHead: return "循环头";
        case Role::LoopStart: return "开始位置";
        case Role::TryBlock: return "TRY块";
        case Role::CatchBlock: return "CATCH块";
        case Role::FinallyBlock: return "FINALLY块";
        default: return "";
    }
}

// A patched command may have a code that the table lacks.
Role RoleInLine(const Line& line, std::size_t position) {
    const CommandInfo* info = FindCommand(line.code);
    return info == nullptr ? Role::Value : info->RoleAt(position);
}

bool ShowsJumpTarget(const Line& line) {
    for (std::size_t i = 0; i < line.operands.size(); ++i) {
        if (!TargetCaption(RoleInLine(line, i)).empty()) return true;
    }
    return false;
}

std::string QuotedIfString(const Value& value) {
    // The quotes tell the text "5" from the number 5.
    return value.Kind() == ValueKind::Text ? Format("\"{0}\"", value.TextView()) : TextOrNull(value);
}

// Containers are shown by their length.
std::string TraceTextOf(const Value& value) {
    // A `dynamic_cast` of a null pointer gives null, so a value without an object falls through to
    // its plain text.
    const Object* object = value.GetObject();
    if (const auto* bytes = dynamic_cast<const as3r::ByteArray*>(object))
        return Format("[ByteArray(length={0})]", bytes->Length());
    if (const auto* list = dynamic_cast<const as3r::Seq<Value>*>(object))
        return Format("[Vector(length={0})]", list->length());
    if (const auto* array = dynamic_cast<const as3r::AS3Array*>(object))
        return Format("[Array(length={0})]", array->Length());
    return QuotedIfString(value);
}

std::string DottedKeys(const Path& path) {
    std::string text;
    // Keys a and 0 become ".a.0".
    for (const Value& key : path.keys) text += "." + TextOrNull(key);
    return text;
}

std::string CasesText(const CaseTable& cases) {
    std::string text;
    for (const Case& entry : cases)
        text += Format("{0}({1}, {2})", text.empty() ? "" : " | ", TextOrNull(entry.value), entry.line);
    return text;
}

}  // namespace

std::string_view GSVirtualMachineTheDebugger::Mnemonic(Command code) {
    // Built once, on the first call. The array holds views and not copies, so the names in the
    // command table must outlive it.
    static const auto mnemonics = [] {
        std::array<std::string_view, commandCodeLimit> byCode;
        for (const CommandInfo& info : AllCommands()) {
            // A reference to the array's cell, so an alias that sorts earlier replaces the name in
            // place.
            std::string_view& first = byCode[static_cast<std::size_t>(info.code)] = info.name;
            for (const std::string_view alias : Split(info.aliases, " ")) {
                if (!alias.empty() && as3r::CompareCulture(alias, first) < 0) first = alias;
            }
        }
        // Set after the loop, so it wins over the names from the table.
        byCode[static_cast<std::size_t>(Command::cpuExec0)] = "CPU命令";
        return byCode;
    }();
    // The lookup guards the index: an unknown code gives an empty name without touching the array.
    return FindCommand(code) == nullptr ? "" : mnemonics[static_cast<std::size_t>(code)];
}

void GSVirtualMachineTheDebugger::setEncDic(const Value&) { throw Exception("TODO"); }

void GSVirtualMachineTheDebugger::OnRunRequested(const Script* script, const Value& ptr) {
    if (!echoOn) return;
    const Value name = script == nullptr ? String() : script->name;
    as3r::TZKRLogDebugger::Log(Format("##----GSVM[{0}]::runScript({1}/{2})", id, TextOrNull(name), TextOrNull(ptr)));
}

void GSVirtualMachineTheDebugger::RunLines() {
    while (CanRun()) {
        // Tested before each line, so switching the echo during a run takes effect at the next
        // line.
        if (echoOn) {
            TraceLine();
        } else {
            RunLine();
        }
    }
}

void GSVirtualMachineTheDebugger::TraceLine() {
    // Must come before the descriptions, which look names up in these indexes and depend on the
    // recorded injections belonging to the current script.
    IndexNames();
    // Kept because running the line moves the pointer, while the jump report needs the place it
    // started from.
    const std::int32_t ptr = getPtr();
    const Line& line = LineAt(ptr);
    const bool isJump = ShowsJumpTarget(line);
    // Read before the line runs and can change what the operand resolves to. A jump line has at
    // least one operand, so the subtraction can't wrap.
    const Value lastOperand = isJump ? OperandAt(ptr, line.operands.size() - 1) : Value();
    // Logged before running, so a line that throws still appears in the log.
    as3r::TZKRLogDebugger::Log(
        Format("#{0}\tL{1}>\t{2} {3}", ptr, line.sourceLine, Mnemonic(line.code), DescribeOperands(ptr)));

    // A copy, since the line may overwrite the register.
    const Value before = reg;
    RunLine();

    std::string effects;
    if (!reg.IsSameAs(before)) effects = Format("reg变化[{0}]=>[{1}]", TraceTextOf(before), TraceTextOf(reg));
    if (isJump) effects += (effects.empty() ? "" : "  ") + DescribeJump(ptr, lastOperand);
    if (!effects.empty()) as3r::TZKRLogDebugger::Log("\t\t\t//" + effects);
}

void GSVirtualMachineTheDebugger::IndexNames() {
    const Shared<Script> current = script();
    const bool isNew = current != _indexedScript;
    // Compares the number of variables as well as the script: with 3 indexed and 4 present, the
    // names are rebuilt. Otherwise the work is skipped, as this runs for every traced line.
    if (!isNew && current->variables.Size() == _indexedVariables) return;
    _variableNames = NamesByNumber(current->variables);
    _indexedVariables = current->variables.Size();
    if (!isNew) return;
    _labelNames = NamesByNumber(current->labels);
    // The injections are keyed by line number, so those of the previous script would be taken for
    // operands of this one.
    _injections.clear();
    _indexedScript = current;
}

std::string GSVirtualMachineTheDebugger::DescribeOperands(std::int32_t ptr) {
    const Line& line = LineAt(ptr);
    if (RoleInLine(line, 0) == Role::InjectionTarget) return getMemoOfPreCalculate(ptr);
    if (line.operands.size() == 1) {
        const bool endsInBlank = ShowsJumpTarget(line) || _injections.contains({ptr, 0});
        // A lone constant under a mnemonic ending in 0 is left out of the log. The test for jump
        // targets and injected operands comes first, so those are shown even then.
        const bool isAddedByAssembler = Mnemonic(line.code).ends_with('0') && line.ConstantAt(0) != nullptr;
        if (endsInBlank) return DescribeOperand(ptr, 0) + " ";
        return isAddedByAssembler ? "" : DescribeOperand(ptr, 0);
    }
    std::string text;
    for (std::size_t i = 0; i < line.operands.size(); ++i) text += DescribeOperand(ptr, i) + " ";
    return text;
}

std::string GSVirtualMachineTheDebugger::DescribeOperand(std::int32_t ptr, std::size_t position) const {
    const Line& line = LineAt(ptr);
    const Operand& operand = line.operands[position];
    const Role role = RoleInLine(line, position);
    const Value value = OperandAt(ptr, position);
    // Meaningful only if `isNumber` holds, which the branches that use it check first.
    const auto number = static_cast<std::int32_t>(value.Integer());
    const bool isNumber = value.Kind() == ValueKind::Int32;

    // The first match wins. Injection comes first, so a filled operand shows its pre-line and
    // value rather than a slot or target.
    if (const auto injection = _injections.find({ptr, position}); injection != _injections.end()) {
        return Format("(#{0}注入={1})", injection->second, TraceTextOf(value));
    }
    // Only the first operand is read as a bare slot number. For slot 0, named a and holding 7, a
    // read shows "([0]a=7)"; a slot that is only written shows "([0]a)", without the value about
    // to be replaced.
    if (isNumber && position == 0 && IsVariableSlot(role)) {
        if (role == Role::WrittenSlot) return Format("({0})", DescribeSlot(number));
        return Format("({0}={1})", DescribeSlot(number), TraceTextOf(ValueInSlot(number)));
    }
    if (isNumber && !TargetCaption(role).empty()) {
        const String* label = _labelNames.Find(number);
        return Format(label == nullptr ? "({0}{1})" : "({0}{1}({2}))", TargetCaption(role), DescribeLine(number),
                      label == nullptr ? String() : *label);
    }
    if (const auto* variable = std::get_if<Variable>(&operand)) {
        return Format("({0}={1})", DescribeSlot(variable->slot), TraceTextOf(ValueInSlot(variable->slot)));
    }
    if (const auto* path = std::get_if<Path>(&operand))
        return Format("({0}){1}", DescribeSlot(path->slot), DottedKeys(*path));
    if (const auto* cases = std::get_if<CaseTable>(&operand)) return CasesText(*cases);
    return QuotedIfString(value);
}

// Describes a pre-line, and remembers it for the operand that it fills.
std::string GSVirtualMachineTheDebugger::getMemoOfPreCalculate(std::int32_t ptr) {
    const Line& line = LineAt(ptr);
    const std::int32_t targetLine = line.IntAt(0).value_or(0);
    const bool hasPosition = GetCommand(line.code).InjectsAtPosition();
    const std::int32_t position = hasPosition ? line.IntAt(1).value_or(0) : 0;
    // DescribeOperand finds the pre-line by this key when the target line is described. A later
    // pre-line for the same operand replaces the entry.
    _injections[{targetLine, position}] = ptr;

    std::string target = Format(targetLine == ptr + 1 ? "下一行({0})" : "{0}", DescribeLine(targetLine));
    if (hasPosition) target += Format("位置[{0}]", position);
    // Has to precede the calls to `back()`, which is undefined for an empty list.
    if (line.operands.empty()) return target;
    if (const auto* formula = std::get_if<Formula>(&line.operands.back())) {
        std::string text = Format("{0}计算{0}：", target);
        // Steps stay in stored order, with a comma after each: pushing 2, pushing 3 and adding
        // read "2,3,+,".
        for (const FormulaStep& step : *formula) text += DescribeFormulaStep(step) + ",";
        return text;
    }
    const auto* path = std::get_if<Path>(&line.operands.back());
    if (path == nullptr) return "注入" + target;
    const Value start = ValueInSlot(path->slot);
    const auto* array = dynamic_cast<const as3r::AS3Array*>(start.GetObject());
    // An array appears by its length and other values as shortened text, which keeps the line
    // readable. An array of 5 in slot 0, named a, with key x gives "([0]a=[Object
    // Array(length=5)]).x".
    const std::string shown =
        array != nullptr ? Format("[Object Array(length={0})]", array->Length()) : Abbreviate(TextOrNull(start));
    return Format("计算({0}={1}){2}，注入{3}", DescribeSlot(path->slot), shown, DottedKeys(*path), target);
}

std::string GSVirtualMachineTheDebugger::DescribeFormulaStep(const FormulaStep& step) const {
    const std::int32_t slot = step.path.slot;
    // A lambda, so the slot is looked up only for steps that use a variable; for the others its
    // number has no meaning.
    const auto variable = [&] { return Abbreviate(TextOrNull(ValueInSlot(slot))); };
    switch (step.code) {
        case Enum_GSFormularCommand::push1: return QuotedIfString(step.constant);
        case Enum_GSFormularCommand::pushv1: return Format("({0}={1})", DescribeSlot(slot), variable());
        case Enum_GSFormularCommand::pushReg0: return Format("($reg={0})", Abbreviate(TextOrNull(reg)));
        case Enum_GSFormularCommand::pushRec1:
            return Format("({0}={1}){2}", VariableName(slot), variable(), DottedKeys(step.path));
        case Enum_GSFormularCommand::add0: return "+";
        case Enum_GSFormularCommand::sub0: return "-";
        case Enum_GSFormularCommand::mul0: return "*";
        case Enum_GSFormularCommand::div0: return "/";
        case Enum_GSFormularCommand::mod0: return "%";
        default: return "";
    }
}

std::string GSVirtualMachineTheDebugger::DescribeJump(std::int32_t from, const Value& lastOperand) const {
    if (getPtr() == from + 1) return "并没有跳转，顺序执行";
    const bool isLine = lastOperand.Kind() == ValueKind::Int32;
    // The label comes from the last operand and not from the line reached. An operand that isn't
    // an Int32, or a number without a label, gives the caption for an anonymous label.
    const String* label = isLine ? _labelNames.Find(static_cast<std::int32_t>(lastOperand.Integer())) : nullptr;
    return Format("跳转到{0}({1})", DescribeLine(getPtr()), label == nullptr ? "匿名标签" : label->View());
}

std::string GSVirtualMachineTheDebugger::DescribeLine(std::int32_t ptr) const {
    // A negative pointer has no source line to look up, so -1 reads "#-1L-1".
    return Format("#{0}L{1}", ptr, ptr < 0 ? -1 : getCurrentLine(ptr));
}

std::string GSVirtualMachineTheDebugger::DescribeSlot(std::int32_t slot) const {
    return Format("[{0}]{1}", slot, VariableName(slot));
}

std::string_view GSVirtualMachineTheDebugger::VariableName(std::int32_t slot) const {
    const String* name = _variableNames.Find(slot);
    // The view refers to a string in `_variableNames`, so don't keep it past the next IndexNames.
    // A slot without a name reads "null".
    return name == nullptr ? "null" : name->View();
}

Value GSVirtualMachineTheDebugger::ValueInSlot(std::int32_t slot) const {
    const std::vector<Value>& slots = getLocalStack()->items;
    // The cast turns a negative slot into a huge number, so one comparison rejects both -1 and a
    // slot beyond the end. Such a slot is shown as undefined, and the trace goes on.
    return static_cast<std::size_t>(slot) < slots.size() ? slots[slot] : Value::Undefined();
}

}  // namespace rail::gs
