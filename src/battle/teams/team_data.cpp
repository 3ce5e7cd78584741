/*
 * Builds, steps and tears down one side of a battle. The constructor seeds the team attributes
 * from the battle config and creates the system unit. Each step then brings the cost up to date,
 * lets the cards move, runs the operations that are due, and advances restore, buffs and the
 * discard cooldown as the battle's state allows. Destroy hands the held objects back and leaves a
 * null system unit, by which late callbacks recognise a finished team.
 */
#include "battle/teams/team_data.h"

#include <utility>

#include "battle/actions/record_reference.h"
#include "battle/buffs/buff_system.h"
#include "battle/card_ai/card_ai_core.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_data.h"
#include "battle/flow/battle_operation.h"
#include "battle/flow/battle_peers.h"
#include "battle/levels/level_manager.h"
#include "battle/teams/home_team.h"
#include "battle/units/unit.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "records/battle_config_ca.h"

namespace rail::battle {

using Enum_Unit::TeamAttritebuteType;

// The buff system, card system and battle data receive this team while it is still being built, in
// the order the header declares them. Their constructors can't rely on members declared after
// them, nor on the system unit.
TeamData::TeamData(Enum_Unit::Side side, bool iIsUpdateCardSystem)
    : team(side),
      isUpdateCardSystem(iIsUpdateCardSystem),
      _property(Peers().config),
      _buffSystem(std::make_unique<BuffSystem>(*this)),
      _cardSystem(*this),
      _battleData(std::make_unique<BattleData>(*this)) {
    InitAttributes();
    _sysUnit = &ProduceReferenced<Unit>(*Peers().unitFactory, Peers().config->sysUnit.id, *Peers().config, "sysUnit");
    _sysUnit->SetCoordinate(-999, 0, 0, Direction::right);
    _sysUnit->SetSide(side);
    _sysUnit->teamData = this;
}

TeamData::~TeamData() = default;

void TeamData::InitAttributes() {
    const BattleConfigCA& config = *Peers().config;
    // Plain integers from the config, scaled in the loop below. The maximum cost is set apart
    // because it is already a scaled number.
    const std::pair<TeamAttritebuteType, std::int32_t> wholeValues[] = {
        {TeamAttritebuteType::DrawCardAfterDiscardBtn, config.discardBtnDrawCardNum},
        {TeamAttritebuteType::DiscardBtnCooldown, config.discardBtnCooldownFrame},
        {TeamAttritebuteType::AutoDrawInterval, config.autoDrawCardInterval},
        {TeamAttritebuteType::HandCardMax, config.handCardNumMax},
        {TeamAttritebuteType::DrawCardAfterBattle, config.drawCardNumAfterBattle},
        {TeamAttritebuteType::StartCost, config.startCost},
        {TeamAttritebuteType::CostRestore, 0},
    };
    for (const auto& [attribute, value] : wholeValues) {
        _property.SetAttributeBase(SafeMath::IntToSafeNumber(value), attribute, NumType::Number);
    }
    _property.SetAttributeBase(config.maxCost, TeamAttritebuteType::MaxCost, NumType::Number);
    // Both start equal, so the first SyncCostMax sees no change.
    _costMax_SN = _costMaxAttribute_SN = config.maxCost;
}

void TeamData::Destroy() {
    HOT_PATCH(TeamData, Destroy);
    _buffSystem->Clear();
    _cardSystem.Clear();
    // Pointers are cleared before recycling, so a second Destroy finds nothing to hand back twice.
    if (_cardAICore != nullptr) std::exchange(_cardAICore, nullptr)->Recycle();
    if (_sysUnit != nullptr) std::exchange(_sysUnit, nullptr)->Recycle();
    for (BattleOperation* operation : std::exchange(_operationQueue, {})) operation->Recycle();
    _roleList.clear();
    _rolePassiveSkillList.clear();
    _adjustCostDic.Clear();
}

void TeamData::InitCardAICore(std::int32_t cardAICoreId, bool iIsUseCardAI) {
    HOT_PATCH(TeamData, InitCardAICore, cardAICoreId, iIsUseCardAI);
    if (cardAICoreId < 0) return;
    // Produced before the old core is recycled: if this throws, the team keeps the one it has.
    CardAICore* core = Peers().cardAIFactory->Produce<CardAICore>(cardAICoreId);
    if (_cardAICore != nullptr) _cardAICore->Recycle();
    _cardAICore = core;
    core->teamData = this;
    isUseCardAI = iIsUseCardAI;
}

void TeamData::Update(std::int32_t battleFrame) {
    HOT_PATCH(TeamData, Update, battleFrame);
    using State = BattleControlManager::State;
    const BattleControlManager& control = *Peers().control;
    // A skipped step freezes everything here, including queued operations and the cooldown.
    if (Peers().levels->IsGameOver() || control.IsStepSkipped()) return;

    // Comes first because the start cost below is capped by this maximum.
    SyncCostMax();
    UpdateStartCost();
    if (isUpdateCardSystem) _cardSystem.Update();
    // Runs before the restore, so cards are paid from what the team had without this step's share.
    if (!_operationQueue.empty()) RunOperations(battleFrame);

    switch (control.currentState) {
        case State::Fight:
            AddCost(_property.GetValueSN(TeamAttritebuteType::CostRestore));
            UpdateBuff();
            [[fallthrough]];
        case State::FightEnd:
        case State::StartGuildance:
        case State::LineUp:
        case State::Move: ++_discardCardsInterverlIndex; break;
        default: break;
    }
    // Follows the increment, so readiness is announced in the very step that reaches it.
    if (GetTeamNO() == homeTeamNO) AnnounceDiscardBtn();
    if (Peers().setting->isUseCardAI) UpdateCardCore();
}

void TeamData::UpdateCardCore() {
    if (isUseCardAI && _cardAICore != nullptr) _cardAICore->Update();
}

std::int32_t TeamData::GetIntValue(TeamAttritebuteType attribute) const {
    return SafeMath::SafeNumberToInt(_property.GetValueSN(attribute));
}

}  // namespace rail::battle
