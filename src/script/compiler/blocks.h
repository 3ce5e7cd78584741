#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "script/compiler/script.h"

namespace rail::gs {

// Tracks the open ifs, loops and switches while lines are appended, and adds each jump target to its line once the
// target is known. Mismatched blocks throw as3r::Error with the source line.
class Blocks {
public:
    explicit Blocks(std::vector<Line>& lines) : _lines(lines) {}

    // Call these after appending the line that opens the block, or the break.
    void OpenIf();
    void OpenElseIf();
    void OpenElse();
    void OpenLoop();
    void OpenSwitch();
    void AddBreak();

    // These append the lines that they need.
    void EndBranch(std::int32_t sourceLine);  // before an elseif and its pre-lines
    void CloseIf(std::int32_t sourceLine);
    void CloseLoop(std::int32_t sourceLine);
    void AddCase(const Value& value, std::int32_t sourceLine);
    void AddDefault(std::int32_t sourceLine);
    void CloseSwitch(std::int32_t sourceLine);

    void CheckIfsClosed() const;  // loops and switches may stay open

private:
    struct IfChain {
        std::int32_t sourceLine;
        std::optional<std::int32_t> openTest;  // still lacks its failure target
        std::vector<std::int32_t> exits;       // jumps to the end of the chain
    };
    struct Breakable {
        std::int32_t head;
        std::vector<std::int32_t> breaks;
        CaseTable cases;
        std::optional<std::int32_t> defaultLine;
    };

    std::int32_t NextLine() const { return static_cast<std::int32_t>(_lines.size()); }
    std::int32_t LastLine() const { return NextLine() - 1; }
    void AddTarget(std::int32_t line, std::int32_t target) { _lines[line].operands.emplace_back(Value(target)); }
    void ResolveOpenTest(IfChain& chain);
    void AppendLoopEnd(std::int32_t head, std::int32_t sourceLine);
    void RepeatLimitPreLine(std::int32_t head);

    std::vector<Line>& _lines;
    std::vector<IfChain> _ifs;
    std::vector<Breakable> _loops;
    std::vector<Breakable> _switches;
};

}  // namespace rail::gs
