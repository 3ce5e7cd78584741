/*
 * Moves C++ objects, structs and callables between `Value` and the Lua stack. Objects and
 * callables go through a cache keyed by address, so pushing one again gives the same Lua value,
 * while each push of a struct makes a new userdata. A callable becomes a closure with its userdata
 * in upvalue 1. Values that came from Lua, such as functions, go back as themselves. The read
 * functions reverse all this, and `SelfOf` yields the pointer for member access.
 */
#include "engine/lua/objects.h"

#include <cstring>
#include <lua.hpp>

#include "base/error/exception.h"
#include "base/registry/class.h"
#include "engine/lua/arguments.h"
#include "engine/lua/errors.h"
#include "engine/lua/stack.h"
#include "engine/lua/state.h"
#include "engine/lua/value.h"

namespace rail::engine {

namespace {

// Pushes the object cache, then the object's existing userdata or closure, or nil. Returns the latter's type.
int PushKnown(lua_State* lua, const Object* object) {
    lua_rawgeti(lua, LUA_REGISTRYINDEX, LuaState::Of(lua).objects);
    return lua_rawgetp(lua, -1, object);
}

// Caches the new userdata and leaves only it on the stack.
void Remember(lua_State* lua, const Object* object) {
    // Needs the cache directly below the new value, as `PushKnown` leaves it. The extra copy is
    // consumed by the write.
    lua_pushvalue(lua, -1);
    lua_rawsetp(lua, -3, object);
    lua_remove(lua, -2);
}

ScriptObject& At(lua_State* lua, int index) { return *static_cast<ScriptObject*>(lua_touserdata(lua, index)); }

ScriptObject& PushNew(lua_State* lua, const Value& value, const Class& described, std::size_t plainSize = 0) {
    // Header and inline content share one block: a 12-byte value takes `sizeof(ScriptObject) + 12`
    // bytes, and `PlainContent` points just past the header.
    void* memory = lua_newuserdatauv(lua, sizeof(ScriptObject) + plainSize, 0);
    ScriptObject* made = std::construct_at(static_cast<ScriptObject*>(memory), value, &described);
    PushMetatable(lua, described);
    lua_setmetatable(lua, -2);
    return *made;
}

int CallCallable(lua_State* lua) {
    const Value callee = At(lua, lua_upvalueindex(1)).value;
    if (callee.IsNull()) throw NullReferenceException("call of a function whose owner was destroyed");
    const LuaArguments arguments(lua, 1);
    PushValue(lua, callee.GetCallable()->Call(arguments.All()));
    return 1;
}

}  // namespace

void PushObject(lua_State* lua, const Value& value) {
    const Object* object = value.GetObject();
    // A new object may reuse the address of an expired object or callable.
    if (PushKnown(lua, object) == LUA_TUSERDATA) {
        ScriptObject& known = At(lua, -1);
        // A stale entry whose object has expired fails this test and is later overwritten by
        // `Remember`.
        if (known.value.GetObject() == object) {
            // An object that was first passed weakly may be reference-counted by now.
            if (!known.value.KeepsObject() && value.KeepsObject()) known.value = value;
            lua_remove(lua, -2);
            return;
        }
    }
    // Drops the nil or the stale userdata but keeps the cache, which `Remember` needs.
    lua_pop(lua, 1);
    if (const auto* coroutine = dynamic_cast<const LuaCoroutine*>(object)) {
        lua_pop(lua, 1);
        coroutine->Reference().Push(lua);
        return;
    }
    PushNew(lua, value, object->GetClass());
    Remember(lua, object);
}

void PushStruct(lua_State* lua, const Value& value) {
    const Class& described = value.GetObject()->GetClass();
    // Structs are values without identity, so they bypass the cache.
    if (described.HasPlainValues()) {
        PushPlain(lua, described, SelfOf(value));
    } else {
        PushNew(lua, value, described);
    }
}

void PushPlain(lua_State* lua, const Class& described, const void* content) {
    const std::size_t size = described.ValueType()->plainSize;
    // The empty `Value` makes `IsPlain` true, which tells readers to look behind the header.
    std::memcpy(PushNew(lua, {}, described, size).PlainContent(), content, size);
}

void PushCallable(lua_State* lua, const Value& value) {
    const Callable* callee = value.GetCallable();
    if (const auto* function = dynamic_cast<const LuaFunction*>(callee)) return function->Reference().Push(lua);
    // The cached closure may belong to an earlier callable at the same address, so the one in its
    // upvalue is compared.
    if (PushKnown(lua, callee) == LUA_TFUNCTION) {
        lua_getupvalue(lua, -1, 1);
        const bool isSame = At(lua, -1).value.GetObject() == callee;
        lua_pop(lua, 1);
        if (isSame) return lua_remove(lua, -2);
    }
    lua_pop(lua, 1);
    PushNew(lua, value, callee->GetClass());
    lua_pushcclosure(lua, Guarded<CallCallable>, 1);
    Remember(lua, callee);
}

Value ReadObject(lua_State* lua, int index) {
    ScriptObject& object = At(lua, index);
    if (object.IsPlain()) return object.described->ValueType()->read(object.PlainContent());
    const Object* target = object.value.GetObject();
    // An object that has ended but is still referenced reads as null, like one that is gone.
    return target != nullptr && target->HasEnded() ? Value() : object.value;
}

Value ReadCallable(lua_State* lua, int index) {
    // A closure over `CallCallable` came from `PushCallable`, so its C++ callable is unwrapped
    // instead of being wrapped a second time.
    if (lua_tocfunction(lua, index) != Guarded<CallCallable>) return LuaReference::Keep<LuaFunction>(lua, index);
    lua_getupvalue(lua, index, 1);
    Value callee = At(lua, -1).value;
    lua_pop(lua, 1);
    return callee;
}

// A `Value` of kind `Class` means the class itself, which has no inline content even if its
// instances do.
bool ScriptObject::IsPlain() const { return described->HasPlainValues() && value.Kind() != ValueKind::Class; }

void* SelfOf(ScriptObject& object) {
    // Must come first: an inline struct holds a null `value` and would otherwise be reported as
    // ended.
    if (object.IsPlain()) return object.PlainContent();
    Object* self = object.value.GetObject();
    if (self == nullptr || self->HasEnded()) {
        throw NullReferenceException("this " + std::string(object.described->Name()) + " has ended");
    }
    // A struct that isn't inline lives in a `Box`, and its members are relative to the content,
    // not to the box.
    return object.described->IsStruct() ? static_cast<Box*>(self)->Content() : self;
}

}  // namespace rail::engine
