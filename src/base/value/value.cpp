/*
 * Manages the ownership behind run-time typed values, along with their equality and serials. All
 * main-thread values of one object or string share a single atomic owner and count themselves in
 * `LocalOwners`, while values on other threads each add an owner. `localBit` records which way a
 * value was counted, so that `Drop` undoes exactly what `Keep` did. A locally counted value
 * dropped on another thread waits in `Deferred` until `ReleaseDeferred`.
 */
#include "base/value/value.h"

#include <atomic>
#include <cmath>
#include <iterator>
#include <mutex>
#include <vector>

#include "base/value/callable.h"
#include "base/value/collection.h"

namespace rail {

namespace {

constexpr std::string_view kindNames[] = {
    "null",   "undefined", "bool",  "int8",   "int16", "int32",  "int64",  "uint8", "uint16",
    "uint32", "uint64",    "float", "double", "text",  "object", "struct", "class", "function",
};
// Catches a missing name but not a wrong order. `Callable` must stay the last kind.
static_assert(std::size(kindNames) == static_cast<std::size_t>(ValueKind::Callable) + 1);

// Starting at 1 makes 65,536 the first serial, which keeps it apart from the zero serial bits of
// values that aren't numbers.
std::atomic<std::uint64_t> nextBlock{1};

struct DeferredValues {
    std::mutex lock;
    std::vector<Value> values;
};

// Never destroyed: threads may still drop values while the program exits.
DeferredValues& Deferred() {
    static DeferredValues& deferred = *new DeferredValues;
    return deferred;
}

// Releasing an object releases the values in it. Below this depth they wait for the outermost release, so that a long
// chain can't overflow the stack.
constexpr int maxReleaseDepth = 100;
constinit thread_local int releaseDepth = 0;
constinit thread_local std::vector<const Object*>* waitingForRelease = nullptr;

}  // namespace

std::string_view KindName(ValueKind kind) { return kindNames[static_cast<std::size_t>(kind)]; }

Value::Value(const String& text) : _text(text._body), _tag(TagOf(text.IsNull() ? ValueKind::Null : ValueKind::Text)) {
    if (IsKept()) Keep();
}

Value::Value(const Object* object, ObjectTag) {
    // An object that has already ended gives null, just like a null pointer.
    if (object == nullptr || object->HasEnded()) return;
    _tag = TagOf(object->Is(Object::Category::Callable) ? ValueKind::Callable
                 : object->Is(Object::Category::Struct) ? ValueKind::Struct
                                                        : ValueKind::Object);
    if (object->IsCounted()) {
        _object = object;
    } else {
        _link = object->GetLife();
        _tag |= linkBit;
    }
    // `Keep` reads the tag to choose the count, so the kind and `linkBit` must be set by now.
    Keep();
}

Object* Value::Linked() const { return _link->object.load(std::memory_order_acquire); }

Value Value::Undefined() {
    Value undefined;
    undefined._tag = TagOf(ValueKind::Undefined);
    return undefined;
}

String Value::Text() const {
    if (OwnKind() != ValueKind::Text) return {};
    String text(_text);
    // Building a String from a body doesn't count it, so the returned one is counted here.
    text.Keep();
    return text;
}

Callable* Value::GetCallable() const {
    return OwnKind() == ValueKind::Callable ? static_cast<Callable*>(GetObject()) : nullptr;
}

Collection* Value::GetCollection() const {
    Object* object = GetObject();
    return object != nullptr && object->Is(Object::Category::Collection) ? static_cast<Collection*>(object) : nullptr;
}

bool operator==(const Value& a, const Value& b) {
    const ValueKind kind = a.Kind();
    // Numbers of different kinds are never equal, not even an Int32 1 and an Int64 1.
    if (kind != b.Kind()) return false;
    switch (kind) {
        case ValueKind::Null:
        case ValueKind::Undefined: return true;
        case ValueKind::Float:
        case ValueKind::Double: return a._real == b._real || (std::isnan(a._real) && std::isnan(b._real));
        case ValueKind::Text: return a.TextView() == b.TextView();
        case ValueKind::Object:
        case ValueKind::Struct:
        case ValueKind::Callable: return a.GetObject()->Equals(*b.GetObject());
        default: return a._integer == b._integer;
    }
}

void Value::Keep() {
    if (IsLink()) return life::Link(_link);
    if (OwnKind() == ValueKind::Class) return;
    if (IsMainThread()) {
        _tag |= localBit;
        // Only the first local value adds an atomic owner: three copies on the main thread make
        // three local owners but one atomic owner.
        if (LocalOwners()++ > 0) return;
    } else {
        // The bit may have been copied from a main-thread value. Left set, it would make `Drop`
        // lower a count that this value never raised.
        _tag &= ~localBit;
    }
    if (OwnKind() == ValueKind::Text) {
        _text->owners.fetch_add(1, std::memory_order_relaxed);
    } else {
        _object->AddOwner();
    }
}

void Value::Drop() noexcept {
    if ((_tag & localBit) != 0) {
        if (!IsMainThread()) [[unlikely]] {
            const std::lock_guard guard(Deferred().lock);
            // The move leaves this value null, so the reference now belongs to the queue alone.
            Deferred().values.push_back(std::move(*this));
            return;
        }
        if (--LocalOwners() > 0) return;
    }
    if (IsLink()) {
        life::Unlink(_link);
    } else if (OwnKind() == ValueKind::Text) {
        // Takes over this value's owner without counting, and gives it up when destroyed.
        const String released(_text);
    } else if (OwnKind() == ValueKind::Class) {
        return;
    } else if (releaseDepth == 0) {
        std::vector<const Object*> waiting;
        waitingForRelease = &waiting;
        releaseDepth = 1;
        _object->DropOwner();
        // Queued objects are released from depth 1 again. A chain of 250 objects, each held only
        // by the one before, goes in rounds of 100, 100 and 50.
        while (!waiting.empty()) {
            const Object* next = waiting.back();
            // Must come before the release, which may append to the same vector.
            waiting.pop_back();
            next->DropOwner();
        }
        releaseDepth = 0;
        waitingForRelease = nullptr;
    } else if (releaseDepth < maxReleaseDepth) {
        ++releaseDepth;
        _object->DropOwner();
        --releaseDepth;
    } else {
        // The owner isn't given up yet, which keeps the object alive while it waits.
        waitingForRelease->push_back(_object);
    }
}

Value& Value::AssignShared(const Value& other) {
    // Scripts often assign the object that is already there, which needs no counting.
    if (_integer != other._integer || _tag != other._tag) *this = Value(other);
    return *this;
}

void Value::ReplaceAndDrop(std::int64_t payload, std::uint64_t tag) {
    // Destroyed on return, after the new bits are in place, so a destructor that reads this value
    // sees the new content.
    const Value old(std::move(*this));
    _integer = payload;
    _tag = tag;
}

// Must run on the main thread: on any other, the values would go straight back into the queue.
void Value::ReleaseDeferred() {
    std::vector<Value> released;  // destroyed after the lock is given up
    const std::lock_guard guard(Deferred().lock);
    released.swap(Deferred().values);
}

// Relaxed order is enough, since blocks need only be distinct.
std::uint64_t ValueSerials::TakeBlock() { return nextBlock.fetch_add(1, std::memory_order_relaxed) * blockSize; }

}  // namespace rail
