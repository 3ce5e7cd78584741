#pragma once

#include <cstdint>
#include <initializer_list>

#include "engine/ui/pointer_event.h"

namespace rail::engine {

enum class PointerAct : std::uint8_t {
    Enter,
    Exit,
    Down,
    Up,
    Click,
    BeginDrag,
    Drag,
    EndDrag,
    Drop,
    Select,
    Deselect,
    PrepareDrag,
    Count,
};

// A component that handles pointer events. It declares which ones; the others bubble up to the nearest ancestor that
// handles them.
class PointerHandler {
public:
    bool Handles(PointerAct act) const { return (_acts >> static_cast<int>(act) & 1) != 0; }

    virtual void OnPointerEnter(PointerEvent&) {}
    virtual void OnPointerExit(PointerEvent&) {}
    virtual void OnPointerDown(PointerEvent&) {}
    virtual void OnPointerUp(PointerEvent&) {}
    virtual void OnPointerClick(PointerEvent&) {}
    virtual void OnBeginDrag(PointerEvent&) {}
    virtual void OnDrag(PointerEvent&) {}
    virtual void OnEndDrag(PointerEvent&) {}
    virtual void OnDrop(PointerEvent&) {}  // something was dropped here
    virtual void OnSelect(PointerEvent&) {}
    virtual void OnDeselect(PointerEvent&) {}
    virtual void OnPrepareDrag(PointerEvent&) {}  // a press that may become a drag of this object

protected:
    PointerHandler(std::initializer_list<PointerAct> acts) { AlsoHandle(acts); }
    ~PointerHandler() = default;

    void AlsoHandle(std::initializer_list<PointerAct> acts) {
        for (const PointerAct act : acts) _acts |= 1u << static_cast<int>(act);
    }

private:
    std::uint32_t _acts = 0;
};

}  // namespace rail::engine
