#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace rail::battle {

enum class SymbolType : std::int32_t { None, Add, Sub, Mult, Div };

// A number, a variable, or an operator with its two operands.
struct Node {
    // A division by 0 gives 0, and so does a variable without a value.
    std::int64_t GetValueSN(std::span<const std::int64_t> variables = {}) const;

    std::unique_ptr<Node> left;
    std::unique_ptr<Node> right;
    SymbolType symbol = SymbolType::None;
    std::int64_t value_SN = 0;  // of a variable: its sign
    std::optional<std::size_t> variable;
};

// Parses the formulas of the buff table: safe numbers as integers, + - * / and parentheses. Designers have written
// their formulas against its rules, so the odd ones stay: a chain of - or of / groups to the right, a*b/c is a*(b/c),
// and a sign before a parenthesis makes the whole text 0.
class ComputeExpression {
public:
    std::unique_ptr<Node> AddNode(std::string_view express);  // throws FormatException for a malformed text

    // What stands in a text for the value with this index, so that a formula is parsed only once.
    static std::string Variable(std::size_t index);

private:
    struct Choice {
        SymbolType symbol = SymbolType::None;
        std::size_t index = 0;  // one past its position
    };

    std::unique_ptr<Node> Parse(std::string_view express);
    void SetSymbol(char character, std::size_t index, std::int32_t depth);
    void SetNode(std::string_view express, Node& node, bool isBracket);

    Choice _outer;  // the operator to split at, outside all parentheses
    Choice _inner;  // and inside them
    std::int32_t _innerDepth = 0;
};

}  // namespace rail::battle
