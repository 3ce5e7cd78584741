#pragma once

#include <cstddef>
#include <functional>
#include <utility>

#include "base/value/value.h"

namespace rail::as3r {

class ScriptContext;

// A place in a ring of neighbours; one that stands alone is its own neighbour.
struct HolderLinks {
    HolderLinks* previous = this;
    HolderLinks* next = this;
};

// A script object that holds values, and so may hold itself by way of others. Counting never frees
// such a knot; the context in which its objects were made does.
class Holder : HolderLinks {
public:
    virtual void EachHeld(const std::function<void(const Value&)>& visit) const = 0;
    virtual void LetGo() = 0;

protected:
    Holder();
    Holder(const Holder&) : Holder() {}
    Holder& operator=(const Holder&) { return *this; }
    virtual ~Holder();

    // For every value that a holder still holds at its end: a chain of a million objects must not
    // end in a million calls inside each other.
    static void Release(Value& value) {
        if (value.KeepsObject()) ReleaseObject(value);
    }

    // While a holder writes its text; one that comes round to itself writes "..." there.
    struct Writing {
        explicit Writing(const Holder& given) : holder(given), isInside(std::exchange(given._isBeingWritten, true)) {}
        ~Writing() { holder._isBeingWritten = isInside; }

        const Holder& holder;
        const bool isInside;
    };

private:
    friend class ScriptContext;

    static void ReleaseObject(Value& value);

    mutable bool _isBeingWritten = false;
};

// Knows the holders that were made while it was in use: one for each script machine, or for any
// other stretch of script work. It frees their knots when it ends or when asked; what the program
// still holds stays whole. A context and its holders belong to one thread.
class ScriptContext {
public:
    ScriptContext() = default;
    ScriptContext(const ScriptContext&) = delete;
    ScriptContext& operator=(const ScriptContext&) = delete;
    ~ScriptContext();

    std::size_t Collect();  // how many objects it freed

    // Makes a context the one in use until its own end.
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
