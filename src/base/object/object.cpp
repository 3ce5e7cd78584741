/*
 * Keeps an object's owner count and weak references consistent until it is destroyed. The control
 * block is allocated on first use and counts its links, one of which belongs to the object. Ending
 * the object's life clears the pointer in the block, and the last link to go frees the block.
 */
#include "base/object/object.h"

#include "base/error/exception.h"
#include "base/object/main_thread.h"
#include "base/registry/class_registry.h"
#include "base/registry/type_name.h"

namespace rail {

namespace {

[[maybe_unused]] const bool isMainThreadMarked = detail::isMainThread = true;  // runs before `main`, on its thread

}  // namespace

// The pointer must be cleared before the object's own link is dropped, as the block may be gone
// afterwards.
Object::~Object() {
    EndLife();
    life::Unlink(_life.load(std::memory_order_acquire));
}

const Class& Object::GetClass() const { return ClassRegistry::Get().ClassOf(typeid(*this)); }

std::string Object::ToText() const { return std::string(GetClass().Name()); }

void Object::EndLife() {
    _state.fetch_or(endedBit, std::memory_order_relaxed);
    if (Life* life = _life.load(std::memory_order_acquire)) life->object.store(nullptr, std::memory_order_release);
}

bool Object::TryAddOwner() const {
    std::uint32_t state = _state.load(std::memory_order_relaxed);
    // A failed exchange reloads `state`, so zero is tested again before another attempt. At zero
    // the deletion has begun, and a new owner would be left with a dead object.
    while ((state & ownersMask) != 0) {
        if (_state.compare_exchange_weak(state, state + 1, std::memory_order_relaxed)) return true;
    }
    return false;
}

std::uint32_t Object::OwnerCount() const {
    const std::uint32_t owners = _state.load(std::memory_order_relaxed) & ownersMask;
    // The main thread's values count as one owner in `_state`: with 3 there and 4 local ones, the
    // result is 3 - 1 + 4 = 6.
    return IsMainThread() && _localOwners > 0 ? owners - 1 + _localOwners : owners;
}

bool Object::IsLinked() const {
    const Life* life = _life.load(std::memory_order_acquire);
    return life != nullptr && life->links.load(std::memory_order_acquire) > 1;  // one reference is its own
}

Life* Object::GetLife() const {
    Life* life = _life.load(std::memory_order_acquire);
    if (life != nullptr) return life;
    // The object holds one reference itself, so the block lives at least as long as it does.
    auto* made = new Life{.links = 1, .object = HasEnded() ? nullptr : const_cast<Object*>(this), .address = this};
    // On failure the exchange loads the winner's block into `life`, so both threads return the
    // same block and identity stays unique.
    if (_life.compare_exchange_strong(life, made, std::memory_order_acq_rel)) return made;
    delete made;  // another thread won the race
    return life;
}

namespace life {

void Unlink(Life* life) {
    if (life != nullptr && life->links.fetch_sub(1, std::memory_order_acq_rel) == 1) delete life;
}

void ThrowNullReference(const char* typeName) {
    throw NullReferenceException("use of a null or expired reference to a " + ReadableTypeName(typeName));
}

void ThrowNotCounted(const Object& object) {
    throw InvalidOperationException("can't share ownership of this " + ReadableTypeName(typeid(object).name()) +
                                    ": it isn't reference-counted, or it is still being constructed");
}

}  // namespace life

}  // namespace rail
