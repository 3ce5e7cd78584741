#include "framework/settings/utils_sassets.h"

#include <filesystem>

#include "base/registry/class.h"
#include "base/text/format.h"
#include "engine/assets/resources.h"
#include "engine/assets/text_asset.h"
#include "engine/log/log.h"
#include "engine/platform/files.h"
#include "framework/io/text_encoding.h"
#include "framework/io/utils_io.h"
#include "framework/io/utils_json.h"

namespace rail {

using engine::Log;

std::string UtilsSAssets::GetAssetPath(bool iEditor) {
    return iEditor ? "Assets/Editor/Resources/SAssets" : std::string(AssetDataDir);
}

std::string UtilsSAssets::GetAssetPath(const Class& iType, bool iEditor) {
    return GetAssetPath(iEditor) + "/" + std::string(iType.ShortName()) + ".asset";
}

Object* UtilsSAssets::LoadAssetSync(const Class& iType) {
    const std::string path = GetAssetPath(iType, false);
    String resource;
    UtilsIo::ConvertToResourcesPath(path, resource);
    Object* loaded = engine::Resources::Load(resource, &iType);
    if (loaded == nullptr) Log::Error("UtilsAsset::LoadAssetSync():Resources.Load() Failed!(Path:" + path + ")");
    return loaded;
}

String UtilsSAssets::GetAssetFileDir(const std::string& iDir, bool iExistVerify, bool iFullPath) {
    const std::string dir = !iDir.empty() ? iDir
                            : iFullPath   ? UtilsIo::AppRootDir() + "/" + std::string(AssetDataDir)
                                          : std::string(AssetDataDir);
    return iExistVerify && !UtilsIo::CheckAndCreateDirByFullDir(dir) ? String() : String(dir);
}

String UtilsSAssets::LoadTextFile(const std::string& iFilePath) {
    if (!std::filesystem::is_regular_file(iFilePath)) {
        Log::Warning(Format("UtilsAsset::ImportByLoadFile():File not exist!!!(File:{0})", iFilePath));
        return nullptr;
    }
    Log::Info("UtilsAsset::ImportByLoadFile(): <- " + iFilePath);
    return TextEncoding::ReadWhole(engine::Files::Read(iFilePath));
}

bool UtilsSAssets::ImportFromJsonByPathSync(const std::string& iPath, JsonData& oJson) {
    String asset, resource;
    if (!UtilsIo::IsAssetPath(iPath, asset) || !UtilsIo::ConvertToResourcesPath(iPath, resource))
        return ImportFromJsonSync(LoadTextFile(iPath), oJson);
    const auto* text = engine::Resources::Load<engine::TextAsset>(resource);
    return text != nullptr && ImportFromJsonSync(text->Text(), oJson);
}

bool UtilsSAssets::ImportFromJsonSync(const String& iContext, JsonData& oJson) {
    if (iContext.IsNullOrEmpty()) return false;
    UtilsJson::Read(iContext, oJson);
    return true;
}

String UtilsSAssets::ExportToJsonSync(const JsonData& iJson, const std::string& iPath) {
    if (iPath.empty()) return nullptr;
    const String dir = UtilsIo::GetFileDirByPath(iPath);
    if (!dir.IsNullOrEmpty() && !UtilsIo::CheckAndCreateDirByFullDir(dir.Str())) {
        Log::Error(Format("ExportToJsonSync():UtilsIo.CheckAndCreateDirByFullDir() Failed!(Dir:{0})", dir));
        return nullptr;
    }
    const String json = iJson.ToString();
    if (!json.IsNullOrEmpty() && UtilsIo::WriteTxtFile(iPath, json))
        Log::Info(Format("UtilsAsset::ExportSync(). -> Path:{0} \n  Data：{1}", iPath, json));
    return iPath;
}

}  // namespace rail
