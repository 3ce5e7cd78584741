#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "base/object/ref.h"
#include "engine/scene/behaviour.h"
#include "engine/time/service.h"
#include "engine/ui/rect_transform.h"

// Automatic layout. Sources say how large they want to be; controllers size and place rectangles accordingly. A change
// queues the outermost layout it affects, which is rebuilt once before the frame is drawn: all widths, then all
// heights.
namespace rail::engine {

// What a widget asks for along one axis.
struct LayoutSize {
    float minimum = 0;
    float preferred = 0;
    float flexible = 0;  // its share of the room left when all have their preferred size
};

// A behaviour that has a natural size.
class LayoutSource {
public:
    virtual LayoutSize Measure(RectAxis axis) const = 0;

protected:
    ~LayoutSource() = default;
};

// The largest of the enabled sources on the object, with the overrides of its `LayoutElement`.
LayoutSize Measure(const RectTransform& rectangle, RectAxis axis);
// Lays out the rectangle and the groups below it now.
void RebuildLayout(RectTransform& rectangle);
// Queues the layout that depends on this component's rectangle, if there is one.
void InvalidateLayout(const Component& component);

// A behaviour whose settings affect layout.
class LayoutBehaviour : public Behaviour {
protected:
    void OnEnable() override { InvalidateLayout(*this); }
    void OnDisable() override { InvalidateLayout(*this); }

    template <class T>
    void Change(T& setting, T value) {
        if (std::exchange(setting, value) != value && IsAdded()) InvalidateLayout(*this);
    }
};

// Sizes its own rectangle, or sizes and places its children.
class LayoutController : public LayoutBehaviour {
public:
    enum class Target : bool { Self, Children };

    Target GetTarget() const { return _target; }
    virtual void Arrange(RectTransform& own, RectAxis axis) = 0;

protected:
    explicit LayoutController(Target target) : _target(target) {}

    void OnEnable() override;
    void OnDisable() override;

private:
    const Target _target;
    Ref<RectTransform> _counted;  // the rectangle that counts this controller, while it is enabled
};

// The layouts that are out of date.
class Layouts : public Service<Layouts> {
public:
    Layouts();

    void Invalidate(RectTransform& changed);
    void Rebuild(RectTransform& root);
    void RebuildQueued();  // runs every frame before drawing
    std::int64_t RebuildCount() const { return _rebuildCount; }

private:
    static void Arrange(RectTransform& rectangle, RectAxis axis);

    std::vector<Ref<RectTransform>> _queued;
    const RectTransform* _rebuilding = nullptr;
    std::int64_t _rebuildCount = 0;
};

}  // namespace rail::engine
