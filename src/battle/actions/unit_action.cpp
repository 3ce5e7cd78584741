/*
 * Plays one use of a pooled action: a row of states, stepped by fractional frames. The states are
 * made once and kept between uses, while the plain values start afresh with each. Setters gather
 * owner, target, facing and cards in `_use`; HandleSnapShot then joins them with the owner's
 * attributes in a snapshot, which Excute needs to work out how often a repeating state plays.
 * Update runs the current state's events, moves the frame on and changes state when it is over.
 * Those events may recycle the action in the middle of Update.
 */
#include "battle/actions/unit_action.h"

#include <algorithm>
#include <utility>

#include "battle/actions/action_data.h"
#include "battle/actions/record_reference.h"
#include "battle/actions/target_search.h"
#include "battle/actions/unit_state.h"
#include "battle/cards/card.h"
#include "battle/cards/card_property.h"
#include "battle/control/ai_controller.h"
#include "battle/flow/battle_peers.h"
#include "battle/units/formula.h"
#include "battle/units/snapshot.h"
#include "battle/units/snapshot_factory.h"
#include "battle/units/unit.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "records/action_state_fvo.h"
#include "records/skill_base_ca.h"
#include "records/unit_action_ca.h"
#include "records/unit_state_ca.h"

namespace rail::battle {

void UnitAction::Init() {
    HOT_PATCH(UnitAction, Init);
    Product::Init();
    RequireBattle(ca());
    // One state per entry, in the same order: ChangeState and CanEnter use one index for both
    // `_stateList` and `stateIdList`.
    for (const ActionStateFVO& entry : ca().stateIdList) {
        auto& state = ProduceReferenced<UnitState>(*Peers().stateFactory, entry.stateId.id, ca(), "stateIdList");
        state.SetAction(this);
        _stateList.push_back(&state);
    }
}

void UnitAction::InitParams() {
    HOT_PATCH(UnitAction, InitParams);
    Product::InitParams();
    // Assigning through the base type resets just the plain fields and leaves the states from Init
    // alone.
    static_cast<UnitActionFields&>(*this) = {};
    _use = {.isSkill = ca().isSkill};
    // For example, id 1001 in frame 250 gives "1001250". HandleSnapShot hands the id to the
    // snapshot only if it is set.
    if (ca().isUseBigNumber) _use.comboId = Format("{0}{1}", ca().id, _cbus->currentFrame());

    actionData = &Peers().snapshotFactory->NewActionData();
    actionData->AddQuote(*this);
    actionData->damageHitBuffList = ca().damageHitBuffList;
}

// The owner pointer and the states outlast this call: InitParams resets the former, Destroy gives
// back the latter.
void UnitAction::RecyclePrivate() {
    HOT_PATCH(UnitAction, RecyclePrivate);
    _use.card = {};
    _use.target = {};
    _use.skillCA = nullptr;
    _targetList.clear();
    startBuffs.clear();
    cardPropertyDic.Clear();
    // The field is emptied before the call, so code reached from it already finds null.
    // RemoveQuote pairs with AddQuote in InitParams.
    if (ActionData* data = std::exchange(actionData, nullptr)) data->RemoveQuote(*this);
    if (Snapshot* taken = std::exchange(snapshot, nullptr)) taken->Recycle();
    Product::RecyclePrivate();
}

void UnitAction::Destroy() {
    HOT_PATCH(UnitAction, Destroy);
    _use.owner = nullptr;
    currentState = nullptr;
    for (; !_stateList.empty(); _stateList.pop_back()) {
        if (UnitState* state = _stateList.back().Get()) state->Recycle();  // its factory may have ended before
    }
    Product::Destroy();
}

void UnitAction::SetOwner(Unit* owner) {
    _use.owner = owner;
    // Without an owner there is no side to take a mask from, and GetOwner would throw.
    if (owner != nullptr) SyncHitMask();
}

// The present mask is the fallback, so a target type that names no side leaves it unchanged.
void UnitAction::SyncHitMask() { _use.targetMask = TargetSearch::MaskOf(ca().targetType, GetOwner(), _use.targetMask); }

void UnitAction::SetTarget(Unit* target, std::int64_t targetXSN, std::int64_t targetYSN, std::int64_t targetZSN,
                           const String& targetUniqueId) {
    HOT_PATCH(UnitAction, SetTarget, target, targetXSN, targetYSN, targetZSN, targetUniqueId);
    _use.target = target;
    _use.targetPoint = target != nullptr ? target->GetUnitOffsetPosition() : PointSN{targetXSN, targetYSN, targetZSN};
    _use.targetUniqueId = target != nullptr ? target->uniqueId() : targetUniqueId;
    _targetList.clear();
    if (!ca().isUseTargetFilter) return;

    // Needs an owner, and `isUseSingleTarget` must be set beforehand. The rectangle is centred on
    // the target unit's own position if there is one, while nearest and farthest are measured from
    // the x that was passed in.
    const TargetSearch search{
        .owner = GetOwner(),
        .type = ca().targetType,
        .mask = _use.targetMask,
        .x_SN = _use.targetPoint.x_SN,
        .y_SN = _use.targetPoint.y_SN,
        .referenceX_SN = targetXSN,
        .target = target,
        .onlyId = isUseSingleTarget ? &_use.targetUniqueId : nullptr,
    };
    UnitList found;
    search.Run(ca(), found);
    _targetList.assign(found.begin(), found.end());
}

void UnitAction::SetDirection(Direction direction, std::int64_t targetXOffSetSN) {
    HOT_PATCH(UnitAction, SetDirection, direction, targetXOffSetSN);
    _use.isDirectionFixed = true;
    _use.direction = direction;
    _use.targetXOffset_SN = targetXOffSetSN;
}

void UnitAction::TakeDirection(const UnitAction& replaced) {
    if (replaced._use.isDirectionFixed) SetDirection(replaced._use.direction, replaced._use.targetXOffset_SN);
}

void UnitAction::SetCard(Card* card) {
    _use.card = card;
    GetActionData().SetSourceCard(card);
}

void UnitAction::InheritCards(const ActionData& replaced) {
    ActionData& data = GetActionData();
    data.SetSourceCard(replaced.sourceCard());
    data.SetCard(replaced.card);
    // Read back from this action's data, so that the card in use isn't one that belongs to the
    // replaced action.
    _use.card = data.sourceCard();
}

void UnitAction::SetSkillLv(const SkillBaseCA* skillCA, std::int32_t skillLv) {
    _use.skillCA = skillCA;
    _use.skillLv = skillLv;
}

void UnitAction::AddHitBuffAfterDamage(std::int32_t tBuffId) {
    // A trigger of the normal attack may have replaced the action already.
    if (actionData != nullptr) actionData->tempDamageHitBuffList.push_back(tBuffId);
}

void UnitAction::AddHitBuffAfterHeal(std::int32_t tBuffId) {
    if (actionData != nullptr) actionData->tempHealHitBuffList.push_back(tBuffId);
}

void UnitAction::CopyCardProperty(CardProperty& cardProperty) {
    HOT_PATCH(UnitAction, CopyCardProperty, cardProperty);
    using enum Enum_Cards::CardPropertyType;
    cardPropertyDic.Clear();
    for (const PropertyUnit& unit : cardProperty.property().propertyDic()) {
        // ChangeByCardProperty would otherwise add these three to the owner's attributes.
        if (unit.type != CostOffset && unit.type != TempCostOffset && unit.type != SkillLv) cardPropertyDic.Set(unit);
    }
}

void UnitAction::CopyCardProperty(const UnitAction& iAction) {
    HOT_PATCH(UnitAction, CopyCardProperty, iAction);
    cardPropertyDic = iAction.cardPropertyDic;
}

void UnitAction::AddCardProperty() {
    HOT_PATCH(UnitAction, AddCardProperty);
    ChangeByCardProperty(1);
}

void UnitAction::RemoveCardProperty() {
    HOT_PATCH(UnitAction, RemoveCardProperty);
    ChangeByCardProperty(-1);
}

// `times` is 1 to add and -1 to take back. The table must stay the same between the two, or the
// amounts no longer match.
void UnitAction::ChangeByCardProperty(std::int32_t times) {
    Property& property = GetOwner().property();
    for (const PropertyUnit& unit : cardPropertyDic) {
        const auto apply = [&](std::int64_t valueSN, NumType layer) {
            property.ChangeAttribute({.amount_SN = valueSN, .type = unit.type, .numType = layer}, times, *this);
        };
        // A multiplier type goes in as one finished value, the other types layer by layer.
        if (Property::IsMultiplier(unit.type)) {
            apply(unit.ReadValueSN(), NumType::Number);
            continue;
        }
        apply(unit.baseNumber_SN(), NumType::Number);
        apply(unit.basePercent_SN(), NumType::Percent);
        apply(unit.basePercentDown_SN(), NumType::PercentDown);
        apply(unit.baseMultiplier_SN(), NumType::Multiplier);
    }
    property.handleSnapshot();
}

void UnitAction::HandleSnapShot(bool isCrit) {
    HOT_PATCH(UnitAction, HandleSnapShot, isCrit);
    Unit& unit = GetOwner();
    ActionData& data = GetActionData();
    // A second call within one use replaces the earlier snapshot.
    if (snapshot != nullptr) snapshot->Recycle();
    snapshot = &Peers().snapshotFactory->NewSnapshot();
    snapshot->Clone(unit.property().snapshot());
    snapshot->action = this;
    snapshot->SetActionData(&data);
    data.SetBuffExchange(unit);
    if (!_use.comboId.IsNull()) snapshot->comboId = _use.comboId;
    snapshot->isLeaderCard = isLeaderCard;
    snapshot->isCrit = isCrit;

    PointSN& point = _use.targetPoint;
    // With the owner at x 1000 and facing left, an offset of -200 aims at 800, but +200 would give
    // 1200 and is held at 1000. `point` is a reference, so TargetX_SN changes too.
    if (_use.isDirectionFixed) {
        const std::int64_t x_SN = unit.x_SN + _use.targetXOffset_SN;  // never behind the owner
        point.x_SN = _use.direction == Direction::left ? std::min(x_SN, unit.x_SN) : std::max(x_SN, unit.x_SN);
    }
    snapshot->SetTarget(point.x_SN, point.y_SN, point.z_SN, _use.target, _targetList, _use.targetMask);
    snapshot->SetSkillRateSN(_use.skillCA, _use.skillLv);
    snapshot->SetTargetCard(card() != nullptr ? card() : data.sourceCard(), -1);

    // Counts every state, even one that CanEnter will skip later, and a repeating one just once.
    frameTotal = 0;
    for (const Ref<UnitState>& state : _stateList) {
        state->HandleSnapShot(isCrit);
        state->SetIsSkill(_use.isSkill);
        frameTotal += state->GetTotalFrame();
    }
}

// Resets the attack speed to 1.0, so another speed has to be set after this call. `isNormalAttack`
// must be set before it, because the first frame depends on it.
bool UnitAction::Excute() {
    HOT_PATCH(UnitAction, Excute);
    isForceChange = false;
    lastStateIndex = -1;
    speedUpFrameRateSN = SafeMath::safeNumberTime;
    _use.excuteFrame = 0;
    _use.excuteFrame_SN = FirstFrameSN();
    return ChangeState(0);
}

// Normal attacks start counting at 1.0, so frame 2 follows frame 0. Their tables are timed for that.
std::int64_t UnitAction::FirstFrameSN() const { return isNormalAttack ? SafeMath::safeNumberTime : 0; }

bool UnitAction::Update() {
    HOT_PATCH(UnitAction, Update);
    if (currentState == nullptr) return true;
    UnitState& state = *currentState;
    // Events run before the frame moves on, so the first Update handles frame 0.
    state.ExcuteFrameEvent(currentFrame);
    state.ExcuteSound(currentFrame);
    state.ExcuteEffect(currentFrame);
    state.SetOffsetSN(currentFrame);

    const std::int64_t rateSN = state.ca().scaleRateSN;
    // An attack speed of 1.5 and a state rate of 2.0 make a step of 3.0: a normal attack goes from
    // 1.0 to 4.0, and frame 4 follows frame 0.
    const std::int64_t stepSN = isNormalAttack ? SafeMath::Multiplication(speedUpFrameRateSN, rateSN) : rateSN;
    _use.stateFrame_SN += stepSN;
    _use.excuteFrame_SN += stepSN;
    currentFrame = SafeMath::SafeNumberToInt(_use.stateFrame_SN);
    _use.excuteFrame = SafeMath::SafeNumberToInt(_use.excuteFrame_SN);
    if (!IsCurrentStateFinish()) return false;

    // The state's events get a last call while it is still the current one.
    state.ExcuteAllFrameEvent(currentFrame);
    if (isRecycled) return false;  // one of its events gave the owner another action, which is not over
    // With a value of 3 the count goes from 1 to 2 to 3, and the third end moves on, so the state
    // plays three times.
    if (curActionStateFvo->bPlayTimes && playTimesValue > curStatePlayTimes) {
        ++curStatePlayTimes;
        return ChangeState(_use.stateIndex);
    }
    return ChangeState(_use.stateIndex + 1);
}

// Enters the first state from `index` on that allows it. An index past the end is the normal way
// to finish; `currentState` then keeps the last state played.
bool UnitAction::ChangeState(std::int32_t index) {
    HOT_PATCH(UnitAction, ChangeState, index);
    if (index < 0) throw OutOfRangeException(Format("{0} has no state {1}", ca().DebugName(), index));
    for (; std::cmp_less(index, _stateList.size()); ++index) {
        if (!CanEnter(index)) continue;
        curActionStateFvo = &ca().stateIdList[index];
        currentState = _stateList[index].Get();
        currentState->Reuse();
        currentFrame = 0;
        _use.stateIndex = index;
        // Each state starts its own frame count, while `excuteFrame_SN` runs on through the whole
        // action.
        _use.stateFrame_SN = FirstFrameSN();
        return false;
    }
    return true;
}

// Not a mere test: entering a repeating state for the first time also sets its play count.
bool UnitAction::CanEnter(std::int32_t index) {
    if (!_stateList[index]->CheckActionId(GetOwner().lastActionId)) return false;
    const ActionStateFVO& entry = ca().stateIdList[index];
    // On a replay the count must be left alone; setting it back to 1 would repeat the state
    // forever.
    if (!entry.bPlayTimes || index == lastStateIndex) return true;
    if (snapshot == nullptr) return false;

    curStatePlayTimes = 1;
    playTimesValue = SafeMath::SafeNumberToInt(
        Formula::GetValueSNBySource(entry.timesSource, entry.customDataTag, entry.timesRate_SN, *snapshot));
    // A state that is to play zero times is skipped.
    if (playTimesValue < 1) return false;
    lastStateIndex = index;
    return true;
}

void UnitAction::Stop() {
    HOT_PATCH(UnitAction, Stop);
    // An action that is already recycled has nothing left to stop, so a repeated call does
    // nothing.
    if (isRecycled) return;
    _targetList.clear();
    if (Unit* unit = _use.owner) {
        RemoveCardProperty();
        // The controller is told before Recycle, while snapshot and action data are still there;
        // the target list is already empty.
        if (unit->controller != nullptr) unit->controller->AfterActionStop(this);
    }
    Recycle();
}

Enum_Unit::Direction UnitAction::GetDirection(std::int64_t x_SN, Direction currentDirection) const {
    if (_use.isDirectionFixed) return _use.direction;
    // Right above or below the target neither side is nearer, so the facing stays.
    if (x_SN == TargetX_SN()) return currentDirection;
    return x_SN < TargetX_SN() ? Direction::right : Direction::left;
}

Unit* UnitAction::Target() const { return _use.target.Readable(); }

Card* UnitAction::card() const { return _use.card.Get(); }

UnitList UnitAction::targetList() const {
    UnitList units;
    for (const ProductUse<Unit>& target : _targetList) {
        // Units that can no longer be read drop out, so the list may shrink during a use.
        if (Unit* unit = target.Readable()) units.push_back(unit);
    }
    return units;
}

std::int32_t UnitAction::actionLevel() const { return ca().actionLevelInt; }

std::int32_t UnitAction::GetCurrentActionLevel() const {
    // The finish test is also true without a state, so `currentState` isn't null when its level is
    // read.
    return IsCurrentStateFinish() ? -1 : currentState->GetActionLevel();
}

bool UnitAction::IsCurrentStateFinish() const {
    if (currentState == nullptr) return true;
    // A frame limit replaces the state's own end, even if that comes earlier. With a limit of 10,
    // frame 10 still counts and 11 ends the state.
    return _use.frameMax >= 1 ? currentFrame > _use.frameMax : currentState->IsFinish(currentFrame);
}

bool UnitAction::IsInBackShake() const {
    // With 30 frames in total and a back shake of 5, this holds from frame 25 on, and still does
    // when repeats carry the count past 30.
    return ca().backShakeFrame >= 1 && _use.excuteFrame >= 0 && frameTotal - _use.excuteFrame <= ca().backShakeFrame;
}

std::int64_t UnitAction::GetSpeedSN() const {
    return currentState == nullptr ? 0 : currentState->GetSpeedSN(currentFrame);
}

std::int64_t UnitAction::GetOffsetXSN() const {
    return currentState == nullptr ? 0 : currentState->GetZeroXOffset(currentFrame);
}

std::int64_t UnitAction::GetOffsetYSN() const {
    return currentState == nullptr ? 0 : currentState->GetZeroYOffset(currentFrame);
}

Unit& UnitAction::GetOwner() const {
    if (_use.owner == nullptr) throw NullReferenceException(Format("The action {0} has no owner", ca().DebugName()));
    return *_use.owner;
}

ActionData& UnitAction::GetActionData() const {
    // RecyclePrivate leaves this null. Here that is an error, whereas the two AddHitBuff methods
    // quietly ignore it.
    if (actionData == nullptr) {
        throw InvalidOperationException(Format("The action {0} has been recycled", ca().DebugName()));
    }
    return *actionData;
}

}  // namespace rail::battle
