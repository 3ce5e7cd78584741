#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>

#include "core/lua/lua_functions.h"
#include "data/framework/manager_base.h"

namespace rail {

// The C++ side of the Lua bridge: the Lua functions that the game calls, and the commands that scripts may run.
class LuaManager : public ManagerBase, public LuaFunctions {
public:
    static constexpr std::string_view busName = "LuaManager";
    using Command = std::function<void(const String& cmd, const Value& args)>;

    static inline bool GameSwitch_LuaUpdate = true;  // whether the scripts are updated each step

    // The loader for `require`: returns the patched or packaged source of a module.
    static String ReadScript(std::string_view moduleName);
    static bool ReplaceBrokenScript(std::string_view moduleName);  // returns whether there may be a better copy

    void Destroy() override;

    // Binds all Lua functions, including those for payment and login. Call again after reloading scripts.
    void InitLuaDelegate();
    void UpdateLua();  // each fixed step

    void regLuaCommand(std::string_view cmd, Command callback);
    void ExecuteLuaCommand(std::string_view cmd, const Value& args);  // ignores unknown commands

private:
    std::unordered_map<std::string, Command> luaCommandDic;
};

class LuaMgrHelper {
public:
    static LuaManager* GetMgr();  // null before the bus exists
    static void UpdateLua();
};

}  // namespace rail
