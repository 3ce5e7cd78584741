/*
 * Checks the commands that compute, compare, convert and store plain values, by running short
 * scripts and comparing the type and text of the result. Most commands have a form with both sides
 * as operands and one that takes its left side from the register, and the two often read numbers
 * by different rules. The rows therefore fix the result type, int32 or double, as well as the
 * value. A leading "!" in an expectation stands for an exception.
 */
#include "script/vm/program.h"
#include "tests/script/vm/script_test.h"

namespace rail::gs {
namespace {

using ValueCommands = ScriptTest;

TEST_F(ValueCommands, OnlyTheReservedCodesLackAHandler) {
    std::vector<int> withoutHandler;
    for (const CommandInfo& info : AllCommands()) {
        if (HandlerOf(info.code).run == nullptr) withoutHandler.push_back(static_cast<int>(info.code));
    }
    // Pins the codes themselves, so giving one of these a handler fails the test just as losing
    // another handler does.
    EXPECT_THAT(withoutHandler,
                testing::UnorderedElementsAre(31, 34, 105, 106, 128, 131, 189, 288, 361, 362, 374, 464, 489, 490));
    // With the fourteen codes above this makes 421 commands; adding one with a handler means
    // raising the number.
    EXPECT_EQ(AllCommands().size() - withoutHandler.size(), 407u);
}

// Two int32 values stay int32 and wrap around, and one double makes the sum a double. Null joins
// as text, while undefined counts as NaN. Sums go from left to right, so 1 2 x gives "3x" but x 1
// 2 3 gives "x123". leftAdd puts the operand before the register and returns a double for numbers.
TEST_F(ValueCommands, SumsKeepIntegersAndJoinStrings) {
    Check({
        {"add 2 3", "int32 5"},
        {"add 2147483647 1", "int32 -2147483648"},
        {"add 2147483647 1.0", "double 2147483648"},
        {"add $null $null", "text nullnull"},
        {"add $true x", "text Truex"},
        {"add $undefined 1", "double NaN"},
        {"add 1 2 x", "text 3x"},
        {"add x 1 2 3 => $s|ret $s", "text x123"},
        {"get x|add 2", "text x2"},
        {"get x|leftAdd 2", "text 2x"},
        {"get 1|leftAdd 2", "double 3"},
    });
}

TEST_F(ValueCommands, EveryArithmeticFormTakesItsSidesInOrder) {
    struct Family {
        const char *name, *self, *result;
    };
    // Both 7.5 and 2 are exact in binary, so the results can be compared as text. Swapped sides
    // would show in sub, div and mod: 2 - 7.5 is -5.5, not 5.5.
    for (const Family family : {Family{"add", "Add", "9.5"},
                                {"sub", "Sub", "5.5"},
                                {"mul", "Mul", "15"},
                                {"div", "Div", "3.75"},
                                {"mod", "Mod", "1.5"}}) {
        // Forms that store their result clear the register with "get 0" before returning $x, so
        // the value can only come from the variable. The last form writes through two keys and
        // reads the inner object directly.
        for (const char* form : {"{0} 7.5 2", "set $b 2|get 7.5|{0}v $b", "get 7.5|{0} 2 => $x|get 0|ret $x",
                                 "{0} 7.5 2 => $x|get 0|ret $x", "set $x 7.5|get 2|self{1} $x|ret $x",
                                 "set $x 7.5|self{1} $x 2|ret $x", "createObj n 7.5|self{1}P n 2|getp n",
                                 "createObj n 7.5 => $i|createObj i $i => $o|self{1} $o i n 2|ret $i.n"}) {
            // The pointers from c_str() last until the end of this statement, so the texts must be
            // used up within the call. Eight forms of five operations make 40 scripts.
            Check({{Format(form, family.name, family.self).c_str(), Format("double {0}", family.result).c_str()}});
        }
    }
}

// With two operands, text is read loosely and bad text becomes NaN; against a number in the
// register, the operand is converted strictly and bad text throws. For an int32 register, mod
// rounds its operand first, so 2.5 becomes 2 and 7 leaves 1, and mod 0 keeps the 7. The lowest
// int32 with -1 has its own row because C++ leaves that remainder undefined. inc stores and
// returns the new value, 3 + 3 = 6, while selfAdd keeps the register.
TEST_F(ValueCommands, NumbersAreReadLooselyStrictlyOrByConversion) {
    Check({
        {"sub \"10\" \"4\"", "double 6"},
        {"mul \"\" 3", "double NaN"},
        {"get 7|sub 2", "double 5"},
        {"get 7|sub abc", "!FormatException"},
        {"get 7|mul $null", "!InvalidCastException"},
        {"get 7|mod -2", "int32 1"},
        {"get -7|mod 2", "int32 -1"},
        {"get 7|mod 0", "int32 7"},
        {"get 7|mod 2.5", "int32 1"},  // rounds half to even
        {"get -2147483648|mod -1", "int32 0"},
        {"mod 1 0", "double NaN"},
        {"modAndEq 7 4 3", "bool True"},
        {"get 7|modAndEq 4 2", "bool False"},
        {"get \"5\"|rev", "double -5"},
        {"rev 2 => $x|ret $x", "double -2"},
        {"set $x 5|selfSub $x 1", "!InvalidCastException"},
        {"selfMul $x 1", "!NullReferenceException"},
        {"set $x 5|get r|selfAdd $x 1|add $x", "text r6"},
        {"set $x 2|inc $x|add $x", "int32 6"},
        {"set $x 2.0|dec $x", "!InvalidCastException"},
        {"get 2147483647|inc", "int32 -2147483648"},
    });
}

TEST_F(ValueCommands, BitsNeedUnsignedIntegers) {
    const auto withBits = [](const char* line) {
        // Makes $a 12 (binary 1100) and $b 10 (1010) as uint32. $b comes last because the rows
        // with one operand work on the 10 left in the register: b_or 5 gives 15, and a shift by 33
        // counts as 33 - 32 = 1, giving 20.
        return Format("csf as3R.WideCast ToUint 12 => $a|csf as3R.WideCast ToUint 10 => $b|{0}", line);
    };
    Check({
        {withBits("b_and $a $b").c_str(), "uint32 8"},
        {withBits("b_or $a $b").c_str(), "uint32 14"},
        {withBits("b_xor $a $b").c_str(), "uint32 6"},
        {withBits("b_uright $a 2").c_str(), "uint32 3"},
        {withBits("b_left 33").c_str(), "uint32 20"},
        {withBits("b_or 5").c_str(), "uint32 15"},
        {withBits("b_and -1").c_str(), "!OverflowException"},
        {"b_and 12 10", "!InvalidCastException"},
    });
}

// Halves round to the even neighbour. max passes over NaN, but min returns it. Integer results are
// cut toward zero, and a division by zero gives the lowest int32, or 0 for 0 by 0. snMul and snDiv
// work at a scale of 10000: 15000 * 20000 / 10000 = 30000 and 1 * 10000 / 3 = 3333. parseInt cuts
// a fractional number but gives 0 for fractional text.
TEST_F(ValueCommands, MathAndConversions) {
    Check({
        {"round 2.5", "double 2"},
        {"get -3.5|round", "double -4"},
        {"floor -1.5", "double -2"},
        {"ceil 1.2", "double 2"},
        {"abs -3", "double 3"},
        {"get \"2.25\"|sqrt", "double 1.5"},
        {"get 2|pow 10", "double 1024"},
        {"max 1 $NaN", "double 1"},
        {"min 1 $NaN", "double NaN"},
        {"get 4|min 3", "double 3"},
        {"intDiv -7 2", "int32 -3"},
        {"intDiv 7 0", "int32 -2147483648"},
        {"intDiv 0 0", "int32 0"},
        {"get 2.5|intMul 3", "int32 7"},
        {"snMul 15000 20000", "int32 30000"},
        {"snDiv 1 3", "int32 3333"},
        {"parseInt \"4.5\"", "int32 0"},
        {"parseInt -4.9", "int32 -4"},
        {"parseNumber abc", "double NaN"},
        {"parseString 0.5", "text 0.5"},
        {"parseString $null", "!NullReferenceException"},
        {"get abc|isNaN", "bool True"},
        {"isNaN abc", "!FormatException"},
    });
}

TEST_F(ValueCommands, RandomIntegersCoverTheirRangeAndNoMore) {
    const auto drawn = [](const char* draw) {
        // Each draw becomes a key of $seen, so repeats fall together and the sorted keys are the
        // distinct values drawn. "get 1" is a true value that makes select keep every key. With
        // 400 draws, the chance of missing one of six equally likely values is about 2 in 10^32.
        return Format(
            "createObj => $seen|loop 400|{0} => $n|set $seen $n 1|endLoop|select $seen.Keys|get 1|sort|get "
            "$__it|endSort",
            draw);
    };
    Check({
        {drawn("randomInt 3").c_str(), "object 0,1,2"},
        {drawn("randomInt 1 6").c_str(), "object 1,2,3,4,5,6"},
        {drawn("randomInt 6 1").c_str(), "object 3,4,5,6"},
        {drawn("randomFNInt").c_str(), "object -1,1"},
        {drawn("randomFloat 2 4|floor").c_str(), "object 2,3"},
    });
}

// eq also compares types, jeq converts and even takes NaN as equal to itself, and strongEq asks
// for the same stored value: a variable copied from $a passes, a second sum of 3 does not. neq
// goes by identity too.
TEST_F(ValueCommands, ThereAreThreeEqualities) {
    Check({
        {"eq 1 1.0", "bool False"},
        {"eq a a", "bool True"},
        {"eq $null $undefined", "bool False"},
        {"get no|jeq 1 \"1\"|get yes", "text yes"},
        {"get no|jeq $NaN $NaN|get yes", "text yes"},
        {"add 1 2 => $a|set $b $a|strongEq $a $b", "bool True"},
        {"add 1 2 => $a|add 1 2 => $b|strongEq $a $b", "bool False"},
        {"add 1 2 => $a|add 1 2|neq $a", "bool True"},
    });
}

// Ordering goes by number, so "10" is above "9", and text that is no number is in no order at all.
// or returns the first true operand itself, or False if there is none, while and gives a bool. The
// text "0" is true, the number 0 is not. A failed as gives null, but is throws for an unknown
// class.
TEST_F(ValueCommands, OrderingLogicAndTypeTests) {
    Check({
        {"gt \"10\" \"9\"", "bool True"},
        {"le a b", "bool False"},
        {"get 2|ge 2", "bool True"},
        {"get 2|lt 2", "bool False"},
        {"get 0|or 5", "int32 5"},
        {"or a b", "text a"},
        {"or 0 \"\" $null", "bool False"},
        {"and 1 a 0", "bool False"},
        {"get 1|and a", "bool True"},
        {"get \"0\"|not", "bool False"},
        {"createArray|is as3R.AS3Array", "bool True"},
        {"getc System.Int32 => $t|isnt 1.0 $t", "bool True"},
        {"as 5 System.String", "null"},
        {"get a|as System.String", "text a"},
        {"is 5 No.Such", "!InvalidCastException"},
    });
}

// mset reads its sources before it stores, so 1 and 2 change places without a helper variable. A
// quoted "$a" names the variable for setMem instead of passing its value. getLabel reads by slot,
// and the first variable of a script has slot 0.
TEST_F(ValueCommands, VariablesBySlotAndByName) {
    Check({
        {"set $a 1|set $b 2|mset $a $b $b $a|add $a x $b $reg", "text 2x12"},
        {"get 4|set $a $reg|get 0|set $reg $a", "int32 4"},
        {"setMem fresh 3|get 0|getMem fresh", "int32 3"},
        {"set $a 1|get 7|setMem \"$a\"|get 0|getMem $a", "int32 7"},
        {"getMem unknown", "null"},
        {"set $a 9|get 0|getLabel 0", "int32 9"},
        {"getLabel -1.0", "!InvalidCastException"},
        {"alloc 2000000000", "!OutOfRangeException"},
        {"getVM|.getPtr", "int32 3"},
    });
    // The number in brackets counts commands from 1, so the traces stand at 2 and 4. Without an
    // operand, trace logs the register.
    Run("nop|trace 0.5|get $null|trace");
    EXPECT_THAT(log, testing::ElementsAre("GSVM[2]:0.5", "GSVM[4]:null"));
}

// Adding int32 values alone keeps int32, other operators give double: (2+3)*2-2-1 = 7. A minus
// sign may stand before a number but not before a variable in brackets. $reg is read before the
// command replaces it: 10 - 3 = 7.
TEST_F(ValueCommands, FormulasAndPathsFillOperands) {
    Check({
        {"set $a 2|set $b 3|ret ($a+$b)*2-$a-1", "double 7"},
        {"set $a 2|ret $a+$a", "int32 4"},
        {"set $a 2|ret $a*-1", "double -2"},
        {"set $y 1|ret \"a b\"+$y+'c'+d", "text a b1cd"},
        {"get \"4\"|ret $reg*2", "double 8"},
        {"createObj p 4 => $o|sub $o.p*2 $o.p", "double 4"},
        {"get 3|sub 10 $reg", "double 7"},
        {"set $a 1|ret (-$a)", "!OutOfRangeException"},
        {"ret $o.p+1", "!NullReferenceException"},
    });
}

}  // namespace
}  // namespace rail::gs
