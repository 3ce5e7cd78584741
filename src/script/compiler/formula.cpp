#include "script/compiler/formula.h"

#include <algorithm>

#include "base/text/format.h"
#include "script/dynamic/wide_cast.h"

namespace rail::gs {

namespace {

using StepCode = Enum_GSFormularCommand;

bool IsFormulaDigit(char c) { return c >= '0' && c <= '9'; }

bool StartsFormulaWord(char c) {
    const bool isLetter = (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z');
    return isLetter || c == '@' || c == '_' || c == '$' || static_cast<unsigned char>(c) >= 127;
}

// The shunting-yard algorithm. It doesn't recurse, so nesting is limited by the text alone.
class FormulaReader {
public:
    FormulaReader(const Item& item, ScriptBuilder& builder)
        : _rest(item.text), _strings(item.strings), _builder(builder) {}

    Formula Read() {
        while (!_rest.empty()) ReadToken();
        EmitOperators(sumPriority);
        if (!_operators.empty()) RefuseParentheses();
        return std::move(_steps);
    }

private:
    static constexpr int sumPriority = 1, productPriority = 2;

    struct Operator {
        StepCode code;
        int priority;  // 0 for an open parenthesis
    };

    void ReadToken() {
        const char first = _rest.front();
        const bool isSign = first == '-' && _acceptsSign && _rest.size() > 1 && IsFormulaDigit(_rest[1]);
        if (first == ' ' || first == '\t') return _rest.remove_prefix(1);
        _acceptsSign = false;
        if (IsFormulaDigit(first) || isSign) {
            PushConstant(
                as3r::WideCast::DoubleTryParse(TakeWhile([](char c) { return IsFormulaDigit(c) || c == '.'; })));
        } else if (StartsFormulaWord(first)) {
            PushWord(TakeWhile([](char c) { return StartsFormulaWord(c) || IsFormulaDigit(c) || c == '.'; }));
        } else if (first == '"' || first == '\'') {
            PushString(first);
        } else {
            ReadOperator();
        }
    }

    // Takes the first character in any case.
    std::string_view TakeWhile(bool (*continues)(char)) {
        return Take(
            static_cast<std::size_t>(std::find_if_not(_rest.begin() + 1, _rest.end(), continues) - _rest.begin()));
    }

    std::string_view Take(std::size_t count) {
        const std::string_view taken = _rest.substr(0, count);
        _rest.remove_prefix(taken.size());
        return taken;
    }

    void PushConstant(Value value) { _steps.push_back({.code = StepCode::push1, .constant = std::move(value)}); }

    void PushWord(std::string_view word) {
        if (word == "@" && _nextString < _strings.size()) return PushConstant(_strings[_nextString++]);
        if (!word.starts_with('$')) return PushConstant(word);
        if (std::optional<Value> constant = FindNamedConstant(word)) return PushConstant(*std::move(constant));
        if (word == "$reg") return _steps.push_back({.code = StepCode::pushReg0});
        Path path = _builder.PathOf(word);
        _steps.push_back({.code = path.keys.empty() ? StepCode::pushv1 : StepCode::pushRec1, .path = std::move(path)});
    }

    void PushString(char quote) {
        const std::size_t end = _rest.find(quote, 1);
        if (end == _rest.npos) ThrowAtLine(_builder.SourceLine(), "a string in a formula has no closing quote");
        PushConstant(Take(end + 1).substr(1, end - 1));
    }

    void ReadOperator() {
        // Unsupported operators, taken whole so that they aren't read as two supported ones.
        constexpr std::string_view pairs[] = {"++", "--", "+=", "-=", "*=", "/=", "//", "/*", "*/"};
        const std::string_view symbol = Take(std::ranges::count(pairs, _rest.substr(0, 2)) > 0 ? 2 : 1);
        _acceptsSign = symbol != ")";
        if (symbol == "+") return PushOperator({StepCode::add0, sumPriority});
        if (symbol == "-") return PushOperator({StepCode::sub0, sumPriority});
        if (symbol == "*") return PushOperator({StepCode::mul0, productPriority});
        if (symbol == "/") return PushOperator({StepCode::div0, productPriority});
        if (symbol == "(") return _operators.push_back({});
        if (symbol == ")") return CloseParenthesis();
        const std::int32_t line = _builder.SourceLine();
        ThrowAtLine(line, Format("解析第{0}行公式时出现不能解析的符号{1}", line, symbol));
    }

    void PushOperator(Operator next) {
        EmitOperators(next.priority);
        _operators.push_back(next);
    }

    void CloseParenthesis() {
        EmitOperators(sumPriority);
        if (_operators.empty()) RefuseParentheses();
        _operators.pop_back();
    }

    void EmitOperators(int lowestPriority) {
        while (!_operators.empty() && _operators.back().priority >= lowestPriority) {
            _steps.push_back({.code = _operators.back().code});
            _operators.pop_back();
        }
    }

    [[noreturn]] void RefuseParentheses() const {
        ThrowAtLine(_builder.SourceLine(), "the parentheses of a formula are not balanced");
    }

    std::string_view _rest;
    const std::vector<String>& _strings;
    ScriptBuilder& _builder;
    std::size_t _nextString = 0;
    bool _acceptsSign = false;  // after an operator, a minus before a digit belongs to the number
    std::vector<Operator> _operators;
    Formula _steps;
};

}  // namespace

Formula CompileFormula(const Item& item, ScriptBuilder& builder) { return FormulaReader(item, builder).Read(); }

}  // namespace rail::gs
