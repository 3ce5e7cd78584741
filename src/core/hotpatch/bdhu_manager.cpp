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
    Value saved;
};
thread_local PatchResult patchResult;

std::string PointKey(std::string_view bdid, std::string_view label) {
    return std::string(bdid) + "_" + std::string(label);
}

}  // namespace

void BDHUManager::InitInstance() {
    static BDHUManager manager;
    _instance = &manager;
}

bool BDHUManager::BDBreak(std::string_view bdid, std::string_view label, Object* from, const Value& args) {
    const std::lock_guard guard(_lock);
    if (!_patches.contains(std::string(bdid))) return false;
    // The patch may call patched operations, which overwrite the result.
    const bool outer = std::exchange(patchResult.breaks, false);
    Value produced = RunPatch(bdid, label, from, args);
    patchResult.saved = std::move(produced);
    return std::exchange(patchResult.breaks, outer);
}

bool BDHUManager::HasBDID(std::string_view bdid) {
    if (_instance == nullptr || !PatchPoint::isAnyPatched.load(std::memory_order_relaxed)) return false;
    const std::lock_guard guard(_instance->_lock);
    return _instance->_patches.contains(std::string(bdid));
}

const Value& BDHUManager::SaveRt() { return patchResult.saved; }
void BDHUManager::SetSaveRt(const Value& value) { patchResult.saved = value; }
void BDHUManager::SetBreakFlag() { patchResult.breaks = true; }

Value BDHUManager::RunPatch(std::string_view bdid, std::string_view label, Object* from, const Value& args) {
    const Patch patch = _patches.at(std::string(bdid));  // a copy, since the patch may remove itself
    switch (patch.type) {
        case PATCH_TYPE_FUNC:
            if (const auto found = _functions.find(patch.name.Str()); found != _functions.end()) {
                const Function function = found->second;
                function(bdid, label, from, args);
            }
            break;
        case PATCH_TYPE_REGISTERED_ACTIONS:
            if (const auto found = _actions.find(PointKey(bdid, label)); found != _actions.end()) {
                patchResult.saved = {};
                const std::vector<Action> actions = found->second;
                for (const Action& action : actions) action(from, args);
                return patchResult.saved;
            }
            break;
        case PATCH_TYPE_PH_BREAK:
        case PATCH_TYPE_PH_CONTINUE:
            if (const auto points = _placeHolders.find(std::string(bdid)); points != _placeHolders.end()) {
                const auto held = points->second.find(std::string(label));
                if (held == points->second.end()) break;
                if (patch.type == PATCH_TYPE_PH_BREAK) SetBreakFlag();
                return held->second;
            }
            break;
        default: break;
    }
    return Value::Undefined();
}

void BDHUManager::AddPatch(const String& bdid, int type, const String& name) {
    if (bdid.IsNull()) throw Exception("BDHU::添加补丁失败，不能传递空补丁名");
    const std::lock_guard guard(_lock);
    _patches[bdid.Str()] = {.type = type, .name = name};
    PatchPoint::OnPatchesChanged();
}

void BDHUManager::RemovePatch(std::string_view bdid) {
    const std::lock_guard guard(_lock);
    const std::string key(bdid);
    if (_patches.erase(key) == 0) return;
    _functions.erase(key);
    _placeHolders.erase(key);
    PatchPoint::OnPatchesChanged();
}

void BDHUManager::PushFunc(std::string_view key, Function function) {
    const std::lock_guard guard(_lock);
    _functions[std::string(key)] = std::move(function);
}

void BDHUManager::PushPlaceHolder(std::string_view bdid, std::string_view label, const Value& value) {
    const std::lock_guard guard(_lock);
    _placeHolders[std::string(bdid)][std::string(label)] = value;
}

void BDHUManager::RegisterCSharpPatchs(std::string_view bdid, std::string_view label, Action action) {
    if (bdid.empty() || label.empty() || !action) {
        engine::Log::Error("BDHU::注册补丁失败=> bdid:" + std::string(bdid) + ", label:" + std::string(label) +
                           ", patch:");
        return;
    }
    const std::lock_guard guard(_lock);
    const std::string key = PointKey(bdid, label);
    AddPatch(bdid, PATCH_TYPE_REGISTERED_ACTIONS, key);
    _actions[key].push_back(std::move(action));
}

void BDHUManager::Clear() {
    const std::lock_guard guard(_lock);
    _functions.clear();
    _placeHolders.clear();
    _patches.clear();
    PatchPoint::OnPatchesChanged();
}

}  // namespace rail
