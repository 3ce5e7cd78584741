#include "core/hotpatch/bdhu_manager.h"

#include <utility>

#include "base/error/exception.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/log/log.h"

namespace rail {

namespace {

// Thread-local, so that a worker's patch can't overwrite a result before another thread reads it.
struct PatchResult {
    bool breaks = false;
    Value supplied;  // by the patch that runs
    Value saved;     // of the patch that ran last
};
thread_local PatchResult patchResult;

// A patch may call patched operations, whose patches need a break flag and a result of their own.
class OwnResult {
public:
    ~OwnResult() {
        patchResult.breaks = _breaks;
        patchResult.supplied = std::move(_supplied);
    }

private:
    const bool _breaks = std::exchange(patchResult.breaks, false);
    Value _supplied = std::exchange(patchResult.supplied, {});
};

std::string PointKey(std::string_view bdid, std::string_view label) {
    return std::string(bdid) + "_" + std::string(label);
}

BDHUManager& PlainManager() {
    static BDHUManager manager;
    return manager;
}

}  // namespace

void BDHUManager::InitInstance() {
    if (_instance == nullptr) _instance = provideInstance != nullptr ? &provideInstance() : &PlainManager();
    _instance->Init();
}

bool BDHUManager::BDBreak(std::string_view bdid, std::string_view label, Object* from, const Value& args) {
    const std::optional<BDPatch> patch = FindPatch(bdid);
    if (!patch) return false;
    const OwnResult own;
    Value produced = Run(*patch, label, from, args);
    patchResult.saved = std::move(produced);
    return patchResult.breaks;
}

bool BDHUManager::HasBDID(std::string_view bdid) {
    if (!PatchPoint::isAnyPatched.load(std::memory_order_acquire) || _instance == nullptr) return false;
    const std::lock_guard guard(_instance->_lock);
    return _instance->_patches.Contains(bdid);
}

Value BDHUManager::RunPatch(std::string_view bdid, std::string_view label, Object* from, const Value& args) {
    const std::optional<BDPatch> patch = FindPatch(bdid);
    return patch ? Run(*patch, label, from, args) : Value::Undefined();
}

const Value& BDHUManager::SaveRt() { return patchResult.saved; }

void BDHUManager::SetSaveRt(const Value& value) { patchResult.saved = patchResult.supplied = value; }

void BDHUManager::SetBreakFlag() { patchResult.breaks = true; }

void BDHUManager::AddPatch(const String& bdid, int type, const String& name) {
    if (bdid.IsNull()) throw Exception("BDHU::添加补丁失败，不能传递空补丁名");
    const std::lock_guard guard(_lock);
    _patches[bdid] = {.type = type, .bdid = bdid, .name = name};
    PatchPoint::OnPatchesChanged();
}

void BDHUManager::RemovePatch(std::string_view bdid) {
    const std::lock_guard guard(_lock);
    if (!Unregister(bdid)) return;
    _functions.Erase(bdid);
    _placeHolders.Erase(bdid);
}

void BDHUManager::PushFunc(std::string_view key, Function function) {
    const std::lock_guard guard(_lock);
    _functions[key] = std::move(function);
}

void BDHUManager::PushPlaceHolder(std::string_view bdid, std::string_view label, const Value& value) {
    const std::lock_guard guard(_lock);
    _placeHolders[bdid][label] = value;
}

void BDHUManager::RegisterCSharpPatchs(std::string_view bdid, std::string_view label, Action action) {
    if (bdid.empty() || label.empty() || !action) {
        engine::Log::Error("BDHU: registering a patch failed=> bdid:" + std::string(bdid) +
                           ", label:" + std::string(label) + ", patch:");
        return;
    }
    const std::lock_guard guard(_lock);
    const std::string key = PointKey(bdid, label);
    AddPatch(bdid, PATCH_TYPE_REGISTERED_ACTIONS, key);
    _actions[key].push_back(std::move(action));
}

void BDHUManager::Clear() {
    ClearDataBase(-1);
    const std::lock_guard guard(_lock);
    _patches.Clear();
    PatchPoint::OnPatchesChanged();
}

void BDHUManager::ClearDataBase(int type) {
    const std::lock_guard guard(_lock);
    if (type <= 0 || type == PATCH_TYPE_FUNC) _functions.Clear();
    if (type <= 0 || type == PATCH_TYPE_PH_BREAK || type == PATCH_TYPE_PH_CONTINUE) _placeHolders.Clear();
}

// A copy, since a running patch or another thread may change the store.
template <class T>
T BDHUManager::CopyOf(const ByText<T>& store, std::string_view key) const {
    const std::lock_guard guard(_lock);
    const T* found = store.Find(key);
    return found == nullptr ? T() : *found;
}

Value BDHUManager::Run(const BDPatch& patch, std::string_view label, Object* from, const Value& args) {
    switch (patch.type) {
        case PATCH_TYPE_FUNC:
            if (const Function function = CopyOf(_functions, patch.name)) function(patch.bdid, label, from, args);
            break;
        case PATCH_TYPE_REGISTERED_ACTIONS: {
            const std::vector<Action> actions = CopyOf(_actions, PointKey(patch.bdid, label));
            if (actions.empty()) break;
            SetSaveRt({});
            for (const Action& action : actions) {
                patchResult.saved = patchResult.supplied;
                action(from, args);
            }
            return patchResult.supplied;
        }
        case PATCH_TYPE_PH_BREAK:
        case PATCH_TYPE_PH_CONTINUE: {
            const std::lock_guard guard(_lock);
            const ByText<Value>* points = _placeHolders.Find(patch.bdid);
            const Value* held = points == nullptr ? nullptr : points->Find(label);
            if (held == nullptr) break;
            if (patch.type == PATCH_TYPE_PH_BREAK) SetBreakFlag();
            return *held;
        }
        default: break;
    }
    return Value::Undefined();
}

std::optional<BDPatch> BDHUManager::FindPatch(std::string_view bdid) const {
    const std::lock_guard guard(_lock);
    const BDPatch* patch = _patches.Find(bdid);
    return patch == nullptr ? std::nullopt : std::optional(*patch);
}

std::vector<BDPatch> BDHUManager::Patches() const {
    const std::lock_guard guard(_lock);
    std::vector<BDPatch> patches;
    for (const auto& entry : _patches) patches.push_back(entry.value);
    return patches;
}

bool BDHUManager::Unregister(std::string_view bdid) {
    const std::lock_guard guard(_lock);
    if (!_patches.Erase(bdid)) return false;
    PatchPoint::OnPatchesChanged();
    return true;
}

void BDHUManager::ClearActions() {
    const std::lock_guard guard(_lock);
    _actions.Clear();
}

}  // namespace rail
