/*
 * Turns touches on a character into outlines, state changes and calls to the scripts. `OnInit`
 * puts a touch handler on the view, and the later touch event setters replace its release action,
 * which decides what a tap does. A passenger or pet is held first and reported second, and goes on
 * when the confirm callback comes back. The outline runs on a timer in `OnUpdate` and shows and
 * hides the bubble with it; the bubble has a handler of its own.
 */
#include "home/characters/effect_part.h"

#include <utility>

#include "core/bus/cbus.h"
#include "core/lua/lua_manager.h"
#include "engine/log/log.h"
#include "engine/physics/collider.h"
#include "home/characters/home_character.h"
#include "home/rooms/home_manager.h"
#include "home/rooms/render_layer.h"
#include "records/home_config_ca.h"
#include "resources/loading/held_assets.h"
#include "train/touch/touch_handler.h"
#include "ui/panels/ui_manager.h"

namespace rail::home {

using train::TouchHandler;

void EffectPart::OnInit() {
    touchHandler = master.view->AddComponent<TouchHandler>();
    master.view->AddComponent<engine::BoxCollider>();
    master.ResetBoxCollider();
    touchHandler->data = &master;
    touchHandler->LongPressDuration = static_cast<float>(master.Home().Config().ResponseTime);
    touchHandler->clickDownAction = [self = Ref(this)](const Value&) { self->ShowOutline(10); };
    // Without a `catchWalk` the character cannot be picked up, and a release does nothing until
    // one of the touch event setters gives it an action.
    if (master.ca().catchWalk.IsNullOrEmpty()) return;
    touchHandler->longPressAcion = WhileAlive(&EffectPart::PickUp);
    // The setters below overwrite this action but leave the long press in place, so their own
    // release actions have to deal with a carried character.
    OnRelease(WhileAlive(&EffectPart::Drop));
}

void EffectPart::OnUpdate() {
    // The timer runs only while the outline shows. With a step of 0.02, a time of 10 lasts about
    // 500 updates.
    if (isOutLine && (curTime -= StepTime()) <= 0) HideOutline();
}

// The bubble and the handlers go with the view.
void EffectPart::OnDestroy() {
    _bubble = nullptr;
    touchHandler = childTouchHandler = nullptr;
    resPath = nullptr;
    isOutLine = false;
}

void EffectPart::ShowOutline(float time) {
    if (master.pro != enHomeProType::speical || master.isRecycled) return;
    curTime = time;
    if (_bubble) _bubble->SetActive(true);
    // A repeated call only refills the timer, say from 3 back to 10. The tree is already stopped
    // and the shader switched.
    if (std::exchange(isOutLine, true)) return;
    master.aiPart().Pause();
    master.aiPart().SafeStop();
    master.animePart().SwitchShaderToOutlineSettings(true);
    master.animePart().SetOutlineColor({1, 235 / 255.0f, 4 / 255.0f, 1}, 6);
}

void EffectPart::HideOutline() {
    if (!std::exchange(isOutLine, false)) return;
    // `ShowOutline` stopped the tree, so play it again, unless the player is holding the character.
    AIPart& ai = master.aiPart();
    // If something asked for another tree in the meantime, `nextTree` no longer holds the stop
    // marker, and that choice stands.
    if (ai.nextTree == AIPart::stopStr && !master.stateMachine().IsIn(enCharacterStates::pick))
        ai.nextTree = ai.curTree;
    master.animePart().SwitchShaderToOutlineSettings(false);
    if (!_bubble) return;
    _bubble->SetActive(false);
    master.Home().Scripts().SpecialCharacterOver(Convert<int>::Unbox(childTouchHandler->data));
}

void EffectPart::SetTouchEvent(const String& path, const Value& param) {
    if (!_bubble) {
        SpawnBubble(master.ca().touchHandlerResPath);
        childTouchHandler = _bubble->GetComponent<TouchHandler>();
        // Child 0 of the bubble is the icon and child 1 its background, so the prefab must have
        // both in this order, each with a sprite renderer.
        const auto show = [&](int child, const String& sprite) {
            Ref(_bubble->GetTransform().GetChild(child).GetComponent<engine::SpriteRenderer>())->sprite =
                LoadAsset<engine::Sprite>(sprite, master);
        };
        show(0, path);
        show(1, master.ca().touchHandlerBgPath);
        resPath = path;
    }
    ConnectBubble(param);
}

void EffectPart::SetTouchEventWithObj(const String& objPath, const Value& param) {
    if (!_bubble) {
        SpawnBubble(objPath);
        childTouchHandler = _bubble->GetComponent<TouchHandler>();
        // The caller's prefab may come without a handler, and `ConnectBubble` writes to it
        // unchecked.
        if (!childTouchHandler) childTouchHandler = _bubble->AddComponent<TouchHandler>();
    }
    ConnectBubble(param);
}

void EffectPart::SpawnBubble(const String& path) {
    _bubble = Spawn(path, master, &master.view->GetTransform());
    // Has an effect only once `_bubble` is set, so it follows the spawn.
    SetTouchEventPos(0, 4, 0);
    _bubble->GetTransform().SetLocalScale(engine::Vector3::one);
    _bubble->SetActive(true);
}

void EffectPart::ConnectBubble(const Value& param) {
    childTouchHandler->data = param;
    // Holds the home manager and not this part, so the callback does not depend on the part's
    // lifetime.
    childTouchHandler->clickUpAction = [home = Ref(master.Home())](const Value& data) {
        home->Scripts().SpecialCharacterTouch(Convert<String>::Unbox(data));
    };
}

void EffectPart::SetTouchEventPos(float x, float y, float z) {
    if (_bubble) _bubble->GetTransform().SetLocalPosition({x, y, z});
}

void EffectPart::SetLayer(std::int32_t layer) {
    // A layer of -1 means leave it as it is. The value is not stored here, so a bubble made later
    // does not get it from this call.
    if (_bubble && layer != -1) SetLayerOfTree(*_bubble, layer);
}

void EffectPart::SetCharacterTouchEvent() {
    OnClick([home = Ref(master.Home()), id = master.ca().id] { home->Scripts().CharacterClick(id, [] {}); });
}

void EffectPart::SetCharacterTouchEvent(const String& uipanel, const String& param) {
    touchHandler->data = param;
    OnClick([uipanel, param] { CBus::Instance().Get<ui::UIManager>().Open(uipanel, param); });
}

void EffectPart::SetPassengerTouchEvent(const String& uiId) {
    touchHandler->data = _uiId = uiId;
    touchHandler->isSpecialCharacter = true;
    // A press no longer shows the outline by itself; from here on it takes a call to
    // `ShowOutline`.
    touchHandler->clickDownAction = {};
    OnRelease(WhileAlive(&EffectPart::ReportPassenger));
}

void EffectPart::SetPetTouchEvent(const String& uiId) {
    touchHandler->data = _uiId = uiId;
    touchHandler->clickDownAction = {};
    OnRelease(WhileAlive(&EffectPart::ReportPet));
}

// These two hold the character before they report, because a script may confirm at once.
void EffectPart::ReportPassenger() {
    if (master.IsWorking()) {
        master.workPart().workPause = true;  // its tree runs on, because only the tree ends the work
    } else {
        master.aiPart().Pause();
        StandStill();
    }
    master.Home().Scripts().PassengerClick(UIPosition(), _uiId, WhileAlive(&EffectPart::PassengerBubbleConfirm));
}

void EffectPart::ReportPet() {
    master.aiPart().Pause();
    StandStill();
    master.Home().Scripts().PetClick(UIPosition(), _uiId, WhileAlive(&EffectPart::BubbleConfirm));
}

void EffectPart::PassengerBubbleConfirm() {
    // The work may have ended between the tap and this call. Then the pause is cleared all the
    // same, and the tree is replayed as for a passenger that was not working.
    master.workPart().workPause = false;
    if (!master.IsWorking()) BubbleConfirm();
}

// Releasing a passenger or pet only reports it, so a carried one is set down here.
void EffectPart::BubbleConfirm() {
    if (master.stateMachine().IsIn(enCharacterStates::pick)) return Drop();
    master.aiPart().RePlay(false);
}

void EffectPart::PickUp() {
    engine::Log::Info("执行拖拽逻辑...");
    master.stateMachine().GotoState(enCharacterStates::pick, {}, true);
}

// With the handlers from `OnInit` this runs on a release even if the long press did not fire, so
// it may ask for the normal state for a character that was not carried.
void EffectPart::Drop() {
    if (master.workPart().HasOrder()) return;  // which has taken it out of the player's hand
    engine::Log::Info("执行松手逻辑...");
    master.stateMachine().GotoState(enCharacterStates::normal);
}

void EffectPart::StandStill() {
    // Only a walk is broken off, both the movement and its state. Other states are left alone.
    if (!master.stateMachine().IsIn(enCharacterStates::move)) return;
    master.movePart().Stop();
    master.stateMachine().ForceIdle();
}

engine::Vector3 EffectPart::UIPosition() const {
    return ToVector3(master.Home().cameraModes.GetUIPosition(master.tranPart().GetPos()));
}

std::function<void()> EffectPart::WhileAlive(void (EffectPart::*action)()) {
    return [self = Ref(this), action] {
        // Tested at each call and not when the callback is made. The part comes first, because
        // `master` is reached through it.
        if (self && !self->master.isRecycled) (self.Get()->*action)();
    };
}

void EffectPart::OnRelease(std::function<void()> action) {
    touchHandler->clickUpAction = [action = std::move(action)](const Value&) { action(); };
}

// Nobody confirms a click, so a carried character is set down at once.
void EffectPart::OnClick(std::function<void()> report) {
    // `report` still runs when `Drop` does nothing because of an order.
    OnRelease([self = Ref(this), report = std::move(report)] {
        if (self->master.stateMachine().IsIn(enCharacterStates::pick)) self->Drop();
        report();
    });
}

}  // namespace rail::home
