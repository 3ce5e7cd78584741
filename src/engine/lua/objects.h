#pragma once

#include <string>

#include "base/value/value.h"

struct lua_State;

namespace rail::engine {

// The userdata for a C++ object, value type, class or function. Internal to this folder.
//
// An object always maps to the same userdata, so scripts can use it as a table key. Scripts hold strong references to
// reference-counted objects and weak references to all others.
//
// A trivially copyable value type, such as a vector, is stored inline after this header: scripts create too many of
// them to afford a box and a finalizer each.
struct ScriptObject {
    ScriptObject(Value given, const Class* givenClass) : value(std::move(given)), described(givenClass) {}

    Value value;  // null for inline value types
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

// Returns the `self` pointer for member access. Throws NullReferenceException if the object has expired.
void* SelfOf(ScriptObject& object);

// Pushes the class's metatable, creating it on first use.
void PushMetatable(lua_State* lua, const Class& described);

// Pushes the class, enum or namespace with that full name. If there is none, returns false and pushes nothing.
bool PushNamed(lua_State* lua, const std::string& fullName);
// Pushes a table that resolves the namespace's members lazily. "" is the root namespace.
void PushNamespace(lua_State* lua, const std::string& name);

}  // namespace rail::engine
