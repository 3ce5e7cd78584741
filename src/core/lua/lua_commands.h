#pragma once

#include "base/text/string.h"
#include "base/value/value.h"

namespace rail {

// Commands that scripts run by name through the Lua manager.
class LuaCommands {
public:
    // "PropertyRegister" adds columns to factories. The batch is a zero-based table of pairs: a factory name and a list
    // of columns, each like
    //     {mod = "船", name = "oars", type = "Int", des = "Oars", arg0 = "4"}
    static void FactoryRegisterBatchCommand(const String& cmd, const Value& args);
};

}  // namespace rail
