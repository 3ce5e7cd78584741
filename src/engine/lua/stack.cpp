/*
 * Translates between `Value` and Lua stack slots, choosing by the value's kind in one direction
 * and by the Lua type in the other. Lists and maps recurse through PushValue for their items.
 * Tables, functions and coroutines that come from Lua are read as wrappers around a reference, so
 * pushing such a table again yields the same table and not a copy.
 */
#include "engine/lua/stack.h"

#include <lua.hpp>

#include "base/error/exception.h"
#include "base/value/conversion.h"
#include "engine/lua/objects.h"
#include "engine/lua/value.h"

namespace rail::engine {

namespace {

// Item 0 goes to key 1, as Lua lists start there. A null item leaves a hole: 5, null, 7 fills keys
// 1 and 3, and Lua's `#` may then give 1 or 3.
void PushList(lua_State* lua, const ValueList& list) {
    lua_createtable(lua, static_cast<int>(list.items.size()), 0);
    for (std::size_t i = 0; i < list.items.size(); ++i) {
        PushValue(lua, list.items[i]);
        lua_rawseti(lua, -2, static_cast<lua_Integer>(i + 1));
    }
}

void PushMap(lua_State* lua, const ValueMap& map) {
    lua_createtable(lua, 0, static_cast<int>(map.items.size()));
    for (const auto& [key, value] : map.items) {
        // Lua raises an error for a nil key, which could surface outside a protected call, so it
        // is caught here first. A null value is harmless and merely leaves its key absent.
        if (key.IsNull()) throw NullArgumentException("a map with a null key can't be given to scripts");
        PushValue(lua, key);
        PushValue(lua, value);
        lua_rawset(lua, -3);
    }
}

// The test for LuaTable comes first so that a script gets its own table back. Collections that are
// neither of the copied kinds are pushed as objects.
void PushCollection(lua_State* lua, const Value& value, const Collection& items) {
    if (const auto* table = dynamic_cast<const LuaTable*>(&items)) {
        table->Reference().Push(lua);
    } else if (const auto* list = dynamic_cast<const ValueList*>(&items)) {
        PushList(lua, *list);
    } else if (const auto* map = dynamic_cast<const ValueMap*>(&items)) {
        PushMap(lua, *map);
    } else {
        PushObject(lua, value);
    }
}

}  // namespace

void PushValue(lua_State* lua, const Value& value) {
    switch (value.Kind()) {
        case ValueKind::Null:
        case ValueKind::Undefined: return lua_pushnil(lua);
        case ValueKind::Bool: return lua_pushboolean(lua, value.Bool());
        case ValueKind::Float:
        case ValueKind::Double: return lua_pushnumber(lua, value.Real());
        case ValueKind::Text: {
            const std::string_view text = value.TextView();
            lua_pushlstring(lua, text.data(), text.size());
            return;
        }
        case ValueKind::Class: return PushClass(lua, *value.GetClass());
        case ValueKind::Struct: return PushStruct(lua, value);
        case ValueKind::Callable: return PushCallable(lua, value);
        case ValueKind::Object: {
            // Each level of nesting keeps its table, and in a map also a key, on the stack while
            // the inner value is pushed. The eight slots cover one level, including its plain
            // items. Plain values reserve nothing themselves, so the caller must have left room.
            if (!lua_checkstack(lua, 8)) throw OutOfRangeException("lists are nested too deep for scripts");
            const Collection* items = value.GetCollection();
            return items != nullptr ? PushCollection(lua, value, *items) : PushObject(lua, value);
        }
        default: return lua_pushinteger(lua, value.Integer());
    }
}

// Other pairs stay as they are: a null wanted as text remains null, and a number wanted as a bool
// remains a number.
bool NeedsAdapting(const Value& value, const Type& wanted) {
    return (wanted.kind == ValueKind::Bool && value.IsNull()) || (wanted.kind == ValueKind::Text && value.IsNumber());
}

Value Adapted(const Value& value, const Type& wanted) {
    if (!NeedsAdapting(value, wanted)) return value;
    return wanted.kind == ValueKind::Bool ? Value(false) : Value(TextOf(value));
}

Value ReadValue(lua_State* lua, int index) {
    switch (lua_type(lua, index)) {
        case LUA_TBOOLEAN: return lua_toboolean(lua, index) != 0;
        case LUA_TNUMBER:
            // Lua keeps the two number types apart: 3 arrives as an integer, 3.0 as a double.
            if (lua_isinteger(lua, index)) return static_cast<std::int64_t>(lua_tointeger(lua, index));
            return static_cast<double>(lua_tonumber(lua, index));
        case LUA_TSTRING: {
            std::size_t size = 0;
            const char* text = lua_tolstring(lua, index, &size);
            return std::string_view(text, size);
        }
        case LUA_TTABLE: return LuaReference::Keep<LuaTable>(lua, index);
        case LUA_TFUNCTION: return ReadCallable(lua, index);
        case LUA_TTHREAD: return LuaReference::Keep<LuaCoroutine>(lua, index);
        case LUA_TUSERDATA: return ReadObject(lua, index);
        // Covers nil, an index without a value, and light userdata.
        default: return {};
    }
}

}  // namespace rail::engine
