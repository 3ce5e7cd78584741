#include "core/bus/bus_classes.h"

#include "base/registry/class_builder.h"
#include "core/bus/cbus.h"
#include "core/events/event_manager.h"
#include "core/events/simple_event_mgr.h"
#include "core/frame/oef.h"
#include "core/lua/lua_commands.h"
#include "core/lua/lua_hot_fix.h"
#include "core/lua/lua_manager.h"
#include "core/routines/coroutine_manager.h"
#include "data/describe_data.h"
#include "data/framework/factory_base.h"
#include "engine/lua/routine.h"
#include "ui/describe.h"

namespace rail {

namespace {

class SimpleEventHelper {};  // the one dispatcher, without asking for it

void DescribeEvents(ClassRegistry& classes) {
    classes.Add<EventManager, ManagerBase>("EventManager")
        .Method(
            "AddListener",
            +[](EventManager& events, Enum_Event eventType, const Shared<Callable>& action) {
                events.AddListener(eventType, EventListener(action));
            })
        .Method(
            "RemoveListener",
            +[](EventManager& events, Enum_Event eventType, const Shared<Callable>& action) {
                events.RemoveListener(eventType, EventListener(action));
            })
        .Method("Broadcast", &EventManager::BroadcastValues);
    classes.Add<SimpleEventMgr>("SimpleEventMgr")
        .StaticProperty("Instance", SimpleEventMgr::Instance)
        .Method("AddListener", &SimpleEventMgr::AddListener)
        .Method("RemoveListener", &SimpleEventMgr::RemoveListener)
        .Method("Dispatch", &SimpleEventMgr::Dispatch);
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

// Scripts name the manager's class; the bus owns the one that is made of it.
void RegManager(CBus& bus, std::string_view name, const Class* type, CBus::OperationType operation) {
    std::unique_ptr<Object> made = type->Create();
    auto* manager = dynamic_cast<ManagerBase*>(made.get());
    if (manager == nullptr) throw ArgumentException(std::string(type->Name()) + " is no manager");
    static_cast<void>(made.release());
    std::unique_ptr<ManagerBase> owned(manager);
    owned->SetUp();
    bus.RegManager(name, std::move(owned), operation);
}

// Scripts register what they do every step for any object of the game.
template <void (OEF::*add)(Object& target, StepMethod method)>
void AddStep(OEF& driver, Object& target, const std::function<void()>& method) {
    (driver.*add)(target, {"script", method});
}

void DescribeFrame(ClassRegistry& classes) {
    classes.Add<OEFDelayCallUnit>("OEFDelayCallUnit").Field("timer", &OEFDelayCallUnit::timer);
    classes.Add<OEF>("OEF")
        .StaticProperty("Instance", OEF::Instance)
        .Method("Add", AddStep<&OEF::Add>)
        .Method("AddUnscalable", AddStep<&OEF::AddUnscalable>)
        .Method("AddCantPauseLink", AddStep<&OEF::AddCantPauseLink>)
        .Method("AddUpdateLink", AddStep<&OEF::AddUpdateLink>)
        .Method("Remove", &OEF::Remove)
        .Method("DelayCall", &OEF::DelayCall)
        .Method("DelayCanPauseCall", &OEF::DelayCanPauseCall)
        .Field("isSysPause", &OEF::isSysPause)
        .Field("isEffectPause", &OEF::isEffectPause)
        .Field("debug_efficient_oneoff", &OEF::debug_efficient_oneoff)
        .ReadOnlyField("currentFrame", &OEF::currentFrame)
        .ReadOnlyField("synFrame", &OEF::synFrame)
        .ReadOnlyField("renderFrame", &OEF::renderFrame);
}

}  // namespace

void DescribeBus(ClassRegistry& classes) {
    classes.Include(DescribeData);  // the bases of managers and factories
    classes.Add<CBus>("CBus")
        .StaticProperty("Instance", CBus::Instance)
        .Method("RegManager", RegManager)
        .Method("GetManager", &CBus::GetManager, {false})
        .Method("GetFactory", &CBus::GetFactory, {false, false})
        .Method("HasFactory", &CBus::HasFactory)
        .Method("GetCA", &CBus::GetCA)
        .Method("RegFactoryOutside", &CBus::RegFactoryOutside)
        .Method("RegFactoryProperties", &CBus::RegFactoryProperties)
        .Method("ExecuteLuaCommand", &CBus::ExecuteLuaCommand)
        .Method("InitParams", &CBus::InitParams)
        .Method("Clear", &CBus::Clear)
        .Property("errored", &CBus::errored)
        .Property("currentFrame", &CBus::currentFrame)
        .Property("synFrame", &CBus::synFrame)
        .ReadOnlyField("currentScene", &CBus::currentScene)
        .Method("ChangeScene",
                +[](CBus& bus, std::string_view sceneName, const std::function<void()>& action,
                    const std::function<void()>& defaultUIAction,
                    bool iRemains) { bus.ChangeScene(sceneName, action, defaultUIAction, {}, iRemains); },
                {nullptr, nullptr, false})
        .Method("AddScene",
                +[](CBus& bus, std::string_view sceneName, bool isAsync, bool isSetActiveScene, bool iRemains) {
                    bus.AddScene(sceneName, isAsync, {}, isSetActiveScene, iRemains);
                },
                {false, false})
        .Method("RemoveScene", &CBus::RemoveScene)
        .Method("RemoveAllRemainsScenes", &CBus::RemoveAllRemainsScenes)
        .Method("ResetAllRemainsScenes", &CBus::ResetAllRemainsScenes)
        .Method("Logout", &CBus::Logout)
        .Method("NewLogout", &CBus::NewLogout)
        .Method("Restore", &CBus::Restore)
        .Method("ShowErrorReport", &CBus::ShowErrorReport)
        .Static("ThrowException", CBus::ThrowException)
        .Static("ShowError", CBus::ShowError);
    classes.Add<CoroutineManager, ManagerBase>("CoroutineManager")
        .Method("Reg", &CoroutineManager::Reg)
        .Method("Stop", &CoroutineManager::Stop)
        .Method("UnReg", &CoroutineManager::UnReg)
        .Method("StartCoroutine", &CoroutineManager::StartCoroutine);
    classes.Add<CoroutineHelper>("CoroutineHelper").Static("CoroutineReg", CoroutineHelper::CoroutineReg);
    classes.Add<LuaManager, ManagerBase>("LuaManager")
        .StaticField("GameSwitch_LuaUpdate", &LuaManager::GameSwitch_LuaUpdate)
        .Method("InitLuaDelegate", &LuaManager::InitLuaDelegate)
        .Method("regLuaCommand", &LuaManager::regLuaCommand)
        .Method("ExecuteLuaCommand", &LuaManager::ExecuteLuaCommand);
    classes.Add<LuaCommands>("LuaCommands")
        .Static("FactoryRegisterBatchCommand", LuaCommands::FactoryRegisterBatchCommand);
    classes.Include(DescribeUi);
    classes.Add<LuaHotFix, BetterBehaviour>("Dravn.LuaHotFix");
    DescribeEvents(classes);
    DescribeManagerNames(classes);
    DescribeFrame(classes);
}

}  // namespace rail
