#include "core/hotpatch/hot_patch.h"

#include <map>
#include <mutex>
#include <shared_mutex>
#include <string>

#include "base/value/collection.h"
#include "core/hotpatch/bdhu_manager.h"

namespace rail {

namespace {

struct Slots {
    std::shared_mutex lock;
    std::map<std::string, Shared<Callable>, std::less<>> functions;  // by "Class.Operation"
};

Slots& GetSlots() {
    static Slots slots;
    return slots;
}

Shared<Callable> FindSlot(std::string_view bdid, std::string_view operation) {
    Slots& slots = GetSlots();
    const std::shared_lock guard(slots.lock);
    if (slots.functions.empty()) return nullptr;
    const auto found = slots.functions.find(std::string(bdid) + "." + std::string(operation));
    return found == slots.functions.end() ? nullptr : found->second;
}

std::atomic<std::uint32_t> changes = 0;

thread_local const PatchPoint* passing = nullptr;

}  // namespace

PatchPoint::Pass::Pass(const PatchPoint& point) { passing = &point; }
PatchPoint::Pass::~Pass() { passing = nullptr; }

void PatchPoint::FillSlot(std::string_view bdid, std::string_view operation, const Shared<Callable>& function) {
    Slots& slots = GetSlots();
    const std::string key = std::string(bdid) + "." + std::string(operation);
    {
        const std::unique_lock guard(slots.lock);
        if (function) {
            slots.functions[key] = function;
        } else {
            slots.functions.erase(key);
        }
    }
    OnPatchesChanged();
}

void PatchPoint::OnPatchesChanged() {
    changes += 2;  // the lowest bit is the points' own
    isAnyPatched = true;
}

bool PatchPoint::IsPatched() const {
    if (passing == this) {
        passing = nullptr;
        return false;
    }
    const std::uint32_t change = changes;
    std::uint32_t known = _known.load(std::memory_order_relaxed);
    if ((known & ~1u) != change) {
        known = change | (BDHUManager::HasBDID(_bdid) || FindSlot(_bdid, _operation) ? 1 : 0);
        _known.store(known, std::memory_order_relaxed);
    }
    return (known & 1) != 0;
}

bool PatchPoint::IsDescribed(const Type& type) {
    if (type.kind == ValueKind::Struct) return type.slot->described != nullptr;
    return (type.element == nullptr || IsDescribed(*type.element)) && (type.key == nullptr || IsDescribed(*type.key));
}

Value PatchPoint::PatchArgument(const Object* self, std::span<const Value> arguments) {
    if (arguments.empty()) return Value(self);
    if (arguments.size() == 1) return arguments[0];
    return MakeShared<ValueList>(std::vector<Value>(arguments.begin(), arguments.end()));
}

std::optional<Value> PatchPoint::Before(const Object* self, std::span<const Value> arguments) const {
    if (const Shared<Callable> slot = FindSlot(_bdid, _operation)) {
        std::vector<Value> withSelf;
        if (self != nullptr) withSelf.emplace_back(self);
        withSelf.insert(withSelf.end(), arguments.begin(), arguments.end());
        return slot->Call(withSelf);
    }
    BDHUManager* manager = BDHUManager::Instance();
    if (manager == nullptr) return std::nullopt;
    const std::string label = std::string("before") + _operation;
    if (!manager->BDBreak(_bdid, label, const_cast<Object*>(self), PatchArgument(self, arguments))) return std::nullopt;
    return BDHUManager::SaveRt();
}

void PatchPoint::After(const Object* self, const Value& argumentOrResult) const {
    if (BDHUManager* manager = BDHUManager::Instance()) {
        manager->BDBreak(_bdid, std::string("after") + _operation, const_cast<Object*>(self), argumentOrResult);
    }
}

}  // namespace rail
