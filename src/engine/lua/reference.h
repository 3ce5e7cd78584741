#pragma once

#include <memory>

#include "base/object/shared.h"

struct lua_State;

namespace rail::engine {

class LuaState;

// Protects a Lua value from garbage collection. May be destroyed on any thread.
class LuaReference {
public:
    LuaReference(lua_State* lua, int index, Object* owner);  // `owner` is the object that contains this reference
    ~LuaReference();
    LuaReference(const LuaReference&) = delete;

    LuaState& State() const { return *_state; }
    int Place() const { return _place; }  // in the registry of `State()`
    void Push(lua_State* lua) const;

    // Returns the existing wrapper of the value at `index`, or creates a new T.
    template <class T>
    static Shared<T> Keep(lua_State* lua, int index) {
        const Shared<Object> known = FindOwner(lua, index);
        return known ? Shared<T>(static_cast<T*>(known.Get())) : MakeShared<T>(lua, index);
    }

private:
    static Shared<Object> FindOwner(lua_State* lua, int index);

    std::shared_ptr<LuaState> _state;
    Object* _owner;
    const void* _identity;
    int _place;
};

}  // namespace rail::engine
