/*
 * Takes an order from its start to its end. `Start` runs the derived class's `OnStart` and ends
 * the order at once, unless `Await` has marked it as open; then the callback from `Await` or a
 * call of `SetEnd` ends it later. The helpers for the screen and the team throw when there is
 * none, and inside `OnStart` such an exception is caught by `Start`.
 */
#include "story/guidance/order_base.h"

#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/view/screen/battle_ui.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/factory_base.h"
#include "engine/log/log.h"
#include "story/guidance/peers.h"

namespace rail::story {

void OrderBase::Init() {
    HOT_PATCH(OrderBase, Init);
    Product::Init();
    battle::RequireBattle(ca());
}

void OrderBase::InitParams() {
    HOT_PATCH(OrderBase, InitParams);
    Product::InitParams();
    // Recycling leaves `isEnd` true, so it has to be cleared before the order is used again.
    isEnd = _isAwaiting = false;
}

void OrderBase::RecyclePrivate() {
    HOT_PATCH(OrderBase, RecyclePrivate);
    isEnd = true;
    Product::RecyclePrivate();
}

void OrderBase::Start() {
    HOT_PATCH(OrderBase, Start);
    battle::RequireBattle(ca());
    _isStarting = true;
    try {
        OnStart();
    } catch (const Exception& error) {
        engine::Log::Error(Format("The guidance order {0} failed: {1}", ca().DebugName(), error.what()));
        // `OnStart` may have called `Await` before it threw. Without this the order would stay
        // open for an answer that may never come.
        _isAwaiting = false;
    }
    _isStarting = false;
    // If the callback has already run inside `OnStart`, `_isAwaiting` is still true and `SetEnd`
    // isn't called twice.
    if (!_isAwaiting) SetEnd();
}

std::function<void()> OrderBase::Await() {
    _isAwaiting = true;
    // The callback may outlive the order, and then does nothing.
    return [self = Ref(*this)] {
        if (self) self->SetEnd();
    };
}

void OrderBase::SetEnd() {
    isEnd = true;
    OEF::Instance().Remove(*this);
}

void OrderBase::LogSkipped(std::string_view reason) const {
    engine::Log::Warning(Format("The guidance order {0} has nothing to act on: {1}", ca().DebugName(), reason));
}

// Looks for another product of the same record, compared by address, that is still inside its
// `Start`.
void OrderBase::RequireNoCycle() const {
    for (const Product* other : ca().factory->productList()) {
        if (other != this && &other->ca() == &ca() && static_cast<const OrderBase*>(other)->_isStarting)
            throw InvalidOperationException("it starts itself");
    }
}

battle::BattleUI& OrderBase::Screen() {
    battle::BattleUI* screen = FindBattleUI();
    if (screen == nullptr) throw InvalidOperationException("the battle has no screen");
    return *screen;
}

battle::TutorialOverlays& OrderBase::Overlays() { return Screen().overlays; }

battle::TeamData& OrderBase::PlayerTeam() {
    battle::TeamData* team = battle::Peers().control->currentPlayerTeamData;
    if (team == nullptr) throw InvalidOperationException("the player has no team");
    return *team;
}

}  // namespace rail::story
