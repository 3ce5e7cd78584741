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

// Options for loading and later unloading a scene.
struct SceneLoadOptions {
    engine::LoadMode mode = engine::LoadMode::Single;
    bool activate = true;
    bool remains = false;  // not replaced by later additive loads
    // Stored but unused: the engine always frees a scene's embedded objects, and all scenes share one physics world.
    SceneUnloadOptions unload = SceneUnloadOptions::None;
    ScenePhysicsMode physics = ScenePhysicsMode::None;
};

// The scene pool's state for a loaded or loading scene.
class SceneInfo final : public Object, public IPoolElement {
public:
    void SetLoadInfo(std::string_view iSceneName, const SceneLoadOptions& iOptions);
    void UpdateScene(engine::Scene& iTarget);
    void Clear() override;

    bool Valid() const { return Target || BuildIndex >= 0 || !Path.IsNullOrEmpty() || !SceneName.IsNullOrEmpty(); }
    bool IsActive() const { return Valid() && Options.activate && isEngineActive; }
    // Matches by build index if the scene has one, else by path, else by name.
    bool IsOf(const engine::Scene& scene) const;

    std::int32_t BuildIndex = -1;
    String SceneName;
    String Path;
    SceneLoadOptions Options;
    bool isEngineActive = false;
    Ref<engine::Scene> Target;       // null until loaded
    Shared<engine::SceneLoad> load;  // while it loads
    bool isAbandoned = false;        // a scene change overtook its load
    SceneLoaded OnLoaded;
    SceneUnloaded OnUnLoaded;
};

}  // namespace rail
