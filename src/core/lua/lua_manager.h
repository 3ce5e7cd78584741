#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>

#include "core/lua/lua_functions.h"
#include "data/framework/manager_base.h"

namespace rail {

// The game's end of the bridge to its scripts: the functions that it calls there, and the commands that
// they may run here.
class LuaManager : public ManagerBase, public LuaFunctions {
public:
    using Command = std::function<void(const String& cmd, const Value& args)>;

    static inline bool GameSwitch_LuaUpdate = true;  // whether the scripts are updated each step

    // For `require`: the module's file, as the hot update or the program brought it.
    static String ReadScript(std::string_view moduleName);

    void Destroy() override;

    // Looks up all functions, those for payment and login too. Again after scripts were reloaded.
    void InitLuaDelegate();
    void UpdateLua();  // each fixed step

    void regLuaCommand(std::string_view cmd, Command callback);
    void ExecuteLuaCommand(std::string_view cmd, const Value& args);  // does nothing for an unknown one

private:
    std::unordered_map<std::string, Command> luaCommandDic;
};

class LuaMgrHelper {
public:
    static LuaManager* GetMgr();  // none before there is a bus
    static void UpdateLua();
};

}  // namespace rail
