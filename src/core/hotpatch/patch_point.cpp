/*
 * Holds the Lua replacements for operations and runs patched calls around the original code.
 * FillSlot changes the shared slot map and then raises a change count; IsPatched looks an
 * operation up again only when that count differs from the one its point has cached. A patched
 * operation builds a Call, which runs the slot or the before patch and decides whether the body
 * still runs, and Finish fires the after patch. A thread-local marker lets the body re-enter its
 * operation once without being patched again.
 */
#include "core/hotpatch/patch_point.h"

#include <map>
#include <mutex>
#include <shared_mutex>
#include <string>
#include <utility>

#include "base/registry/class.h"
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

// Returns its own reference, so the callable stays alive after the lock is released even if
// FillSlot removes it meanwhile.
Shared<Callable> FindSlot(std::string_view bdid, std::string_view operation) {
    Slots& slots = GetSlots();
    const std::shared_lock guard(slots.lock);
    if (slots.functions.empty()) return nullptr;
    const auto found = slots.functions.find(std::string(bdid) + "." + std::string(operation));
    return found == slots.functions.end() ? nullptr : found->second;
}

// Starts at 0, as each point's _known does, so no point looks anything up before the first change.
std::atomic<std::uint32_t> changes = 0;

thread_local const PatchPoint* passing = nullptr;  // the point that the next call on this thread skips

}  // namespace

// A null type ends the recursion and counts as described, so a list of ints passes and a list of
// undescribed structs doesn't.
bool patch::IsDescribed(const Type* type) {
    if (type == nullptr) return true;
    if (type->kind == ValueKind::Struct) return type->slot->described != nullptr;
    return IsDescribed(type->element) && IsDescribed(type->key);
}

// The map keeps a view of operation and the point keeps the pointer, so the text must outlive
// both; a string literal does. Map nodes don't move, so the returned reference stays valid.
const PatchPoint& PatchPoint::OfKind(const Object& self, const char* operation, Spelling spelling) {
    static std::mutex lock;
    static std::map<std::pair<const Class*, std::string_view>, PatchPoint> points;
    const Class& kind = self.GetClass();
    const std::lock_guard guard(lock);
    return points.try_emplace({&kind, operation}, kind.Name().data(), operation, spelling).first->second;
}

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
    // Comes after the map update: in the other order a point could look up the old slot and cache
    // it under the new count.
    OnPatchesChanged();
}

void PatchPoint::OnPatchesChanged() {
    changes += 2;  // the low bit is the points' cached flag
    isAnyPatched = true;
}

bool PatchPoint::IsPatched() const noexcept {
    // Cleared on use, so a recursive call made inside the body is patched again.
    if (passing == this) {
        passing = nullptr;
        return false;
    }
    const std::uint32_t change = changes;
    std::uint32_t known = _known.load(std::memory_order_relaxed);
    // After the first change the count is 2. A patched point stores 3, which without its low bit
    // is 2, so the answer is reused until the count becomes 4.
    if ((known & ~1u) != change) {
        known = change | (BDHUManager::HasBDID(_bdid) || FindSlot(_bdid, _operation) ? 1 : 0);
        _known.store(known, std::memory_order_relaxed);
    }
    return (known & 1) != 0;
}

PatchPoint::Call::Call(const PatchPoint& point, const Object* self, std::initializer_list<patch::Operand> arguments)
    : _point(point), _self(self) {
    for (const auto& [place, box] : arguments) _arguments.push_back(box(place));
    const bool wasAlive = static_cast<bool>(_self);
    if (const Shared<Callable> slot = FindSlot(point._bdid, point._operation)) {
        if (self != nullptr) _arguments.insert(_arguments.begin(), Value(self));
        _supplied = slot->Call(_arguments);
        _isSkipped = true;
    } else if (Fire(point._spelling == Spelling::Upper ? "Before" : "before", Argument())) {
        _supplied = BDHUManager::SaveRt();
        _isSkipped = true;
    } else if (wasAlive && !_self) {
        _isSkipped = true;  // the patch destroyed the object
    } else {
        // Set only after the patch has run, because a patched call made by the patch itself clears
        // the marker in its destructor.
        passing = &point;
    }
    // After a patch that only skips, the operation returns a default value.
    if (_supplied.IsNull()) _supplied = Value::Undefined();
}

// Drops the marker if the body never reached the point, so that it can't make a later call skip
// its patch.
PatchPoint::Call::~Call() { passing = nullptr; }

void PatchPoint::Call::Finish() const {
    const Value argument = Argument();
    Finish({.place = &argument, .box = patch::Box<Value>});
}

void PatchPoint::Call::Finish(patch::Operand result) const {
    Fire(_point._spelling == Spelling::Upper ? "After" : "after", result.box(result.place));
}

bool PatchPoint::Call::Fire(std::string_view prefix, const Value& argument) const {
    BDHUManager* manager = BDHUManager::Instance();
    return manager != nullptr && manager->BDBreak(_point._bdid, std::string(prefix) + _point._operation,
                                                  const_cast<Object*>(_self.Get()), argument);
}

// Patches get a single argument as it is, several as a list, and the object itself if there is none.
Value PatchPoint::Call::Argument() const {
    if (_arguments.empty()) return Value(_self.Get());
    if (_arguments.size() == 1) return _arguments[0];
    return MakeShared<ValueList>(_arguments);
}

}  // namespace rail
