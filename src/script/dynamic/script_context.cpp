/*
 * Frees script objects that keep each other alive, and destroys long chains of them without deep
 * recursion. Each holder links itself into the ring of the context in use when it is constructed.
 * `Collect` compares reference counts with the references found inside the ring and empties the
 * holders that nothing outside can reach. When a context ends, its remaining holders move to a
 * context of the same thread that outlives it. The state is per thread and has no locks.
 */
#include "script/dynamic/script_context.h"

#include <unordered_map>
#include <utility>
#include <vector>

namespace rail::as3r {

namespace {

constinit thread_local ScriptContext* inUse = nullptr;

// The current depth of nested holder destructors, and the values deferred to the outermost one.
constinit thread_local int depth = 0;
constinit thread_local std::vector<Value>* deferred = nullptr;
constexpr int maxDepth = 100;

// Holders that outlived their context. The next context to end checks them again.
ScriptContext& Survivors() {
    thread_local ScriptContext survivors;
    return survivors;
}

// Inserts before `ring`, which is the end of the list. The newcomer must be unlinked, or its old
// neighbours would still point to it.
void Enter(HolderLinks& ring, HolderLinks& newcomer) {
    newcomer.previous = ring.previous;
    newcomer.next = &ring;
    ring.previous->next = &newcomer;
    ring.previous = &newcomer;
}

// Also works on an unlinked node, which then only rewrites its links to itself.
void Leave(HolderLinks& place) {
    place.previous->next = place.next;
    place.next->previous = place.previous;
    place.previous = place.next = &place;
}

struct Candidate {
    Holder* holder;
    const Object* object;
    std::int64_t ownersOutside;
    bool isReached = false;
};

}  // namespace

Holder::Holder() {
    // Without a context in use the holder stays unlinked, and `Collect` won't see it.
    if (inUse != nullptr) Enter(inUse->_holders, *this);
}

Holder::~Holder() { Leave(*this); }

void Holder::ReleaseObject(Value& value) {
    // Nesting stops at 100 releases. In a chain of 250 singly owned holders, the 101st is deferred
    // to the outermost call; destroying it there nests again until the 201st is deferred.
    if (depth == maxDepth) {
        deferred->push_back(std::move(value));
        return;
    }
    std::vector<Value> late;
    const bool isFirst = depth == 0;
    if (isFirst) deferred = &late;
    ++depth;
    value = {};
    // `depth` is still 1 here, so releases made inside the loop add to `late` instead of starting
    // a list of their own. The value is taken off before it dies, because its destruction may grow
    // the vector.
    while (isFirst && !late.empty()) {
        const Value last = std::move(late.back());
        late.pop_back();
    }
    --depth;
}

ScriptContext::~ScriptContext() {
    ScriptContext& survivors = Survivors();
    // The thread's own survivors context can't adopt from itself. It only unlinks its holders, so
    // that their destructors don't touch a ring that is gone.
    if (this != &survivors) {
        survivors.Adopt(*this);
        survivors.Collect();
    }
    while (_holders.next != &_holders) Leave(*_holders.next);
}

void ScriptContext::Adopt(ScriptContext& other) {
    while (other._holders.next != &other._holders) {
        HolderLinks& holder = *other._holders.next;
        Leave(holder);
        Enter(_holders, holder);
    }
}

// If two holders refer only to each other, both counts drop from 1 to 0 and both are freed. If a
// C++ variable also holds the first, its count stays at 1, and the second is kept through it.
std::size_t ScriptContext::Collect() {
    std::vector<Candidate> candidates;
    std::unordered_map<const Object*, std::size_t> places;
    for (HolderLinks* at = _holders.next; at != &_holders; at = at->next) {
        auto* holder = static_cast<Holder*>(at);
        // A cast across to the other base class, giving the address under which values refer to
        // the object.
        const auto* object = dynamic_cast<const Object*>(holder);
        // An object without a reference count lives on the stack or in a member.
        const std::int64_t owners = object->IsCounted() ? object->OwnerCount() : 1;
        places.emplace(object, candidates.size());
        candidates.push_back({.holder = holder, .object = object, .ownersOutside = owners});
    }
    const auto eachHeld = [&](const Holder& holder, const auto& visit) {
        holder.ForEachHeld([&](const Value& value) {
            const auto found = value.KeepsObject() ? places.find(value.GetObject()) : places.end();
            if (found != places.end()) visit(candidates[found->second]);
        });
    };

    // An object is externally referenced if its count exceeds the references from these holders.
    for (const Candidate& candidate : candidates) {
        // Subtracts once per reference, so an object held twice by the same array loses two.
        eachHeld(*candidate.holder, [](Candidate& held) { --held.ownersOutside; });
    }
    std::vector<const Holder*> open;
    const auto reach = [&](Candidate& candidate) {
        // Marking before queueing lets each holder in only once, which ends the walk on cycles.
        if (!std::exchange(candidate.isReached, true)) open.push_back(candidate.holder);
    };
    for (Candidate& candidate : candidates) {
        if (candidate.ownersOutside > 0) reach(candidate);
    }
    while (!open.empty()) {
        const Holder* holder = open.back();
        open.pop_back();
        eachHeld(*holder, reach);
    }

    std::vector<std::pair<Shared<const Object>, Holder*>>
        unreachable;  // kept alive until all have released their values
    for (const Candidate& candidate : candidates) {
        if (!candidate.isReached) unreachable.emplace_back(Shared<const Object>(candidate.object), candidate.holder);
    }
    for (const auto& [object, holder] : unreachable) holder->ReleaseHeld();
    // The count is taken before `unreachable` is destroyed, which drops the last of these
    // references.
    return unreachable.size();
}

// Uses nest: each restores the context it replaced, so they must end in reverse order.
ScriptContext::Use::Use(ScriptContext& context) : _before(std::exchange(inUse, &context)) {}

ScriptContext::Use::~Use() { inUse = _before; }

}  // namespace rail::as3r
