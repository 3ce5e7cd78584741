#include "engine/lua/call.h"

#include <lua.hpp>

#include "base/error/exception.h"
#include "base/value/conversion.h"
#include "engine/lua/errors.h"
#include "engine/lua/stack.h"
#include "engine/lua/state.h"

namespace rail::engine {

void LuaCallList::Bind(const LuaTable& globals) {
    std::string_view tableName;
    Shared<LuaTable> table;
    for (LuaCallBase* call : _calls) {
        const std::string_view name = call->Name();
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
    switch (_kind) {
        case Kind::Null: return lua_pushnil(lua);
        case Kind::Bool: return lua_pushboolean(lua, _integer != 0);
        case Kind::Integer: return lua_pushinteger(lua, _integer);
        case Kind::Real: return lua_pushnumber(lua, _real);
        case Kind::Text: lua_pushlstring(lua, _text, _size); return;
        case Kind::Value: return PushValue(lua, *_value);
    }
}

LuaCallBase::operator bool() const { return _function && !_function->Reference().State().isDisposed; }

Value LuaCallBase::Run(std::span<const LuaArgument> arguments, const Type* result) const {
    if (!_function) throw NullReferenceException(std::string("the scripts have no function ") + _name);

    const int count = static_cast<int>(arguments.size());
    const LuaScope lua(_function->Reference().State(), count + 8);
    lua_pushcfunction(lua, DescribeError);
    _function->Reference().Push(lua);
    for (const LuaArgument& argument : arguments) argument.Push(lua);
    CallProtected(lua, count, result == nullptr ? 0 : 1);
    if (result == nullptr) return {};

    if (result->kind == ValueKind::Bool) return lua_toboolean(lua, -1) != 0;  // Lua truthiness
    if (lua_isinteger(lua, -1) && result->kind >= ValueKind::Int8 && result->kind <= ValueKind::Double) {
        return static_cast<std::int64_t>(lua_tointeger(lua, -1));
    }
    Value answer = Adapted(ReadValue(lua, -1), *result);
    if (result->fit(answer) == Fit::None) {
        throw InvalidCastException(std::string(_name) + " answered " + Describe(answer) + " instead of " +
                                   result->Name());
    }
    return answer;
}

}  // namespace rail::engine
