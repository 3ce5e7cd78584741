#pragma once

#include <cstdint>
#include <optional>

#include "engine/ui/layout/layout.h"

namespace rail::engine {

// Overrides what its object asks of a layout. A negative component leaves that axis as measured.
class LayoutElement final : public LayoutBehaviour {
public:
    Vector2 Minimum() const { return _minimum; }
    void SetMinimum(Vector2 size) { Change(_minimum, size); }
    Vector2 Preferred() const { return _preferred; }
    void SetPreferred(Vector2 size) { Change(_preferred, size); }
    Vector2 Flexible() const { return _flexible; }
    void SetFlexible(Vector2 shares) { Change(_flexible, shares); }
    bool IgnoresLayout() const { return _ignoresLayout; }  // the parent's group leaves the object alone
    void SetIgnoresLayout(bool ignores) { Change(_ignoresLayout, ignores); }

    void Override(LayoutSize& size, RectAxis axis) const;

private:
    Vector2 _minimum{-1, -1}, _preferred{-1, -1}, _flexible{-1, -1};
    bool _ignoresLayout = false;
};

enum class FitMode : std::uint8_t { Unconstrained, Minimum, Preferred };

// Sizes its rectangle to its text, picture or group.
class ContentSizeFitter final : public LayoutController {
public:
    ContentSizeFitter() : LayoutController(Target::Self) {}

    FitMode HorizontalFit() const { return _horizontalFit; }
    void SetHorizontalFit(FitMode mode) { Change(_horizontalFit, mode); }
    FitMode VerticalFit() const { return _verticalFit; }
    void SetVerticalFit(FitMode mode) { Change(_verticalFit, mode); }

    // The size it would set, or nullopt if the axis is unconstrained.
    std::optional<float> FittedSize(const RectTransform& own, RectAxis axis) const;
    void Arrange(RectTransform& own, RectAxis axis) override;

private:
    FitMode _horizontalFit = FitMode::Unconstrained, _verticalFit = FitMode::Unconstrained;
};

}  // namespace rail::engine
