// How `PatchManager` loads code modules.
#include <algorithm>
#include <filesystem>
#include <map>

#include "base/registry/class.h"
#include "base/text/format.h"
#include "base/text/path.h"
#include "base/value/conversion.h"
#include "engine/log/log.h"
#include "engine/platform/application.h"
#include "engine/platform/code_modules.h"
#include "engine/platform/files.h"
#include "framework/encryption/signature.h"
#include "online/hotpatch/patch_manager.h"
#include "online/hotpatch/patch_package.h"
#include "script/files/file.h"

namespace rail::online {

using engine::Log;

namespace {

// The bytes must have been verified. A module stays loaded, and its classes can't be registered twice, so the same
// bytes give the same classes again.
Shared<PatchModule> LoadVerifiedModule(std::string_view bytes, std::string_view name) {
    static std::map<std::string, std::vector<const Class*>> loaded;  // by digest
    const std::string digest = Sha256(bytes);
    if (!loaded.contains(digest)) {
        loaded.emplace(digest, engine::CodeModules::Load(bytes, [](std::string_view) { return true; }));
    }
    const auto module = MakeShared<PatchModule>();
    module->name = name;
    module->classes = loaded[digest];
    return module;
}

[[noreturn]] void ThrowUnsigned(std::string_view name) {
    throw InvalidOperationException(Format("{0} has no valid signature", name));
}

std::string_view VerifiedModuleBytes(const as3r::ByteArray& bytes) {
    const std::optional<std::string_view> body = VerifiedPart(bytes.Bytes());
    if (!body) ThrowUnsigned("the module");
    return *body;
}

std::string ModulePathOf(const Value& source) {
    if (const auto* file = dynamic_cast<const as3r::File*>(source.GetObject())) return file->nativePath().Str();
    const std::string path(source.TextView());
    if (path.empty()) return {};
    if (path.find(':') != std::string::npos) return as3r::File::getTrueUrl(path);
    return engine::Application::Get().persistentDataPath + "/" + path;
}

}  // namespace

const Class* PatchModule::FindClass(std::string_view fullName) const {
    const auto found = std::ranges::find(classes, fullName, &Class::Name);
    return found == classes.end() ? nullptr : *found;
}

Shared<PatchModule> PatchManager::LoadDll(const std::string& path, const String& symbolPath) {
    UseModuleFile(path, symbolPath, Origin::Outside);
    return dll;
}

Shared<PatchModule> PatchManager::LoadDllBytes(const as3r::ByteArray& bytes, const as3r::ByteArray*) {
    try {
        UseModule(VerifiedModuleBytes(bytes), "bytes");
    } catch (const Exception& error) {
        Log::Error("BDHU::加载DLL bytes出错" + error.Message());
    }
    return dll;
}

bool PatchManager::TrySetDll(const Value& source) {
    if (const auto* bytes = dynamic_cast<const as3r::ByteArray*>(source.GetObject())) {
        LoadVerifiedModule(VerifiedModuleBytes(*bytes), "bytes");
        return true;
    }
    const std::string path = ModulePathOf(source);
    const std::optional<std::string> bytes = path.empty() ? std::nullopt : engine::Files::Find(path);
    if (!bytes) return false;
    if (!IsSignedFile(path, *bytes)) ThrowUnsigned(path);
    LoadVerifiedModule(*bytes, FileNameOf(path));
    return true;
}

void PatchManager::SetDLL(const Value& source) {
    if (source.IsNull()) throw Exception("BDHU::设置DLL失败: null");
    if (!TrySetDll(source)) throw Exception(Format("BDHU::设置DLL失败:{0}", TextOf(source)));
}

void PatchManager::UseModule(std::string_view bytes, std::string_view name) {
    try {
        dll = LoadVerifiedModule(bytes, name);
    } catch (const Exception& error) {
        Log::Error("BDHU::加载DLL bytes出错" + error.Message());
    }
}

// A debugger finds the symbols by itself, so they are only reported.
void PatchManager::UseModuleFile(const std::string& path, const String& symbolPath, Origin origin) {
    try {
        const std::string bytes = engine::Files::Read(path);
        if (origin == Origin::Outside && !IsSignedFile(path, bytes)) ThrowUnsigned(path);
        dll = LoadVerifiedModule(bytes, FileNameOf(path));
        std::error_code ignored;
        Log::Warning(Format("BDHU::已加载外部Assembly：{0}，pdb={1}", dll->name,
                            std::filesystem::is_regular_file(symbolPath.View(), ignored)));
    } catch (const Exception& error) {
        Log::Error(Format("BDHU::加载DLL:{0}出错{1}\n{2}", path, error.Message(), error.Trace()));
    }
}

}  // namespace rail::online
