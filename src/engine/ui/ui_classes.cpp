/*
 * Registers the user interface classes, their enumerations and their members under fixed names.
 * `DescribeUi` is the entry point and passes one registry through a function for each group of
 * classes. Public members are added as fields, while values behind accessors are added as
 * properties, so that writes run the setter. The names are plain strings, independent of the C++
 * identifiers: renaming a member leaves its registered name alone, and changing a string changes
 * what the registry knows.
 */
#include "engine/ui/ui_classes.h"

#include "base/registry/class_builder.h"
#include "engine/scene/game_object.h"
#include "engine/skeleton/player_members.h"
#include "engine/ui/canvas.h"
#include "engine/ui/event_system.h"
#include "engine/ui/image.h"
#include "engine/ui/joystick.h"
#include "engine/ui/layout/layout_classes.h"
#include "engine/ui/mask.h"
#include "engine/ui/rect_transform.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/skeleton_graphic.h"
#include "engine/ui/text/text_classes.h"

namespace rail::engine {

namespace {

// The anchors, pivot, size delta and anchored position are stored properties. The two offsets can
// be written as well but are ordinary properties, and `rect` has only a getter.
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

void DescribeCanvas(ClassRegistry& classes) {
    // Pairs each name with its enumerator by hand, so a mode added to `CanvasMode` has no name
    // until it is listed here.
    classes.AddEnumeration<CanvasMode>(
        "Engine.CanvasMode",
        {{"Overlay", CanvasMode::Overlay}, {"Camera", CanvasMode::Camera}, {"World", CanvasMode::World}});
    // `sortingLayerID` is the registered name of the member `sortingLayer`. The other names match
    // their members.
    classes.Add<Canvas, Behaviour>("Engine.Canvas")
        .Field("mode", &Canvas::mode)
        .Field("worldCamera", &Canvas::worldCamera)
        .Field("planeDistance", &Canvas::planeDistance)
        .Field("scaleFactor", &Canvas::scaleFactor)
        .Field("designSize", &Canvas::designSize)
        .Field("sortingLayerID", &Canvas::sortingLayer)
        .Field("sortingOrder", &Canvas::sortingOrder)
        .Field("overrideSorting", &Canvas::overrideSorting);
    // All four are public members that are read and written directly, without a setter to react to
    // a change.
    classes.Add<CanvasGroup, Behaviour>("Engine.CanvasGroup")
        .Field("alpha", &CanvasGroup::alpha)
        .Field("interactable", &CanvasGroup::interactable)
        .Field("blocksRaycasts", &CanvasGroup::blocksRaycasts)
        .Field("ignoreParentGroups", &CanvasGroup::ignoreParentGroups);
}

// Adds the scroll position along one axis as a property of its own. The axis is a template
// parameter because the unary plus turns the lambdas into function pointers, which is possible
// only if they capture nothing. A template parameter can be used inside them without a capture.
template <RectAxis axis>
void DescribeScrollAxis(ClassBuilder<ScrollView>& view, std::string_view name) {
    view.Property(
        name, +[](const ScrollView& self) { return self.NormalizedPositionAlong(axis); },
        +[](ScrollView& self, float position) { self.SetNormalizedPositionAlong(axis, position); });
}

void DescribeScrolling(ClassRegistry& classes) {
    classes.Add<Mask, Behaviour>("Engine.Mask").Field("isInverted", &Mask::isInverted);
    classes.AddEnumeration<ScrollMovement>("Engine.ScrollMovement", {{"Unrestricted", ScrollMovement::Unrestricted},
                                                                     {"Elastic", ScrollMovement::Elastic},
                                                                     {"Clamped", ScrollMovement::Clamped}});
    // Kept in a variable because `DescribeScrollAxis` takes the builder by reference and adds to
    // the same class after the chain below.
    auto view = classes.Add<ScrollView, Behaviour>("Engine.ScrollView");
    // `velocity` is a plain field, so it can be set directly as well as through what
    // `StopMovement` does.
    view.Field("content", &ScrollView::content)
        .Field("viewport", &ScrollView::viewport)
        .Field("horizontal", &ScrollView::horizontal)
        .Field("vertical", &ScrollView::vertical)
        .Field("movement", &ScrollView::movement)
        .Field("elasticity", &ScrollView::elasticity)
        .Field("inertia", &ScrollView::inertia)
        .Field("decelerationRate", &ScrollView::decelerationRate)
        .Field("velocity", &ScrollView::velocity)
        .Property("normalizedPosition", &ScrollView::NormalizedPosition, &ScrollView::SetNormalizedPosition)
        .Method("StopMovement", &ScrollView::StopMovement);
    // These two give each axis as a single float, next to `normalizedPosition`, which has its own
    // pair of accessors.
    DescribeScrollAxis<RectAxis::Horizontal>(view, "horizontalNormalizedPosition");
    DescribeScrollAxis<RectAxis::Vertical>(view, "verticalNormalizedPosition");
}

void DescribeGraphics(ClassRegistry& classes) {
    // `rectTransform` and `canvas` can only be read, and they call `Rectangle` and `FindCanvas`.
    // Colour and material go through setters, whereas the two flags are plain fields.
    classes.Add<Graphic, Behaviour>("Engine.Graphic")
        .StoredProperty("color", &Graphic::GetColor, &Graphic::SetColor)
        .StoredProperty("material", &Graphic::GetMaterial, &Graphic::SetMaterial)
        .Field("raycastTarget", &Graphic::raycastTarget)
        .Field("isMaskable", &Graphic::isMaskable)
        .Property("rectTransform", &Graphic::Rectangle)
        .Property("canvas", &Graphic::FindCanvas);
    // Both enumerations are registered ahead of `Image`, whose `type` and `fillMethod` properties
    // use them.
    classes.AddEnumeration<ImageType>("Engine.ImageType", {{"Simple", ImageType::Simple},
                                                           {"Sliced", ImageType::Sliced},
                                                           {"Tiled", ImageType::Tiled},
                                                           {"Filled", ImageType::Filled}});
    classes.AddEnumeration<FillMethod>("Engine.FillMethod", {{"Horizontal", FillMethod::Horizontal},
                                                             {"Vertical", FillMethod::Vertical},
                                                             {"Radial90", FillMethod::Radial90},
                                                             {"Radial180", FillMethod::Radial180},
                                                             {"Radial360", FillMethod::Radial360}});
    // Everything that shapes the image goes through a setter. `fillMethod` is served by `Method`
    // and `SetMethod`, not to be confused with the builder's own `Method`, which registers a
    // callable function.
    classes.Add<Image, Graphic>("Engine.Image")
        .StoredProperty("sprite", &Image::GetSprite, &Image::SetSprite)
        .StoredProperty("type", &Image::Type, &Image::SetType)
        .StoredProperty("fillAmount", &Image::FillAmount, &Image::SetFillAmount)
        .StoredProperty("fillMethod", &Image::Method, &Image::SetMethod)
        .StoredProperty("fillOrigin", &Image::FillOrigin, &Image::SetFillOrigin)
        .StoredProperty("fillClockwise", &Image::FillClockwise, &Image::SetFillClockwise)
        .Method("SetNativeSize", &Image::SetNativeSize);
    // `texture` reads through `MainTexture` but writes through `SetTexture`, so the getter and
    // setter don't share a name.
    classes.Add<RawImage, Graphic>("Engine.RawImage")
        .StoredProperty("texture", &RawImage::MainTexture, &RawImage::SetTexture)
        .StoredProperty("uvRect", &RawImage::UvRect, &RawImage::SetUvRect);
    // The builder is named so that `DescribePlayer` can continue with the same class.
    auto skeleton = classes.Add<SkeletonGraphic, Graphic>("Engine.SkeletonGraphic");
    DescribePlayer(skeleton);
}

void DescribeEvents(ClassRegistry& classes) {
    // Registered without a base class, and with read-only fields throughout, so an event can be
    // inspected but not altered through the registry. Several names differ from the members:
    // `pointerEnter`, `pointerPress` and `pointerDrag` stand for `entered`, `pressed` and
    // `dragged`.
    classes.Add<PointerEvent>("Engine.PointerEvent")
        .ReadOnlyField("pointerId", &PointerEvent::pointer)
        .ReadOnlyField("position", &PointerEvent::position)
        .ReadOnlyField("delta", &PointerEvent::delta)
        .ReadOnlyField("pressPosition", &PointerEvent::pressPosition)
        .ReadOnlyField("dragging", &PointerEvent::isDragging)
        .ReadOnlyField("pointerEnter", &PointerEvent::entered)
        .ReadOnlyField("pointerPress", &PointerEvent::pressed)
        .ReadOnlyField("pointerDrag", &PointerEvent::dragged);
    // `current` is static and so is read from the class, not from an instance. `selected` has no
    // setter here; a change goes through the `SetSelected` method.
    classes.Add<EventSystem, Behaviour>("Engine.EventSystem")
        .Field("dragThreshold", &EventSystem::dragThreshold)
        .StaticProperty("current", &EventSystem::Current)
        .Property("selected", &EventSystem::Selected)
        .Method("SetSelected", &EventSystem::SetSelected)
        .Method("IsPointerOverWidget", &EventSystem::IsPointerOverWidget, {-1});
}

void DescribeJoystick(ClassRegistry& classes) {
    classes.AddEnumeration<JoystickAxes>(
        "Engine.JoystickAxes",
        {{"Both", JoystickAxes::Both}, {"Horizontal", JoystickAxes::Horizontal}, {"Vertical", JoystickAxes::Vertical}});
    // The settings are plain fields, while `direction` is computed by a getter and can't be
    // assigned.
    classes.Add<Joystick, Behaviour>("Engine.Joystick")
        .Field("background", &Joystick::background)
        .Field("handle", &Joystick::handle)
        .Field("handleRange", &Joystick::handleRange)
        .Field("deadZone", &Joystick::deadZone)
        .Field("axes", &Joystick::axes)
        .Field("snaps", &Joystick::snaps)
        .Property("direction", &Joystick::Direction);
}

}  // namespace

// `DescribeGraphics` runs before `DescribeText` because it adds `Graphic`, which `TextGraphic`
// names as its base. Keep a group that adds a base class ahead of the groups that derive from it.
void DescribeUi(ClassRegistry& classes) {
    DescribeRectTransform(classes);
    DescribeCanvas(classes);
    DescribeGraphics(classes);
    DescribeLayout(classes);
    DescribeText(classes);
    DescribeScrolling(classes);
    DescribeEvents(classes);
    DescribeControls(classes);
    DescribeJoystick(classes);
    DescribeGui(classes);
}

}  // namespace rail::engine
