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
class ScenePool;
class Value;

namespace engine {
class GameObject;
class LuaEnvironment;
}  // namespace engine

// The steps of logging out. They concern every floor, so the application implements them.
class PlaySession {
public:
    virtual ~PlaySession() = default;
    virtual void ForgetAccount(bool withAccountList) = 0;
    virtual void ReturnToLogin() = 0;
    virtual void ResetInstallation() = 0;  // then quits
};

// The component bus: owns every manager and factory, and is how they find each other by name instead
// of holding on to one another across scenes. For the main thread only.
//
// Look peers up when a scene starts, in `InitParams`, not in each step.
class CBus : public Object {
public:
    static CBus& Instance();  // made on first use
    static bool HasInstance();

    using OperationType = Enum_System::OperationType;

    // What was registered under the name before keeps its place in the order, but isn't destroyed.
    void RegManager(std::string_view name, std::unique_ptr<ManagerBase> manager,
                    OperationType operation = OperationType::Clear);
    void RegFactory(std::string_view name, std::unique_ptr<FactoryBase> factory,
                    OperationType operation = OperationType::Clear);
    void RegFactoryOutside(std::string_view name, std::string_view nameCN, std::int32_t id);
    void RegFactoryProperties();

    // A name that isn't registered throws, unless null is allowed.
    ManagerBase* GetManager(std::string_view name, bool allowNull = false) const;
    FactoryBase* GetFactory(std::string_view name, bool disableAutoLoad = false, bool allowNull = false) const;
    bool HasFactory(std::string_view name) const;
    std::size_t ManagerCount() const { return _managerDic.Size(); }
    template <class T>
    T& Get(std::string_view name) const {  // the manager of that name and class
        T* manager = dynamic_cast<T*>(GetManager(name));
        if (manager == nullptr) ThrowOtherClass(name);
        return *manager;
    }
    template <class T>
    T* Find(std::string_view name) const {  // null when missing or of another class
        return dynamic_cast<T*>(GetManager(name, true));
    }
    CABase* GetCA(std::int32_t metaId) const;

    void InitParams();  // every factory's, then every manager's
    void Update();      // each fixed step, also while the game is paused
    // Applies each entry's change-scene operation, once until the next `InitParams`.
    void Clear();
    void Destroy();  // the next use of `Instance` makes a new bus

    [[noreturn]] static void ThrowException(std::string_view msg);
    static void ShowError(std::string_view msg);  // only logs; the error display makes a report of it
    bool errored() const;
    void ExecuteLuaCommand(std::string_view cmd, const Value& args) const;  // the Lua manager's

    // Changing scenes, see scene_switch.cpp. The next scene runs `action` in place of opening its default
    // panel, or `defaultUIAction` after that.
    using SceneCallback = std::function<void(engine::Scene& scene, engine::LoadMode mode)>;
    void ChangeScene(std::string_view sceneName, std::function<void()> action = {},
                     std::function<void()> defaultUIAction = {}, SceneCallback afterSceneLoaded = {},
                     bool iRemains = false);
    void AddScene(std::string_view sceneName, bool isAsync, SceneCallback afterSceneLoaded = {},
                  bool isSetActiveScene = false, bool iRemains = false);
    void RemoveScene(std::string_view sceneName);  // and its bundle
    // The options are for engines that may keep what a scene embeds; ours never does.
    void RemoveSceneAsync(std::string_view iSceneName, SceneUnloaded iOnUnloaded = {},
                          SceneUnloadOptions iUnloadOptions = SceneUnloadOptions::None);
    void RemoveAllRemainsScenes(SceneUnloadOptions iUnloadOptions = SceneUnloadOptions::None);
    void ResetAllRemainsScenes();
    // What both ways to load come to, without the callback that waits for the scene, its progress on the loading
    // screen and the release of its bundle.
    void SwitchSceneAsync(std::string_view iSceneName, const SceneLoadOptions& options, SceneLoaded iOnLoaded,
                          SceneLoadProgress iOnProgressed = {}, SceneUnloaded iOnUnloaded = {});
    void SwitchSceneSync(std::string_view iSceneName, const SceneLoadOptions& options, const SceneLoaded& iOnLoaded,
                         SceneUnloaded iOnUnloaded = {});
    // The callback that waits for a scene: one for each name, called once. False for no name, or for none to keep or
    // to remove.
    bool SaveSceneLoadedCallback(std::string_view iSceneName, SceneCallback iOnLoaded);
    SceneCallback GetSceneLoadedCallback(std::string_view iSceneName) const;
    bool RemoveSceneLoadedCallback(std::string_view iSceneName);
    // For those who load a scene by the engine alone: does for the scene asked for last what the bus does else.
    void AfterSceneLoaded(engine::Scene& scene, engine::LoadMode loadSceneMode);
    static String GetSceneInfo(std::string_view sceneName);  // where its bundle is; null for an unknown scene
    bool IsInBattleScene() const { return currentScene == "Battle" || currentScene == "BattleMain"; }

    // Ending a stretch of play, see session_end.cpp.
    void Logout(std::int32_t index);  // 1 forgets the account list too
    void NewLogout();                 // keeps the account's preferences
    void Restore();                   // to the state of the first start, then quits
    void ShowErrorReport();           // the first pending one, once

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
    Ref<engine::GameObject> mainGO;  // the entry behaviour's object, which survives every scene change
    bool isOldBGUnloaded = false;    // the battle's old background scene is gone
    bool isBattleReStart = false;
    bool IsClearing = false;
    bool IsDestroying = false;
    std::int32_t produceIndex = 0;  // products made since the last fixed step's `Update`

private:
    CBus();
    ~CBus() override;
    void Init();
    [[noreturn]] static void ThrowOtherClass(std::string_view name);

    friend struct std::default_delete<CBus>;
    static std::unique_ptr<CBus> _instance;

    void SwitchScene(std::string_view sceneName, const SceneLoadOptions& options, bool isAsync);
    void PrepareSwitch(std::string_view sceneName);
    void ScenePreLoad(const SceneInfo& info, const String& leftScene);
    void OnSceneLoaded(SceneLoadStatus status, SceneInfo& info);
    void OnSceneLoadProgress(SceneInfo& info, float progress);
    void CallWaitingFor(engine::Scene& scene, engine::LoadMode mode);
    void ReleaseBundleOf(std::string_view sceneName) const;

    std::unique_ptr<engine::LuaEnvironment> _luaEnv;
    std::unique_ptr<ScenePool> _scenePool;
    std::unordered_map<std::string, SceneCallback> _afterSceneLoadedCaches;
    String _loadSceneName;  // the scene asked for last
    bool _isSetLoadSceneActive = false;
    OrderedMap<std::string, std::unique_ptr<FactoryBase>> _factoryDic;
    OrderedMap<std::string, std::unique_ptr<ManagerBase>> _managerDic;
    std::vector<std::unique_ptr<Object>> _retired;  // still readable until the bus's next clear has ended
    std::vector<std::string> _factoryNameList;      // by first registration
};

}  // namespace rail
