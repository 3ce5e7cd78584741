/*
 * Measures what objects ask for and arranges rectangles, starting from queued roots. `Invalidate`
 * climbs from a changed rectangle through its groups to the outermost one and queues that once;
 * `RebuildQueued` works through the queue each frame; `Rebuild` arranges all widths before all
 * heights, so a height can depend on the final width. Controllers are counted on their rectangle
 * while enabled.
 */
#include "engine/ui/layout/layout.h"

#include <algorithm>

#include "engine/scene/game_object.h"
#include "engine/time/loop.h"
#include "engine/ui/layout/fitters.h"

namespace rail::engine {

namespace {

// Visits the object's enabled behaviours of that class, even while the object is inactive.
template <class T, class Visit>
void EachEnabled(const RectTransform& rectangle, const Visit& visit) {
    for (const auto& component : rectangle.Owner().Components()) {
        T* found = ComponentCast<T>(component.get());
        if (found != nullptr && static_cast<Behaviour&>(*component).IsEnabled()) visit(*found);
    }
}

}  // namespace

LayoutSize Measure(const RectTransform& rectangle, RectAxis axis) {
    LayoutSize size;
    EachEnabled<LayoutSource>(rectangle, [&](const LayoutSource& source) {
        const LayoutSize own = source.Measure(axis);
        size = {std::max(size.minimum, own.minimum), std::max(size.preferred, own.preferred),
                std::max(size.flexible, own.flexible)};
    });
    // Runs after all sources, so an override can lower a size too: a text of 120 with a preferred
    // override of 80 gives 80, or 100 if the minimum is 100.
    EachEnabled<LayoutElement>(rectangle, [&](const LayoutElement& element) { element.Override(size, axis); });
    size.preferred = std::max(size.preferred, size.minimum);
    return size;
}

void RebuildLayout(RectTransform& rectangle) { Layouts::Get().Rebuild(rectangle); }

void InvalidateLayout(const Component& component) {
    if (auto* rectangle = ComponentCast<RectTransform>(&component.GetTransform())) rectangle->InvalidateLayout();
}

void LayoutController::OnEnable() {
    _counted = ComponentCast<RectTransform>(&GetTransform());
    if (!_counted) return;
    ++(_target == Target::Self ? _counted->_fitterCount : _counted->_groupCount);
    _counted->InvalidateLayout();
}

void LayoutController::OnDisable() {
    if (!_counted) return;
    --(_target == Target::Self ? _counted->_fitterCount : _counted->_groupCount);
    // Uses the rectangle that `OnEnable` counted and forgets it, so the counts stay balanced.
    std::exchange(_counted, nullptr)->InvalidateLayout();
}

Layouts::Layouts() {
    // After the frame's destructions, which leave gaps in groups.
    Loop::Get().Join(Phase::Destruction, [this] { RebuildQueued(); });
}

void Layouts::Invalidate(RectTransform& changed) {
    RectTransform* root = &changed;
    while (root != _rebuilding && root->IsInGroup()) root = root->ParentRectangle();
    // A change that leads up to the root being rebuilt queues nothing, or a layout would ask for
    // another by its own resizing.
    if (root == _rebuilding || std::exchange(root->_isLayoutQueued, true)) return;
    _queued.emplace_back(root);
}

void Layouts::Rebuild(RectTransform& root) {
    const Vector2 size = root.GetRect().Size();
    const RectTransform* const outer = std::exchange(_rebuilding, &root);
    Callback::Run([&] {
        Arrange(root, RectAxis::Horizontal);
        Arrange(root, RectAxis::Vertical);
    });
    _rebuilding = outer;
    ++_rebuildCount;
    // The group above placed this root by its old size. `_rebuilding` is already restored, so the
    // request isn't swallowed.
    if (root.IsInGroup() && root.GetRect().Size() != size) Invalidate(root);
}

void Layouts::RebuildQueued() {
    // By index: a rebuild may resize a rectangle further down that has a layout of its own, which queues that.
    for (std::size_t i = 0; i < _queued.size(); ++i) {
        RectTransform* root = _queued[i].Get();
        if (root == nullptr) continue;
        // Cleared before the rebuild, so that a later rebuild in this loop can queue the root
        // again.
        root->_isLayoutQueued = false;
        if (root->IsInGroup()) {
            Invalidate(*root);  // it has joined a group since
        } else if (root->Owner().IsActiveInHierarchy()) {
            Rebuild(*root);
        }
    }
    _queued.clear();
}

void Layouts::Arrange(RectTransform& rectangle, RectAxis axis) {
    bool isGroup = false;
    // Self goes first, so that children are placed in the rectangle's fitted size.
    for (const auto target : {LayoutController::Target::Self, LayoutController::Target::Children}) {
        EachEnabled<LayoutController>(rectangle, [&](LayoutController& controller) {
            if (controller.GetTarget() != target) return;
            controller.Arrange(rectangle, axis);
            isGroup = target == LayoutController::Target::Children;
        });
    }
    // Only groups pass the layout down, parents before children, as a child's size may come from
    // its group.
    for (int i = 0; isGroup && i < rectangle.ChildCount(); ++i) {
        auto* child = ComponentCast<RectTransform>(&rectangle.GetChild(i));
        if (child != nullptr && child->Owner().IsActiveSelf()) Arrange(*child, axis);
    }
}

}  // namespace rail::engine
