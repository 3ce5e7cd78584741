#include "app/start/hot_code.h"

#include <optional>
#include <string>

#include "base/error/exception.h"
#include "base/registry/class_registry.h"
#include "core/files/file_tool.h"
#include "core/files/hotfix_setting.h"
#include "core/files/installed_files.h"
#include "core/util/one_instance.h"
#include "engine/log/log.h"
#include "engine/platform/code_modules.h"

namespace rail {

using engine::Log;

namespace {

constexpr std::string_view mainClass = "HotUpdateMain";

struct Loaded {
    Value main;  // kept for the whole run
};

void Note(const std::string& text) {
    if (HotCode::logSwitch_hotUpdate) Log::Error(text);
}

// A module that exists but is untrusted or fails to load is always logged as an error.
bool LoadModule(std::string_view file, const char* missing) {
    const std::string path = HotfixSetting::Instance().localPatchPath_l.Str().append(file);
    const std::optional<std::string> code = FileTool::Read(path);
    if (!code) {
        Note(missing + path);
        return false;
    }
    try {
        InstalledFiles& installed = InstalledFiles::Get();
        engine::CodeModules::Load(*code, [&](std::string_view bytes) {
            return installed.CheckFile(std::string(file)) && installed.Matches(file, bytes);
        });
        return true;
    } catch (const Exception& error) {
        Log::Error(path + " isn't loaded: " + error.Message());
        return false;
    }
}

void CallIfDefined(const Value& object, std::string_view method) {
    const Class& type = object.GetObject()->GetClass();
    if (!type.FindMethods(method).empty()) type.Call(object.GetObject(), method, {});
}

// Returns the main object of the hot-update code, or null.
Value LoadDlls() {
    // If the code is compiled into the program, it has already started.
    if (ClassRegistry::Get().Find(mainClass) != nullptr) return {};

    LoadModule("Scripts/HotPlugins.dll.bytes", "!!!未找到hotPluginsDll文件!!!: ");
    if (!LoadModule("Scripts/HotUpdate.dll.bytes", "!!!未找到hotUpdateDll文件!!!: ")) return {};
    try {
        return ClassRegistry::Get().Get(mainClass).Make({});
    } catch (const Exception& error) {
        Note("!!!创建hotUpdateDll主类失败!!!: " + std::string(mainClass) + ", " + error.Message());
        return {};
    }
}

// The game starts even if its patch fails.
void StartMain(const Value& main) {
    try {
        CallIfDefined(main, "Awake");
        CallIfDefined(main, "Start");
    } catch (const std::exception& error) {
        Log::Error(std::string(mainClass) + " failed to start: " + error.what());
    }
}

}  // namespace

void HotCode::ApplyHotUpdateDlls() {
    if (OneInstance<Loaded>::Find() != nullptr) return;
    Value& main = OneInstance<Loaded>::Get().main;
    main = LoadDlls();
    if (!main.IsNull()) StartMain(main);
}

}  // namespace rail
