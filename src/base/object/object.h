#pragma once

#include <atomic>
#include <cstdint>
#include <string>

namespace rail {

class Class;
class Object;

// Outlives its object for as long as someone links to it, and gives the object an identity that
// nothing made later can take over.
struct Life {
    std::atomic<std::uint32_t> links;
    std::atomic<Object*> object;  // null once the life has ended
    const void* address;          // where the object is or was; for hashing only
};

// The one root of engine objects, managers, factories, products, records, panels and the
// script world's objects. Who owns an object shows in the owner's type (a value, a `unique_ptr`
// or `Shared`); everyone else keeps a `Ref`.
class Object {
public:
    Object() = default;
    // A copy is an object of its own, with its own life and owners.
    Object(const Object& other) noexcept : _state(other._state.load(std::memory_order_relaxed) & natureMask) {}
    Object& operator=(const Object&) noexcept { return *this; }
    virtual ~Object();

    // The class's description, or that of its nearest described base.
    virtual const Class& GetClass() const;
    // How scripts and logs write the object: its class's name, unless the class has more to say.
    virtual std::string ToText() const;
    // What "==" asks in scripts: whether it is the same one, unless the class compares contents.
    virtual bool Equals(const Object& other) const { return this == &other; }

    // True after `EndLife`: links read as none, though the memory may stay for a while.
    bool HasEnded() const { return (_state.load(std::memory_order_relaxed) & endedBit) != 0; }
    // Whether `Shared` owners keep this object; then values and scripts keep it too.
    bool IsCounted() const { return (_state.load(std::memory_order_relaxed) & ownersMask) != 0; }
    std::uint32_t OwnerCount() const;  // exact on the main thread only
    bool IsLinked() const;             // whether any `Ref` leads here

protected:
    // What values say of an object without asking its class.
    enum class Nature : std::uint32_t {
        Plain = 0,
        Callable = 0x4000'0000u,
        Struct = 0x2000'0000u,
        Collection = 0x1000'0000u,
    };

    explicit Object(Nature nature) : _state(static_cast<std::uint32_t>(nature)) {}
    void EndLife();

private:
    template <class T>
    friend class Shared;
    template <class T>
    friend class Ref;
    friend class Value;

    static constexpr std::uint32_t endedBit = 0x8000'0000u;
    static constexpr std::uint32_t natureMask = 0x7000'0000u;
    static constexpr std::uint32_t ownersMask = 0x0fff'ffffu;

    bool Is(Nature nature) const {
        return (_state.load(std::memory_order_relaxed) & static_cast<std::uint32_t>(nature)) != 0;
    }
    Life* GetLife() const;  // made when the first link is
    void AddOwner() const { _state.fetch_add(1, std::memory_order_relaxed); }
    // No other thread can own the object yet, so this needs no atomic increment.
    void AddFirstOwner() const { _state.store(_state.load(std::memory_order_relaxed) + 1, std::memory_order_relaxed); }
    bool AddFurtherOwner() const;  // false when the last one has gone or none has come yet
    void DropOwner() const {
        if ((_state.fetch_sub(1, std::memory_order_acq_rel) & ownersMask) == 1) delete this;
    }

    mutable std::atomic<Life*> _life{nullptr};
    mutable std::atomic<std::uint32_t> _state{0};
    mutable std::uint32_t _localOwners = 0;  // `Value`s of the main thread; together they are one owner in `_state`
};

// How links count themselves; only `Ref` and `Value` call these.
namespace life {

inline void Link(Life* life) {
    if (life != nullptr) life->links.fetch_add(1, std::memory_order_relaxed);
}
void Unlink(Life* life);  // frees it with its last link
[[noreturn]] void ThrowNone(const char* typeName);
[[noreturn]] void ThrowNotCounted(const Object& object);

}  // namespace life

}  // namespace rail
