#include "script/vm/peephole.h"

namespace rail::gs {

namespace {

// By line: the index of the first instruction of that line or a later one.
std::vector<std::size_t> FindLineStarts(const std::vector<Instruction>& code, std::size_t lineCount) {
    std::vector<std::size_t> starts;
    starts.reserve(lineCount);
    for (std::size_t i = 0; i < code.size(); ++i) starts.resize(static_cast<std::size_t>(code[i].line) + 1, i);
    return starts;
}

class Peephole {
public:
    Peephole(const std::vector<Instruction>& code, std::size_t lineCount, RegisterStores stores)
        : _code(code),
          _starts(FindLineStarts(code, lineCount)),
          _stores(stores),
          _isTarget(code.size()),
          _isMerged(lineCount) {
        for (const Instruction& instruction : code) {
            if (HasTarget(instruction.opcode)) _isTarget[_starts[instruction.targetLine]] = true;
        }
    }

    std::vector<Instruction> Rewrite() {
        std::vector<Instruction> result;
        bool lastWasKept = false;
        for (std::size_t i = 0; i < _code.size(); ++i) {
            const Instruction& instruction = _code[i];
            const bool isMove = instruction.opcode == Opcode::Move;
            if (isMove && lastWasKept && CanMergeMove(result.back(), i)) {
                Merge(result.back(), instruction);
            } else {
                lastWasKept = !isMove || instruction.to != registerPlace || !IsRegisterUnreadAfter(i);
                if (lastWasKept) result.push_back(instruction);
            }
        }
        return result;
    }

    // Whether part of the line's work is now done by an earlier line, so that fast code can't start there.
    bool IsMerged(std::size_t line) const { return _isMerged[line]; }

private:
    // A cell has one reader, so it is always free once that has run.
    bool CanMergeMove(const Instruction& producer, std::size_t move) const {
        if (!WritesResult(producer.opcode) || producer.to != _code[move].a || _isTarget[move]) return false;
        return producer.to.GetSpace() == Place::Space::Cell ||
               (producer.to == registerPlace && IsRegisterUnreadAfter(move));
    }

    void Merge(Instruction& producer, const Instruction& move) {
        producer.to = move.to;
        for (std::int32_t line = move.line; line > producer.line && !_isMerged[line]; --line) _isMerged[line] = true;
    }

    // Whether every path from there overwrites the register before anything can read it. The search is short, which
    // keeps translation linear in the length of the script.
    bool IsRegisterUnreadAfter(std::size_t index) const {
        int budget = 24;
        return _stores == RegisterStores::DropUnread && IsRegisterOverwrittenFrom(index + 1, budget);
    }

    bool IsRegisterOverwrittenFrom(std::size_t index, int& budget) const {
        while (--budget >= 0) {
            const Instruction& next = _code[index];
            if (next.opcode == Opcode::Exit || next.opcode == Opcode::Return) return false;
            if (next.a == registerPlace || next.b == registerPlace) return false;
            if (next.to == registerPlace) return true;
            if (next.opcode == Opcode::Jump || next.opcode == Opcode::Call) {
                index = _starts[next.targetLine];
                continue;
            }
            if (HasTarget(next.opcode) && !IsRegisterOverwrittenFrom(_starts[next.targetLine], budget)) return false;
            ++index;
        }
        return false;
    }

    const std::vector<Instruction>& _code;
    const std::vector<std::size_t> _starts;
    const RegisterStores _stores;
    std::vector<bool> _isTarget;  // by instruction
    std::vector<bool> _isMerged;  // by line
};

void SwapAtLastUses(std::vector<Instruction>& code) {
    for (std::size_t i = 0; i + 1 < code.size(); ++i) {
        const Instruction& next = code[i + 1];
        const bool overwritesSource = next.opcode == Opcode::Move && next.to == code[i].a && next.a != next.to;
        if (code[i].opcode == Opcode::Move && code[i].to != code[i].a && overwritesSource)
            code[i].opcode = Opcode::Swap;
    }
}

}  // namespace

FastCode OptimizeAndLink(std::vector<Instruction> code, std::size_t lineCount, RegisterStores stores) {
    Peephole peephole(code, lineCount, stores);
    FastCode fast{.instructions = peephole.Rewrite()};
    SwapAtLastUses(fast.instructions);
    std::vector<std::size_t> starts = FindLineStarts(fast.instructions, lineCount);
    for (std::size_t line = 0; line < lineCount; ++line) {
        if (!peephole.IsMerged(line)) continue;
        starts[line] = fast.instructions.size();
        fast.instructions.push_back({.opcode = Opcode::Exit, .line = static_cast<std::int32_t>(line)});
    }
    for (const std::size_t start : starts) fast.entries.push_back(&fast.instructions[start]);
    for (Instruction& instruction : fast.instructions) {
        if (HasTarget(instruction.opcode)) instruction.target = fast.entries[instruction.targetLine];
    }
    return fast;
}

}  // namespace rail::gs
