#pragma once

#include <cmath>
#include <cstdint>
#include <functional>

#include "script/dynamic/wide_cast.h"
#include "script/library/math.h"
#include "script/vm/fast_code.h"

// What commands compute, apart from where their operands come from and where the result goes. A parameter's type says
// how its operand is read (see ReadAs): double and int32 loosely, uint32 strictly, bool by its truth.
namespace rail::gs {

// Arithmetic
inline Value Sum(const Value& a, const Value& b) { return as3r::WideCast::add(a, b); }
inline Value NumberPlus(double a, const Value& b) { return Sum(a, b); }
inline double Subtract(double a, double b) { return a - b; }
inline double Multiply(double a, double b) { return a * b; }
inline double Divide(double a, double b) { return a / b; }
inline double Remainder(double a, double b) { return std::fmod(a, b); }
inline std::int32_t IntegerRemainder(std::int32_t a, std::int32_t b) { return b == 0 ? a : b == -1 ? 0 : a % b; }
inline bool RemainderEquals(double a, double b, double c) { return Remainder(a, b) == c; }
inline double Negate(double a) { return -a; }

// The instruction that computes the same for numbers.
template <auto operation>
inline constexpr Opcode opcodeOf = Opcode::Exit;
template <>
inline constexpr Opcode opcodeOf<Sum> = Opcode::Add;
template <>
inline constexpr Opcode opcodeOf<Subtract> = Opcode::Subtract;
template <>
inline constexpr Opcode opcodeOf<Multiply> = Opcode::Multiply;
template <>
inline constexpr Opcode opcodeOf<Divide> = Opcode::Divide;
template <>
inline constexpr Opcode opcodeOf<Remainder> = Opcode::Remainder;

// Bits
inline std::uint32_t BitAnd(std::uint32_t a, std::uint32_t b) { return a & b; }
inline std::uint32_t BitOr(std::uint32_t a, std::uint32_t b) { return a | b; }
inline std::uint32_t BitXor(std::uint32_t a, std::uint32_t b) { return a ^ b; }
inline std::uint32_t ShiftLeft(std::uint32_t a, std::int32_t count) { return a << (count & 31); }
inline std::uint32_t ShiftRight(std::uint32_t a, std::int32_t count) { return a >> (count & 31); }

// Math. Fixed-point numbers are scaled by 10000.
inline double Floor(double a) { return std::floor(a); }
inline double Ceiling(double a) { return std::ceil(a); }
inline double Absolute(double a) { return std::abs(a); }
inline double SquareRoot(double a) { return std::sqrt(a); }
inline double Power(double a, double b) { return std::pow(a, b); }
inline double Maximum(double a, double b) { return as3r::Math::max(a, b); }
inline double Minimum(double a, double b) { return as3r::Math::min(a, b); }
inline std::int32_t IntegerQuotient(double a, double b) { return as3r::WideCast::Truncate(a / b); }
inline std::int32_t IntegerProduct(double a, double b) { return as3r::WideCast::Truncate(a * b); }
inline std::int32_t FixedPointProduct(double a, double b) { return IntegerQuotient(a * b, 10000); }
inline std::int32_t FixedPointQuotient(double a, double b) { return IntegerQuotient(a * 10000, b); }

// Random numbers: one draw each. The lower bound is added as it is, so it decides the kind of the result.
inline double RandomBelow(double limit) { return as3r::Math::random() * limit; }
inline std::int32_t RandomIntegerBelow(double limit) { return as3r::WideCast::Truncate(RandomBelow(limit)); }
inline Value RandomBetween(const Value& low, double high) {
    return Sum(low, RandomBelow(high - as3r::WideCast::ToDouble(low)));
}
inline Value RandomIntegerBetween(const Value& low, double high) {
    return Sum(low, RandomIntegerBelow(high - as3r::WideCast::ToDouble(low) + 1));
}
inline bool RandomBool() { return as3r::Math::random() < 0.5; }
inline std::int32_t RandomSign() { return RandomBool() ? 1 : -1; }

// Conversions
String OwnText(const Value& value);  // throws for null
inline bool IsNaN(double a) { return std::isnan(a); }

// Logic
inline bool HasSameValue(const Value& a, const Value& b) { return a == b; }
inline bool IsSameBox(const Value& a, const Value& b) { return a.IsSameAs(b) || (a.IsNull() && b.IsNull()); }
inline bool IsOtherBox(const Value& a, const Value& b) { return !IsSameBox(a, b); }
inline bool Both(bool a, bool b) { return a && b; }
inline Value FirstTrue(const Value& a, const Value& b) { return as3r::WideCast::ToBoolean(a) ? a : b; }

// Type tests. `type` is a class or its full name.
bool IsInstance(const Value& value, const Value& type);
inline bool IsNoInstance(const Value& value, const Value& type) { return !IsInstance(value, type); }
inline Value InstanceOrNull(const Value& value, const Value& type) { return IsInstance(value, type) ? value : Value(); }

// The tests of branches. With NaN neither an ordering nor its opposite holds, and commands differ in which of the two
// they test.
template <class Comparison, Opcode jumpOpcode, class OppositeTest>
struct Ordering {
    using Opposite = OppositeTest;
    static constexpr Opcode jump = jumpOpcode;
    static bool Compare(auto a, auto b) { return Comparison()(a, b); }
    static bool Holds(double a, double b) { return Compare(a, b); }
};

struct Ge;
struct Gt;
struct Lt : Ordering<std::less<>, Opcode::JumpIfLess, Ge> {};
struct Le : Ordering<std::less_equal<>, Opcode::JumpIfLessOrEqual, Gt> {};
struct Gt : Ordering<std::greater<>, Opcode::JumpIfGreater, Le> {};
struct Ge : Ordering<std::greater_equal<>, Opcode::JumpIfGreaterOrEqual, Lt> {};

// Loose equality, under which NaN equals NaN.
template <bool wanted>
struct Equality {
    using Opposite = Equality<!wanted>;
    static constexpr Opcode jump = wanted ? Opcode::JumpIfEqual : Opcode::JumpIfNotEqual;
    static bool Compare(auto a, auto b) { return (a == b || (std::isnan(a) && std::isnan(b))) == wanted; }
    static bool Holds(const Value& a, const Value& b) { return as3r::WideCast::CompareAnyType(a, b) == wanted; }
};
using Eq = Equality<true>;
using Ne = Equality<false>;

template <bool wanted>
struct Truth {
    using Opposite = Truth<!wanted>;
    static constexpr Opcode jump = wanted ? Opcode::JumpIfTrue : Opcode::JumpIfFalse;
    static bool Holds(const Value& a) { return as3r::WideCast::ToBoolean(a) == wanted; }
};
using True = Truth<true>;
using False = Truth<false>;

}  // namespace rail::gs
