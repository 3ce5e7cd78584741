// Orders the reader's tokens by operator priority, and evaluates them.

#include <algorithm>
#include <cmath>

#include "base/text/split.h"
#include "base/value/callable.h"
#include "base/value/conversion.h"
#include "script/access/f_ref.h"
#include "script/dynamic/script_error.h"
#include "script/dynamic/sparse_array.h"
#include "script/dynamic/wide_cast.h"
#include "script/expressions/code_reader.h"

namespace rail::as3r {

namespace {

using Stack = SimpleECMACodeReader::Stack;

constexpr std::string_view callMarker = "【Call】", indexMarker = "【Property】";

// From the tightest binding to the loosest.
constexpr std::string_view operatorsByPriority[] = {
    "( [ . :: .< 【Call】 【Property】 【PRE_COMPILE】",
    "++ -- {",
    "~ 【TypeCast】 ! new delete",
    "* / %",
    "+ -",
    ">> << >>>",
    "< > >= <= as in nin instanceof is",
    "== != === !==",
    "&",
    "^",
    "|",
    "&&",
    "||",
    ":",
    "?",
    "= *= /= += -= %= >>= <<= >>>= &&= ||= &= ^= |=",
    ",",
    "=>",
};
constexpr std::string_view assignments[] = {
    "+=", "-=", "*=", "/=", "%=", "=", "|=", "||=", "&=", "&&=", "^=", "<<=", ">>=", "++", "--"};

// From 1; 0 for what is not an operator.
int PriorityOf(std::string_view symbol) {
    static const OrderedMap<String, int> priorities = [] {
        OrderedMap<String, int> table;
        int priority = 0;
        for (const std::string_view group : operatorsByPriority) {
            ++priority;
            for (const std::string_view member : Split(group, " ")) table.Add(member, priority);
        }
        return table;
    }();
    const int* found = priorities.Find(symbol);
    return found == nullptr ? 0 : *found;
}

class PostfixConverter {
public:
    explicit PostfixConverter(const String& source) : _source(source) {}

    void Add(std::int32_t type, const String& text) {
        if (type == ATOM_TYPE_SPACE || type == ATOM_TYPE_ENTER || type == ATOM_TYPE_MEMO1 || type == ATOM_TYPE_MEMO2)
            return;
        const bool isMemberName = type == ATOM_TYPE_WORD && _previous == ".";
        const bool isOperator =
            type == ATOM_TYPE_OPER || (type == ATOM_TYPE_WORD && !isMemberName && PriorityOf(text) != 0);
        if (isOperator) {
            AddOperator(text);
        } else {
            _output.push_back(isMemberName ? PostfixItem{ATOM_TYPE_STRING, text} : OperandOf(type, text));
        }
        _previous = isOperator ? text : String();
        _followsOperand = !isOperator || text == ")" || text == "]";
    }

    Postfix Finish() {
        while (!_operators.empty()) EmitTop();
        return std::move(_output);
    }

private:
    static PostfixItem OperandOf(std::int32_t type, const String& text) {
        if (type == ATOM_TYPE_NUMBER) return {ATOM_TYPE_NUMBER, WideCast::DoubleTryParse(text)};
        if (type == ATOM_TYPE_STRING) {
            const std::string_view quoted = text;
            const bool isClosed = quoted.size() > 1 && quoted.back() == quoted.front();
            return {ATOM_TYPE_STRING, quoted.empty() ? quoted : quoted.substr(1, quoted.size() - (isClosed ? 2 : 1))};
        }
        if (text == "true" || text == "false") return {ATOM_TYPE_NULL, text == "true"};
        return text == "null" ? PostfixItem{ATOM_TYPE_NULL, {}} : PostfixItem{static_cast<AtomType>(type), text};
    }

    void AddOperator(const String& symbol) {
        if (symbol == "(") return Open(_followsOperand ? callMarker : "(");
        if (symbol == "[") return Open(indexMarker);
        if (symbol == ")" || symbol == "]") return Close(symbol == "]");
        const int priority = PriorityOf(symbol);
        while (!_operators.empty() && BindsAtLeast(_operators.back(), priority)) EmitTop();
        // Marks the operand before an assignment as a place rather than a value.
        if (std::ranges::count(assignments, symbol.View()) > 0 && !_output.empty()) {
            _output.insert(_output.end() - 1, {ATOM_TYPE_NULL, "$*"});
        }
        _operators.push_back(symbol);
    }

    static bool IsBracket(const String& symbol) {
        return symbol == "(" || symbol == callMarker || symbol == indexMarker;
    }
    static bool BindsAtLeast(const String& symbol, int priority) {
        const int own = PriorityOf(symbol);
        return !IsBracket(symbol) && own != 0 && own <= priority;
    }

    void Open(std::string_view bracket) {
        while (!_operators.empty() && _operators.back() == ".") EmitTop();
        _operators.emplace_back(bracket);
    }

    void Close(bool isIndex) {
        while (!_operators.empty() && !IsBracket(_operators.back())) EmitTop();
        if (_operators.empty() || (_operators.back() == indexMarker) != isIndex) {
            throw Error("计算公式" + _source.Str() + "发生错误，括号不对称");
        }
        if (_operators.back() == "(") return _operators.pop_back();
        if (_previous == "(") _output.push_back({ATOM_TYPE_NULL, MakeShared<SimpleECMARumtimeArguments>()});
        EmitTop();
    }

    void EmitTop() {
        _output.push_back({ATOM_TYPE_OPER, _operators.back()});
        _operators.pop_back();
    }

    const String& _source;
    Postfix _output;
    std::vector<String> _operators;
    String _previous;  // null after an operand
    bool _followsOperand = false;
};

Value PopOperand(Stack& stack) {
    if (stack.empty()) throw Error("an operator of the expression lacks an operand");
    Value top = std::move(stack.back());
    stack.pop_back();
    return top;
}

template <class Operation>
Value OnNumbers(const Value& left, const Value& right) {
    return Operation()(WideCast::ToDouble(left), WideCast::ToDouble(right));
}

template <class Operation>
Value OnBooleans(const Value& left, const Value& right) {
    return Operation()(WideCast::ToBoolean(left), WideCast::ToBoolean(right));
}

bool IsMemberOf(const Value& item, const Value& container) {
    if (container.IsNull()) throw Error("the right operand of \"in\" is null");
    if (container.Kind() == ValueKind::Text)
        return container.TextView().find(TextOf(item).View()) != std::string_view::npos;
    const auto* array = dynamic_cast<const AS3Array*>(container.GetObject());
    return array != nullptr ? array->indexOf(item) != -1 : FRef::hasOwnProperty(container, TextOf(item));
}

Value IsInstanceOf(const Value& value, const Value& type) {
    if (type.Kind() != ValueKind::Class) throw Error("the right operand of \"is\" is not a class");
    return WideCast::isType(value, *type.GetClass());
}

Value JoinArguments(const Value& left, const Value& right) {
    Shared<SimpleECMARumtimeArguments> list(dynamic_cast<SimpleECMARumtimeArguments*>(left.GetObject()));
    if (list == nullptr) {
        list = MakeShared<SimpleECMARumtimeArguments>();
        list->args.push_back(left);
    }
    list->args.push_back(right);
    return list;
}

struct BinaryOperator {
    std::string_view symbol;
    Value (*apply)(const Value& left, const Value& right);
};
using Operand = const Value&;
constexpr BinaryOperator binaryOperators[] = {
    {"+", WideCast::add},
    {"-", OnNumbers<std::minus<>>},
    {"*", OnNumbers<std::multiplies<>>},
    {"/", OnNumbers<std::divides<>>},
    {"%", [](Operand l, Operand r) { return Value(std::fmod(WideCast::ToDouble(l), WideCast::ToDouble(r))); }},
    {"&&", OnBooleans<std::logical_and<>>},
    {"||", OnBooleans<std::logical_or<>>},
    {".", FRef::getProperty},
    {indexMarker, FRef::getProperty},
    {",", JoinArguments},
    {"is", IsInstanceOf},
    {"in", [](Operand l, Operand r) { return Value(IsMemberOf(l, r)); }},
    {"nin", [](Operand l, Operand r) { return Value(!IsMemberOf(l, r)); }},
    {"==", [](Operand l, Operand r) { return Value(WideCast::CompareAnyType(l, r)); }},
    {"!=", [](Operand l, Operand r) { return Value(!WideCast::CompareAnyType(l, r)); }},
    {">=", OnNumbers<std::greater_equal<>>},
    {"<=", OnNumbers<std::less_equal<>>},
    {">", OnNumbers<std::greater<>>},
    {"<", OnNumbers<std::less<>>},
};

void EvaluateNot(const Value&, Stack& stack) {
    const Value operand = PopOperand(stack);
    if (operand.Kind() != ValueKind::Bool) throw Error("the operand of \"!\" is not a boolean");
    stack.emplace_back(!operand.Bool());
}

// A callee that is not a function is the name of one of the context's.
void EvaluateCall(const Value& context, Stack& stack) {
    const Value argument = PopOperand(stack);
    Value callee = PopOperand(stack);
    if (callee.Kind() == ValueKind::Text) callee = FRef::getProperty(context, callee);
    auto* function = dynamic_cast<Callable*>(callee.GetObject());
    if (function == nullptr) throw Error("the expression calls " + TextOf(callee).Str() + ", which is not a function");
    const auto* list = dynamic_cast<const SimpleECMARumtimeArguments*>(argument.GetObject());
    stack.push_back(function->Call(list != nullptr ? std::span(list->args) : std::span(&argument, 1)));
}

}  // namespace

void SimpleECMACodeReader::initEval() {
    _evalOperDic.Clear();
    _evalOperDic.Set("!", EvaluateNot);
    _evalOperDic.Set(callMarker, EvaluateCall);
    for (const BinaryOperator& row : binaryOperators) {
        _evalOperDic.Set(row.symbol, [&row](const Value&, Stack& stack) {
            const Value right = PopOperand(stack), left = PopOperand(stack);
            stack.push_back(row.apply(left, right));
        });
    }
}

Postfix SimpleECMACodeReader::toEvalPostfix() const {
    PostfixConverter converter(_og);
    for (const Atom& atom : _atoms) converter.Add(atom.type, TextOfAtom(atom));
    return converter.Finish();
}

Postfix SimpleECMACodeReader::toEvalPostfix(std::vector<Atom> newAtoms, const String& newOgString) {
    if (newOgString.IsNullOrEmpty()) {
        throw Error("传递newAtoms时必须同时传递newOgString，atoms数组本身只包含指针，不包含原始字符串内容");
    }
    BeginText(newOgString);
    _atoms = std::move(newAtoms);
    return toEvalPostfix();
}

Postfix SimpleECMACodeReader::toEvalPostfixLoadString(const String& text) {
    load(text);
    return toEvalPostfix();
}

Value SimpleECMACodeReader::calcutePostfix(const Value& context, const Postfix& postfix) const {
    Stack stack;
    for (const auto& [kind, value] : postfix) {
        if (kind == ATOM_TYPE_NULL || kind == ATOM_TYPE_NUMBER || kind == ATOM_TYPE_STRING) stack.push_back(value);
        if (kind == ATOM_TYPE_WORD) stack.push_back(FRef::getProperty(context, value));
        if (kind != ATOM_TYPE_OPER) continue;
        const Handler* handler = _evalOperDic.Find(value.TextView());
        if (handler == nullptr) throw Error("the operator " + TextOf(value).Str() + " has no handler");
        (*handler)(context, stack);
    }
    return stack.empty() ? Value() : stack.back();
}

}  // namespace rail::as3r
