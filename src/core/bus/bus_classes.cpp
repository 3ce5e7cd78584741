/*
 * Describes the bus and the services around it to the class registry, so that scripts can use them
 * by name. DescribeBus is the entry point; it first includes the data and scene descriptions, then
 * registers CBus, coroutines, Lua support, events and the frame driver. Where a C++ signature
 * suits scripts it is bound directly. Elsewhere a small adapter stands between, which fixes an
 * event type, creates an object from a class, wraps a callback or bundles loose arguments. The
 * descriptions run at registration, the adapters later, when a script makes the call.
 */
#include "core/bus/bus_classes.h"

#include "base/registry/class_builder.h"
#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "core/events/event_manager.h"
#include "core/events/simple_event_mgr.h"
#include "core/frame/oef.h"
#include "core/lua/lua_commands.h"
#include "core/lua/lua_hot_fix.h"
#include "core/lua/lua_manager.h"
#include "core/routines/coroutine_manager.h"
#include "core/settings/game_setting.h"
#include "data/describe_data.h"
#include "data/framework/factory_base.h"
#include "engine/describe.h"
#include "engine/lua/routine.h"
#include "engine/scene/game_object.h"
#include "resources/scenes/scene_pool.h"
#include "resources/scenes/scenes_classes.h"

namespace rail {

namespace {

// Wraps the script's callable, because EventManager stores EventListener objects and not bare
// callables.
void AddListener(EventManager& events, Enum_Event eventType, const Shared<Callable>& action) {
    events.AddListener(eventType, EventListener(action));
}
// Builds a new EventListener around the callable, so the match can't rest on the listener object
// that AddListener made. A script has to keep the callable it registered in order to remove it.
void RemoveListener(EventManager& events, Enum_Event eventType, const Shared<Callable>& action) {
    events.RemoveListener(eventType, EventListener(action));
}
// Fixes the event type and the operation at compile time. To<Enum_Event::OnPerSecond,
// AddListener>, for example, is a plain function that takes just the manager and the action, which
// is the shape that the methods for a single event need.
template <Enum_Event eventType, void (*change)(EventManager&, Enum_Event, const Shared<Callable>&)>
void To(EventManager& events, const Shared<Callable>& action) {
    change(events, eventType, action);
}

// Null for a name that was never used.
Value CopyOfActionList(SimpleEventMgr& events, std::string_view eventName) {
    // The pointer is tested before it is dereferenced, since an unused name has no list to box.
    const SimpleEventMgr::ActionList* actions = events.GetActionList(eventName);
    return actions == nullptr ? Value() : Convert<SimpleEventMgr::ActionList>::Box(*actions);
}

class SimpleEventHelper {};  // static access to the global dispatcher

void DescribeEvents(ClassRegistry& classes) {
    // The scripts' Broadcast is bound to BroadcastValues, not to the Broadcast that C++ code such
    // as the weather manager calls with typed arguments.
    classes.Add<EventManager, ManagerBase>("EventManager")
        .Method("AddListener", AddListener)
        .Method("RemoveListener", RemoveListener)
        .Method("Broadcast", &EventManager::BroadcastValues)
        .Method("AddOnSecondEvent", To<Enum_Event::OnPerSecond, AddListener>)
        .Method("RemoveOnSecondEvent", To<Enum_Event::OnPerSecond, RemoveListener>)
        .Method("AddOpenPanelEvent", To<Enum_Event::OpenPanel, AddListener>)
        .Method("RemoveOpenPanelEvent", To<Enum_Event::OpenPanel, RemoveListener>);
    classes.Add<SimpleEventMgr>("SimpleEventMgr")
        .StaticProperty("Instance", SimpleEventMgr::Instance)
        .Method("AddListener", &SimpleEventMgr::AddListener)
        .Method("RemoveListener", &SimpleEventMgr::RemoveListener)
        .Method("GetActionList", CopyOfActionList)
        .Method("Dispatch", &SimpleEventMgr::Dispatch);
    // These statics keep no state of their own: they look up SimpleEventMgr::Instance() at the
    // time of the call, so a listener added here is also reached by a Dispatch on the instance
    // itself. The unary plus turns a lambda without captures into a plain function pointer.
    classes.Add<SimpleEventHelper>("SimpleEventHelper")
        .Static("GetInstance", SimpleEventMgr::Instance)
        .Static(
            "AddListener",
            +[](std::string_view eventName, const Shared<Callable>& action) {
                SimpleEventMgr::Instance().AddListener(eventName, action);
            })
        .Static(
            "RemoveListener",
            +[](std::string_view eventName, const Shared<Callable>& action) {
                SimpleEventMgr::Instance().RemoveListener(eventName, action);
            })
        .Static(
            "Dispatch", +[](std::string_view eventName, const Value& args) {
                SimpleEventMgr::Instance().Dispatch(eventName, args);
            });
}

// Scripts pass the class of a manager or factory. The bus owns the instance.
template <class Entry, void (CBus::*add)(std::string_view, std::unique_ptr<Entry>, CBus::OperationType)>
void RegNew(CBus& bus, std::string_view name, const Class& type, CBus::OperationType operation) {
    // Until the type check has passed, this pointer owns the new object, so the exception below
    // also destroys it.
    std::unique_ptr<Object> made = type.Create();
    auto* entry = dynamic_cast<Entry*>(made.get());
    // A class of the wrong kind is refused here, before the bus is touched. A null result of
    // Create would take the same path, as dynamic_cast gives null for null.
    if (entry == nullptr) {
        throw ArgumentException(Format("{0} is not a {1}", type.Name(), ClassIn(slotOf<Entry>).ShortName()));
    }
    // Ownership moves from the Object pointer to an Entry pointer, because a unique_ptr doesn't
    // convert to one of a derived class. Nothing that can throw stands between the two lines, so
    // the object can't leak.
    static_cast<void>(made.release());
    std::unique_ptr<Entry> owned(entry);
    // Set up before it is handed over, so the bus doesn't receive a half-prepared entry. If SetUp
    // throws, the local pointer destroys the entry and nothing is registered.
    owned->SetUp();
    (bus.*add)(name, std::move(owned), operation);
}

// Lets scripts register a per-step callback for any object.
template <void (OEF::*add)(Object& target, StepMethod method)>
void AddStep(OEF& driver, Object& target, const std::function<void()>& method) {
    (driver.*add)(target, {"script", method});
}

// The four ways to add a step differ in the OEF method given to AddStep. Script callbacks share
// the step name "script", so that name doesn't tell them apart.
void DescribeFrame(ClassRegistry& classes) {
    classes.Add<OEFDelayCallUnit>("OEFDelayCallUnit").Field("timer", &OEFDelayCallUnit::timer);
    classes.Add<OEF>("OEF")
        .StaticProperty("Instance", OEF::Instance)
        .Method("Add",
                +[](OEF& driver, Object& target, const std::function<void()>& method, bool /*showWarning*/) {
                    // The fourth argument is accepted so that scripts can pass it, and then
                    // ignored; the list with false makes it optional.
                    AddStep<&OEF::Add>(driver, target, method);
                },
                {false})
        .Method("AddUnscalable", AddStep<&OEF::AddUnscalable>)
        .Method("AddCantPauseLink", AddStep<&OEF::AddCantPauseLink>)
        .Method("AddUpdateLink", AddStep<&OEF::AddUpdateLink>)
        .Method("Remove", &OEF::Remove)
        .Method("DelayCall", &OEF::DelayCall)
        .Method("DelayCanPauseCall", &OEF::DelayCanPauseCall)
        .Method("GetCurrentTarget", &OEF::GetCurrentTarget)
        .ReadOnlyField("debug_lastFixedUpdateTime", &OEF::debug_lastFixedUpdateTime)
        .ReadOnlyField("debug_lastUpdateTime", &OEF::debug_lastUpdateTime)
        .Property("isSysPause", &OEF::IsSysPause, &OEF::SetSysPause)
        .Field("isEffectPause", &OEF::isEffectPause)
        .Field("debug_efficient_oneoff", &OEF::debug_efficient_oneoff)
        .ReadOnlyField("currentFrame", &OEF::currentFrame)
        .ReadOnlyField("synFrame", &OEF::synFrame)
        .ReadOnlyField("renderFrame", &OEF::renderFrame);
}

// Adapts a script callback, which takes pointers, to a signature with references.
template <class Callback, class... Given>
Callback AdaptScriptCallback(const std::function<void(Given...)>& script) {
    // Turns one argument into what the script expects. An engine::Scene& becomes an
    // engine::Scene*, while a LoadMode or an argument that is already a pointer goes through as it
    // is. The pointer is only lent: it lasts no longer than the object that the caller passed.
    const auto lend = [](auto& given) {
        // The constexpr branch is needed because the two returns differ in type; the one not taken
        // plays no part in deducing the lambda's result.
        if constexpr (std::is_convertible_v<decltype(&given), const Object*>)
            return &given;
        else
            return given;
    };
    // An empty script callback must stay empty. Wrapped in the lambda below it would look set to
    // the receiver, and calling it would throw std::bad_function_call.
    if (!script) return {};
    // The script function is captured by copy, because the parameter is a reference and the
    // callback may run long after this call has returned, for instance when an asynchronous load
    // ends.
    return [script, lend](auto&&... given) { script(lend(given)...); };
}
using OnSceneLoaded = std::function<void(engine::Scene*, engine::LoadMode)>;
using OnSceneStatus = std::function<void(SceneLoadStatus, SceneInfo*)>;
using OnSceneProgress = std::function<void(SceneInfo*, float)>;

// Continues the CBus entry that DescribeBus began. The list in braces after a function holds the
// defaults of its last parameters: the four of ChangeScene belong to action, defaultUIAction,
// afterSceneLoaded and iRemains, and sceneName stays required. A new or moved parameter needs its
// list changed with it.
void DescribeSceneSwitch(ClassBuilder<CBus>& bus) {
    bus.ReadOnlyField("currentScene", &CBus::currentScene)
        .Property("scenePool", &CBus::scenePool)
        .Method(
            "ChangeScene",
            +[](CBus& self, std::string_view sceneName, const std::function<void()>& action,
                const std::function<void()>& defaultUIAction, const OnSceneLoaded& afterSceneLoaded, bool iRemains) {
                self.ChangeScene(sceneName, action, defaultUIAction,
                                 AdaptScriptCallback<CBus::SceneCallback>(afterSceneLoaded), iRemains);
            },
            {nullptr, nullptr, nullptr, false})
        .Method("AddScene",
                +[](CBus& self, std::string_view sceneName, bool isAsync, const OnSceneLoaded& afterSceneLoaded,
                    bool isSetActiveScene, bool iRemains) {
                    self.AddScene(sceneName, isAsync, AdaptScriptCallback<CBus::SceneCallback>(afterSceneLoaded),
                                  isSetActiveScene, iRemains);
                },
                {nullptr, false, false})
        .Method(
            "SwitchSceneAsync",
            +[](CBus& self, std::string_view iSceneName, const OnSceneStatus& iOnLoaded, engine::LoadMode iMode,
                bool iActivate, bool iRemains, const OnSceneProgress& iOnProgressed, const OnSceneStatus& iOnUnloaded,
                SceneUnloadOptions iUnloadOptions, ScenePhysicsMode iPhysicsMode) {
                // Scripts pass the five options one by one, and the braces collect them by
                // position, so their order has to follow the options type. The callbacks are
                // reordered too: progress comes before unloading, as in the script's list, but the
                // options now stand ahead of both.
                self.SwitchSceneAsync(iSceneName, {iMode, iActivate, iRemains, iUnloadOptions, iPhysicsMode},
                                      AdaptScriptCallback<SceneLoaded>(iOnLoaded),
                                      AdaptScriptCallback<SceneLoadProgress>(iOnProgressed),
                                      AdaptScriptCallback<SceneUnloaded>(iOnUnloaded));
            },
            {nullptr, nullptr, 0, 0})
        .Method("SwitchSceneSync",
                +[](CBus& self, std::string_view iSceneName, const OnSceneStatus& iOnLoaded, engine::LoadMode iMode,
                    bool iActivate, bool iRemains, const OnSceneStatus& iOnUnloaded, SceneUnloadOptions iUnloadOptions,
                    ScenePhysicsMode iPhysicsMode) {
                    // Unlike the asynchronous variant, this one takes no progress callback.
                    self.SwitchSceneSync(iSceneName, {iMode, iActivate, iRemains, iUnloadOptions, iPhysicsMode},
                                         AdaptScriptCallback<SceneLoaded>(iOnLoaded),
                                         AdaptScriptCallback<SceneUnloaded>(iOnUnloaded));
                },
                {nullptr, 0, 0})
        .Method("RemoveScene", &CBus::RemoveScene)
        .Method("RemoveSceneAsync",
                +[](CBus& self, std::string_view iSceneName, const OnSceneStatus& iOnUnloaded,
                    SceneUnloadOptions iUnloadOptions) {
                    self.RemoveSceneAsync(iSceneName, AdaptScriptCallback<SceneUnloaded>(iOnUnloaded), iUnloadOptions);
                },
                {nullptr, 0})
        .Method("RemoveAllRemainsScenes", &CBus::RemoveAllRemainsScenes, {0})
        .Method("ResetAllRemainsScenes", &CBus::ResetAllRemainsScenes)
        .Method(
            "SaveSceneLoadedCallback",
            +[](CBus& self, std::string_view iSceneName, const OnSceneLoaded& iOnLoaded) {
                // What is stored is the wrapper, not the script's function, so
                // GetSceneLoadedCallback can't give back the object that was saved.
                return self.SaveSceneLoadedCallback(iSceneName, AdaptScriptCallback<CBus::SceneCallback>(iOnLoaded));
            })
        .Method(
            "GetSceneLoadedCallback",
            +[](CBus& self, std::string_view iSceneName) -> OnSceneLoaded {
                // Does the reverse of AdaptScriptCallback: the stored callback takes a Scene
                // reference, while the script gets a function that takes a pointer.
                CBus::SceneCallback waiting = self.GetSceneLoadedCallback(iSceneName);
                // With nothing stored, the script gets an empty function that it can test, and not
                // a wrapper that fails when called.
                if (!waiting) return {};
                // The copy in the capture stays callable after RemoveSceneLoadedCallback. The
                // pointer is dereferenced unchecked, so the script has to pass a real scene.
                return [waiting](engine::Scene* scene, engine::LoadMode mode) { waiting(*scene, mode); };
            })
        .Method("RemoveSceneLoadedCallback", &CBus::RemoveSceneLoadedCallback)
        .Method("AfterSceneLoaded", &CBus::AfterSceneLoaded)
        .Method(
            "GetSceneInfo", +[](CBus&, std::string_view sceneName) { return CBus::GetSceneInfo(sceneName); });
}

// Builds a new map on every call, so entries that a script adds or removes don't reach the bus,
// and a map kept by a script doesn't show factories registered later. In a loop it pays to read it
// once.
Value FactoriesByName(const CBus& bus) {
    auto factories = MakeShared<ValueMap>();
    for (const auto& name : bus.factoryNameList()) factories->items.emplace_back(name, bus.GetFactory(name));
    return factories;
}

}  // namespace

void DescribeBus(ClassRegistry& classes) {
    classes.Include(DescribeData);  // for the manager and factory base classes
    classes.Include(DescribeScenes);
    // The builder is kept in a variable because DescribeSceneSwitch adds the scene methods to the
    // same class entry further down.
    ClassBuilder<CBus> bus = classes.Add<CBus>("CBus");
    // RegManager and RegFactory go through RegNew, because the bus functions take a finished
    // object with its ownership, and a script has just a class to give. ThrowException and
    // ShowError belong to the class and not to an object; their lambdas drop the CBus argument so
    // that scripts can call them on the instance like other methods.
    bus.StaticProperty("Instance", CBus::Instance)
        .StaticProperty("gameSetting", CBus::gameSetting)
        .ReadOnlyField("mainGO", &CBus::mainGO)
        .Field("callbackChangeSence", &CBus::callbackChangeSence)
        .Field("callbackChangeSenceDefaultPanel", &CBus::callbackChangeSenceDefaultPanel)
        .ReadOnlyField("IsDestroying", &CBus::IsDestroying)
        .Property(
            "factoryNameList", +[](const CBus& self) { return self.factoryNameList(); })
        .Method("RegManager", RegNew<ManagerBase, &CBus::RegManager>)
        .Method("RegFactory", RegNew<FactoryBase, &CBus::RegFactory>)
        .Method("GetManager", &CBus::GetManager, {false})
        .Method("GetFactory", &CBus::GetFactory, {false, false})
        .Method("HasFactory", &CBus::HasFactory)
        .Method("GetCA", &CBus::GetCA)
        .Method("RegFactoryOutside", &CBus::RegFactoryOutside)
        .Method("RegFactoryProperties", &CBus::RegFactoryProperties)
        .Method("ExecuteLuaCommand", &CBus::ExecuteLuaCommand)
        .Method("InitParams", &CBus::InitParams)
        .Method("Clear", &CBus::Clear)
        .ReadOnlyField("IsClearing", &CBus::IsClearing)
        .Property("FactoryDic", FactoriesByName)
        .Method(
            "GetFactoryDic", +[](CBus& self) { return FactoriesByName(self); })
        .Property("errored", &CBus::errored)
        .Property("currentFrame", &CBus::currentFrame)
        .Property("synFrame", &CBus::synFrame)
        .Method("Logout", &CBus::Logout)
        .Method("NewLogout", &CBus::NewLogout)
        .Method("Restore", &CBus::Restore)
        .Method("ShowErrorReport", &CBus::ShowErrorReport)
        .Method(
            "ThrowException", +[](CBus&, std::string_view msg) { CBus::ThrowException(msg); })
        .Method(
            "ShowError", +[](CBus&, std::string_view msg) { CBus::ShowError(msg); });
    DescribeSceneSwitch(bus);
    classes.Add<CoroutineManager, ManagerBase>("CoroutineManager")
        .Method("Reg", &CoroutineManager::Reg)
        .Method("Stop", &CoroutineManager::Stop)
        .Method("UnReg", &CoroutineManager::UnReg)
        .Method("StartCoroutine", &CoroutineManager::StartCoroutine);
    classes.Add<CoroutineHelper>("CoroutineHelper").Static("CoroutineReg", CoroutineHelper::CoroutineReg);
    // GameSwitch_LuaUpdate is a static field, so a script that sets it changes it for the whole
    // program and not for one manager.
    classes.Add<LuaManager, ManagerBase>("LuaManager")
        .StaticField("GameSwitch_LuaUpdate", &LuaManager::GameSwitch_LuaUpdate)
        .Method("InitLuaDelegate", &LuaManager::InitLuaDelegate)
        .Method("UpdateLua", &LuaManager::UpdateLua)
        .Method("regLuaCommand", &LuaManager::regLuaCommand)
        .Method("ExecuteLuaCommand", &LuaManager::ExecuteLuaCommand);
    classes.Add<LuaCommands>("LuaCommands")
        .Static("FactoryRegisterBatchCommand", LuaCommands::FactoryRegisterBatchCommand);
    // Brings in the engine's classes ahead of BetterBehaviour, which names engine::Behaviour as
    // its base.
    classes.Include(engine::DescribeEngine);
    // The registered name has a prefix that the C++ class name lacks. Scripts find the class by
    // this string, so changing it breaks them even though the C++ code still compiles.
    classes.Add<BetterBehaviour, engine::Behaviour>("Dravn.BetterBehaviour")
        .Property(
            "CachedTransform", +[](const BetterBehaviour& behaviour) { return behaviour.CachedTransform; })
        .Property("IsActive", &BetterBehaviour::IsActive)
        .Property("isInited", &BetterBehaviour::isInited)
        .Method("Init", &BetterBehaviour::Init)
        .Method("Clear", &BetterBehaviour::Clear);
    // Its base, BetterBehaviour, is registered just before. Scripts give Director the directory
    // alone; the lambda adds the object's own luaTimeDic as the second argument.
    classes.Add<LuaHotFix, BetterBehaviour>("Dravn.LuaHotFix")
        .Method(
            "Director", +[](LuaHotFix& self, const std::string& dir) { self.Director(dir, self.luaTimeDic); });
    DescribeEvents(classes);
    DescribeFrame(classes);
}

}  // namespace rail
