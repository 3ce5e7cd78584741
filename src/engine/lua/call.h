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

// A non-owning argument for a call into Lua.
class LuaArgument {
public:
    LuaArgument(bool flag) : _integer(flag), _kind(Kind::Bool) {}
    template <std::integral T>
    LuaArgument(T number) : _integer(static_cast<std::int64_t>(number)), _kind(Kind::Integer) {}
    template <std::floating_point T>
    LuaArgument(T number) : _real(number), _kind(Kind::Real) {}
    LuaArgument(const String& text)
        : _text(text.View().data()),
          _size(static_cast<std::uint32_t>(text.Size())),
          _kind(text.IsNull() ? Kind::Null : Kind::Text) {}
    LuaArgument(std::string_view text)
        : _text(text.data()), _size(static_cast<std::uint32_t>(text.size())), _kind(Kind::Text) {}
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

// A set of Lua functions that C++ calls, named "Table.Function", in declaration order.
class LuaCallList {
public:
    // Looks up each function. A function missing from its table unbinds the call; if the table itself is missing, the
    // call keeps its old binding.
    void Bind(const LuaTable& globals);
    void Clear();
    std::span<LuaCallBase* const> Calls() const { return _calls; }

private:
    friend class LuaCallBase;

    std::vector<LuaCallBase*> _calls;
};

// The non-template part of `LuaCall`.
class LuaCallBase {
public:
    LuaCallBase(const LuaCallBase&) = delete;

    explicit operator bool() const;  // false if unbound, or if Lua has shut down
    const char* Name() const { return _name; }
    void Bind(Shared<LuaFunction> function) { _function = std::move(function); }  // null unbinds

protected:
    explicit LuaCallBase(const char* name) : _name(name) {}
    LuaCallBase(LuaCallList& list, const char* name) : _name(name) { list._calls.push_back(this); }

    // Checks that the returned value matches `result`, without converting it. Pass null to ignore the result.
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

// A typed handle to a Lua function:
//
//     LuaCall<std::int64_t(std::int64_t, std::int64_t)> CountRealDamage{"BattleFormula.CountRealDamage"};
//     CountRealDamage.Bind(formulas->GetFunction("CountRealDamage"));
//     const std::int64_t damage = CountRealDamage(attack, rate);
//
// The name must be a literal and appears in error messages. Calling an unbound handle throws NullReferenceException;
// Lua errors are thrown as `ScriptException`. Passing numbers, bools and strings doesn't allocate.
template <class R, class... A>
class LuaCall<R(A...)> : public LuaCallBase {
public:
    explicit LuaCall(const char* name) : LuaCallBase(name) {}
    LuaCall(LuaCallList& list, const char* name) : LuaCallBase(list, name) {}  // `list` must outlive it

    R operator()(A... arguments) const { return RunWith(Passed(arguments)...); }
    // For optional script functions.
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
