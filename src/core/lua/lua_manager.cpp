/*
 * Connects the game and its Lua scripts in both directions. `InitLuaDelegate` takes the
 * environment's global table, binds script functions from it and registers a command. `UpdateLua`
 * then passes the clock's times to the scripts, and `ExecuteLuaCommand` looks up by name what
 * `regLuaCommand` has stored. Module sources are read apart from this, by static methods that need
 * no manager.
 */
#include "core/lua/lua_manager.h"

#include "core/bus/cbus.h"
#include "core/files/file_tool.h"
#include "core/files/hotfix_setting.h"
#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_commands.h"
#include "core/lua/lua_delegates.h"
#include "engine/lua/environment.h"
#include "engine/time/clock.h"

namespace rail {

String LuaManager::ReadScript(std::string_view moduleName) {
    const std::string name = std::string(moduleName) + ".lua";
    const auto text = FileTool::Read(HotfixSetting::Instance().GetFilePath(FileType::Lua, name));
    // A file that can't be read gives a default `String`.
    return text ? String(*text) : String();
}

bool LuaManager::ReplaceBrokenScript(std::string_view moduleName) {
    return HotfixSetting::ReplaceBroken(FileType::Lua, std::string(moduleName) + ".lua");
}

void LuaManager::Destroy() {
    HOT_PATCH(LuaManager, Destroy);
    ManagerBase::Destroy();
    _calls.Clear();
}

void LuaManager::InitLuaDelegate() {
    HOT_PATCH(LuaManager, InitLuaDelegate);
    const Shared<engine::LuaTable> global = _cbus->luaEnv().Global();
    _calls.Bind(*global);
    regLuaCommand("PropertyRegister", LuaCommands::FactoryRegisterBatchCommand);
    LuaDelegatePay::Get(*global);
    LuaDelegateLogin::Get(*global);
}

void LuaManager::UpdateLua() {
    HOT_PATCH(LuaManager, UpdateLua);
    if (!GameSwitch_LuaUpdate) return;
    const engine::Clock& clock = engine::Clock::Get();
    LuaUpdate.CallIfBound(static_cast<float>(clock.RealtimeSinceStartup()), clock.DeltaTime());
}

void LuaManager::regLuaCommand(std::string_view cmd, Command callback) {
    HOT_PATCH(LuaManager, regLuaCommand, cmd, callback);
    // Assignment replaces an earlier command of the same name, so `InitLuaDelegate` can run again
    // after a reload.
    luaCommandDic[std::string(cmd)] = std::move(callback);
}

void LuaManager::ExecuteLuaCommand(std::string_view cmd, const Value& args) {
    HOT_PATCH(LuaManager, ExecuteLuaCommand, cmd, args);
    const auto found = luaCommandDic.find(std::string(cmd));
    if (found == luaCommandDic.end()) return;
    const Command command = found->second;  // a copy, since the command may replace itself
    command(cmd, args);
}

// The bus is checked first, so `UpdateLua` below may be called before there is one and then does
// nothing.
LuaManager* LuaMgrHelper::GetMgr() { return CBus::HasInstance() ? &CBus::Instance().Get<LuaManager>() : nullptr; }

void LuaMgrHelper::UpdateLua() {
    if (LuaManager* manager = GetMgr()) manager->UpdateLua();
}

}  // namespace rail
