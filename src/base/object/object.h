#pragma once

#include <atomic>
#include <cstdint>
#include <string>

namespace rail {

class Class;
class Object;

// The control block of weak references. It outlives its object while any `Ref` exists, so its address is an identity
// that a later object can't reuse.
struct Life {
    std::atomic<std::uint32_t> links;
    std::atomic<Object*> object;  // null once the object has expired
    const void* address;          // where the object is or was; for hashing only
};

// The root class of engine objects, managers, factories, products, records, panels and script objects. An owner holds
// one by value, `unique_ptr` or `Shared`; everyone else keeps a weak `Ref`.
class Object {
public:
    Object() = default;
    // A copy is a distinct object: it shares neither the reference count nor the weak references.
    Object(const Object& other) noexcept : _state(other._state.load(std::memory_order_relaxed) & categoryMask) {}
    Object& operator=(const Object&) noexcept { return *this; }
    virtual ~Object();

    // Returns the registered class, or the nearest registered base class.
    virtual const Class& GetClass() const;
    // The string shown in scripts and logs. Defaults to the class name.
    virtual std::string ToText() const;
    // Implements "==" for scripts. Defaults to identity.
    virtual bool Equals(const Object& other) const { return this == &other; }

    // True after `EndLife`: weak references are null, although the memory may stay valid for a while.
    bool HasEnded() const { return (_state.load(std::memory_order_relaxed) & endedBit) != 0; }
    // True if the object is owned by `Shared` pointers. Values and scripts then hold strong references too.
    bool IsCounted() const { return (_state.load(std::memory_order_relaxed) & ownersMask) != 0; }
    std::uint32_t OwnerCount() const;  // exact on the main thread only
    bool IsLinked() const;             // true if any `Ref` points to this object

protected:
    // Lets `Value` classify an object without a virtual call.
    enum class Category : std::uint32_t {
        Plain = 0,
        Callable = 0x4000'0000u,
        Struct = 0x2000'0000u,
        Collection = 0x1000'0000u,
    };

    explicit Object(Category category) : _state(static_cast<std::uint32_t>(category)) {}
    void EndLife();

private:
    template <class T>
    friend class Shared;
    template <class T>
    friend class Ref;
    friend class Value;

    static constexpr std::uint32_t endedBit = 0x8000'0000u;
    static constexpr std::uint32_t categoryMask = 0x7000'0000u;
    static constexpr std::uint32_t ownersMask = 0x0fff'ffffu;

    bool Is(Category category) const {
        return (_state.load(std::memory_order_relaxed) & static_cast<std::uint32_t>(category)) != 0;
    }
    Life* GetLife() const;  // created on first use
    void AddOwner() const { _state.fetch_add(1, std::memory_order_relaxed); }
    // No other thread can own the object yet, so this needs no atomic increment.
    void AddFirstOwner() const { _state.store(_state.load(std::memory_order_relaxed) + 1, std::memory_order_relaxed); }
    bool TryAddOwner() const;  // returns false, without incrementing, if the count is zero
    void DropOwner() const {
        if ((_state.fetch_sub(1, std::memory_order_acq_rel) & ownersMask) == 1) delete this;
    }

    mutable std::atomic<Life*> _life{nullptr};
    mutable std::atomic<std::uint32_t> _state{0};
    mutable std::uint32_t _localOwners = 0;  // `Value`s of the main thread; together they are one owner in `_state`
};

// Weak reference counting. For `Ref` and `Value` only.
namespace life {

inline void Link(Life* life) {
    if (life != nullptr) life->links.fetch_add(1, std::memory_order_relaxed);
}
void Unlink(Life* life);  // frees the block with its last reference
[[noreturn]] void ThrowNullReference(const char* typeName);
[[noreturn]] void ThrowNotCounted(const Object& object);

}  // namespace life

}  // namespace rail
