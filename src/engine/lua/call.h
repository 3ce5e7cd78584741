#pragma once

#include <concepts>
#include <cstdint>
#include <span>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/lua/value.h"

namespace rail::engine {

// One argument on its way to a script, lent for the call.
class LuaArgument {
public:
    LuaArgument(bool flag) : _integer(flag), _kind(Kind::Bool) {}
    template <std::integral T>
    LuaArgument(T number) : _integer(static_cast<std::int64_t>(number)), _kind(Kind::Integer) {}
    template <std::floating_point T>
    LuaArgument(T number) : _real(number), _kind(Kind::Real) {}
    LuaArgument(const String& text)
        : _text(text.View().data()), _size(static_cast<std::uint32_t>(text.Size())), _kind(text.IsNull() ? Kind::Null : Kind::Text) {}
    LuaArgument(std::string_view text) : _text(text.data()), _size(static_cast<std::uint32_t>(text.size())), _kind(Kind::Text) {}
    LuaArgument(const std::string& text) : LuaArgument(std::string_view(text)) {}
    LuaArgument(const Value& value) : _value(&value), _kind(Kind::Value) {}

    inline void Push(lua_State* lua) const;  // for call.cpp only

private:
    enum class Kind : std::uint8_t { Null, Bool, Integer, Real, Text, Value };

    union {
        std::int64_t _integer;
        double _real;
        const char* _text;
        const Value* _value;
    };
    std::uint32_t _size = 0;  // of a string
    Kind _kind;
};

class LuaCallBase;

// What a part of the program asks of the scripts: calls named "Table.Function", in the order of their
// declaration.
class LuaCallList {
public:
    // Looks each function up. One that its table lacks empties its call; where the table itself is
    // missing, the calls keep what they have.
    void Bind(const LuaTable& globals);
    void Clear();
    std::span<LuaCallBase* const> Calls() const { return _calls; }

private:
    friend class LuaCallBase;

    std::vector<LuaCallBase*> _calls;
};

// The part of `LuaCall` that knows no C++ type.
class LuaCallBase {
public:
    LuaCallBase(const LuaCallBase&) = delete;

    explicit operator bool() const;  // false when the scripts lack it, or have ended
    const char* Name() const { return _name; }
    void Bind(Shared<LuaFunction> function) { _function = std::move(function); }  // none empties it

protected:
    explicit LuaCallBase(const char* name) : _name(name) {}
    LuaCallBase(LuaCallList& list, const char* name) : _name(name) { list._calls.push_back(this); }

    // Converts nothing but checks that the answer suits `result`; null when none is wanted.
    Value Run(std::span<const LuaArgument> arguments, const Type* result) const;
    std::int64_t RunForInt64(std::span<const LuaArgument> arguments) const;  // the battle's formulas: boxes nothing

private:
    template <class Read>
    auto Call(std::span<const LuaArgument> arguments, Read read) const;
    Value ReadResult(lua_State* lua, const Type& wanted) const;

    Shared<LuaFunction> _function;
    const char* _name;
};

template <class F>
class LuaCall;

// A function that the scripts provide, called like one of the program's own:
//
//     LuaCall<std::int64_t(std::int64_t, std::int64_t)> CountRealDamage{"BattleFormula.CountRealDamage"};
//     CountRealDamage.Bind(formulas->GetFunction("CountRealDamage"));
//     const std::int64_t damage = CountRealDamage(attack, rate);
//
// The name, a literal, appears in errors. Calling one that is empty throws NullReference; what the
// script raises comes as `ScriptException`. Numbers, bools and texts pass without any allocation.
template <class R, class... A>
class LuaCall<R(A...)> : public LuaCallBase {
public:
    explicit LuaCall(const char* name) : LuaCallBase(name) {}
    LuaCall(LuaCallList& list, const char* name) : LuaCallBase(list, name) {}  // `list` must outlive it

    R operator()(A... arguments) const { return RunWith(Passed(arguments)...); }
    // For what the scripts may leave out.
    void CallIfBound(A... arguments) const {
        if (*this) (*this)(std::move(arguments)...);
    }

private:
    template <class T>
    static constexpr bool isDirect = std::is_arithmetic_v<T> || std::is_same_v<T, String> || std::is_same_v<T, Value> ||
                                     std::is_same_v<T, std::string_view> || std::is_same_v<T, std::string>;

    template <class T>
    static decltype(auto) Passed(const T& argument) {
        if constexpr (isDirect<T>) {
            return (argument);
        } else {
            return Convert<T>::Box(argument);
        }
    }

    template <class... P>
    R RunWith(const P&... passed) const {
        const LuaArgument all[] = {LuaArgument(passed)..., LuaArgument(false)};
        const std::span arguments(all, sizeof...(P));
        if constexpr (std::is_void_v<R>) {
            Run(arguments, nullptr);
        } else if constexpr (std::is_same_v<R, std::int64_t>) {
            return RunForInt64(arguments);
        } else {
            return Convert<R>::Unbox(Run(arguments, &typeOf<R>));
        }
    }
};

}  // namespace rail::engine
