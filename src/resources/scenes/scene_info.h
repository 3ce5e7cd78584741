#pragma once

#include <cstdint>
#include <functional>
#include <string_view>

#include "base/object/ref.h"
#include "base/text/string.h"
#include "engine/scene/scene_manager.h"
#include "framework/pools/entities_pool.h"

namespace rail {

class SceneInfo;

enum class ScenePhysicsMode : std::int32_t { None, Physics2D, Physics3D };
enum class SceneUnloadOptions : std::int32_t { None, UnloadAllEmbeddedSceneObjects };
enum class SceneLoadStatus : std::int32_t { Ok = 0, UnloadFailed = 20, LoadFailed = 21 };

using SceneLoaded = std::function<void(SceneLoadStatus iStatus, SceneInfo& iSceneInfo)>;
using SceneUnloaded = std::function<void(SceneLoadStatus iStatus, SceneInfo& iSceneInfo)>;
using SceneLoadProgress = std::function<void(SceneInfo& iSceneInfo, float iProgress)>;
using ScenePreLoad = std::function<void(SceneInfo& iSceneInfo)>;

// How a scene is to be loaded, and what becomes of it.
struct SceneLoadOptions {
    engine::LoadMode mode = engine::LoadMode::Single;
    bool activate = true;
    bool remains = false;  // scenes that are added later don't replace it
    // Only kept: the engine frees a scene with all that it embeds, and has one physics for all of them.
    SceneUnloadOptions unload = SceneUnloadOptions::None;
    ScenePhysicsMode physics = ScenePhysicsMode::None;
};

// What the scene pool knows of a scene that is loaded or on its way.
class SceneInfo final : public Object, public IPoolElement {
public:
    void SetLoadInfo(std::string_view iSceneName, const SceneLoadOptions& iOptions);
    void UpdateScene(engine::Scene& iTarget);
    void Clear() override;

    bool Valid() const { return Target || BuildIndex >= 0 || !Path.IsNullOrEmpty() || !SceneName.IsNullOrEmpty(); }
    bool IsActive() const { return Valid() && Options.activate && isEngineActive; }
    // By build index when the scene has one, else by path, else by name.
    bool IsOf(const engine::Scene& scene) const;

    std::int32_t BuildIndex = -1;
    String SceneName;
    String Path;
    SceneLoadOptions Options;
    bool isEngineActive = false;
    Ref<engine::Scene> Target;  // none until it is loaded
    SceneLoaded OnLoaded;
    SceneUnloaded OnUnLoaded;
};

}  // namespace rail
