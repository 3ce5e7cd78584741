#pragma once

#include <string>

#include "base/value/value.h"

struct lua_State;

namespace rail::engine {

// The program's objects, value types, classes and functions as scripts hold them. For the sources
// of this folder only.
//
// An object is the same userdata each time it comes, so scripts can use it as a table key. Counted
// objects live as long as a script holds them; all others are only linked to.
//
// A plain value type, a vector say, lies in the userdata itself, right behind this: scripts make
// and drop so many of them that a box and a finaliser for each would cost too much.
struct ScriptObject {
    ScriptObject(Value given, const Class* givenClass) : value(std::move(given)), described(givenClass) {}

    Value value;  // null for plain value types
    const Class* described;

    bool IsPlain() const;
    void* PlainContent() { return this + 1; }
};

void PushObject(lua_State* lua, const Value& value);
void PushStruct(lua_State* lua, const Value& value);
void PushPlain(lua_State* lua, const Class& described, const void* content);
void PushClass(lua_State* lua, const Class& described);
void PushCallable(lua_State* lua, const Value& value);

Value ReadObject(lua_State* lua, int index);
Value ReadCallable(lua_State* lua, int index);

// The object's own data for members of its class. Throws NullReference once it has ended.
void* SelfOf(ScriptObject& object);

// The metatable of the class's objects, made when the first of them comes.
void PushMetatable(lua_State* lua, const Class& described);

// Pushes the class, enumeration or namespace of that full name, or answers false and pushes nothing.
bool PushNamed(lua_State* lua, const std::string& fullName);
// A table that finds what lies in the namespace when scripts ask for it; "" is the outermost one.
void PushNamespace(lua_State* lua, const std::string& name);

}  // namespace rail::engine
