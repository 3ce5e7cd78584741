#pragma once

#include <optional>
#include <string>

#include "resources/loading/atlas_dictionary.h"
#include "resources/loading/res_loader.h"

namespace rail {

// The loader for offline development without bundles. It only finds source files: loading throws, and preloading logs a
// warning, so check the loader's class before preloading.
class ResLoaderEditor final : public IResLoader {
public:
    ResLoaderEditor();

    Object* GetRes(std::string_view path, const Class& type, const ResKey& gcKey, bool isGuideFile) override;
    void OnAtlasRequested(std::string_view name, const ProvideAtlas& callback) override;
    void AddPreload(const Shared<PreloadOrder>& order) override;
    void AddPreloadList(PreloadOrders preloadList) override;

    void UnloadRes(std::string_view, ResType, const ResKey&, bool) override {}
    void BatchRelease(bool, bool, std::string_view) override {}
    void SetWhiteList(std::span<const String>, std::string_view) override {}
    void ClearWhiteList(std::string_view) override {}
    void PrewarmSyn(PreloadOrders) override {}
    void StartPreloadQueue(std::int32_t) override {}
    void StopPreload(bool) override {}

    // Returns an asset's source path in the project, with its type's extension. `type` matters only for `AssetBundle`.
    static std::string GetFinalPath(std::string_view path, const Class* type, ResType resType);

private:
    std::optional<AtlasDictionary> _atlasDic;
};

}  // namespace rail
