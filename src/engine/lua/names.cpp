/*
 * Resolves the names that scripts write to classes, enumerations and nested namespaces. A
 * namespace is a table that starts empty and whose `__index` function holds the full name; the
 * first read of a member extends that name, asks `PushNamed` and stores the result, so later reads
 * never reach the function. An enumeration is filled at once, and its `__index` only reports
 * unknown names.
 */
#include <lua.hpp>

#include "base/error/exception.h"
#include "base/registry/class_registry.h"
#include "engine/lua/errors.h"
#include "engine/lua/objects.h"

namespace rail::engine {

namespace {

std::string NameAt(lua_State* lua, int index) {
    std::size_t size = 0;
    // Converts any type of key, so indexing with the number 5 gives "5" rather than a null
    // pointer. The text is copied because the Lua string is popped.
    const char* text = luaL_tolstring(lua, index, &size);
    std::string copy(text, size);
    lua_pop(lua, 1);
    return copy;
}

int ThrowNoMember(lua_State* lua) {
    throw MissingKeyException(NameAt(lua, lua_upvalueindex(1)) + " has no member " + NameAt(lua, 2));
}

// Pushes a table of name to number. An unknown name raises an error instead of giving nil.
void PushEnumeration(lua_State* lua, const Enumeration& enumeration) {
    lua_createtable(lua, 0, static_cast<int>(enumeration.members.size()));
    for (const Enumeration::Member& member : enumeration.members) {
        lua_pushlstring(lua, member.name.data(), member.name.size());
        lua_pushinteger(lua, member.value);
        lua_rawset(lua, -3);
    }
    // Lua consults `__index` only for absent keys, so the function there needs no lookup and can
    // simply throw.
    lua_createtable(lua, 0, 1);
    lua_pushlstring(lua, enumeration.name.data(), enumeration.name.size());
    lua_pushcclosure(lua, Guarded<ThrowNoMember>, 1);
    lua_setfield(lua, -2, "__index");
    lua_setmetatable(lua, -2);
}

// Accepts whatever the registry finds under the name, unlike `PushNamed`, which insists on the
// full name.
bool PushShortNamed(lua_State* lua, const std::string& name) {
    const ClassRegistry& classes = ClassRegistry::Get();
    if (const Class* described = classes.Find(name)) {
        PushClass(lua, *described);
    } else if (const Enumeration* enumeration = classes.FindEnumeration(name)) {
        PushEnumeration(lua, *enumeration);
    } else {
        return false;
    }
    return true;
}

// A namespace's __index; the upvalue is its name. Results are cached in the table.
int FindInNamespace(lua_State* lua) {
    const std::string outer = NameAt(lua, lua_upvalueindex(1));
    // In the namespace "UI" the key "Bag" gives "UI.Bag"; at the root, whose name is empty, it
    // stays "Bag".
    const std::string name = outer.empty() ? NameAt(lua, 2) : outer + "." + NameAt(lua, 2);
    // Short names work only at the root, and only after the full name has failed, so a full name
    // wins over a short one.
    if (!PushNamed(lua, name) && !(outer.empty() && PushShortNamed(lua, name))) {
        throw MissingKeyException("there is no class, enumeration or namespace " + name);
    }
    lua_pushvalue(lua, 2);
    // The stack is now table, key, value, key, value. The raw write takes the upper pair and
    // leaves the first value as the result.
    lua_pushvalue(lua, -2);
    lua_rawset(lua, 1);
    return 1;
}

}  // namespace

bool PushNamed(lua_State* lua, const std::string& fullName) {
    const ClassRegistry& classes = ClassRegistry::Get();
    const Class* described = classes.Find(fullName);
    const Enumeration* enumeration = classes.FindEnumeration(fullName);
    // A class found under a name other than its full one doesn't count, which leaves the
    // enumeration and the namespace their turn.
    if (described != nullptr && described->Name() == fullName) {
        PushClass(lua, *described);
    } else if (enumeration != nullptr && enumeration->name == fullName) {
        PushEnumeration(lua, *enumeration);
    } else if (classes.HasNamespace(fullName)) {
        // Nothing inside the namespace is looked up yet; a wrong member name fails when a script
        // reads it.
        PushNamespace(lua, fullName);
    } else {
        return false;
    }
    return true;
}

void PushNamespace(lua_State* lua, const std::string& name) {
    lua_newtable(lua);
    lua_createtable(lua, 0, 1);
    lua_pushlstring(lua, name.data(), name.size());
    lua_pushcclosure(lua, Guarded<FindInNamespace>, 1);
    lua_setfield(lua, -2, "__index");
    lua_setmetatable(lua, -2);
}

}  // namespace rail::engine
