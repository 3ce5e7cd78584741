#include "script/compiler/optimizer.h"

#include <algorithm>

#include "base/text/format.h"
#include "base/text/split.h"
#include "script/dynamic/framework_log.h"

namespace rail::gs {

namespace {

struct ComparisonName {
    std::string_view name;
    Command code;
};

constexpr ComparisonName comparisonNames[] = {
    {"==", Command::ifeq2},   {"eq", Command::ifeq2}, {"!=", Command::ifneq2}, {"ne", Command::ifneq2},
    {"neq", Command::ifneq2}, {">=", Command::ifge2}, {"ge", Command::ifge2},  {">", Command::ifgt2},
    {"gt", Command::ifgt2},   {"<=", Command::ifle2}, {"le", Command::ifle2},  {"<", Command::iflt2},
    {"lt", Command::iflt2},
};

// Pre-lines have one command for the only operand of a line and one for any position.
struct PreLineForms {
    Command only;
    Command positional;
};

constexpr PreLineForms preLineForms[] = {
    {Command::setToParam1, Command::setToParam2},
    {Command::processRecParam2, Command::processRecParam3},
    {Command::calculateParam3, Command::calculateParam4},
};

template <class Kind>
bool OperandIs(const Line& line, std::size_t position) {
    return position < line.operands.size() && std::holds_alternative<Kind>(line.operands[position]);
}

bool IsStringOperand(const Line& line, std::size_t position) {
    const Value* constant = line.ConstantAt(position);
    return constant != nullptr && constant->Kind() == ValueKind::Text;
}

class Lowering {
public:
    Lowering(std::vector<Line>& lines, const NameTable& labels) : _lines(lines), _labels(labels) {}

    void Lower(std::int32_t number) {
        _number = number;
        Line& line = _lines[number];
        ChooseCommand(line);
        const CommandInfo& info = GetCommand(line.code);
        for (std::size_t i = 0; i < line.operands.size(); ++i) {
            const Role role = info.RoleAt(i);
            if (IsLineNumber(role) && IsStringOperand(line, i)) ResolveLabel(line, i);
            if (IsVariableSlot(role)) PassSlotNumber(line, i, role);
        }
    }

private:
    void ChooseCommand(Line& line) {
        switch (line.code) {
            case Command::set1: return ChoosePathSetter(line, Command::recShortSet1, Command::recSet1);
            case Command::set2: return ChoosePathSetter(line, Command::recShortSet2, Command::recSet2);
            case Command::inject1: line.code = Command::setToParam1; return;
            case Command::get2: return ChooseClassGetter(line, Command::getc2);
            case Command::get3:
            case Command::getN: return ChooseClassGetter(line, Command::getcN);
            case Command::getc2: return SplitDottedKey(line);
            case Command::if3: return ChooseComparison(line);
            case Command::call1:
                if (!IsStringOperand(line, 0)) line.code = Command::callWideCast1;
                return;
            case Command::callN:
                if (!IsStringOperand(line, 0)) line.code = Command::callWideCastN;
                return;
            default: break;
        }
        // A variable may hold a closure in place of a method's name.
        if (line.code >= Command::cgf1 && line.code <= Command::cgf8 && OperandIs<Variable>(line, 0)) {
            line.code = Command::cgfv1 + (line.code - Command::cgf1);
        }
    }

    static void ChoosePathSetter(Line& line, Command forOneKey, Command forMoreKeys) {
        if (const auto* path = std::get_if<Path>(&line.operands.front())) {
            line.code = path->keys.size() == 1 ? forOneKey : forMoreKeys;
        }
    }

    void ChooseClassGetter(Line& line, Command classGetter) const {
        if (!OperandIs<Value>(line, 0)) return;
        line.code = classGetter;
        as3r::TZKRLogDebugger::Log(Format("GSASM自动纠错：L{0} get>getc", _number));
    }

    static void SplitDottedKey(Line& line) {
        if (!IsStringOperand(line, 1)) return;
        const Value key = *line.ConstantAt(1);
        const std::vector<std::string_view> parts = Split(key.TextView(), ".");
        if (parts.size() < 2) return;
        line.code = Command::getcN;
        line.operands.pop_back();
        for (const std::string_view part : parts) line.operands.emplace_back(Value(part));
    }

    void ChooseComparison(Line& line) {
        const std::string_view name = IsStringOperand(line, 1) ? line.ConstantAt(1)->TextView() : "";
        const auto* found = std::ranges::find(comparisonNames, name, &ComparisonName::name);
        if (found == std::end(comparisonNames)) {
            ThrowAtLine(line.sourceLine, Format("expected a comparison such as == or <, got \"{0}\"", name));
        }
        const bool comparesRegister = IsStringOperand(line, 0) && line.ConstantAt(0)->TextView() == "$reg";
        line.code = comparesRegister ? found->code + (Command::ifeq1 - Command::ifeq2) : found->code;
        line.operands.erase(line.operands.begin() + (comparesRegister ? 0 : 1), line.operands.begin() + 2);

        Line& before = _lines[_number - 1];
        if (GetCommand(before.code).InjectsAtPosition() && before.IntAt(0) == _number && before.IntAt(1) == 2) {
            before.operands[1] = Value(comparesRegister ? 0 : 1);  // where the right side now stands
        }
    }

    void ResolveLabel(Line& line, std::size_t position) const {
        const std::string_view name = line.ConstantAt(position)->TextView();
        const std::int32_t* target = _labels.Find(name);
        if (target == nullptr) ThrowAtLine(line.sourceLine, Format("there is no label \"{0}\"", name));
        line.operands[position] = Value(*target);
    }

    void PassSlotNumber(Line& line, std::size_t position, Role role) const {
        Operand& operand = line.operands[position];
        if (const auto* variable = std::get_if<Variable>(&operand)) {
            operand = Value(variable->slot);
        } else if (role != Role::OptionalSlot) {
            const std::string_view pattern =
                std::holds_alternative<Path>(operand)
                    ? "命令{0}(0x{0:X})#{1}L{2})是一个setter，尚无通用办法用递归变量作为参数[0]"
                      "，请用setp代替或增加case分支"
                    : "命令{0}(0x{0:X}=)#{1}L{2}的第一参数必须是变量";
            ThrowAtLine(line.sourceLine,
                        Format(pattern, static_cast<std::int32_t>(line.code), _number, line.sourceLine));
        }
    }

    std::vector<Line>& _lines;
    const NameTable& _labels;
    std::int32_t _number = 0;
};

// Only now is the number of operands final: blocks have added jump targets, comparisons have lost their operator.
void ChoosePreLineForm(Line& line, const std::vector<Line>& lines) {
    const auto target = static_cast<std::size_t>(line.IntAt(0).value_or(0));
    if (target >= lines.size()) return;
    const bool fillsOnlyOperand = lines[target].operands.size() == 1;
    for (const PreLineForms& forms : preLineForms) {
        if (line.code == forms.positional && fillsOnlyOperand && line.IntAt(1) == 0) {
            line.code = forms.only;
            line.operands.erase(line.operands.begin() + 1);
        } else if (line.code == forms.only && !fillsOnlyOperand) {
            line.code = forms.positional;
            line.operands.insert(line.operands.begin() + 1, Value(0));
        }
    }
}

}  // namespace

void LowerLines(std::vector<Line>& lines, const NameTable& labels) {
    Lowering lowering(lines, labels);
    for (std::size_t i = 1; i < lines.size(); ++i) lowering.Lower(static_cast<std::int32_t>(i));
    for (Line& line : lines) {
        if (GetCommand(line.code).IsPreLine()) ChoosePreLineForm(line, lines);
    }
    const Command last = lines.back().code;
    if (last != Command::ret0 && last != Command::ret1) lines.push_back({.code = Command::ret0});
}

void OptimizeLines(std::vector<Line>& lines) {
    for (Line& line : lines) {
        if (line.code != Command::get1 || !OperandIs<Variable>(line, 0)) continue;
        line.code = Command::getv1;
        line.operands.front() = Value(std::get<Variable>(line.operands.front()).slot);
    }
}

}  // namespace rail::gs
