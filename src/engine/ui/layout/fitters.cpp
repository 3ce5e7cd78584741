/*
 * Applies a layout element's overrides to a measured size, and sets a rectangle to its own
 * measured size on the axes that are constrained.
 */
#include "engine/ui/layout/fitters.h"

namespace rail::engine {

void LayoutElement::Override(LayoutSize& size, RectAxis axis) const {
    // Zero is a real override; only negative values are skipped.
    if (Along(_minimum, axis) >= 0) size.minimum = Along(_minimum, axis);
    if (Along(_preferred, axis) >= 0) size.preferred = Along(_preferred, axis);
    if (Along(_flexible, axis) >= 0) size.flexible = Along(_flexible, axis);
}

std::optional<float> ContentSizeFitter::FittedSize(const RectTransform& own, RectAxis axis) const {
    const FitMode mode = axis == RectAxis::Horizontal ? _horizontalFit : _verticalFit;
    if (mode == FitMode::Unconstrained) return std::nullopt;
    const LayoutSize size = Measure(own, axis);
    return mode == FitMode::Minimum ? size.minimum : size.preferred;
}

void ContentSizeFitter::Arrange(RectTransform& own, RectAxis axis) {
    // An unconstrained axis keeps its present size.
    if (const std::optional<float> size = FittedSize(own, axis)) own.SetSize(axis, *size);
}

}  // namespace rail::engine
