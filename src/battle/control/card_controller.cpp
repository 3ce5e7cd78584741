/*
 * Holds requests to play actions in a queue sorted by battle frame and feeds them, one at a time,
 * into the single pending action of the AI controller beneath. A request enters through SetAction.
 * The head of the queue is then tried right after queueing, at the end of an update and when an
 * action has stopped. Requests still waiting when the fight ends or the controller is recycled
 * have their actions recycled with them.
 */
#include "battle/control/card_controller.h"

#include <algorithm>
#include <utility>

#include "base/text/format.h"
#include "battle/actions/unit_action.h"
#include "battle/buffs/buff_factory.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/units/unit.h"
#include "core/hotpatch/hot_patch.h"
#include "records/card_controller_ca.h"
#include "records/unit_action_ca.h"
#include "records/unit_ca.h"

namespace rail::battle {

CardController* CardController::Of(const Unit& unit) {
    auto* controller = dynamic_cast<CardController*>(unit.controller);
    if (controller == nullptr) {
        Peers().buffFactory->ReportMistake(Format(
            "{0} controllerId: a unit that plays cards needs a controller of the kind 卡牌AI", unit.ca().DebugName()));
    }
    return controller;
}

void CardController::InitParams() {
    HOT_PATCH(CardController, InitParams);
    AIController::InitParams();
    _cardCDFrame = 0;
    _cardCDFrameTotal = 0;
}

void CardController::RecyclePrivate() {
    HOT_PATCH(CardController, RecyclePrivate);
    AIController::RecyclePrivate();
    ClearQueue();
}

void CardController::SetAction(ControllerActionListVO request) {
    HOT_PATCH(CardController, SetAction, request);
    if (request.action == nullptr) throw NullArgumentException(Format("{0}: no action to queue", ca().DebugName()));
    // Cooldowns add up: with 20 frames left, an action of 30 makes both the remaining time and the
    // total 50.
    _cardCDFrame += request.action->ca().cdFrame;
    _cardCDFrameTotal = _cardCDFrame;
    // Finds the first entry whose frame is not smaller, so a request for frame 10 goes to index 1
    // of a queue of 5, 10, 10.
    const auto place = std::ranges::lower_bound(_queue, request.excuteFrame, {}, &ControllerActionListVO::excuteFrame);
    _queue.insert(place, std::move(request));
    ExcuteNextAction();
}

void CardController::ExcuteNextAction() {
    HOT_PATCH(CardController, ExcuteNextAction);
    if (_queue.empty() || Peers().control->GetBattleFrame() < _queue.front().excuteFrame) return;
    if (const UnitAction* pending = setAction()) {
        // A pending action gives way only in its back swing, and only to a request of the same or
        // a higher level.
        if (!pending->IsInBackShake() || _queue.front().action->actionLevel() < pending->actionLevel()) return;
    }
    // Taken out before it is handed over, so a nested call could not start the same request twice.
    const ControllerActionListVO head = std::move(_queue.front());
    _queue.erase(_queue.begin());
    const PointSN& point = head.targetPoint;
    SetAction(*head.action, head.target.Get(), point.x_SN, point.y_SN, point.z_SN, head.targetUniqueId);
    head.action->SetSkillLv(head.skillCA, head.skillLevel);
}

void CardController::Update() {
    HOT_PATCH(CardController, Update);
    AIController::Update();
    ExcuteNextAction();
    _cardCDFrame = std::max(0, _cardCDFrame - 1);
}

void CardController::AfterActionStop(UnitAction* action) {
    HOT_PATCH(CardController, AfterActionStop, action);
    AIController::AfterActionStop(action);
    if (!owner->isRecycled) ExcuteNextAction();
}

void CardController::FightEnd() {
    HOT_PATCH(CardController, FightEnd);
    ClearQueue();
    AIController::FightEnd();
}

void CardController::ClearQueue() {
    // The member is emptied before the first Recycle, so the loop walks a list that nothing else
    // can change.
    for (const ControllerActionListVO& request : std::exchange(_queue, {})) request.action->Recycle();
}

}  // namespace rail::battle
