/*
 * Registers UIBase and UIList with the class registry, so that scripts can reach a component's
 * properties and methods by name. Most entries bind straight to a member of UIBase, and two
 * helpers translate between the panel interface, which the component stores, and the plain object,
 * which scripts hold. UIBase names BetterBehaviour as its base and UIList names UIBase, so the
 * entries run from base to derived class.
 */
#include "ui/components/ui_base_classes.h"

#include "base/error/exception.h"
#include "core/describe.h"
#include "engine/ui/rect_transform.h"
#include "ui/components/ui_list.h"
#include "ui/panels/panel_root.h"
#include "ui/support/runtime_field.h"

namespace rail::ui {

namespace {

// Reading `root` from a script adopts the enclosing panel too.
Object* RootForScripts(const UIBase& component) {
    // The getter receives a const component, but `root()` isn't const because it may store the
    // panel it adopts, hence the cast. The result is null when no enclosing panel is found, and
    // `root()` has then logged an error.
    IPanelRoot* owner = const_cast<UIBase&>(component).root();
    return owner == nullptr ? nullptr : &owner->RootObject();
}

// The cast gives null both for a null owner and for an object that isn't a panel, so the check
// tells the two apart. A null owner goes on to `SetRoot`, while a wrong object throws before the
// component is changed.
void SetRootFromScript(UIBase& component, Object* owner) {
    auto* panel = dynamic_cast<IPanelRoot*>(owner);
    if (panel == nullptr && owner != nullptr) throw InvalidCastException(owner->ToText() + " can't own UI components");
    component.SetRoot(panel);
}

}  // namespace

void DescribeUIBase(ClassRegistry& classes) {
    classes.Include(DescribeCore);
    using C = UIBase;
    using engine::Vector3;
    // The lists in braces are defaults for trailing arguments: a script that calls
    // `SetLocalScale(x, y, z)` gets a tween time of 0 and no callback, so the scale is set at
    // once. Likewise a missing side in `SetLocalPositionX` is 0, which leaves the position
    // unadapted. Overloaded methods need the `static_cast` to pick one signature, and each is
    // added under the same name. The `Rect` property looks the component up instead of calling
    // `Rect()`, which throws for a plain transform.
    classes.Add<C, BetterBehaviour>("UIBase")
        .Property("root", RootForScripts, SetRootFromScript)
        .Property(
            "Rect", +[](const C& component) { return component.GetComponent<engine::RectTransform>(); })
        .Property("ViewFunction", GetField<&C::ViewFunction>, SetField<&C::ViewFunction>)
        .Property("CurrFunction", GetField<&C::CurrFunction>, SetField<&C::CurrFunction>)
        .Property("IsGuide", GetField<&C::IsGuide>, SetField<&C::IsGuide>)
        .Property("GuideSuccessCallBack", GetField<&C::GuideSuccessCallBack>, SetField<&C::GuideSuccessCallBack>)
        .Property("BaseOrder", GetField<&C::BaseOrder>, SetField<&C::BaseOrder>)
        .Field("animatorControllerPath", &C::animatorControllerPath)
        .Method("SetOrder", &C::SetOrder)
        .Method("InitEnv", &C::InitEnv)
        .Method("SetGuideState", &C::SetGuideState)
        .Method("LoadDefaultRes", &C::LoadDefaultRes)
        .Method("ReleaseDynamicLoadGCKey", &C::ReleaseDynamicLoadGCKey)
        .Method("ReleaseRes", &C::ReleaseRes)
        .Method("SetDynamicGameObject", &C::SetDynamicGameObject, {0, 0})
        .Method("HideDynamicGameObject", &C::HideDynamicGameObject, {nullptr})
        .Method("DestroyDynamicGameObject", &C::DestroyDynamicGameObject)
        .Method("SetActive", &C::SetActive)
        .Method("SetAlpha", &C::SetAlpha)
        .Method("SetPosition", &C::SetPosition)
        .Method("SetPositionX", &C::SetPositionX)
        .Method("SetPositionY", &C::SetPositionY)
        .Method("SetLocalPosition", &C::SetLocalPosition)
        .Method("SetLocalPositionOffset", &C::SetLocalPositionOffset)
        .Method("SetLocalPositionX", &C::SetLocalPositionX, {0})
        .Method("SetLocalPositionY", &C::SetLocalPositionY, {0})
        .Method("SetAnchoredPosition", &C::SetAnchoredPosition)
        .Method("SetAnchoredPositionX", &C::SetAnchoredPositionX)
        .Method("SetAnchoredPositionY", &C::SetAnchoredPositionY)
        .Method("SetScreenPointToLocalPointInRectangle", &C::SetScreenPointToLocalPointInRectangle)
        .Method("SetLocalScale", static_cast<void (C::*)(Vector3)>(&C::SetLocalScale))
        .Method("SetLocalScale",
                static_cast<void (C::*)(float, float, float, float, std::function<void()>)>(&C::SetLocalScale),
                {0, nullptr})
        .Method("SetWidthHeight", &C::SetWidthHeight)
        .Method("SetSize", &C::SetSize)
        .Method("SetWidth", &C::SetWidth)
        .Method("SetHeight", &C::SetHeight)
        .Method("SetLocalEulerAngles", static_cast<void (C::*)(Vector3)>(&C::SetLocalEulerAngles))
        .Method("SetLocalEulerAngles", static_cast<void (C::*)(float)>(&C::SetLocalEulerAngles))
        .Method("SetUpDirection", &C::SetUpDirection)
        .Method("SetParent", &C::SetParent)
        .Method("SelectPlayAnim", &C::SelectPlayAnim)
        .Method("SetEnableAnimator", &C::SetEnableAnimator)
        .Method("GetAnchoredPosition", &C::GetAnchoredPosition)
        .Method("GetAnchoredPositionX", &C::GetAnchoredPositionX)
        .Method("GetAnchoredPositionY", &C::GetAnchoredPositionY)
        .Method("GetScreenPos", &C::GetScreenPos);
    // Lists add no entries of their own here, so this registration offers scripts just what UIBase
    // describes above.
    classes.Add<UIList, UIBase>("UIList");
}

}  // namespace rail::ui
