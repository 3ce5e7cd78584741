/*
 * Keeps the managers and factories in two ordered maps and takes them through each scene change.
 * Registration fills the maps, `Clear` ends a scene by clearing or destroying entries, and
 * `InitParams` starts the next one. `IsClearing` is true between these two calls: it makes a
 * second `Clear` do nothing and tells `InitParams` that old objects wait to be freed. Replaced and
 * destroyed entries go to `_retired` instead of being deleted at once, since code of the old scene
 * may still be running with pointers to them. `Destroy` ends everything and deletes the bus
 * itself.
 */
#include "core/bus/cbus.h"

#include <algorithm>
#include <utility>

#include "base/error/exception.h"
#include "core/frame/oef.h"
#include "core/hotpatch/bdhu_manager.h"
#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_manager.h"
#include "core/settings/game_setting.h"
#include "data/framework/factory_base.h"
#include "data/manager/data_manager.h"
#include "engine/log/log.h"
#include "engine/lua/environment.h"
#include "engine/scene/game_object.h"
#include "engine/tween/tweens.h"
#include "framework/errors/utils_error_report.h"
#include "resources/scenes/scene_base.h"
#include "resources/scenes/scene_pool.h"

namespace rail {

namespace {

using OperationType = Enum_System::OperationType;

// Patches address an entry by its registered name and may skip this step for it. A patch or a step may register more
// entries, which invalidates references into the bus's maps, so the step is given the object itself.
template <class Entry, class Step>
void RunPatched(Entry& entry, const char* before, const char* after, const Step& step) {
    if (!BDHUManager::HasBDID(entry.alias)) {
        step(entry);
        return;
    }
    BDHUManager& patches = *BDHUManager::Instance();
    // True from the first hook drops the rest: neither the step nor the second hook runs. The
    // result of the second hook is ignored.
    if (patches.BDBreak(entry.alias, before, &entry, &entry)) return;
    step(entry);
    patches.BDBreak(entry.alias, after, &entry, &entry);
}

// Runs in registration order. Destroyed entries are removed from the map.
template <class Map, class Retired>
void ApplyOperations(Map& entries, Retired& retired) {
    // Names are collected here and erased after the loop, so that erasing doesn't disturb the
    // iteration. Entries with `None` are skipped before their hooks, so patches aren't told about
    // them.
    std::vector<std::string> removed;
    for (auto& [name, entry] : entries) {
        if (entry->changeSceneOperation == OperationType::None) continue;
        RunPatched(*entry, "beforeClear", "afterClear", [&removed](auto& item) {
            if (item.changeSceneOperation == OperationType::Clear) {
                item.Clear();
            } else {
                item.Destroy();
                removed.push_back(item.alias.Str());
            }
        });
    }
    for (const std::string& name : removed) {
        // The object moves to `_retired` before its map entry goes. Pointers to it stay valid
        // until `InitParams` frees it, while a lookup by name already fails.
        retired.push_back(std::move(entries.Get(name)));
        entries.Erase(name);
    }
}

void KillTweens() {
    if (engine::Tweens* tweens = engine::Tweens::Find()) tweens->KillAll();
}

}  // namespace

std::unique_ptr<CBus> CBus::_instance;

CBus& CBus::Instance() {
    if (_instance == nullptr) {
        // Stored before `Init` runs, so that a call to `Instance` from within `Init` gets this bus
        // instead of creating another.
        _instance.reset(new CBus);
        _instance->Init();
    }
    return *_instance;
}

bool CBus::HasInstance() { return _instance != nullptr; }

CBus::CBus() = default;
CBus::~CBus() = default;

void CBus::Init() {
    EntitiesPool<SceneInfo>::Generate(10, true, 0.3f, 0.05f);
    _luaEnv = std::make_unique<engine::LuaEnvironment>();
    // Without a scene manager the pool stays null, and then neither `scenePool()` nor the scene
    // changes may be used.
    if (engine::SceneManager::Find() != nullptr) _scenePool = std::make_unique<ScenePool>();
    UtilsErrorReport::ClearErrors();
    OEF::Instance().AddCantPauseLink(*this, {"Update", [this] { Update(); }});
}

void CBus::RegManager(std::string_view name, std::unique_ptr<ManagerBase> manager, OperationType operation) {
    HOT_PATCH(CBus, RegManager, name, manager, operation);
    manager->alias = name;
    manager->changeSceneOperation = operation;
    // For a new name this inserts an empty slot, which is filled below. A manager that is already
    // there moves to `_retired`, so callers that still hold it aren't left with a dangling
    // pointer.
    std::unique_ptr<ManagerBase>& place = _managerDic[name];
    if (place != nullptr) _retired.push_back(std::move(place));
    place = std::move(manager);
}

void CBus::RegFactory(std::string_view name, std::unique_ptr<FactoryBase> factory, OperationType operation) {
    HOT_PATCH(CBus, RegFactory, name, factory, operation);
    factory->alias = name;
    factory->changeSceneOperation = operation;
    // Has to be asked before `operator[]` below creates the slot. After that every name would seem
    // known and the list would stay empty.
    if (!_factoryDic.Contains(name)) _factoryNameList.emplace_back(name);
    std::unique_ptr<FactoryBase>& place = _factoryDic[name];
    if (place != nullptr) _retired.push_back(std::move(place));
    place = std::move(factory);
    FactoryOrder::ForgetRecords();
}

void CBus::RegFactoryOutside(std::string_view name, std::string_view nameCN, std::int32_t id) {
    HOT_PATCH(CBus, RegFactoryOutside, name, nameCN, id);
    auto made = Make<FactoryBase>();
    made->nameCN = nameCN;
    // Taken before the move, which leaves `made` empty. The bus owns the factory from then on, and
    // `None` lets it survive `Clear`. Its parameters are set up here, after its id is registered,
    // without waiting for the next scene start.
    FactoryBase& factory = *made;
    RegFactory(name, std::move(made), OperationType::None);
    Get<DataManager>().RegFactoryIdOutside(name, id);
    factory.InitParams();
}

void CBus::RegFactoryProperties() {
    HOT_PATCH(CBus, RegFactoryProperties);
    for (auto& [name, factory] : _factoryDic) {
        factory->InitRegProperty();
        if (BDHUManager::HasBDID(factory->alias)) {
            BDHUManager::Instance()->BDBreak(factory->alias, "afterInitRegProperty", factory.get(), factory.get());
        }
    }
}

std::vector<std::string> CBus::ManagerNames() const {
    std::vector<std::string> names;
    for (const auto& [name, manager] : _managerDic) names.push_back(name);
    return names;
}

ManagerBase* CBus::GetManager(std::string_view name, bool allowNull) const {
    HOT_PATCH(CBus, GetManager, name, allowNull);
    const std::unique_ptr<ManagerBase>* found = _managerDic.Find(name);
    if (found == nullptr && !allowNull) throw Exception("未注册的管理器：" + std::string(name));
    return found == nullptr ? nullptr : found->get();
}

FactoryBase* CBus::GetFactory(std::string_view name, bool disableAutoLoad, bool allowNull) const {
    HOT_PATCH(CBus, GetFactory, name, disableAutoLoad, allowNull);
    const std::unique_ptr<FactoryBase>* found = _factoryDic.Find(name);
    if (found == nullptr && !allowNull) {
        const std::string message = "未注册的工厂:" + std::string(name);
        engine::Log::Error(message);
        throw MissingKeyException(message);
    }
    return found == nullptr ? nullptr : found->get();
}

bool CBus::errored() const { return UtilsErrorReport::ErrorExist() || currentScene == "error"; }

bool CBus::HasFactory(std::string_view name) const { return _factoryDic.Contains(name); }

CABase* CBus::GetCA(std::int32_t metaId) const {
    HOT_PATCH(CBus, GetCA, metaId);
    const auto* data = Find<DataManager>();
    if (data == nullptr) return nullptr;
    // `allowNull` is set, so an id whose factory isn't registered gives null instead of an
    // exception.
    FactoryBase* factory = GetFactory(data->GetFactoryNameById(metaId), false, true);
    return factory == nullptr ? nullptr : factory->GetCA(metaId);
}

void CBus::InitParams() {
    HOT_PATCH(CBus, InitParams);
    // The previous scene's objects can be freed only after `Clear`, when none of its code is running. Scripts may call
    // this function at any time.
    if (IsClearing) {
        // What scripts have made since `Clear` may need the managers that are freed here, as a battle's units do.
        for (auto& [name, factory] : _factoryDic) {
            // Destroyed factories have already left the map, and those with `None` keep their
            // products. If `_retired` is empty, no manager is about to be freed, so the other
            // products may stay too.
            const bool isCleared = factory->changeSceneOperation == OperationType::Clear;
            if (isCleared && !_retired.empty()) factory->ClearProducts();
        }
        IsClearing = false;
        _retired.clear();
        for (auto& [name, factory] : _factoryDic) factory->FreeDestroyedProducts();
        OEF::Instance().debuggingObject = nullptr;  // it may have been freed
    }
    const auto initParams = [](auto& entry) { entry.InitParams(); };
    for (auto& [name, factory] : _factoryDic) RunPatched(*factory, "beforeInitParam", "afterInitParam", initParams);
    for (auto& [name, manager] : _managerDic) RunPatched(*manager, "beforeInitParam", "afterInitParam", initParams);
}

void CBus::Update() {
    produceIndex = 0;
    // A restart needs both flags. After `ChangeScene` has set `isBattleReStart`, each step returns
    // here until `isOldBGUnloaded` is true as well.
    if (!isOldBGUnloaded || !isBattleReStart) return;
    // Reset first, so that a restart is tried once. It is dropped if no battle behaviour is found.
    isOldBGUnloaded = isBattleReStart = false;
    SceneBase* battle = FindSceneBehaviour("BattleMain");
    if (battle == nullptr) return;
    battle->Awake_inner();
    battle->StartScene();
}

SceneBase* CBus::FindSceneBehaviour(std::string_view sceneName) {
    for (engine::Component* found : engine::GameObject::FindAll(ClassIn(slotOf<SceneBase>))) {
        auto& scene = static_cast<SceneBase&>(*found);
        if (scene.sceneName == sceneName) return &scene;
    }
    return nullptr;
}

void CBus::Clear() {
    HOT_PATCH(CBus, Clear);
    // A full scene change calls this from `ChangeScene` and again from `ScenePreLoad`. The second
    // call ends here unless `InitParams` has run in between.
    if (IsClearing) return;
    OEF::Instance().RecycleProducts();
    IsClearing = true;
    ApplyOperations(_factoryDic, _retired);
    // Keeps the list in step with the map, from which the destroyed factories have just been
    // erased.
    std::erase_if(_factoryNameList, [this](const std::string& name) { return !_factoryDic.Contains(name); });
    ApplyOperations(_managerDic, _retired);
    OEF::Instance().RecycleProducts();  // empties the queue: the factories have already destroyed what was in it
    KillTweens();
}

void CBus::Destroy() {
    if (IsClearing || IsDestroying) return;
    if (auto* data = Find<DataManager>()) data->StopLuaExport();
    // Set before the loops, so that a `Clear` or `Destroy` called by an entry returns at once.
    // Unlike in `Clear`, entries with `None` are destroyed too.
    IsClearing = IsDestroying = true;
    for (auto& [name, factory] : _factoryDic) factory->Destroy();
    for (auto& [name, manager] : _managerDic) manager->Destroy();
    UtilsErrorReport::ClearErrors();
    OEF::Instance().Destory();
    KillTweens();
    _retired.clear();  // while they can still reach the bus
    _scenePool.reset();
    // Deletes this object, so no member may be used afterwards. The pool below is static.
    _instance.reset();
    EntitiesPool<SceneInfo>::Clear();
}

void CBus::ThrowException(std::string_view msg) { throw Exception(std::string(msg)); }

void CBus::ExecuteLuaCommand(std::string_view cmd, const Value& args) const {
    HOT_PATCH(CBus, ExecuteLuaCommand, cmd, args);
    Get<LuaManager>().ExecuteLuaCommand(cmd, args);
}

void CBus::ShowError(std::string_view msg) {
    HOT_PATCH_STATIC(CBus, ShowError, msg);
    engine::Log::Exception(Exception(std::string(msg)));
}

std::int32_t CBus::currentFrame() const { return OEF::Instance().currentFrame; }
std::int32_t CBus::synFrame() const { return OEF::Instance().synFrame; }
GameSetting& CBus::gameSetting() { return GameSetting::Instance(); }

void CBus::ThrowWrongClass(std::string_view name) {
    // `GetManager` has already thrown for an unknown name, so here the manager exists and only the
    // cast has failed.
    throw InvalidCastException("the manager " + std::string(name) + " is not of the expected class");
}

namespace R {

// Asks `HasInstance` first, so that the question alone doesn't create a bus.
bool IsBusClearing() { return CBus::HasInstance() && CBus::Instance().IsClearing; }

}  // namespace R

}  // namespace rail
