#pragma once

struct lua_State;

namespace rail::engine {

// Scripts access C++ through the global `Game`, which exposes exactly what is in the class registry.
//
//     local Vector3 = Game.Engine.Vector3         -- full name; `Game.Vector3` also works
//     transform.position = Vector3(1, 2, 3)       -- constructors, fields and properties
//     transform.position = {x = 1, z = 3}         -- a table converts to a value type, list or map
//     transform:SetParent(other, true)            -- methods use ':'; trailing defaults may be omitted
//     Game.TimeTool.GetTimeStamp()                -- static members use '.'
//     Game.Enum_Event.OpenPanel                   -- enum members are numbers
//     button:SetClick(function() ... end)         -- a callback lives as long as C++ holds it
//
// - Reading a value type copies it: `transform.position.x = 5` has no effect.
// - nil selects a parameter's default, and means false for a bool parameter without one.
// - Overloads are resolved by argument count and type; integers prefer integer parameters.
// - An object always maps to the same Lua value, so it can be a table key. Using an expired object
//   raises an error; `IsNull(object)` is true for it, as for nil.
// - A C++ exception becomes a Lua error with the script location and the exception type:
//   "Main.lua:12: MissingKeyException: there is no class Foo".
void AddBinder(lua_State* lua);

}  // namespace rail::engine
