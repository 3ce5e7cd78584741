/*
 * Polls a script folder and reloads the Lua modules whose write time differs from the one last
 * recorded. The caller must pass the same map of times to each scan, since a file's first sighting
 * only sets its baseline. A changed file's path is turned into a module name for the reload.
 */
#include "core/lua/lua_hot_fix.h"

#include <set>

#include "core/bus/cbus.h"
#include "core/files/hotfix_setting.h"
#include "engine/log/log.h"
#include "engine/lua/environment.h"

namespace rail {

namespace {

// Maps "…/GameRes/Script/UI/Bag/BagView.lua" to "UI/Bag/BagView".
std::string ModuleOf(std::string path) {
    const std::string folder = HotfixSetting::Instance().GetFilePathInEditor(FileType::Lua, "");
    if (path.starts_with(folder)) path.erase(0, folder.size());
    return path.ends_with(".lua") ? path.substr(0, path.size() - 4) : path;
}

void Reload(const std::string& module) {
    engine::Log::Error(module + "脚本热更新");
    engine::LuaEnvironment& scripts = CBus::Instance().luaEnv();
    // `require` returns a loaded module from its cache, so without this step the old code would
    // stay.
    scripts.Forget(module);
    scripts.Require(module);
}

}  // namespace

void LuaHotFix::Director(const std::string& dir, WriteTimes& list) {
    std::set<std::filesystem::path> files, folders;
    for (const auto& entry : std::filesystem::directory_iterator(dir)) {
        (entry.is_directory() ? folders : files).insert(entry.path());
    }
    for (const std::filesystem::path& file : files) {
        if (!file.filename().string().ends_with("lua")) continue;
        const auto written = std::filesystem::last_write_time(file);
        // `try_emplace` keeps an existing time. A file recorded at 10:00 and saved at 10:05 still
        // yields 10:00 here and is reloaded; 10:05 is stored once that has returned.
        const auto [known, isNew] = list.try_emplace(file.string(), written);
        if (isNew || known->second == written) continue;
        Reload(ModuleOf(file.string()));
        known->second = written;
    }
    for (const std::filesystem::path& folder : folders) Director(folder.string(), list);
}

}  // namespace rail
