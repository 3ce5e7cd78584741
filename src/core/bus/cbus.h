#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "base/containers/ordered_map.h"
#include "base/object/object.h"
#include "base/object/ref.h"
#include "base/text/string.h"
#include "data/framework/manager_base.h"
#include "resources/scenes/scene_info.h"

namespace rail {

class CABase;
class FactoryBase;
class GameSetting;
class SceneBase;
class ScenePool;
class Value;

namespace engine {
class GameObject;
class LuaEnvironment;
}  // namespace engine

// The steps of logging out. They involve every room, so the application implements them.
class PlaySession {
public:
    virtual ~PlaySession() = default;
    virtual void ForgetAccount(bool withAccountList) = 0;
    virtual void ReturnToLogin() = 0;
    virtual void ResetInstallation() = 0;  // then quits
};

// The component bus owns all managers and factories. They find each other through it instead of keeping pointers across
// scenes: a manager, or an interface that one implements, by the name that its class states as `busName`. Main thread
// only.
//
// Look peers up at scene start, in `InitParams`, not in every step.
class CBus : public Object {
public:
    static CBus& Instance();  // created on first use
    static bool HasInstance();

    using OperationType = Enum_System::OperationType;

    // Re-registering a name keeps its position in the order. The previous manager is not destroyed.
    void RegManager(std::string_view name, std::unique_ptr<ManagerBase> manager,
                    OperationType operation = OperationType::Clear);
    template <class T>
    void RegManager(std::unique_ptr<T> manager, OperationType operation = OperationType::Clear) {
        RegManager(T::busName, std::move(manager), operation);
    }
    void RegFactory(std::string_view name, std::unique_ptr<FactoryBase> factory,
                    OperationType operation = OperationType::Clear);
    void RegFactoryOutside(std::string_view name, std::string_view nameCN, std::int32_t id);
    void RegFactoryProperties();

    // Throw for an unknown name unless `allowNull` is set. `disableAutoLoad` has no effect.
    ManagerBase* GetManager(std::string_view name, bool allowNull = false) const;
    FactoryBase* GetFactory(std::string_view name, bool disableAutoLoad = false, bool allowNull = false) const;
    // Return null for an unknown name.
    ManagerBase* FindManager(std::string_view name) const { return GetManager(name, true); }
    FactoryBase* FindFactory(std::string_view name) const { return GetFactory(name, false, true); }
    bool HasFactory(std::string_view name) const;
    std::size_t ManagerCount() const { return _managerDic.Size(); }
    std::vector<std::string> ManagerNames() const;  // in order of first registration
    template <class T>
    T& Get(std::string_view name = T::busName) const {  // throws if missing or of another class
        T* manager = dynamic_cast<T*>(GetManager(name));
        if (manager == nullptr) ThrowWrongClass(name);
        return *manager;
    }
    template <class T>
    T* Find(std::string_view name = T::busName) const {  // null when missing or of another class
        return dynamic_cast<T*>(FindManager(name));
    }
    CABase* GetCA(std::int32_t metaId) const;

    void InitParams();  // all factories first, then all managers
    void Update();      // every fixed step, even while paused
    // Applies each entry's scene-change operation. Runs at most once until the next `InitParams`.
    void Clear();
    void Destroy();  // the next `Instance` call creates a new bus

    [[noreturn]] static void ThrowException(std::string_view msg);
    static void ShowError(std::string_view msg);  // only logs; the error display turns that into a report
    bool errored() const;
    void ExecuteLuaCommand(std::string_view cmd, const Value& args) const;  // forwards to the Lua manager

    // Scene changes (scene_switch.cpp). The next scene runs `action` instead of opening its default panel, or runs
    // `defaultUIAction` after opening it.
    using SceneCallback = std::function<void(engine::Scene& scene, engine::LoadMode mode)>;
    void ChangeScene(std::string_view sceneName, std::function<void()> action = {},
                     std::function<void()> defaultUIAction = {}, SceneCallback afterSceneLoaded = {},
                     bool iRemains = false);
    void AddScene(std::string_view sceneName, bool isAsync, SceneCallback afterSceneLoaded = {},
                  bool isSetActiveScene = false, bool iRemains = false);
    struct AddedScene {
        bool isAsync = true;
        bool activate = false;
        bool remains = false;  // not replaced by later additive loads
    };
    void AddScene(std::string_view sceneName, const AddedScene& way, SceneCallback afterSceneLoaded = {}) {
        AddScene(sceneName, way.isAsync, std::move(afterSceneLoaded), way.activate, way.remains);
    }
    void RemoveScene(std::string_view sceneName);  // also releases its bundle
    // The options are ignored: our engine always frees a scene's embedded objects.
    void RemoveSceneAsync(std::string_view iSceneName, SceneUnloaded iOnUnloaded = {},
                          SceneUnloadOptions iUnloadOptions = SceneUnloadOptions::None);
    void ReleaseBundleOf(std::string_view sceneName) const;  // of a scene that has been removed
    void RemoveAllRemainsScenes(SceneUnloadOptions iUnloadOptions = SceneUnloadOptions::None);
    void ResetAllRemainsScenes();
    // The common part of both ways to load a scene. It doesn't handle the loaded callback, the loading screen's
    // progress or releasing the bundle.
    void SwitchSceneAsync(std::string_view iSceneName, const SceneLoadOptions& options, SceneLoaded iOnLoaded,
                          SceneLoadProgress iOnProgressed = {}, SceneUnloaded iOnUnloaded = {});
    void SwitchSceneSync(std::string_view iSceneName, const SceneLoadOptions& options, const SceneLoaded& iOnLoaded,
                         SceneUnloaded iOnUnloaded = {});
    // One-shot callbacks for loaded scenes, one per scene name. Return false for an empty name or a missing callback.
    bool SaveSceneLoadedCallback(std::string_view iSceneName, SceneCallback iOnLoaded);
    SceneCallback GetSceneLoadedCallback(std::string_view iSceneName) const;
    bool RemoveSceneLoadedCallback(std::string_view iSceneName);
    // For callers that load a scene directly through the engine: runs the bus's post-load work for the last requested
    // scene.
    void AfterSceneLoaded(engine::Scene& scene, engine::LoadMode loadSceneMode);
    static String GetSceneInfo(std::string_view sceneName);  // the bundle path; null for an unknown scene
    bool IsInBattleScene() const { return currentScene == "Battle" || currentScene == "BattleMain"; }

    // Ending a stretch of play, see session_end.cpp.
    void Logout(std::int32_t index);  // 1 also clears the account list
    void NewLogout();                 // keeps the account's preferences
    void Restore();                   // resets to a fresh install, then quits
    void ShowErrorReport();           // shows the first pending report, once

    std::int32_t currentFrame() const;
    std::int32_t synFrame() const;
    static GameSetting& gameSetting();
    engine::LuaEnvironment& luaEnv() const { return *_luaEnv; }
    ScenePool& scenePool() const { return *_scenePool; }
    const std::vector<std::string>& factoryNameList() const { return _factoryNameList; }

    std::unique_ptr<PlaySession> session;  // set when the game starts
    String currentScene;
    std::function<void()> callbackChangeSence;
    std::function<void()> callbackChangeSenceDefaultPanel;
    Ref<engine::GameObject> mainGO;  // the entry behaviour's object; survives scene changes
    bool isOldBGUnloaded = false;    // the battle's previous background scene is unloaded
    bool isBattleReStart = false;
    bool IsClearing = false;
    bool IsDestroying = false;
    std::int32_t produceIndex = 0;  // products created since the last `Update`

private:
    CBus();
    ~CBus() override;
    void Init();
    [[noreturn]] static void ThrowWrongClass(std::string_view name);

    friend struct std::default_delete<CBus>;
    static std::unique_ptr<CBus> _instance;

    void SwitchScene(std::string_view sceneName, const SceneLoadOptions& options, bool isAsync);
    void PrepareSwitch(std::string_view sceneName);
    void ScenePreLoad(const SceneInfo& info, const String& leftScene);
    void OnSceneLoaded(SceneLoadStatus status, SceneInfo& info);
    void ReturnToLogin(std::string_view failedScene);
    static SceneBase* FindSceneBehaviour(std::string_view sceneName);
    void OnSceneLoadProgress(SceneInfo& info, float progress);
    void CallSceneLoadedCallback(engine::Scene& scene, engine::LoadMode mode);

    struct SceneActions {
        std::function<void()> insteadOfPanel, afterPanel;
    };
    void SaveSceneActions(std::string_view sceneName, SceneActions actions);

    std::unique_ptr<engine::LuaEnvironment> _luaEnv;
    std::unique_ptr<ScenePool> _scenePool;
    std::unordered_map<std::string, SceneCallback> _afterSceneLoadedCaches;
    std::unordered_map<std::string, SceneActions> _waitingActions;  // for scenes that load after another
    String _loadSceneName;                                          // the last requested scene
    bool _isSetLoadSceneActive = false;
    OrderedMap<std::string, std::unique_ptr<FactoryBase>> _factoryDic;
    OrderedMap<std::string, std::unique_ptr<ManagerBase>> _managerDic;
    std::vector<std::unique_ptr<Object>> _retired;  // kept alive until the end of the next `Clear`
    std::vector<std::string> _factoryNameList;      // in order of first registration
};

}  // namespace rail
