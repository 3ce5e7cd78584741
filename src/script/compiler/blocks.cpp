#include "script/compiler/blocks.h"

#include "base/text/format.h"

namespace rail::gs {

namespace {

Command IfOfElseIf(Command code) {
    if (code == Command::elseif1) return Command::if1;
    if (code == Command::elseif3) return Command::if3;
    return code + (Command::ifeq2 - Command::elseifeq2);
}

}  // namespace

void Blocks::OpenIf() { _ifs.push_back({.sourceLine = _lines.back().sourceLine, .openTest = LastLine()}); }

void Blocks::EndBranch(std::int32_t sourceLine) {
    if (_ifs.empty()) ThrowAtLine(sourceLine, "elseif找不到对应的if数量不匹配");
    _lines.push_back({.code = Command::jmp1, .sourceLine = sourceLine});
    _ifs.back().exits.push_back(LastLine());
    ResolveOpenTest(_ifs.back());
}

void Blocks::OpenElseIf() {
    // A plain if serves, because `EndBranch` has ended the previous branch with a jump to the end of the chain.
    _lines.back().code = IfOfElseIf(_lines.back().code);
    _ifs.back().openTest = LastLine();
}

void Blocks::OpenElse() {
    if (_ifs.empty()) ThrowAtLine(_lines.back().sourceLine, "else找不到对应的if数量不匹配");
    _ifs.back().exits.push_back(LastLine());
    ResolveOpenTest(_ifs.back());
}

void Blocks::CloseIf(std::int32_t sourceLine) {
    if (_ifs.empty()) ThrowAtLine(sourceLine, Format("L{0}:if和endIf数量不匹配，endIf数量较多", sourceLine));
    ResolveOpenTest(_ifs.back());
    for (const std::int32_t exit : _ifs.back().exits) AddTarget(exit, NextLine());
    _ifs.pop_back();
}

void Blocks::ResolveOpenTest(IfChain& chain) {
    if (chain.openTest) AddTarget(*chain.openTest, NextLine());
    chain.openTest.reset();
}

void Blocks::CheckIfsClosed() const {
    if (!_ifs.empty()) ThrowAtLine(_ifs.back().sourceLine, "case和caseEnd数量不匹配");
}

void Blocks::OpenLoop() { _loops.push_back({.head = LastLine()}); }

void Blocks::AddBreak() {
    if (_loops.empty() && _switches.empty()) {
        ThrowAtLine(_lines.back().sourceLine, "break or continue outside of any loop or switch");
    }
    const bool inLoop = _switches.empty() || (!_loops.empty() && _loops.back().head > _switches.back().head);
    (inLoop ? _loops : _switches).back().breaks.push_back(LastLine());
}

void Blocks::CloseLoop(std::int32_t sourceLine) {
    if (_loops.empty()) ThrowAtLine(sourceLine, Format("L{0}发现循环的头尾数量不一致！尾部数量较多", NextLine() + 1));
    const Breakable& loop = _loops.back();
    const std::int32_t closingStart = NextLine();
    AppendLoopEnd(loop.head, sourceLine);
    if (_lines[loop.head].code != Command::loop0) AddTarget(loop.head, NextLine());
    for (const std::int32_t line : loop.breaks) {
        // A continue jumps to the line before its operand.
        AddTarget(line, _lines[line].code == Command::continue0 ? closingStart + 1 : NextLine());
    }
    _loops.pop_back();
}

void Blocks::AppendLoopEnd(std::int32_t head, std::int32_t sourceLine) {
    const std::vector<Operand> given = _lines[head].operands;
    const Value body = head + 1;
    Line end{.code = Command::jmp1, .sourceLine = sourceLine, .operands = {body}};
    switch (_lines[head].code) {
        case Command::for3:
            RepeatLimitPreLine(head);
            end.code = Command::endfor0;
            end.operands = {given[0], given[2], body};
            break;
        case Command::loop1:
            end.code = Command::endLoop0;
            end.operands = {Variable{*_lines[head].IntAt(1)}, body};
            break;
        case Command::fors1:
            end.code = Command::endFors0;
            end.operands = {body, given[1]};
            break;
        default: break;
    }
    _lines.push_back(std::move(end));
}

// A limit that is a formula or a path is computed again before every test.
void Blocks::RepeatLimitPreLine(std::int32_t head) {
    constexpr std::int32_t positionInHead = 2, positionInEnd = 1;
    const Line& before = _lines[head - 1];
    if (!GetCommand(before.code).InjectsAtPosition()) return;
    if (before.IntAt(0) != head || before.IntAt(1) != positionInHead) return;
    Line copy = before;
    copy.operands[0] = Value(NextLine() + 1);
    copy.operands[1] = Value(positionInEnd);
    _lines.push_back(std::move(copy));
}

void Blocks::OpenSwitch() { _switches.push_back({.head = LastLine()}); }

void Blocks::AddCase(const Value& value, std::int32_t sourceLine) {
    if (_switches.empty()) ThrowAtLine(sourceLine, "case outside of any switch");
    if (_switches.back().defaultLine) ThrowAtLine(sourceLine, "case after the default of its switch");
    _switches.back().cases.push_back({.value = value, .line = NextLine()});
}

void Blocks::AddDefault(std::int32_t sourceLine) {
    if (_switches.empty()) ThrowAtLine(sourceLine, "default outside of any switch");
    if (_switches.back().defaultLine) ThrowAtLine(sourceLine, "一个switch中出现多个default");
    _switches.back().defaultLine = NextLine();
}

void Blocks::CloseSwitch(std::int32_t sourceLine) {
    if (_switches.empty()) ThrowAtLine(sourceLine, "switchEnd的数量超过了switch的数量");
    Breakable& block = _switches.back();
    _lines[block.head].operands.emplace_back(std::move(block.cases));
    AddTarget(block.head, block.defaultLine.value_or(NextLine()));
    // Even a continue ends here: it jumps to the switch's last line, not to the loop around it.
    for (const std::int32_t line : block.breaks) AddTarget(line, NextLine());
    _switches.pop_back();
}

}  // namespace rail::gs
