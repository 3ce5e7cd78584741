#include "engine/ui/ui_classes.h"

#include "base/registry/class_builder.h"
#include "engine/ui/rect_transform.h"

namespace rail::engine {

namespace {

void DescribeRectTransform(ClassRegistry& classes) {
    classes.Add<RectTransform, Transform>("Engine.RectTransform")
        .StoredProperty("anchorMin", &RectTransform::AnchorMin, &RectTransform::SetAnchorMin)
        .StoredProperty("anchorMax", &RectTransform::AnchorMax, &RectTransform::SetAnchorMax)
        .StoredProperty("pivot", &RectTransform::Pivot, &RectTransform::SetPivot)
        .StoredProperty("sizeDelta", &RectTransform::SizeDelta, &RectTransform::SetSizeDelta)
        .StoredProperty("anchoredPosition", &RectTransform::AnchoredPosition, &RectTransform::SetAnchoredPosition)
        .Property("offsetMin", &RectTransform::OffsetMin, &RectTransform::SetOffsetMin)
        .Property("offsetMax", &RectTransform::OffsetMax, &RectTransform::SetOffsetMax)
        .Property("rect", &RectTransform::GetRect);
}

}  // namespace

void DescribeUi(ClassRegistry& classes) { DescribeRectTransform(classes); }

}  // namespace rail::engine
