#include "online/hotpatch/patch_classes.h"

#include "base/registry/class_builder.h"
#include "core/settings/game_setting.h"
#include "engine/describe.h"
#include "engine/scene/behaviour.h"
#include "online/hotpatch/patch_manager.h"

namespace rail::online {

namespace {

// Calls the patch of "BDHUTrigger" when its object in a scene awakes.
class BDHUTrigger final : public engine::Behaviour {
public:
    String label;

private:
    void Awake() override {
        if (label.IsNullOrEmpty() || !BDHUManager::enabled()) return;
        BDHUManager::Instance()->BDBreak("BDHUTrigger", label, this, {});
    }
};

// Scripts' functions must not run on the download threads.
void PushScriptFunc(PatchManager& manager, std::string_view key, const Shared<Callable>& function) {
    manager.PushFunc(key, [function](std::string_view bdid, std::string_view label, Object* from, const Value& args) {
        if (function && IsMainThread()) function->Call(std::array<Value, 4>{bdid, label, from, args});
    });
}

void RegisterScriptAction(PatchManager& manager, std::string_view bdid, std::string_view label,
                          const Shared<Callable>& action) {
    const auto run = [action](Object* from, const Value& args) {
        if (IsMainThread()) action->Call(std::array<Value, 2>{from, args});
    };
    manager.RegisterCSharpPatchs(bdid, label, action ? BDHUManager::Action(run) : nullptr);
}

constexpr std::pair<std::string_view, int> patchKinds[] = {
    {"PATCH_TYPE_LOCAL_REFLECT", PatchManager::PATCH_TYPE_LOCAL_REFLECT},
    {"PATCH_TYPE_DLL", PatchManager::PATCH_TYPE_DLL},
    {"PATCH_TYPE_RAW_GS", PatchManager::PATCH_TYPE_RAW_GS},
    {"PATCH_TYPE_COM_GS", PatchManager::PATCH_TYPE_COM_GS},
    {"PATCH_TYPE_LUA", PatchManager::PATCH_TYPE_LUA},
    {"PATCH_TYPE_FUNC", PatchManager::PATCH_TYPE_FUNC},
    {"PATCH_TYPE_CLOSURE", PatchManager::PATCH_TYPE_CLOSURE},
    {"PATCH_TYPE_REGISTERED_ACTIONS", PatchManager::PATCH_TYPE_REGISTERED_ACTIONS},
    {"PATCH_TYPE_PH_BREAK", PatchManager::PATCH_TYPE_PH_BREAK},
    {"PATCH_TYPE_PH_CONTINUE", PatchManager::PATCH_TYPE_PH_CONTINUE},
};

}  // namespace

void DescribePatches(ClassRegistry& classes) {
    classes.Include(engine::DescribeEngine);
    BDHUManager::provideInstance = PatchManager::Provide;

    classes.Add<BDHUTrigger, engine::Behaviour>("BDHUTrigger").Field("label", &BDHUTrigger::label);
    classes.Add<PatchModule>("BDHUModule").ReadOnlyField("FullName", &PatchModule::name);

    using M = PatchManager;
    auto manager = classes.Add<M>("BDHUManager");
    for (const auto& [name, kind] : patchKinds) manager.StaticField(name, &kind);
    manager.StaticProperty("Instance", M::Get)
        .StaticProperty("enabled", M::enabled)
        .StaticProperty(
            "saveRt", +[] { return M::SaveRt(); }, M::SetSaveRt)
        .StaticProperty(
            "WIP_USE_GS_ASM_V2", +[] { return GameSetting::Instance().WIP_USE_GS_ASM_V2; },
            +[](bool isOn) { GameSetting::Instance().WIP_USE_GS_ASM_V2 = isOn; })
        .StaticField("COMMAND_SEED", &M::COMMAND_SEED)
        .StaticField("ZIP_SEED", &M::ZIP_SEED)
        .StaticField("WIP_USE_GSVM_SAFE_STACK", &M::WIP_USE_GSVM_SAFE_STACK)
        .Static("InitInstance", M::InitInstance)
        .Field("dll", &M::dll)
        .Field("loadFromStreaming", &M::loadFromStreaming)
        .Field("optimizeGS", &M::optimizeGS)
        .Field("echoOn", &M::echoOn)
        .Field("gcInterval", &M::gcInterval)
        .Method("BDBreak", &M::BDBreak, {nullptr, nullptr})
        .Method("RunPatch", &M::RunPatch, {nullptr, nullptr})
        .Method(
            "HasBDID", +[](M&, std::string_view bdid) { return M::HasBDID(bdid); })
        .Method("SetBreakFlag", +[](M& self, const Value&) { self.SetBreakFlag(); }, {nullptr})
        .Method(
            "IsUndefined", +[](M&, const Value& value) { return value.IsUndefined(); })
        .Method("AddPatch", &M::AddPatch)
        .Method("RemovePatch", &M::RemovePatch)
        .Method("PushRawScript", &M::PushRawScript)
        .Method("TryPushEncComScript", &M::TryPushEncComScript)
        .Method("PushFunc", PushScriptFunc)
        .Method("PushClosure", &M::PushClosure)
        .Method("PushPlaceHolder", &M::PushPlaceHolder)
        .Method("RegisterCSharpPatchs", RegisterScriptAction)
        .Method("Clear", &M::Clear)
        .Method("ClearDataBase", &M::ClearDataBase)
        .Method("GetWValue", &M::GetWValue)
        .Method("SetWValue", &M::SetWValue)
        .Method("ClearWDic", &M::ClearWDic)
        .Method("TryRunGS", &M::TryRunGS, {nullptr, nullptr, false})
        .Method("TryCreateInstance", &M::TryCreateInstance)
        .Method("TryCallStaticFunc", &M::TryCallStaticFunc)
        .Method("InitGSVM", &M::InitGSVM)
        .Method("ClearGSVM", &M::ClearGSVM)
        .Method("GC", &M::GC)
        .Method("StepTick", &M::StepTick)
        .Method("TryLoadFrom", &M::TryLoadFrom, {false, nullptr})
        .Method("LoadEncTzq", &M::LoadEncTzq)
        .Method("loadEncTzqB64", &M::loadEncTzqB64)
        .Method("LoadDll", &M::LoadDll, {nullptr})
        .Method("LoadDllBytes", &M::LoadDllBytes, {nullptr})
        .Method("TrySetDll", &M::TrySetDll)
        .Method("SetDLL", &M::SetDLL)
        .Method("ShowStartUpConsole", &M::ShowStartUpConsole)
        .Method("StartGame", &M::StartGame)
        .Method("ShowHUConsoleHelp", &M::ShowHUConsoleHelp)
        .Method("BanBDHU", &M::BanBDHU)
        .Method("DeleteBDHU", &M::DeleteBDHU);
}

}  // namespace rail::online
