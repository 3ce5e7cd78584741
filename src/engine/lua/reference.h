#pragma once

#include <memory>

#include "base/object/shared.h"

struct lua_State;

namespace rail::engine {

class LuaState;

// Keeps one value of the scripts from Lua's collector. Any thread may let go of it.
class LuaReference {
public:
    LuaReference(lua_State* lua, int index, Object* owner);  // the owner is the object that this is part of
    ~LuaReference();
    LuaReference(const LuaReference&) = delete;

    LuaState& State() const { return *_state; }
    int Place() const { return _place; }  // in the registry of `State()`
    void Push(lua_State* lua) const;

    // The object that keeps the value at `index`: the one that the program has, else a new T.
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
