#include "framework/settings/utils_sassets.h"

#include "base/registry/class.h"
#include "engine/assets/resources.h"
#include "engine/log/log.h"
#include "framework/io/utils_io.h"

namespace rail {

std::string UtilsSAssets::GetAssetPath(bool iEditor) {
    return iEditor ? "Assets/Editor/Resources/SAssets" : "Assets/Resources/SAssets";
}

std::string UtilsSAssets::GetAssetPath(const Class& iType, bool iEditor) {
    return GetAssetPath(iEditor) + "/" + std::string(iType.ShortName()) + ".asset";
}

Object* UtilsSAssets::LoadAssetSync(const Class& iType) {
    const std::string path = GetAssetPath(iType, false);
    String resource;
    UtilsIo::ConvertToResourcesPath(path, resource);
    Object* loaded = engine::Resources::Load(resource, &iType);
    if (loaded == nullptr)
        engine::Log::Error("UtilsAsset::LoadAssetSync():Resources.Load() Failed!(Path:" + path + ")");
    return loaded;
}

}  // namespace rail
