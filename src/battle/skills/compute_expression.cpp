/*
 * Turns a formula text into a binary tree and computes its value. `AddNode` prepares the text;
 * `Parse` makes a leaf of it or scans its operators through `SetSymbol`; `SetNode` cuts it at the
 * chosen operator and parses both halves. The choices are members that the whole recursion shares,
 * so `SetNode` copies and resets them before it descends.
 */
#include "battle/skills/compute_expression.h"

#include <optional>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/text/number_text.h"
#include "battle/flow/safe_math.h"

namespace rail::battle {

namespace {

SymbolType SymbolOf(char character) {
    switch (character) {
        case '+': return SymbolType::Add;
        case '-': return SymbolType::Sub;
        case '*': return SymbolType::Mult;
        case '/': return SymbolType::Div;
        default: return SymbolType::None;
    }
}

// The text is split at its first operator of the weakest kind; the enumeration lists them from weak to strong.
bool BindsWeaker(SymbolType symbol, SymbolType chosen) { return chosen == SymbolType::None || symbol < chosen; }

// Makes the node a number or a variable; returns false when the text is neither.
bool ParseOperand(std::string_view text, Node& node) {
    // Without a '{', `open` is `npos` and the second search finds nothing either, so the text can
    // only be a number.
    const std::size_t open = text.find('{'), close = text.find('}', open);
    if (close == std::string_view::npos) {
        const std::optional<std::int64_t> number = TryParse<std::int64_t>(text);
        node.value_SN = number.value_or(0);
        return number.has_value();
    }
    // A variable may stand wherever the number 1 could, with a sign and blanks.
    const auto sign = TryParse<std::int64_t>(Format("{0}1{1}", text.substr(0, open), text.substr(close + 1)));
    // For "-{2}" the text around the braces gives "-1": sign -1, variable 2. For "2*{0}" it gives
    // "2*1", which is no integer, so the text isn't an operand and `Parse` splits it.
    const auto index = TryParse<std::int32_t>(text.substr(open + 1, close - open - 1));
    if (!index || (sign != 1 && sign != -1)) return false;
    node.value_SN = *sign;
    node.variable = static_cast<std::size_t>(*index);
    return true;
}

// From `first` up to `end`.
std::string_view SliceOf(std::string_view express, std::size_t first, std::size_t end) {
    // Also catches the wrapped `size() - 1` of an empty text, which is how the missing half of
    // "5+" ends up here.
    if (first > end || end > express.size()) throw FormatException(Format("\"{0}\" lacks an operand", express));
    return express.substr(first, end - first);
}

}  // namespace

std::int64_t Node::GetValueSN(std::span<const std::int64_t> variables) const {
    // Tested first, because a variable's symbol is `None` too.
    if (variable) return *variable < variables.size() ? value_SN * variables[*variable] : 0;
    if (symbol == SymbolType::None) return value_SN;
    // A node with an operator has both children, as `SetNode` sets them together. Sums keep the
    // scale of safe numbers; products and quotients need `SafeMath` to restore it.
    const std::int64_t left_SN = left->GetValueSN(variables), right_SN = right->GetValueSN(variables);
    switch (symbol) {
        case SymbolType::Add: return left_SN + right_SN;
        case SymbolType::Sub: return left_SN - right_SN;
        case SymbolType::Mult: return SafeMath::Multiplication(left_SN, right_SN);
        default: return SafeMath::Division(left_SN, right_SN);
    }
}

std::string ComputeExpression::Variable(std::size_t index) { return '{' + std::to_string(index) + '}'; }

std::unique_ptr<Node> ComputeExpression::AddNode(std::string_view express) {
    std::string text(express);
    // The parser looks at single bytes, so each full-width parenthesis, several bytes long,
    // becomes one character first.
    for (const auto& [wide, narrow] : {std::pair<std::string_view, char>{"（", '('}, {"）", ')'}}) {
        for (std::size_t at; (at = text.find(wide)) != std::string::npos;) text.replace(at, wide.size(), 1, narrow);
    }
    // A parse that threw may have left a choice behind.
    _outer = _inner = {};
    return Parse(text);
}

std::unique_ptr<Node> ComputeExpression::Parse(std::string_view express) {
    auto node = std::make_unique<Node>();
    if (ParseOperand(express, *node)) return node;
    _innerDepth = 0;
    std::int32_t depth = 0;
    bool hasOuterOperator = false;
    // Nothing binds weaker than +, so the first one outside parentheses settles the split and ends
    // the scan.
    for (std::size_t i = 0; i < express.size() && _outer.symbol != SymbolType::Add; ++i) {
        if (express[i] == '(') ++depth;
        if (express[i] == ')' && --depth < 0) throw FormatException(Format("\"{0}\" closes too many ')'", express));
        if (SymbolOf(express[i]) == SymbolType::None) continue;
        // Signs count too: "-(1+2)" is not taken for a text wrapped in parentheses.
        hasOuterOperator |= depth == 0;
        SetSymbol(express[i], i + 1, depth);
    }
    SetNode(express, *node, !hasOuterOperator);
    return node;
}

void ComputeExpression::SetSymbol(char character, std::size_t index, std::int32_t depth) {
    const SymbolType symbol = SymbolOf(character);
    if (depth == 0) {
        const bool isSign = index == 1;
        // Equal operators don't replace each other, so the first stays: 10-4-3 splits into 10 and
        // 4-3 and gives 9.
        if (!isSign && BindsWeaker(symbol, _outer.symbol)) _outer = {symbol, index};
        return;
    }
    // An operator in fewer parentheses wins. In "((1+2)*3)" the + is chosen at depth 2, then
    // dropped for the * at depth 1, which leaves "(1+2)" and "3".
    if (_innerDepth > depth) _inner.symbol = SymbolType::None;
    const bool isSign = index == 2;
    // Splitting at an operator in deeper parentheses would tear those apart.
    const bool isDeeper = _inner.symbol != SymbolType::None && depth > _innerDepth;
    // Unlike outside, a later + at the same depth replaces an earlier one, so "(1+2+3)" splits
    // into "1+2" and "3".
    if (isSign || isDeeper || (symbol != SymbolType::Add && !BindsWeaker(symbol, _inner.symbol))) return;
    _inner = {symbol, index};
    _innerDepth = depth;
}

void ComputeExpression::SetNode(std::string_view express, Node& node, bool isBracket) {
    const Choice split = isBracket ? _inner : _outer;
    // Must happen before the recursion: a + left in `_outer` would stop the next scan before its
    // first character.
    _outer = _inner = {};
    node.symbol = split.symbol;
    if (split.symbol == SymbolType::None) {
        // Reads "(5)" as 5. The result is ignored on purpose: "-(1+2)" arrives here as "(1+2",
        // which is no operand and leaves the value 0.
        ParseOperand(SliceOf(express, 1, express.size() - 1), node);
        return;
    }
    const std::size_t margin = isBracket ? 1 : 0;
    // `split.index` is one past the operator. For "(1+2)" it is 3 and the margin 1, so the halves
    // are the ranges 1 to 2 and 3 to 4.
    node.left = Parse(SliceOf(express, margin, split.index - 1));
    node.right = Parse(SliceOf(express, split.index, express.size() - margin));
}

}  // namespace rail::battle
