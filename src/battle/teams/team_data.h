#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "base/containers/ordered_map.h"
#include "battle/buffs/buff_carrier.h"
#include "battle/cards/card_system.h"
#include "battle/units/property.h"
#include "records/enum_unit.h"

namespace rail {
class SkillBaseCA;
}

namespace rail::battle {

class BattleData;
class BattleOperation;
class CardAICore;
class Player;
enum class ControllerOrder : std::int32_t;
struct PlayerInput;
struct UseWay;

// One side of a battle: its characters, cards, cost, team attributes and buffs. All input, be it a touch, the card
// AI, a replay or the lock-step server, is queued as an operation and executed by the team's step.
class TeamData final : public Object, public BuffCarrier {
public:
    TeamData(Enum_Unit::Side side, bool iIsUpdateCardSystem);
    ~TeamData() override;
    void Destroy();  // recycles all that it holds; the team stays readable
    void InitCardAICore(std::int32_t cardAICoreId, bool iIsUseCardAI);  // ignores a negative id

    void Update(std::int32_t battleFrame);
    void UpdateCardCore();

    // Operations, see team_operations.cpp.
    // Live input. It is queued, or in an arena level sent to the server; a discard may first ask the player.
    void AddOperation(const PlayerInput& input);
    void AddOperation(std::int32_t cardIndex, std::int64_t targetX_SN, std::int64_t targetZ_SN,
                      const String& targetUniqueId, bool isRefreshCard, std::int32_t getTeamCardIndex);
    void QueueOperation(const PlayerInput& input);  // recorded or received: the index is looked up when it runs
    void ExcuteOperation(const PlayerInput& input);
    void ChoseTeamCard(std::int32_t cardIndex);  // see `PlayerInput::getTeamCardIndex`
    // Neither checks the cost or whether the card is ready.
    void UseCard(std::int32_t handIndex, Unit* target, std::int64_t targetXSN, std::int64_t targetZSN,
                 const String& targetUniqueId);
    void UseCard(CardProperty& cardProperty, Unit* target, std::int64_t targetXSN, std::int64_t targetZSN,
                 const String& targetUniqueId, const UseWay& way);
    void UseCard(CardProperty& cardProperty, Unit* target, std::int64_t targetXSN, std::int64_t targetZSN,
                 const String& targetUniqueId, bool isAutoUse, bool isCost, bool isHand);  // for scripts
    std::size_t QueuedOperationCount() const { return _operationQueue.size(); }

    // The discard button: discards the hand and draws again.
    void DiscardAllCards();          // the player's request, which is queued once it is confirmed
    void BtnDiscardClickCallBack();  // the discard itself
    void SetDiscardCardsIntervalIndex(std::int32_t frame);  // ready after that many frames
    void AddDiscardInterval(std::int32_t frame);
    void BeFullOfDiscardInterval();
    bool IsDiscardBtnReady() const;
    float GetDiscardCardPercent() const;  // of the cooldown that is left; 0 or less when ready

    // Cost, see team_cost.cpp. Only with `canMore` may a gain exceed the maximum.
    void AddCost(std::int64_t costSN, bool canMore = false, bool isSkill = false);
    void AddStartCost();  // hands it out point by point in the following steps
    void MaxCost() { _cost_SN = _costMax_SN; }
    void SetCostMax(std::int64_t value_SN) { _costMax_SN = value_SN; }
    std::int64_t Cost_SN() const { return _cost_SN; }
    std::int64_t CostMax_SN() const { return _costMax_SN; }
    std::int64_t GetCurAllCostSN() const;  // cut to whole points

    // Cost offsets by card record id, and by the team's hand-cost buffs.
    void AddAdjustCostDic(std::int32_t key, std::int64_t value) { _adjustCostDic[key] += value; }
    void RemoveAdjustCostDic(std::int32_t key) { _adjustCostDic.Erase(key); }
    void ClearAdjustCostDic() { _adjustCostDic.Clear(); }
    std::int64_t GetAdjustCost(std::int32_t key) const;
    std::int64_t GetAdjustHandCost(CardProperty& iCardProperty, std::int64_t curCost) const;

    // Characters, see team_roles.cpp.
    void AddRole(Player& role);
    void RemoveRoleCards(const Unit& unit);
    Unit* Revive(const Unit* target);  // null: the first dead one. Returns null when no one was revived.
    void SetTeamOrder(ControllerOrder order, std::int64_t param1_SN, std::int64_t param2_SN);
    std::int64_t GetTeamRoleCostRestore() const;
    std::int64_t GetTeamAtk() const;
    std::int64_t GetTeamAtkAvg() const;
    std::int32_t CountSurvivor() const;
    Unit* GetSurvivorRole() const;  // a random one; null, without a draw, when there is none
    bool CheckJob(std::int32_t jobId, bool isIncludeFall) const;  // whether a character has that job tag
    std::int32_t GetRoleIndex(const Unit* role) const;            // 0 for a stranger
    Unit* GetRoleByIndex(std::int32_t roleIndex) const;           // clamps the index; null for an empty team
    bool CheckArriveDest() const;                                 // false unless the team is lining up or moving
    bool MoveCheck() const;
    bool LineUpCheck() const { return MoveCheck(); }

    // At the start of a battle, see team_setup.cpp.
    void InitUnitSkill();  // the characters' skills become passives, the deck and the leader card
    void SortRole();       // by line; places them at their distance from the front
    void SetTeamPosition(std::int64_t firstRoleXSN);
    void CountAtk();  // the system unit takes the characters' average
    void CountLv();
    void AddPassiveSkillCA(const SkillBaseCA& skillBaseCA, const Unit& unit);
    std::string GetCardTag(const Card& card) const;  // "role id|tag id#…" of the passives that concern the card

    const std::vector<Player*>& roleList() const { return _roleList; }
    Unit* sysUnit() const { return _sysUnit; }  // owns the cards and buffs that belong to no character
    CardAICore* cardAICore() const { return _cardAICore; }
    CardSystem& cardSystem() { return _cardSystem; }
    const CardSystem& cardSystem() const { return _cardSystem; }
    BattleData& battleData() const { return *_battleData; }
    std::int32_t GetIntValue(Enum_Unit::TeamAttritebuteType attribute) const;  // in whole units

    Property& property() override { return _property; }  // the team attributes
    const Property& property() const { return _property; }
    BuffSystem& buffSystem() override { return *_buffSystem; }
    std::int32_t GetTeamNO() const override { return static_cast<std::int32_t>(team); }
    TeamData* AsTeam() override { return this; }

    const Enum_Unit::Side team;
    bool isUpdateCardSystem;  // only the player's team draws cards by itself
    bool isUseCardAI = false;

private:
    struct RolePassiveSkill {
        const SkillBaseCA* skillCA;
        std::int32_t roleId;
    };

    void InitAttributes();
    void SyncCostMax();
    void UpdateStartCost();
    void AnnounceDiscardBtn();
    void RunOperations(std::int32_t battleFrame);
    void Submit(const PlayerInput& input);
    BattleOperation& Enqueue(const PlayerInput& input);
    void PlayRequestedCard(const PlayerInput& input);
    bool IsDiscardConfirmed() const;
    std::int32_t DiscardCooldown() const;
    void InitRoleSkills(Player& role, bool isFirst);
    void AddLeaderSkillCard(Player& role, bool isFirst);
    void AddExtraCards();

    Property _property;
    std::unique_ptr<BuffSystem> _buffSystem;
    CardSystem _cardSystem;
    std::unique_ptr<BattleData> _battleData;
    Unit* _sysUnit = nullptr;
    CardAICore* _cardAICore = nullptr;
    std::vector<Player*> _roleList;
    std::vector<RolePassiveSkill> _rolePassiveSkillList;  // those with a tag
    std::vector<BattleOperation*> _operationQueue;        // oldest first
    bool _wasDiscardBtnReady = false;
    std::int32_t _discardCardsInterverlIndex = 0;  // frames since the last discard

    std::int64_t _cost_SN = 0;
    std::int64_t _costMax_SN = 0;
    std::int64_t _costMaxAttribute_SN = 0;     // "MaxCost" as last seen
    std::int64_t _flowAddPowerIndexSN = 0;     // gained since the last event, below one point
    std::int64_t _flowReducePowerIndexSN = 0;  // likewise lost; zero or negative
    std::int32_t _startCostLeft = 0;           // in points
    std::int32_t _startCostInterval = 0;
    std::int32_t _startCostIntervalIndex = 0;
    OrderedMap<std::int32_t, std::int64_t> _adjustCostDic;
};

}  // namespace rail::battle
