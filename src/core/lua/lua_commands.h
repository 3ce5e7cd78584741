#pragma once

#include "base/text/string.h"
#include "base/value/value.h"

namespace rail {

// What scripts run by name through the Lua manager.
class LuaCommands {
public:
    // "PropertyRegister": adds columns to factories. The batch is a table that starts at index 0 and holds
    // pairs of a factory's name and the list of its columns, each a table like
    //     {mod = "船", name = "oars", type = "Int", des = "Oars", arg0 = "4"}
    static void FactoryRegisterBatchCommand(const String& cmd, const Value& args);
};

}  // namespace rail
