#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string_view>

#include "base/object/object.h"
#include "base/object/shared.h"
#include "base/text/string.h"
#include "resources/loading/res_type.h"

namespace rail {

class PreloadOrder;
class ResKey;

namespace engine {
class SpriteAtlas;
}

using PreloadOrders = std::span<const Shared<PreloadOrder>>;
using ProvideAtlas = std::function<void(engine::SpriteAtlas& atlas)>;

// The resource manager's backend.
class IResLoader : public Object {
public:
    virtual void InitParams() {}
    virtual void Clear() {}
    virtual void Destroy() {}

    // Returns null if not found. Guide files are in the bundles of the initial download.
    virtual Object* GetRes(std::string_view path, const Class& type, const ResKey& gcKey, bool isGuideFile) = 0;
    virtual void UnloadRes(std::string_view resPath, ResType resType, const ResKey& andReleaseGCKey,
                           bool isGuideFile) = 0;
    virtual void BatchRelease(bool gcNow, bool weakGCKeysOnly, std::string_view prefix) = 0;
    virtual void SetWhiteList(std::span<const String> list, std::string_view key) = 0;
    virtual void ClearWhiteList(std::string_view key) = 0;
    virtual void OnAtlasRequested(std::string_view name, const ProvideAtlas& callback) = 0;
    virtual void OnLogin() {}

    virtual void PrewarmSyn(PreloadOrders prewarmList) = 0;
    virtual void AddPreload(const Shared<PreloadOrder>& order) = 0;
    virtual void AddPreloadList(PreloadOrders preloadList) = 0;
    virtual void StartPreloadQueue(std::int32_t numThreads) = 0;
    virtual void StopPreload(bool clearQueue) = 0;

    // The number of assets requested in the last fixed step with any requests; 0 if that was two or more steps ago.
    virtual std::int32_t debug_numGetResInFrame() const { return 0; }
};

}  // namespace rail
