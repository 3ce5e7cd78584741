#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>

#include "script/vm/virtual_machine.h"

namespace rail::gs {

// A machine that logs every line before it runs, and afterwards what it did to the register and the pointer:
//
//     #2	L3>	ifgt2 ([0]$a=7) 5 (如失败跳到#4L6)
//     			//并没有跳转，顺序执行
//
// It runs every line by its handler, without the fast paths.
class GSVirtualMachineTheDebugger : public GSVirtualMachine {
public:
    using GSVirtualMachine::GSVirtualMachine;

    // The first of a command's names in alphabetical order.
    static std::string_view Mnemonic(Command code);
    // Turning a script back into source is left to the editor.
    static String decode() { return "限编辑器环境使用"; }
    [[noreturn]] static void setEncDic(const Value& encDic);

    bool echoOn = true;

private:
    void OnRunRequested(const Script* script, const Value& ptr) override;
    void RunLines() override;

    void TraceLine();
    void IndexNames();
    std::string DescribeOperands(std::int32_t ptr);
    std::string DescribeOperand(std::int32_t ptr, std::size_t position) const;
    std::string getMemoOfPreCalculate(std::int32_t ptr);
    std::string DescribeFormulaStep(const FormulaStep& step) const;
    std::string DescribeJump(std::int32_t from, const Value& lastOperand) const;
    std::string DescribeLine(std::int32_t ptr) const;
    std::string DescribeSlot(std::int32_t slot) const;
    std::string_view VariableName(std::int32_t slot) const;
    Value ValueInSlot(std::int32_t slot) const;

    Shared<Script> _indexedScript;
    std::size_t _indexedVariables = 0;
    OrderedMap<std::int32_t, String> _labelNames;
    OrderedMap<std::int32_t, String> _variableNames;
    std::map<std::pair<std::int32_t, std::size_t>, std::int32_t> _injections;  // line and position to their pre-line
};

}  // namespace rail::gs
