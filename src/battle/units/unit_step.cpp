// What a unit does in each step, and how it dies and comes back.

#include <algorithm>

#include "battle/actions/unit_action.h"
#include "battle/buffs/buff_system.h"
#include "battle/bullets/bullet_controller.h"
#include "battle/control/ai_controller.h"
#include "battle/events.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/levels/level_manager.h"
#include "battle/teams/team_data.h"
#include "battle/units/summon.h"
#include "battle/units/unit.h"
#include "battle/units/unit_manager.h"
#include "battle/view/unit_view_base.h"
#include "core/events/event_manager.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/find_record.h"
#include "records/ai_controller_ca.h"
#include "records/battle_config_ca.h"
#include "records/tag_job_ca.h"
#include "records/unit_ca.h"

namespace rail::battle {

namespace {

// A unit's jobs are its tags of that kind.
void AnnounceFallenJobs(const Unit& unit) {
    std::vector<std::int32_t> jobs;  // chosen first, as a listener may change the tags
    for (const UnitTagFVO* tag : unit.extraTagList) {
        if (FindCA<TagJobCA>(*Peers().tagFactory, tag->tagId.id) != nullptr) jobs.push_back(tag->tagId.id);
    }
    for (const std::int32_t id : jobs) Peers().events->Broadcast(Events::JobKilled, id);
}

}  // namespace

void Unit::Update() {
    HOT_PATCH(Unit, Update);
    if (Peers().levels->IsGameOver() || Peers().control->IsStepSkipped()) return;
    if (!isAlive && !_life.isDeadHandled) {
        DeadHandler();
        _life.isDeadHandled = !isAlive;  // a listener may have revived it
    }
    UpdateBuff();
    // A freeze may begin or end at any point of the step, so it is asked for again each time.
    if (!isRecycled && !IsFreezed()) UpdateAction();
    if (isAlive) {
        _property.handleSnapshot();
        if (!IsFreezed() && !IsStun() && _motion.knockUp == KnockUpState::stop) UpdateAI();
        if (std::exchange(_life.isAddBlockEffect, false)) AddBindEffect(Peers().config->blockEffectId.id);
    }
    if (!IsFreezed()) {
        UpdateDirection();
        UpdateCoordinate();
    }
    UpdateViewStatus();
    UpdateEffectDuration();
    if (_life.isReady2Recycle) LeaveField();
}

void Unit::UpdateAction() {
    HOT_PATCH(Unit, UpdateAction);
    if (currentAction == nullptr || !currentAction->Update()) return;
    if (!_life.isDeadHandled) {
        ChangeAction(IsStun() ? BaseAction::Stun : BaseAction::Stand);
    } else if (!_life.isReady2Recycle) {
        Peers().units->CheckIsGameOver();
        _life.isReady2Recycle = !isAlive;
    }
}

AIController* Unit::ThinkingController() const {
    return _form.polymorphController != nullptr ? _form.polymorphController : controller;
}

void Unit::UpdateAI() {
    HOT_PATCH(Unit, UpdateAI);
    AIController* thinker = ThinkingController();
    if (thinker == nullptr) return;
    if (thinker->ca().isUseEnergy) ChangeEnergy(thinker->ca().energyRestorePerFrameSN);
    (controller != nullptr && controller->IsMarching() ? controller : thinker)->Update();
}

// The player's characters stay where they fell, so that they can be revived.
void Unit::LeaveField() {
    const bool isPlayersCharacter = Side() == Enum_Unit::Side::Team1 && AsSummon() == nullptr;
    if (!isPlayersCharacter && !ca().isDeadNotDisappear) {
        Recycle();
    } else if (ca().isDeadNotDisappear && ca().isBoss && view != nullptr) {
        view->hideBossStatus(false);
    }
}

void Unit::Dead() {
    HOT_PATCH(Unit, Dead);
    // Listeners still see it alive; one that hits it again must not kill it twice.
    if (!isAlive || std::exchange(_life.isDying, true)) return;
    Peers().events->Broadcast(Events::UnitKilled, this);
    isAlive = false;
    _life.isDying = false;
}

void Unit::DeadHandler() {
    HOT_PATCH(Unit, DeadHandler);
    if (isRecycled) return;
    controller->SetOrder(ControllerOrder::Null);
    isAlive = false;
    for (Summon* summon : std::vector(summonList)) summon->AfterSummonerDead();
    ForceAction(BaseAction::Dead);
    DispelAll();
    if (isAlive) return;  // one of the buffs has brought it back as it ended
    Peers().control->RemoveRoleCards(*this);
    Peers().units->UnregUnit(*this);
    AnnounceFallenJobs(*this);
    for (BulletControllerBase* formation : std::vector(bulletControllerList)) formation->ClearAllBullet(false);
    if (view != nullptr) view->hideBossStatus(false);
    if (!isAlive) extraTagList.clear();
}

void Unit::Revive() {
    HOT_PATCH(Unit, Revive);
    if (isAlive || isRecycled) return;
    isAlive = true;
    if (std::exchange(_life.isDeadHandled, false)) SetExtraTagList(ca().tagList, true);  // its death has cleared them
    _life.isReady2Recycle = false;
    ForceAction(BaseAction::Stand);
    // A unit that died earlier in this step is still registered; don't add it twice.
    const UnitList& living = Peers().units->GetUnitList(selfMask);
    if (std::ranges::find(living, this) == living.end()) Peers().units->RegUnit(*this);
    // Its death has taken the leader card's conditions away.
    if (teamData != nullptr && teamData->cardSystem().FindLeader() == this) {
        teamData->cardSystem().SetLeaderCardCondition();
    }
}

void Unit::ChangeEnergy(std::int64_t energySN) {
    HOT_PATCH(Unit, ChangeEnergy, energySN);
    if (controller == nullptr || !controller->ca().isUseEnergy || _buffSystem->Has(SpecialEffect::BanCharge)) return;
    const std::int64_t sum_SN = _property.GetValueSN(Attribute::Energy) + energySN;
    const std::int64_t least_SN = PropertyUnit::GetDefaultMinValueSN(Attribute::Energy);
    _property.SetAttributeBase(std::max(std::min(sum_SN, _property.GetMaxEnergySN()), least_SN), Attribute::Energy,
                               NumType::Number);
}

bool Unit::IsFreezed() const { return _buffSystem->Has(SpecialEffect::Freeze); }

bool Unit::IsStun() const { return _buffSystem->Has(SpecialEffect::Stun); }

}  // namespace rail::battle
