// Assignments, arithmetic, random values and comparisons.
#include <functional>
#include <limits>

#include "base/error/exception.h"
#include "engine/math/random.h"
#include "home/behaviour/catalogue.h"
#include "home/behaviour/nodes/comparison.h"

namespace rail::home::ai {

namespace {

// Supplies the tree's small value nodes as templates, so that one body serves floats, ints, bools
// and strings. A node reads its operands with GetValue, computes, and either writes `ret` or
// passes the outcome to Answer, which the comparisons inherit. Assignments, arithmetic and random
// draws return true whatever the values, while the comparisons are there to steer the tree.
// DefaultOperand gives fresh nodes their starting operands: true for bool, and otherwise what a
// plain Value holds. AddValueNodes turns the templates into named kinds, one instantiation for
// each.
template <class T>
T DefaultOperand() {
    if constexpr (std::same_as<T, bool>) return true;
    return Value<T>().v;
}

struct Divide {
    // Dividing an int by zero is undefined in C++, so it is made to give 0. A divisor of -1 is
    // handled by negation, because dividing the lowest int by -1 traps on some processors. Other
    // results are cut towards zero: 7 / 2 is 3 and -7 / 2 is -3.
    int operator()(int a, int b) const { return b == 0 ? 0 : b == -1 ? -a : a / b; }
    // There is no test for zero here: with IEEE floats the result is an infinity, or NaN for 0 /
    // 0.
    float operator()(float a, float b) const { return a / b; }
};

struct Concatenate {
    String operator()(const String& a, const String& b) const {
        // A tree that doubles a string on every tick would soon take all memory.
        constexpr std::size_t longest = 1 << 20;
        // The sizes are tested before the joined string is built, so an oversized one is never
        // allocated. A sum of exactly 1048576 still passes.
        if (a.Size() + b.Size() > longest) throw OverflowException("the joined string is longer than a megabyte");
        return String(a.View(), b.View());
    }
};

template <class T, class Operation>
struct ArithmeticCA : NodeCA {
    // A fresh subtraction takes away 1 and a fresh division divides by 1. The other operations
    // keep the default of Value for v2.
    ArithmeticCA() {
        if constexpr (std::same_as<Operation, std::minus<>> || std::same_as<Operation, Divide>) v2.v = 1;
    }
    bool Execute(const Node& node) const {
        // Both operands are read before the result is written, so `ret` may name the same variable
        // as v1, as in a counter that adds 1 to itself.
        const T a = node.GetValue(v1), b = node.GetValue(v2);
        node.SetValue(ret, Operation()(a, b));
        return true;
    }
    TREE_MEMBERS(NodeCA, v1, v2, ret);
    Value<T> v1, v2, ret = TreeVariable<T>();
};

template <class T>
struct AssignCA : NodeCA {
    bool Execute(const Node& node) const {
        node.SetValue(ret, node.GetValue(val));
        return true;
    }
    TREE_MEMBERS(NodeCA, val, ret);
    Value<T> val{DefaultOperand<T>()}, ret = TreeVariable(DefaultOperand<T>());
};

// Both ends are possible.
template <class T>
struct RandomNumberCA : NodeCA {
    bool Execute(const Node& node) const {
        const T low = node.GetValue(min), high = node.GetValue(max);
        // For integers, Range leaves out its upper end, so 1 is added: 1 to 6 is drawn as Range(1,
        // 7). The highest int is passed on unchanged, because adding 1 to it would overflow.
        // Floats are passed on as they are.
        const bool excludesEnd = std::integral<T> && high < std::numeric_limits<T>::max();
        node.SetValue(ret, engine::Random::Range(low, excludesEnd ? high + 1 : high));
        return true;
    }
    TREE_MEMBERS(NodeCA, min, max, ret);
    Value<T> min, max{1}, ret = TreeVariable<T>();
};

struct RandomBoolCA : NodeCA {
    bool Execute(const Node& node) const {
        // The draw is 0 or 1, so both answers are equally likely.
        node.SetValue(ret, engine::Random::Range(0, 2) == 0);
        return true;
    }
    TREE_MEMBERS(NodeCA, ret);
    Value<bool> ret = TreeVariable<bool>();
};

struct NegationBoolCA : NodeCA {
    bool Execute(const Node& node) const {
        // `ret` is input and output at once: the variable is flipped in place, and a second run
        // restores it.
        node.SetValue(ret, !node.GetValue(ret));
        return true;
    }
    TREE_MEMBERS(NodeCA, ret);
    Value<bool> ret = TreeVariable<bool>();
};

// The kind of comparison is a template parameter, since numbers are registered with enCompare, but
// bools and strings with enBoolCompare. Either enum must have a member `equal`, which is the
// default.
template <class T, class Comparison>
struct CompareCA : ResultConditionalCA {
    bool Execute(const Node& node) const {
        const T a = node.GetValue(v1), b = node.GetValue(v2);
        return Answer(node, Compare(a, comp, b));
    }
    TREE_MEMBERS(ResultConditionalCA, v1, v2, comp);
    Value<T> v1{DefaultOperand<T>()}, v2{DefaultOperand<T>()};
    Comparison comp = Comparison::equal;
};

// With a fixed underlying type, a number that matches neither member is still a valid value of the
// enum and can reach UnknownComparison below.
enum class enCompRange : std::int32_t { contain, unContain };

template <class T>
struct CompareRangeCA : ResultConditionalCA {
    bool Execute(const Node& node) const {
        const T value = node.GetValue(v);
        // Both ends belong to the range, so 0, 0.5 and 1 all lie within the default one. If left
        // is greater than right, nothing is contained. A NaN fails this test and the opposite one
        // below, because its comparisons are all false.
        if (comp == enCompRange::contain) return Answer(node, left <= value && value <= right);
        if (comp == enCompRange::unContain) return Answer(node, value < left || value > right);
        return Answer(node, UnknownComparison(static_cast<std::int32_t>(comp)));
    }
    TREE_MEMBERS(ResultConditionalCA, v, left, right, comp);
    Value<T> v = TreeVariable<T>();
    // The bounds are plain numbers in the node's settings, whereas the tested value can come from
    // a tree variable.
    T left = 0, right = 1;
    enCompRange comp = enCompRange::contain;
};

// Saves the value kinds from repeating the field names. The views do not own their text, so
// arguments must outlive the returned row, as string literals do.
NodeType MathRow(int row, std::string_view cfgType, std::string_view menuPath, std::string_view name,
                 std::string_view desc) {
    return {.row = row, .cfgType = cfgType, .menuPath = menuPath, .name = name, .desc = desc};
}

}  // namespace

// The rows run from 14 to 36 without a gap. The template arguments alone decide what a kind
// computes, so they must agree with the type and operation in its cfgType and texts.
void AddValueNodes(BehaviorTreeFactory& kinds) {
    constexpr std::string_view compares =
        "比较两个数,如果结果为真返回成功，如果不想结果输出可以设置结果为常量，不影响返回";
    constexpr std::string_view inRange =
        "比较一个数在不在范围内，如果结果为真返回成功，如果不想结果输出可以设置结果为常量，不影响返回";
    constexpr std::string_view assigns = "把值赋值给变量", draws = "随机出一个数，在[最小值,最大值]之间";
    kinds.Add<CompareCA<float, enCompare>>(
        MathRow(14, "CompareFloatCA", "Conditional/Math/浮点数/比较", "比较(浮点数)", compares));
    kinds.Add<CompareCA<int, enCompare>>(
        MathRow(15, "CompareIntCA", "Conditional/Math/整数/比较", "比较(整数)", compares));
    kinds.Add<CompareCA<bool, enBoolCompare>>(
        MathRow(16, "CompareBoolCA", "Conditional/Math/布尔/比较", "比较(布尔)", compares));
    kinds.Add<CompareCA<String, enBoolCompare>>(
        MathRow(17, "CompareStringCA", "Conditional/Math/字符串/比较", "比较(字符串)", compares));
    kinds.Add<CompareRangeCA<float>>(
        MathRow(18, "CompareRangeFloatCA", "Conditional/Math/浮点数/比较范围", "比较范围(浮点数)", inRange));
    kinds.Add<CompareRangeCA<int>>(
        MathRow(19, "CompareRangeIntCA", "Conditional/Math/整数/比较范围", "比较范围(整数)", inRange));
    kinds.Add<AssignCA<float>>(MathRow(20, "SetFloatCA", "Action/Math/浮点数/赋值", "赋值(浮点数)", assigns));
    kinds.Add<ArithmeticCA<float, std::plus<>>>(
        MathRow(21, "AddFloatCA", "Action/Math/浮点数/加", "加(浮点数)", "a+b = 结果"));
    kinds.Add<ArithmeticCA<float, std::minus<>>>(
        MathRow(22, "SubFloatCA", "Action/Math/浮点数/减", "减(浮点数)", "a-b = 结果"));
    kinds.Add<ArithmeticCA<float, std::multiplies<>>>(
        MathRow(23, "MulFloatCA", "Action/Math/浮点数/乘", "乘(浮点数)", "a*b = 结果"));
    kinds.Add<ArithmeticCA<float, Divide>>(
        MathRow(24, "DivFloatCA", "Action/Math/浮点数/除", "除(浮点数)", "a/b = 结果"));
    kinds.Add<RandomNumberCA<float>>(MathRow(25, "RandomFloatCA", "Action/Math/浮点数/随机", "随机(浮点数)", draws));
    kinds.Add<AssignCA<int>>(MathRow(26, "SetIntCA", "Action/Math/整数/赋值", "赋值(整数)", assigns));
    kinds.Add<ArithmeticCA<int, std::plus<>>>(MathRow(27, "AddIntCA", "Action/Math/整数/加", "加(整数)", "a+b = 结果"));
    kinds.Add<ArithmeticCA<int, std::minus<>>>(
        MathRow(28, "SubIntCA", "Action/Math/整数/减", "减(整数)", "a-b = 结果"));
    kinds.Add<ArithmeticCA<int, std::multiplies<>>>(
        MathRow(29, "MulIntCA", "Action/Math/整数/乘", "乘(整数)", "a*b = 结果"));
    // Divide, not std::divides, so that a zero divisor in a tree gives 0.
    kinds.Add<ArithmeticCA<int, Divide>>(MathRow(30, "DivIntCA", "Action/Math/整数/除", "除(整数)", "a/b = 结果"));
    kinds.Add<RandomNumberCA<int>>(MathRow(31, "RandomIntCA", "Action/Math/整数/随机", "随机(整数)", draws));
    kinds.Add<AssignCA<bool>>(MathRow(32, "SetBoolCA", "Action/Math/布尔/赋值", "赋值(布尔)", assigns));
    kinds.Add<RandomBoolCA>(MathRow(33, "RandomBoolCA", "Action/Math/布尔/随机", "随机(布尔)", "随机出一个布尔值"));
    kinds.Add<NegationBoolCA>(MathRow(34, "NegationBoolCA", "Action/Math/布尔/取反", "取反(布尔)", "取反"));
    kinds.Add<AssignCA<String>>(MathRow(35, "SetStringCA", "Action/Math/字符串/赋值", "赋值(字符串)", assigns));
    // Concatenate stands in the place of std::plus here, so that the limit on the length applies.
    kinds.Add<ArithmeticCA<String, Concatenate>>(
        MathRow(36, "AddStringCA", "Action/Math/字符串/加", "加(字符串)", "a+b = 结果"));
}

}  // namespace rail::home::ai
