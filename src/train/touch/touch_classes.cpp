/*
 * Registers the touch, contact and map components with a ClassRegistry, under string names that
 * needn't match the C++ ones. Simple members go in as fields, while the data values, pos and the
 * callbacks go through the GetField and SetField accessors as properties. Where a class has the
 * same method name twice, the two entries differ in their parameters. A base from this list is
 * added before the classes that name it.
 */
#include "base/registry/class_builder.h"
#include "train/describe.h"
#include "train/touch/contact_relays.h"
#include "train/touch/touch_handler.h"
#include "train/touch/ui_map.h"
#include "ui/support/runtime_field.h"

namespace rail::train {

void DescribeTouch(ClassRegistry& classes) {
    // The strings are what callers see, so a spelling such as "longPressAcion" must stay as it is
    // for as long as they use it. The pointer overrides aren't registered, but ClickLevel is, so a
    // caller can run an action with this handler's data.
    classes.Add<TouchHandler, engine::Behaviour>("oriv.home.TouchHandler")
        .Field("isSpecialCharacter", &TouchHandler::isSpecialCharacter)
        .Field("LongPressDuration", &TouchHandler::LongPressDuration)
        .Field("UI", &TouchHandler::UI)
        .Field("frameIndex", &TouchHandler::frameIndex)
        .Property("data", ui::GetField<&TouchHandler::data>, ui::SetField<&TouchHandler::data>)
        .Property("pos", ui::GetField<&TouchHandler::pos>, ui::SetField<&TouchHandler::pos>)
        .Property("clickDownAction", ui::GetField<&TouchHandler::clickDownAction>,
                  ui::SetField<&TouchHandler::clickDownAction>)
        .Property("clickUpAction", ui::GetField<&TouchHandler::clickUpAction>,
                  ui::SetField<&TouchHandler::clickUpAction>)
        .Property("clickClickAction", ui::GetField<&TouchHandler::clickClickAction>,
                  ui::SetField<&TouchHandler::clickClickAction>)
        .Property("enterAction", ui::GetField<&TouchHandler::enterAction>, ui::SetField<&TouchHandler::enterAction>)
        .Property("exitAction", ui::GetField<&TouchHandler::exitAction>, ui::SetField<&TouchHandler::exitAction>)
        .Property("longPressAcion", ui::GetField<&TouchHandler::longPressAcion>,
                  ui::SetField<&TouchHandler::longPressAcion>)
        .Method("ClickLevel", &TouchHandler::ClickLevel);
    classes.Add<ColliderTrigger, engine::Behaviour>("ColliderTrigger")
        .Property("TriggerEnterCallback", ui::GetField<&ColliderTrigger::TriggerEnterCallback>,
                  ui::SetField<&ColliderTrigger::TriggerEnterCallback>);
    // The tag filter isn't exposed, so it can't be changed through the registry.
    classes.Add<TriggerBox, engine::Behaviour>("TriggerBox")
        .Property("OnTrigger", ui::GetField<&TriggerBox::OnTrigger>, ui::SetField<&TriggerBox::OnTrigger>);
    classes.Add<CollisionHandler, engine::Behaviour>("oriv.home.CollisionHandler")
        .Property("data", ui::GetField<&CollisionHandler::data>, ui::SetField<&CollisionHandler::data>)
        .Property("onCollisionEnter", ui::GetField<&CollisionHandler::onCollisionEnter>,
                  ui::SetField<&CollisionHandler::onCollisionEnter>)
        .Property("onCollisionStay", ui::GetField<&CollisionHandler::onCollisionStay>,
                  ui::SetField<&CollisionHandler::onCollisionStay>)
        .Property("onCollisionExit", ui::GetField<&CollisionHandler::onCollisionExit>,
                  ui::SetField<&CollisionHandler::onCollisionExit>);
    using Callback = UIMap::Callback;
    // "Center" stands for two functions: CenterOn takes three arguments and only computes a
    // position, Center takes seven and moves the panel. "RunTween" likewise covers RunSteps for a
    // Transform and RunFill for an Image.
    classes.Add<UIMap, ui::UIBase>("UIMap")
        .Method("GetAngle", &UIMap::GetAngle)
        .Method("GetScreenPosCenter", &UIMap::GetScreenPosCenter)
        .Method("Raycast", &UIMap::Raycast)
        .Method("CheckGUIRay", &UIMap::CheckGUIRay)
        .Method("Center", &UIMap::CenterOn)
        .Method("Center", &UIMap::Center)
        .Method("SetPos", &UIMap::SetPos)
        .Method(
            "SetPos",
            +[](UIMap& map, float x, float y, float z, bool useTween, float tweenTime, Callback callback) {
                // Packs three loose coordinates into the vector that the other SetPos takes, so
                // both forms share one implementation.
                map.SetPos({x, y, z}, useTween, tweenTime, std::move(callback));
            })
        .Method("RunTween", &UIMap::RunSteps)
        .Method("RunTween", &UIMap::RunFill)
        .Method("RunTween2", &UIMap::RunTween2);
    // Has no members of its own to register, but MapBtn and MapImg name it as their base.
    classes.Add<MapBase, ui::UIBase>("MapBase");
    classes.Add<MapBtn, MapBase>("MapBtn")
        .Method("SetClickFunction", &MapBtn::SetClickFunction)
        .Method("SetClickParam", &MapBtn::SetClickParam)
        .Method("ButtonClick", &MapBtn::ButtonClick, {nullptr});
    classes.Add<MapImg, MapBase>("MapImg").Method("SetSprite", &MapImg::SetSprite).Method("Rotate", &MapImg::Rotate);
    // The camera reference stays private because Update looks it up itself.
    classes.Add<UIFollow, engine::Behaviour>("UIFollow")
        .Field("follow", &UIFollow::follow)
        .Field("offset", &UIFollow::offset);
}

}  // namespace rail::train
