#pragma once

#include <cstddef>
#include <functional>
#include <utility>

#include "base/value/value.h"

namespace rail::as3r {

class ScriptContext;

// A node of a circular doubly linked list. An unlinked node points to itself.
struct HolderLinks {
    HolderLinks* previous = this;
    HolderLinks* next = this;
};

// A script object that holds values and so can be part of a reference cycle. Reference counting can't free cycles; the
// `ScriptContext` in which the objects were created does.
class Holder : HolderLinks {
public:
    virtual void ForEachHeld(const std::function<void(const Value&)>& visit) const = 0;
    virtual void ReleaseHeld() = 0;

protected:
    Holder();
    Holder(const Holder&) : Holder() {}
    Holder& operator=(const Holder&) { return *this; }
    virtual ~Holder();

    // Call for each held value on destruction. It releases iteratively, so a chain of a million objects can't overflow
    // the stack.
    static void Release(Value& value) {
        if (value.KeepsObject()) ReleaseObject(value);
    }

    // A recursion guard for `ToText`: a holder that contains itself, or lies too deep inside others, prints "...".
    struct Writing {
        explicit Writing(const Holder& given) : holder(given), isInside(std::exchange(given._isBeingWritten, true)) {
            ++depth;
        }
        ~Writing() {
            holder._isBeingWritten = isInside;
            --depth;
        }
        bool IsCutShort() const { return isInside || depth > 200; }

        const Holder& holder;
        const bool isInside;
        static constinit inline thread_local int depth = 0;
    };

private:
    friend class ScriptContext;

    static void ReleaseObject(Value& value);

    mutable bool _isBeingWritten = false;
};

// A cycle collector for the holders created while it is current. Use one per script machine or other unit of script
// work. It frees cycles on `Collect` and on destruction; objects that C++ still references are kept. A context and its
// holders are single-threaded.
class ScriptContext {
public:
    ScriptContext() = default;
    ScriptContext(const ScriptContext&) = delete;
    ScriptContext& operator=(const ScriptContext&) = delete;
    ~ScriptContext();

    std::size_t Collect();  // returns the number of objects freed

    // Makes a context current for this scope.
    class Use {
    public:
        explicit Use(ScriptContext& context);
        Use(const Use&) = delete;
        Use& operator=(const Use&) = delete;
        ~Use();

    private:
        ScriptContext* _before;
    };

private:
    friend class Holder;

    void Adopt(ScriptContext& other);

    HolderLinks _holders;
};

}  // namespace rail::as3r
