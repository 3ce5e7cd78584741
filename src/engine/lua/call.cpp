/*
 * Calls Lua functions from C++ through handles bound by name. `LuaCallList::Bind` looks up the
 * functions and hands them to the calls; `Run` and `RunForInt64` then both go through `Call`,
 * which locks the state, pushes the function and its arguments, and gives the single result to a
 * reader. A failed Lua call leaves as a C++ exception, and the stack height is restored either
 * way.
 */
#include "engine/lua/call.h"

#include <lua.hpp>

#include "base/error/exception.h"
#include "base/value/conversion.h"
#include "engine/lua/errors.h"
#include "engine/lua/stack.h"
#include "engine/lua/state.h"

namespace rail::engine {

namespace {

struct StackRestorer {
    ~StackRestorer() { lua_settop(lua, top); }

    lua_State* lua;
    int top;
};

[[noreturn]] void ThrowNoFunction(const char* name) {
    throw NullReferenceException(std::string("the scripts have no function ") + name);
}

}  // namespace

void LuaCallList::Bind(const LuaTable& globals) {
    std::string_view tableName;
    Shared<LuaTable> table;
    for (LuaCallBase* call : _calls) {
        const std::string_view name = call->Name();
        // In "BattleFormula.CountRealDamage" the last dot is at 13, so the first 13 characters
        // name the table. Neighbouring calls with the same table name share one lookup.
        const std::size_t dot = name.rfind('.');
        if (name.substr(0, dot) != tableName) {
            tableName = name.substr(0, dot);
            table = globals.GetTable(tableName);
        }
        if (table) call->Bind(table->GetFunction(name.substr(dot + 1)));
    }
}

void LuaCallList::Clear() {
    for (LuaCallBase* call : _calls) call->Bind(nullptr);
}

void LuaArgument::Push(lua_State* lua) const {
    if (_kind == Kind::Integer) [[likely]]
        return lua_pushinteger(lua, _integer);
    switch (_kind) {
        case Kind::Null: return lua_pushnil(lua);
        case Kind::Bool: return lua_pushboolean(lua, _integer != 0);
        case Kind::Real: return lua_pushnumber(lua, _real);
        case Kind::Text: lua_pushlstring(lua, _text, _size); return;
        default: return PushValue(lua, *_value);
    }
}

LuaCallBase::operator bool() const { return _function && !_function->Reference().State().isDisposed; }

// Does what `LuaScope` and `CallProtected` do with fewer calls: a battle runs this for every hit.
template <class Read>
auto LuaCallBase::Call(std::span<const LuaArgument> arguments, Read read) const {
    if (!_function) [[unlikely]]
        ThrowNoFunction(_name);
    const LuaReference& function = _function.Get()->Reference();
    // The lock is taken before `running` is read. `restorer` is declared later and so destroyed
    // earlier, which resets the stack while the lock is still held.
    const LuaLock lock(function.State());
    lua_State* lua = function.State().running;
    const int count = static_cast<int>(arguments.size());
    const StackRestorer restorer{lua, lua_gettop(lua)};
    // Lua guarantees LUA_MINSTACK slots to every C function and new state.
    if (restorer.top + count + 8 > LUA_MINSTACK && !lua_checkstack(lua, count + 8)) ThrowStackFull();

    lua_pushcfunction(lua, DescribeError);
    lua_rawgeti(lua, LUA_REGISTRYINDEX, function.Place());
    for (const LuaArgument& argument : arguments) argument.Push(lua);
    // The handler was pushed first, so it is at `top + 1`: with a top of 4 and two arguments, the
    // handler is at 5, the function at 6 and the arguments at 7 and 8.
    if (lua_pcall(lua, count, 1, restorer.top + 1) != LUA_OK) ThrowDescribed(lua);
    // The result must be read here, because `restorer` takes it off the stack on return.
    return read(lua);
}

Value LuaCallBase::Run(std::span<const LuaArgument> arguments, const Type* result) const {
    return Call(arguments, [&](lua_State* lua) { return result == nullptr ? Value() : ReadResult(lua, *result); });
}

std::int64_t LuaCallBase::RunForInt64(std::span<const LuaArgument> arguments) const {
    return Call(arguments, [&](lua_State* lua) -> std::int64_t {
        if (lua_isinteger(lua, -1)) [[likely]]
            return lua_tointeger(lua, -1);
        // Takes results that aren't Lua integers, including floats such as 3.0.
        return ToNumber<std::int64_t>(ReadResult(lua, typeOf<std::int64_t>));
    });
}

Value LuaCallBase::ReadResult(lua_State* lua, const Type& wanted) const {
    // Handled first because every Lua value is acceptable here: nil and false give false, while 0
    // gives true.
    if (wanted.kind == ValueKind::Bool) return lua_toboolean(lua, -1) != 0;  // Lua truthiness
    if (lua_isinteger(lua, -1) && wanted.kind >= ValueKind::Int8 && wanted.kind <= ValueKind::Double) {
        return static_cast<std::int64_t>(lua_tointeger(lua, -1));
    }
    Value answer = Adapted(ReadValue(lua, -1), wanted);
    // Checked after adapting, so a value that could be converted isn't rejected for its original
    // type.
    if (wanted.fit(answer) == Fit::None) {
        throw InvalidCastException(std::string(_name) + " answered " + Describe(answer) + " instead of " +
                                   wanted.Name());
    }
    return answer;
}

}  // namespace rail::engine
