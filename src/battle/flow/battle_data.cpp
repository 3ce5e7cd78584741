/*
 * Collects what one team does in a battle and hands it over as a battle result. The recording
 * methods pass their data on with the team's number, and a used card is stored with the pictures
 * and offsets needed to draw its cost. GetBattleResult adds the outcome and the state of the roles
 * at the end, so it belongs after the last record.
 */
#include "battle/flow/battle_data.h"

#include <cstdlib>

#include "battle/cards/card.h"
#include "battle/flow/battle_peers.h"
#include "battle/flow/safe_math.h"
#include "battle/teams/team_data.h"
#include "battle/units/player.h"
#include "core/settings/game_setting.h"
#include "data/manager/battle_config.h"
#include "data/manager/data_manager.h"
#include "records/battle_info_number_ca.h"
#include "records/battle_text_base_ca.h"
#include "records/card_ca.h"
#include "records/player_ca.h"

namespace rail::battle {

namespace {

struct DigitPicture {
    String path = "";
    std::int32_t width = 0;
    std::int32_t height = 0;
};

DigitPicture PictureOfDigit(std::int32_t digit, const BattleInfoNumberCA& style) {
    // The sign is dropped because the remainder of a negative cost is negative too: -7 still shows
    // a 7. Without a record the picture stays empty with size 0.
    const BattleTextBaseCA* text = BattleData::GetNumTextCA(std::abs(digit), style);
    if (text == nullptr) return {};
    return {.path = text->resStr,
            .width = static_cast<std::int32_t>(text->scale * text->width),
            .height = static_cast<std::int32_t>(text->scale * text->height)};
}

// Splits a cost into digit pictures, with the units in the second place and the tens in the first.
void LayOutCost(RecordCardInfo& info, const BattleInfoNumberCA& style) {
    const DigitPicture units = PictureOfDigit(info.cost % 10, style);
    info.cost2Path = units.path;
    info.width2 = units.width;
    info.height2 = units.height;
    // A cost of one digit needs no tens picture and keeps its default offsets.
    if (info.cost / 10 == 0) return;

    const DigitPicture tens = PictureOfDigit(info.cost / 10, style);
    info.cost1Path = tens.path;
    info.width1 = tens.width;
    info.height1 = tens.height;
    // The halves of the width cancel out, leaving about half the interval: with interval 4 and
    // width 20, 24 / 2 - 10 gives 2, and the tens go to -2.
    info.x2 = (style.interval + tens.width) / 2 - tens.width / 2;
    info.x1 = -info.x2;
}

}  // namespace

void BattleData::AddRole(const PlayerCA& ca) { _battleResult.AddRole(ca, _teamData.GetTeamNO()); }

void BattleData::AddRoleData(std::int32_t id, DataType dataType, std::int64_t valueSN) {
    _battleResult.AddData(id, dataType, valueSN, _teamData.GetTeamNO());
}

void BattleData::AddCoreBuffCount(std::int32_t id, std::int32_t buffId) {
    _battleResult.AddCoreBuffCount(id, buffId, _teamData.GetTeamNO());
}

void BattleData::RecordSkillInfo(const Card* card, SkillFlow skillFlow, std::int64_t numSN, bool isSafeNumber) {
    _battleResult.RecordSkillInfo(card, skillFlow, numSN, isSafeNumber);
}

void BattleData::RecordUseCardInfo(const Card& card) {
    RecordCardInfo info{
        .roleResPath = card.RoleResPath,
        .cardTypePath = card.CardTypePath(),
        .iconPath = card.IconResPath(),
        .cost1Path = "",
        .hasNoCostSign = card.ca().color != Enum_Cards::Color::Black,
        .hasLeaderCardSign = card.isLeaderCard,
        .cardId = card.ca().id,
        .ownerId = card.owner == nullptr ? -1 : card.owner->ca().id,
        .cost = SafeMath::SafeNumberToInt(card.Cost_SN()),
    };
    // Has to come before the two lines below, which store the finished entry in the overall order
    // and under its owner.
    if (const BattleInfoNumberCA* style = Peers().data->battleConfig->cardCostNormalCA()) LayOutCost(info, *style);
    _battleResult.cardOrder.push_back(info);
    _battleResult.AddCardOrder(info.ownerId, info, _teamData.GetTeamNO());
}

// Returns the stored result itself, not a copy, so later records still change what the caller
// holds.
BattleResult& BattleData::GetBattleResult(const BattleOutcome& outcome) {
    BattleResult& result = _battleResult;
    const std::int32_t fps = GameSetting::Instance().fps;
    // Whole seconds: 1799 frames at 30 per second give 59. A rate of 0 gives 0 instead of a
    // division by zero.
    result.duration = fps == 0 ? 0 : outcome.durationFrame / fps;
    result.isWin = outcome.isWin;
    result.CountMVP(outcome.mvpType);
    result.survivor = _teamData.CountSurvivor();
    // Emptied first, so that a second call does not list the fallen twice.
    result.deadRoleList.clear();
    for (const Player* role : _teamData.roleList()) {
        if (!role->isAlive) result.deadRoleList.push_back(role->ca().id);
    }
    result.cores = outcome.cores;
    result.enemy_ids = outcome.enemyWaveIds;
    result.enemy_level_min = outcome.enemyLevelMin;
    result.enemy_level = outcome.enemyLevel;
    result.weather_id = outcome.weatherId;
    result.second_weather_id = outcome.secondWeatherId;
    result.bgId = outcome.bgId;
    result.level_progress = outcome.levelProgress;
    return result;
}

const BattleTextBaseCA* BattleData::GetNumTextCA(std::int32_t num, const BattleInfoNumberCA& numCA) {
    const FactoryOrder* const digits[] = {&numCA.num0Id, &numCA.num1Id, &numCA.num2Id, &numCA.num3Id, &numCA.num4Id,
                                          &numCA.num5Id, &numCA.num6Id, &numCA.num7Id, &numCA.num8Id, &numCA.num9Id};
    // The range is tested before the table is indexed; a number that is not a single digit gives
    // null.
    return num < 0 || num > 9 ? nullptr : digits[num]->GetCA<BattleTextBaseCA>();
}

}  // namespace rail::battle
