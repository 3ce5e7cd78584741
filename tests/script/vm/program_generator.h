/*
 * Builds the text of a random script from a seed. Next writes a preamble that gives values to the
 * shared names, then the main part, then the functions it may call. Statements and blocks call
 * each other with a depth that falls at each block, so the recursion ends. What may be written at
 * a given spot depends on shared state: how many functions are callable, how many loops are open
 * and whether a select is open. The blocks that change this state put it back when they close.
 */
#pragma once

#include <cstdint>
#include <random>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/text/format.h"

namespace rail::gs {

// Writes random scripts that always end, in the syntax that both assemblers share. They mix kinds of values freely, so
// that fast paths keep giving up, and now and then fail. `$log` collects what they compute.
class ProgramGenerator {
public:
    static constexpr std::string_view variables[] = {"$a", "$b", "$c", "$d"};

    explicit ProgramGenerator(std::uint32_t seed) : _random(seed) {}

    // The random sequence and the loop counters carry on from one call to the next, so a script
    // depends on the seed and on how many were made before it. The text is moved out, which is
    // fine because the next call assigns it anew.
    std::string Next() {
        _text =
            "createArray => $log\ncreateArray 1 2.5 \"x\" => $list\ncreateObject => $t\ncreateObject => $o\n"
            "set $t.q 2\nset $t.p 0.5\nset $o.p 1\nset $o.q 3\nset $o.inner $t\nmset $a 1 $b 2.5 $c 3 $d 4.0 $index "
            "2\n";
        // Two functions, f0 and f1, follow the main part, so it may call both.
        _callable = 2;
        AddStatements(3);
        AddStatements(3);
        Add("ret");
        // A function calls only those before it.
        for (_callable = 0; _callable < 2; ++_callable) {
            // The loop variable is the member that AddSimple reads. f0 is written while it is 0
            // and gets no calls to numbered functions, f1 while it is 1 and can call just f0, so
            // recursion is impossible.
            Add(Format("f{0}:", _callable));
            AddStatements(2);
            Add(Below(2) == 0 ? "ret" : "ret " + Operand());
        }
        // These two call nothing, so a call to them from any place can't start a recursion.
        Add("difference:\nret $left-$right");
        Add("risky:\nset $a $b\nthrow oops\nadd 1\nret");
        return std::move(_text);
    }

private:
    // A plain remainder gives the same numbers with every standard library, which a standard
    // distribution doesn't promise. The end must not be 0.
    int Below(std::size_t end) { return static_cast<int>(_random() % end); }
    std::string Pick(std::span<const std::string_view> choices) { return std::string(choices[Below(choices.size())]); }
    // The list's array lives until the calling expression ends, which is long enough because a
    // copy of the chosen text is returned. Repeating a choice in a list raises its chance.
    std::string Pick(std::initializer_list<std::string_view> choices) { return Pick(std::span(choices)); }
    void Add(const std::string& line) { _text += line + "\n"; }

    std::string Term() {
        // Half of the terms are variables, three in ten are constants and two in ten are
        // properties or the register. Adding to 2147483647 leaves the int32 range.
        const int kind = Below(10);
        if (kind < 5) return Pick(variables);
        return kind < 8 ? Pick({"0", "1", "2", "7", "0.5", "2147483647"})
                        : Pick({"$o.p", "$o.q", "$o.inner.p", "$t.p", "$reg"});
    }

    std::string Expression(int depth) {
        // At depth 0 both sides are plain terms, such as `$a+1`. No spaces are written, so the
        // whole expression stays one operand.
        const std::string left = depth > 0 && Below(3) == 0 ? "(" + Expression(depth - 1) + ")" : Term();
        const std::string symbol = Pick({"+", "+", "-", "*", "/"});
        // The right side gets no parentheses, so precedence can regroup it: `2*` followed by
        // `$a+1` reads as (2*$a)+1.
        return left + symbol + (depth > 0 && Below(3) == 0 ? Expression(depth - 1) : Term());
    }

    std::string Operand() {
        // Of 20 draws, 1 gives an unusual value, 13 a term and 6 an expression.
        const int kind = Below(20);
        if (kind == 0) return Pick({"\"5\"", "$true", "$null", "$undefined", "$NaN"});
        return kind < 14 ? Term() : Expression(2);
    }

    // Fills {0} and {1} with variables, {2} and {3} with operands, {4} with arithmetic and {5} with a comparison.
    std::string Filled(std::string_view pattern) {
        // A braced list is evaluated from left to right, while the order of function arguments is
        // left open. Drawing the parts inside the Format call could make one seed give different
        // scripts with different compilers.
        const std::string parts[] = {Pick(variables),
                                     Pick(variables),
                                     Operand(),
                                     Operand(),
                                     Pick({"add", "add", "sub", "mul", "div", "mod"}),
                                     Pick({"eq", "neq", "lt", "le", "gt", "ge"})};
        return Format(pattern, parts[0], parts[1], parts[2], parts[3], parts[4], parts[5]);
    }

    void AddStatements(int depth) {
        for (int count = Below(5) + 1; count > 0; --count) {
            if (depth > 0 && Below(4) == 0) {
                AddBlock(depth - 1);
            } else {
                AddSimple();
            }
        }
    }

    void AddSimple() {
        // The test for a positive count comes first because Below(0) would divide by zero.
        if (_callable > 0 && Below(12) == 0) return Add(Format("call f{0}", Below(_callable)));
        if (Below(30) == 0) return Add(Filled("call difference {2} {3} => {0}"));
        // Lines that leave or continue a loop are written only while one is open.
        if (_loops > 0 && Below(12) == 0) return Add(Filled(Pick({"{5}ForBreak {0} {2}", "j{5} {0} {2}\ncontinue"})));
        if (Below(150) == 0) return Add(Filled(Pick({"inc {0}", "selfSub {0} {2}", "{4} {2}", "try $e risky risky"})));
        Add(Filled(Pick({
            "set {0} {2}",
            "{0} = {1}",
            "{0} = {1}\n{1} = {2}",
            "set {0} $reg",
            "get {2}",
            "get {0}",
            "{4} {2} {3}",
            "{4} {2} {3} => {0}",
            "{4}v {0}",
            "{4} {2} => {0}",
            "{4} 2",
            "selfAdd {0} {2}",
            "parseNumber {0} => {0}\nselfMul {0} {2}",
            "parseInt {0} => {0}\ninc {0}",
            "set $o.p {2}",
            "set $t.p {2}",
            "get $o q => {0}",
            "get $list 1",
            "get $list $index => {0}",
            "strongEq {0} {1}",
            "strongEq {0}",
            "mset {0} {2} {1} {3}",
            "j{5} {2} {3}\nset {0} {1}",
            "jet {0}\nget {1}",
            "$log.push {2}",
            "$log.push $reg",
            "$log.push {0} {1}",
        })));
    }

    void AddBlock(int depth) {
        const int kind = Below(5);
        // Inside a select, kind 4 falls through to the if below, so ifs become more frequent
        // there.
        if (kind == 4 && !_isInSelect) return AddSelect(depth);
        if (kind == 0) return AddSwitch(depth);
        if (kind == 1) return AddLoop(depth);
        Add(Filled(Pick({"if{5} {2} {3}", "if {2} {5} {3}", "if{5} {2}", "if {2}", "ifNot {2}", "if"})));
        AddStatements(depth);
        for (int branches = Below(3); branches > 0; --branches) {
            // The last extra branch is the else: a count of 2 gives elseif and then else, a count
            // of 1 just else.
            Add(Filled(branches > 1 ? Pick({"elseif {2}", "elseif{5} {2} {3}"}) : "else"));
            AddStatements(depth);
        }
        Add("endIf");
    }

    void AddSwitch(int depth) {
        // A loop opened inside the switch counts from 0 again, so a continue is allowed there.
        const int loops = std::exchange(_loops, 0);  // a continue would belong to the switch
        Add(Filled("switch {2}"));
        for (const char* label : {"case 1", "case 2", "default"}) {
            Add(label);
            AddStatements(depth);
            if (Below(2) == 0) Add("break");
        }
        Add("endSwitch");
        _loops = loops;
    }

    // These blocks don't nest, so no function is called in them either.
    void AddSelect(int depth) {
        // `call difference` remains possible here, as that function holds no select.
        const int loops = std::exchange(_loops, 0), callable = std::exchange(_callable, 0);
        _isInSelect = true;
        Add(Pick({"createArray 3 1 2 5", "get $list", "get $t", "createArray", "get 7"}));
        Add(Pick({"select", "select from $list", "select\ngt $__it 1\nsort", "sort", "sort desc", "sort min"}));
        AddStatements(depth);
        Add(Filled(Pick({"{5} $__it {2}", "get {2}", "get $__it"})));
        Add("endSelect\n$log.push $reg");
        _isInSelect = false;
        _loops = loops;
        _callable = callable;
    }

    void AddLoop(int depth) {
        // The number isn't reset, so nested loops get different counters. Statements assign to
        // `$a` to `$d` and not to a counter, and the bounds are constants, so the body can't
        // prolong a loop.
        const std::string counter = Format("$i{0}", _counters++);
        Add(Format(Pick({"loop 3", "for {0} 0 3", "for {0} 1 1+2", "get $t\nforeach {0}\nget 0"}), counter));
        ++_loops;
        AddStatements(depth);
        --_loops;
        Add("endLoop");
    }

    std::mt19937 _random;
    std::string _text;
    int _callable = 0;
    int _loops = 0;
    int _counters = 0;
    bool _isInSelect = false;
};

}  // namespace rail::gs
