// The infix expressions of the logic table: `LogicContext::Eval`.

#include <algorithm>
#include <cmath>
#include <memory>
#include <unordered_map>

#include "base/text/format.h"
#include "base/text/number_text.h"
#include "base/value/callable.h"
#include "base/value/collection.h"
#include "base/value/conversion.h"
#include "script/access/f_ref.h"
#include "script/dynamic/wide_cast.h"
#include "script/expressions/code_reader.h"
#include "script/logic/logic_base.h"
#include "script/logic/logic_context.h"

namespace rail::logic {

namespace {

using as3r::FRef;
using as3r::WideCast;
using Operand = const Value&;

double AsDouble(Operand value) { return ConvertTo<double>(value); }
bool AsBool(Operand value) { return ConvertTo<bool>(value); }

// Computes in double if an operand is a double, else in float if one is a float, else in `Narrow`.
template <class Narrow, class Operation>
Value Arithmetic(Operand left, Operand right) {
    // The argument of `in` matters just for its type. The cast back to T is needed because
    // `FloatRemainder` returns double even for floats. So 2 * 3 stays int32, 2 * 3.5 is double,
    // and 7 / 2 is 3.5 because division passes double as `Narrow`.
    const auto in = [&]<class T>(T) {
        return Value(static_cast<T>(Operation()(ConvertTo<T>(left), ConvertTo<T>(right))));
    };
    if (left.Holds<double>() || right.Holds<double>()) return in(double{});
    if (left.Holds<float>() || right.Holds<float>()) return in(float{});
    return in(Narrow{});
}

struct FloatRemainder {
    double operator()(double left, double right) const { return std::fmod(left, right); }
};

Value RemainderOf(Operand left, Operand right) {
    // Two int32 operands give an integer remainder with the sign of the left one: -7 and 3 give
    // -1. Other operands go through `fmod`, which gives NaN for a zero divisor instead of the
    // exception below.
    if (!left.Holds<std::int32_t>() || !right.Holds<std::int32_t>())
        return Arithmetic<double, FloatRemainder>(left, right);
    if (right.Integer() == 0) throw InvalidOperationException("the expression takes a remainder by zero");
    return static_cast<std::int32_t>(left.Integer() % right.Integer());
}

bool AreEqual(Operand left, Operand right) {
    // Int32, uint32 and float operands become doubles, so an int32 1 equals a double 1.0. Null is
    // converted to a number too, while other values are compared as they are.
    const auto widened = [](Operand value) {
        const bool isNarrow = value.Holds<std::int32_t>() || value.Holds<std::uint32_t>() || value.Holds<float>();
        return isNarrow || value.IsNull() ? Value(AsDouble(value)) : value;
    };
    return widened(left) == widened(right);
}

Value Contains(Operand item, Operand container) {
    if (container.Kind() == ValueKind::Text)
        return container.TextView().find(TextOf(item).View()) != std::string_view::npos;
    const Collection* collection = container.GetCollection();
    if (collection == nullptr) return false;
    if (collection->IsMap()) return collection->HasKey(item);
    bool isFound = false;
    collection->EachItem([&](Operand candidate) { isFound = isFound || candidate == item; });
    return isFound;
}

Value IsOfClass(Operand value, Operand type) {
    if (type.GetClass() == nullptr)
        throw InvalidCastException("the right operand of \"is\" is " + Describe(type) + ", not a class");
    return WideCast::isType(value, *type.GetClass());
}

// A `ValueList` yields its items, and anything else becomes a single item. This lets `Apply` pass
// on the result of "," and a lone argument in the same way.
std::vector<Value> ItemsOf(Operand listOrItem) {
    const auto* list = dynamic_cast<const ValueList*>(listOrItem.GetObject());
    return list != nullptr ? list->items : std::vector{listOrItem};
}

Value Appended(Operand left, Operand right) {
    // Builds a copy, so a list held by a variable isn't changed. "1, 2, 3" groups from the left:
    // the first step gives [1, 2] and the second [1, 2, 3].
    auto list = MakeShared<ValueList>(ItemsOf(left));
    list->items.push_back(right);
    return list;
}

template <class Compare>
Value Ordered(Operand left, Operand right) {
    return Compare()(AsDouble(left), AsDouble(right));
}

struct Operator {
    std::string_view symbol;
    int priority;  // a lower number binds tighter
    Value (*binary)(Operand left, Operand right) = nullptr;
};

// These objects are told apart by address, not by symbol, so a copy of one wouldn't be recognized.
// `callWithArguments` serves both as an opening on the operator stack and as an operator in the
// queue.
constexpr Operator callWithArguments{"【Call】", 1}, callWithoutArguments{"()", 1}, member{".", 1, FRef::getProperty};
constexpr Operator parenthesis{"(", 1}, bracket{"[", 1}, negation{"!", 3}, jump{"=>", 16};
// The operands are already computed when these functions run, so "&&" and "||" don't skip the
// right one: in "false && f()", f is still called.
constexpr Operator infixOperators[] = {
    {"*", 4, Arithmetic<std::int32_t, std::multiplies<>>},
    {"/", 4, Arithmetic<double, std::divides<>>},
    {"%", 4, RemainderOf},
    {"+", 5, WideCast::add},
    {"-", 5, Arithmetic<std::int32_t, std::minus<>>},
    {"<", 7, Ordered<std::less<>>},
    {">", 7, Ordered<std::greater<>>},
    {"<=", 7, Ordered<std::less_equal<>>},
    {">=", 7, Ordered<std::greater_equal<>>},
    {"in", 7, Contains},
    {"is", 7, IsOfClass},
    {"==", 8, [](Operand l, Operand r) { return Value(AreEqual(l, r)); }},
    {"!=", 8, [](Operand l, Operand r) { return Value(!AreEqual(l, r)); }},
    {"~=", 8, [](Operand l, Operand r) { return Value(!AreEqual(l, r)); }},
    {"&&", 12, [](Operand l, Operand r) { return Value(AsBool(l) && AsBool(r)); }},
    {"||", 13, [](Operand l, Operand r) { return Value(AsBool(l) || AsBool(r)); }},
    {",", 17, Appended},
};

[[noreturn]] void Fail(const String& expression, const std::string& reason) {
    throw Exception("计算公式" + expression.Str() + "发生错误，" + reason);
}

// An operator, a variable's name or, with neither, a constant.
struct ExpressionItem {
    const Operator* op = nullptr;
    String variable;
    Value constant;
};
using Expression = std::vector<ExpressionItem>;  // in postfix order

// The shunting-yard algorithm.
class ExpressionReader {
public:
    explicit ExpressionReader(const String& expression) : _expression(expression) {}

    Expression Read() {
        as3r::SimpleECMACodeReader reader({.ignoreSpaces = true, .ignoreMemo = true, .splitDot = true});
        reader.regOper("~=");
        reader.load(_expression);
        // A lone atom follows other rules than one in a formula: "5" becomes a double and "true"
        // stays text, while in "5 + 1" the 5 is an int32.
        if (reader.numAtoms() == 1) return {ReadAlone(reader.getTypeAt(0), reader.getWordAt(0))};
        for (std::int32_t i = 0; i < reader.numAtoms(); ++i) ReadAtom(reader.getTypeAt(i), reader.getWordAt(i));
        while (!_operators.empty()) QueueTop();
        return std::move(_queue);
    }

private:
    static Value Unquoted(std::string_view text) { return text.substr(1, text.size() < 2 ? 0 : text.size() - 2); }

    ExpressionItem ReadAlone(std::int32_t type, const String& text) const {
        if (type == as3r::ATOM_TYPE_NUMBER) return {.constant = Parse<double>(text)};
        if (type == as3r::ATOM_TYPE_STRING) return {.constant = Unquoted(text)};
        if (type == as3r::ATOM_TYPE_ENTER) Fail(_expression, "请检查表达式");
        return text.View().starts_with('$') ? ExpressionItem{.variable = text} : ExpressionItem{.constant = text};
    }

    // Operands go straight to the queue, while operators wait on a stack until those that bind
    // tighter have been queued: "2 + 3 * 4" becomes 2 3 4 * +.
    void ReadAtom(std::int32_t type, const String& text) {
        const bool isOperator = type == as3r::ATOM_TYPE_OPER || text == "is" || text == "in";
        if (isOperator) {
            ReadOperator(text);
        } else {
            _queue.push_back(OperandOf(type, text));
        }
        // Set after the atom is handled, so that `ReadOperator` sees the flags of the atom before
        // it. A word before "(" makes it a call, a missing operand before "-" makes it a sign, and
        // "(" right before ")" means no arguments.
        _followsWord = type == as3r::ATOM_TYPE_WORD && !isOperator;
        _followsOperand = !isOperator || text == ")" || text == "]";
        _followsOpening = text == "(";
    }

    ExpressionItem OperandOf(std::int32_t type, const String& text) const {
        if (type == as3r::ATOM_TYPE_NUMBER && text.View().find('.') == std::string_view::npos)
            return {.constant = Parse<std::int32_t>(text)};
        if (text == "true" || text == "false") return {.constant = text == "true"};
        return text == "null" ? ExpressionItem{} : ReadAlone(type, text);
    }

    void ReadOperator(const String& symbol) {
        if (symbol == "(") return Open(_followsWord ? callWithArguments : parenthesis);
        if (symbol == "[") return Open(bracket);
        if (symbol == ")" || symbol == "]") return Close(symbol == "]");
        // A prefix operator has no left operand to wait for, so it is pushed without queueing
        // others: in "a * !b" the "*" still lacks its right operand.
        if (symbol == "!") return _operators.push_back(&negation);
        // A leading minus is a sign: 0 - x.
        if (symbol == "-" && !_followsOperand) {
            // The 0 is queued at once and the sign binds tighter than "*", so "2 * -$a" becomes 2
            // 0 $a - *, which is 2 * (0 - $a).
            static constexpr Operator sign{"-", 3, Arithmetic<std::int32_t, std::minus<>>};
            _queue.push_back({.constant = 0});
            return _operators.push_back(&sign);
        }
        const Operator& op = symbol == "." ? member : symbol == "=>" ? jump : FindInfix(symbol);
        // Operators of equal priority are queued first too, which groups from the left: "10 - 4 -
        // 3" is (10 - 4) - 3 = 3. An opening stops the loop, since the operators below it wait for
        // the whole bracket.
        while (!_operators.empty() && !IsOpening(_operators.back()) && _operators.back()->priority <= op.priority)
            QueueTop();
        _operators.push_back(&op);
    }

    const Operator& FindInfix(std::string_view symbol) const {
        const auto* found = std::ranges::find(infixOperators, symbol, &Operator::symbol);
        if (found == std::end(infixOperators)) FailUnsupported(symbol);
        return *found;
    }

    [[noreturn]] void FailUnsupported(std::string_view symbol) const {
        if (symbol.ends_with('=')) Fail(_expression, "不支持赋值符号，请使用逻辑工厂的[赋值属性]模型，或调用函数");
        Fail(_expression, Format("尚未支持运算符号\"{0}\"，如这是一个必须符号，可对程序员提出需求", symbol));
    }

    static bool IsOpening(const Operator* op) {
        return op == &parenthesis || op == &bracket || op == &callWithArguments;
    }

    // A waiting "." is queued before the bracket opens, so "a.b(c)" becomes a b . c and then the
    // call, which takes the member b of a as its callee. Other operators keep waiting, as "*" does
    // in "2 * f(3)".
    void Open(const Operator& opening) {
        while (!_operators.empty() && _operators.back() == &member) QueueTop();
        _operators.push_back(&opening);
    }

    void Close(bool isIndex) {
        while (!_operators.empty() && !IsOpening(_operators.back())) QueueTop();
        if (_operators.empty() || (_operators.back() == &bracket) != isIndex)
            Fail(_expression, isIndex ? "中括号不对称" : "括号不对称");
        const Operator* opening = _operators.back();
        _operators.pop_back();
        // An index is a member access with a computed name: "a[1]" is queued as a, 1 and the "."
        // operator.
        if (opening == &bracket) _queue.push_back({.op = &member});
        // With "()" nothing was queued for the arguments, so a different operator tells `Apply` to
        // pop just the callee.
        if (opening == &callWithArguments) _queue.push_back({.op = _followsOpening ? &callWithoutArguments : opening});
    }

    void QueueTop() {
        // `Close` removes the openings that have a partner, so one found here was left unclosed.
        if (IsOpening(_operators.back())) FailUnsupported(_operators.back() == &bracket ? "[" : "(");
        _queue.push_back({.op = _operators.back()});
        _operators.pop_back();
    }

    const String& _expression;
    Expression _queue;
    std::vector<const Operator*> _operators;
    bool _followsWord = false, _followsOperand = false, _followsOpening = false;
};

// Rules evaluate the same few expressions all the time, so those are read once. Logic runs on the main thread only.
std::shared_ptr<const Expression> FindOrRead(const String& text) {
    constexpr std::size_t mostKept = 1000;  // scripts can make any number of texts
    // The keys are views of the texts beside the expressions.
    static std::unordered_map<std::string_view, std::pair<String, std::shared_ptr<const Expression>>> known;
    if (const auto found = known.find(text); found != known.end()) return found->second.second;
    const auto expression = std::make_shared<const Expression>(ExpressionReader(text).Read());
    // `Eval` holds a shared pointer to its expression while it runs, so a nested evaluation that
    // clears the table doesn't free an expression in use.
    if (known.size() >= mostKept) known.clear();
    known.emplace(text.View(), std::pair(text, expression));
    return expression;
}

// A stack machine.
class Evaluation {
public:
    Evaluation(LogicContext& context, const String& text) : _context(context), _text(text) {}

    Value Run(const Expression& expression) {
        // Variables are read before any operator runs.
        std::vector<Value> variables;
        for (const ExpressionItem& item : expression) {
            if (!item.variable.IsNull()) variables.push_back(_context.ReadVariable(item.variable));
        }
        // Both loops pass the same items in the same order, so one iterator pairs each variable
        // with its value.
        auto nextVariable = variables.begin();
        _stack.reserve(expression.size());
        for (const ExpressionItem& item : expression) {
            if (item.op != nullptr) {
                _stack.push_back(Apply(*item.op));
            } else {
                _stack.push_back(item.variable.IsNull() ? item.constant : std::move(*nextVariable++));
            }
        }
        // A complete expression leaves exactly one value. "1 2" leaves two, and an expression
        // without atoms leaves none.
        if (_stack.size() != 1) Fail(_text, Format("堆栈深度{0}，请检查表达式", _stack.size()));
        return std::move(_stack.back());
    }

private:
    Value Apply(const Operator& op) {
        const Value right = Pop();
        if (op.binary != nullptr) return op.binary(Pop(), right);
        if (&op == &negation) return !AsBool(right);
        if (&op == &callWithoutArguments) return Call(right, {});
        if (&op == &callWithArguments) return Call(Pop(), ItemsOf(right));
        // Just the label is popped, so "=>" acts as a prefix; a value written before it would stay
        // on the stack and fail the check in `Run`.
        if (right.Kind() != ValueKind::Text) Fail(_text, "\"=>\" needs a label, not " + Describe(right));
        return _context.Jump(right.TextView());
    }

    // A plain name calls an operation of the context.
    Value Call(Operand callee, std::vector<Value> arguments) const {
        if (Callable* function = callee.GetCallable()) return function->Call(arguments);
        return FRef::callProperty(&_context, callee, arguments);
    }

    Value Pop() {
        if (_stack.empty()) Fail(_text, "请检查表达式");
        Value top = std::move(_stack.back());
        _stack.pop_back();
        return top;
    }

    LogicContext& _context;
    const String& _text;
    std::vector<Value> _stack;
};

}  // namespace

Value LogicContext::Eval(const Value& expression, const String& returnType) {
    const String text = TextOf(expression);
    // Null and empty text are returned unchanged, without applying `returnType`.
    if (text.IsNullOrEmpty()) return text;
    // An operator may call back into logic, so evaluations share the nesting limit with
    // `LogicBase::ExecuteInner`.
    const LogicDepthGuard nesting;
    const Value result = Evaluation(*this, text).Run(*FindOrRead(text));
    if (returnType.IsNull() || returnType == "object") return result;
    if (returnType == "int") return ConvertTo<std::int32_t>(result);
    if (returnType == "float") return result.IsNull() ? std::nanf("") : ConvertTo<float>(result);
    if (returnType == "double") return result.IsNull() ? std::nan("") : AsDouble(result);
    if (returnType == "string") return result.IsNull() ? String("null") : TextOf(result);
    if (returnType == "bool") return AsBool(result);
    // The type is checked last, so an unknown one fails after the operators have already run.
    Fail(text, "配置错误，无效的返回值类型：" + returnType.Str());
}

}  // namespace rail::logic
