#pragma once

struct lua_State;

namespace rail::engine {

// Scripts reach the program through the global `Game`. All that it offers comes from the class
// registry, so what isn't described there can't be reached.
//
//     local Vector3 = Game.Engine.Vector3         -- by the full name; `Game.Vector3` finds it too
//     transform.position = Vector3(1, 2, 3)       -- constructors, fields and properties
//     transform.position = {x = 1, z = 3}         -- a table serves as a value type, a list or a map
//     transform:SetParent(other, true)            -- methods, by ':'; trailing defaults may be left out
//     Game.TimeTool.GetTimeStamp()                -- static members, by '.'
//     Game.Enum_Event.OpenPanel                   -- enumerations: numbers by name
//     button:SetClick(function() ... end)         -- callbacks live as long as the program keeps them
//
// - Value types that are read are copies: `transform.position.x = 5` changes nothing.
// - nil stands for a parameter's default, and for false where a parameter is a bool without one.
// - Overloads are chosen by the number and kinds of arguments; integers prefer integers.
// - An object is the same value each time it comes, so it can be a table's key. One whose life has
//   ended raises an error when it is used; `IsNull(object)` is true for it, as for nil.
// - What the program throws is an error with the script's place and the error's kind:
//   "Main.lua:12: MissingKeyException: there is no class Foo".
void AddBinder(lua_State* lua);

}  // namespace rail::engine
