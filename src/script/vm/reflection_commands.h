#pragma once

#include "script/vm/cpu.h"

// Host commands that inspect classes and call their members. They reach what the class registry describes and nothing
// else. A method, as a script value, is a closure without a receiver. Where the register is the subject, a class stands
// for itself and any other value for its class.
namespace rail::gs::reflection {

const Class& ExpectType(const Value& classOrName);

Value GetType(const Value& reg, Arguments args);
Value GetBaseType(const Value& reg, Arguments args);
Value GetField(const Value& reg, Arguments args);            // name
Value SetField(const Value& reg, Arguments args);            // name, value
Value GetMethodInfo(const Value& reg, Arguments args);       // name [, count [, types...]]
Value FindMethods(const Value& reg, Arguments args);         // type, name or null, count or -1
Value ConvertArguments(const Value& reg, Arguments args);    // method, values...
Value CallMethodInfo(const Value& reg, Arguments args);      // target, values...
Value CallWithMethodInfo(const Value& reg, Arguments args);  // method, target, values...
Value CreateAction(const Value& reg, Arguments args);        // types...

// No class is made at run time: these find the described one, such as "as3R.Seq<Int32>".
Value MakeGeneric(const Value& reg, Arguments args);     // types...
Value GetGenericType(const Value& reg, Arguments args);  // family, types...

}  // namespace rail::gs::reflection
