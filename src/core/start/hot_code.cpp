#include "core/start/hot_code.h"

#include <optional>
#include <string>

#include "base/error/exception.h"
#include "base/registry/class_registry.h"
#include "core/files/file_tool.h"
#include "core/settings/game_setting.h"
#include "core/util/one_instance.h"
#include "engine/log/log.h"
#include "engine/platform/code_modules.h"
#include "framework/encryption/signature.h"
#include "framework/io/base64.h"

namespace rail {

using engine::Log;

namespace {

constexpr std::string_view mainClass = "HotUpdateMain";

struct Loaded {
    Value main;  // kept for the whole run
};

// What isn't there is no fault; what is there but can't be trusted or loaded is an error line.
bool LoadModule(const std::string& path) {
    const std::optional<std::string> code = FileTool::Read(path);
    if (!code) return false;
    const auto isTrusted = [&](std::string_view bytes) {
        const std::optional<std::string> signature = FileTool::Read(path + ".sig");
        const String& key = GameSetting::Instance().hotCodeKey;
        return signature && !key.IsNullOrEmpty() && IsSignedBy(DecodeBase64(key), bytes, *signature);
    };
    try {
        engine::CodeModules::Load(*code, isTrusted);
        return true;
    } catch (const Exception& error) {
        Log::Error(path + " isn't loaded: " + error.Message());
        return false;
    }
}

void CallIfThere(const Value& object, std::string_view method) {
    const Class& type = object.GetObject()->GetClass();
    if (!type.FindMethods(method).empty()) type.Call(object.GetObject(), method, {});
}

}  // namespace

void HotCode::Apply() {
    if (OneInstance<Loaded>::Find() != nullptr) return;
    Value& main = OneInstance<Loaded>::Get().main;
    // A program that was built with the code in it has started it already.
    if (ClassRegistry::Get().Find(mainClass) != nullptr) return;

    const std::string folder = GameSetting::Instance().GetPatchPath().Str() + "/Patch/Scripts/";
    LoadModule(folder + "HotPlugins.dll.bytes");
    if (!LoadModule(folder + "HotUpdate.dll.bytes")) return;
    const Class* type = ClassRegistry::Get().Find(mainClass);
    if (type == nullptr) {
        Log::Error("!!!创建hotUpdateDll主类失败!!!: " + std::string(mainClass));
        return;
    }
    main = type->Make({});
    CallIfThere(main, "Awake");
    CallIfThere(main, "Start");
}

}  // namespace rail
