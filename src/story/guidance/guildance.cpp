/*
 * Takes a guidance from waiting to completion. InitParams produces its conditions, a report or the
 * manager calls UpgradeState, and once the other conditions hold, CreateOrder starts the order at
 * the current index. From then on Update moves the index each time an order has ended, until
 * CreateOrder finds none left and hands the guidance back to the manager.
 */
#include "story/guidance/guildance.h"

#include <utility>

#include "battle/events.h"
#include "core/events/event_manager.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "records/guildance_ca.h"
#include "records/guildance_condition_fvo.h"
#include "records/guildance_order_fvo.h"
#include "story/guidance/condition_base.h"
#include "story/guidance/guildance_manager.h"
#include "story/guidance/order_base.h"
#include "story/guidance/peers.h"
#include "story/produce_from.h"

namespace rail::story {

void Guildance::Init() {
    HOT_PATCH(Guildance, Init);
    Product::Init();
    _guildanceManager = Guidances();
}

void Guildance::InitParams() {
    HOT_PATCH(Guildance, InitParams);
    Product::InitParams();
    _curOrderIndex = 0;
    _bGoing = false;
    _createdInUpdate = _guildanceManager->updateCount();
    try {
        for (const GuildanceConditionFVO& row : ca().conditionList) {
            auto& condition = ProduceFrom<ConditionBase>("GuildanceConditionFactory", row.conditionID.id);
            _conditions.emplace_back(condition);
            condition.SetGuildance(this);
        }
    } catch (...) {
        RecycleConditions();  // or those made so far could start the orders
        throw;
    }
    OEF::Instance().AddCantPauseLink(*this, {"Update", [this] { Update(); }});
}

void Guildance::RecyclePrivate() {
    HOT_PATCH(Guildance, RecyclePrivate);
    RecycleConditions();
    _curOrder = nullptr;
    // An Update that still arrives after recycling returns at once because of this.
    _bGoing = false;
    Product::RecyclePrivate();
}

void Guildance::RecycleConditions() {
    // The member is emptied before the first Recycle, so nothing called from there finds a
    // half-recycled list.
    for (const Ref<ConditionBase>& condition : std::exchange(_conditions, {})) {
        if (condition) condition->Recycle();
    }
}

void Guildance::UpgradeState(const ConditionBase* condition) {
    HOT_PATCH(Guildance, UpgradeState, condition);
    if (_bGoing || isRecycled) return;
    _bGoing = true;  // ignores the reports that the checks cause
    _bGoing = DoOthersHold(condition) && !ca().orderList.IsNull();
    if (_bGoing) CreateOrder();
}

bool Guildance::DoOthersHold(const ConditionBase* reporter) const {
    for (const Ref<ConditionBase>& condition : _conditions) {
        // The reporter must be skipped: a kind such as ConditionGetCard inherits a CheckCondition
        // that clears the flag, so asking it again would undo the report that led here.
        if (condition.Get() == reporter) continue;
        condition->CheckCondition();
        if (!condition->GetState()) return false;
    }
    return true;
}

void Guildance::CreateOrder() {
    HOT_PATCH(Guildance, CreateOrder);
    if (isRecycled) return;
    if (_curOrderIndex >= ca().orderList.size()) {
        auto& events = _cbus->Get<EventManager>();  // the stage's callback may end the scene
        // The id is stored before the broadcast below, because ConditionGuild answers that event
        // by looking it up with IsExcuted.
        _guildanceManager->AddExcutedGuildance(ca().id);
        _guildanceManager->RemoveGuildance(*this);
        return events.Broadcast(Events::GuildanceCondition_Guildance);
    }
    auto& order = ProduceFrom<OrderBase>("GuildanceOrderFactory", ca().orderList[_curOrderIndex].orderID.id);
    // Set before Start, so that IsStartingOrder can see the order while it is starting.
    _curOrder = order;
    if (dynamic_cast<OrderRemoveGuildanceExceptSelf*>(&order)) _guildanceManager->RemoveAllGuildanceExceptSefe(*this);
    order.Start();
}

// An order that couldn't be produced counts as ended.
void Guildance::Update() {
    HOT_PATCH(Guildance, Update);
    if (!_bGoing || (_curOrder && !_curOrder->isEnd)) return;
    // One that an order has just created waits for the next step, or a guidance that repeats itself would never let
    // this step end.
    if (_createdInUpdate == _guildanceManager->updateCount()) return;
    // With two orders the index goes from 0 to 1, which starts the second, and then to 2, which
    // completes the guidance.
    ++_curOrderIndex;
    CreateOrder();
}

OrderBase* Guildance::curOrder() const { return _curOrder.Get(); }
bool Guildance::IsStartingOrder() const { return _curOrder && _curOrder->isStarting(); }

}  // namespace rail::story
