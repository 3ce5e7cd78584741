#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/containers/ordered_map.h"
#include "base/object/shared.h"
#include "base/waiting/holders.h"
#include "battle/flow/prd_rolls.h"
#include "battle/view/card_view_action.h"
#include "data/framework/manager_base.h"

namespace rail {

class SkillActiveCA;
namespace logic {
class LogicCpu;
}

namespace battle {

class BuffBase;
class CardAICore;
class CardProperty;
class ChainPoint;
class ISimulatorBridge;
class Player;
class TeamData;
class Unit;
enum class ControllerOrder : std::int32_t;
struct PlayerInput;
struct UseWay;

// Runs one battle: its frame counter, its states, the teams' steps, bullet time and the pause. Units, bullets and the
// level step themselves, after it in the frame driver's list. Cards, buffs and the screen reach the teams through it.
// Each battle gets a new one.
class BattleControlManager : public ManagerBase {
public:
    static constexpr std::string_view busName = "BattleControlManager";

    enum class State : std::int32_t {
        FirstGuildance,
        FightEnd,  // also before the first wave, which it creates
        StartGuildance,
        StartFightDelay,
        Fight,
        LineUp,
        TakeTeamCard,
        Move,
        Victory,
    };

    BattleControlManager();
    ~BattleControlManager() override;
    void Init() override;
    void InitParams() override;
    void Clear() override;

    // The flow of the battle
    void Update();           // one battle step
    void UpdateCantPause();  // once per fixed step, also while paused
    void ChangeState(State state);
    void CheckArriveDest(std::int32_t teamNO);
    void GetTeamCard(std::int32_t teamNO);
    void AfterChoseTeamCard();
    void GameOver();
    void SetCardAIActive(bool isActive);

    std::int32_t GetBattleFrame() const { return _battleFrame; }
    std::int32_t skippedSteps() const { return _skippedSteps; }
    bool isUseCardAI() const { return _isUseCardAI; }
    bool isPaused() const { return _pauses.IsHeld(); }

    // Pause and bullet time, see battle_time.cpp. In bullet time only every n-th step is a logical one.
    // A pause also stops tweens and scenery. Each holder ends only its own, and `Pause` is the player's.
    void Pause(bool isPause);
    void PauseFor(const Object& holder, bool isPause);
    void SetBulletTimeActive(bool isOn);
    void CardMouseDown();

    bool isBulletTime() const { return _bulletTime.isOn; }
    bool isLogicalFrame() const { return _bulletTime.isLogicalFrame; }
    std::int32_t bulletTimeFrameIndex() const { return _bulletTime.frameIndex; }
    // True for the steps that a playback doesn't have, on which the simulation must stand still: those that bullet time
    // inserts, and those before the start, whose number depends on how long loading takes.
    bool IsStepSkipped() const { return !_isStarted || (_bulletTime.isOn && !_bulletTime.isLogicalFrame); }

    // Teams, see team_services.cpp. A number without a team is ignored, or gives 0, false or null.
    TeamData* GetTeamData(std::int32_t teamNO) const;
    void AddRole(Player& role, std::int32_t iTeam);  // creates the team if need be
    void SortRole();
    void InitUnitSkill();
    void InitTeamAttribute();
    void SetTeamOrder(std::int32_t teamNO, ControllerOrder order, std::int64_t param1_SN, std::int64_t param2_SN);
    std::int32_t GetRoleIndex(const Unit& role) const;
    Unit* GetRoleByIndex(std::int32_t roleIndex, std::int32_t team) const;
    bool CheckJob(std::int32_t jobId, bool isIncludeFall, std::int32_t teamNO) const;

    // Costs
    void AddCost(std::int64_t costSN, bool canMore, std::int32_t teamNO, bool isSkill);
    void AddCost(std::int64_t costSN);  // for the player's team
    void AddStartCost();
    void MaxCost(std::int32_t teamNO);  // -1: the player's team
    void AddAdjustCostDic(std::int32_t key, std::int64_t value, std::int32_t teamNO);
    void ClearAdjustCostDic(std::int32_t teamNO);
    std::int64_t GetAdjustCost(std::int32_t key, std::int32_t teamNO) const;
    std::int64_t GetCurAllCostSN(std::int32_t teamNO) const;
    std::int64_t GetMaxCostSN(std::int32_t teamNO) const;

    // Cards
    void FeedInput(std::int32_t teamNO, const PlayerInput& input);  // a recorded or received one: queued as it is
    void UseCard(CardProperty& cardProperty, std::int32_t teamNO, Unit* target, std::int64_t targetXSN,
                 std::int64_t targetZSN, const String& targetUniqueId, const UseWay& way);
    void UseCard(CardProperty& cardProperty, std::int32_t teamNO, Unit* target, std::int64_t targetXSN,
                 std::int64_t targetZSN, const String& targetUniqueId, bool isAutoUse, bool isCost,
                 bool isHand);  // for scripts
    void RemoveRoleCards(Unit& unit);
    void DrawCardToStartNum();
    void DrawCardAfterBattle();
    void ControlDrawCard(bool isBan);
    void OrderFullLeaderProgress();
    void ResetCardsInterverl(std::int32_t teamNO, std::int32_t frame);  // -1: the player's team
    // Despite its name, true suppresses the prompt.
    void SetDiscardTip(bool isForceShow) { forceHideDiscardTip = isForceShow; }
    void AddCardViewOperation(std::int32_t teamNO, const CardViewRequest& request);  // only the player's team is shown
    void AddFoundCardNum(std::int32_t cardId);                                       // under `curFoundCardBuffId`

    float GetDiscardCardPercent(std::int32_t teamNO) const;
    bool GetForceDiscardTip() const { return forceHideDiscardTip; }
    // How often the card was found through that buff; through all buffs when that one never found it.
    std::int32_t GetFoundCardNum(std::int32_t cardId, std::int32_t foundCardBuffId) const;
    std::string SendGraveYardDataToLua() const;
    std::string SendDeckDataToLua() const;

    // Chain cards leave points, and a chain breaker makes their owners perform those skills again, oldest first.
    void AddChainPoint(const SkillActiveCA* skillCA, std::int32_t skillLv, std::int32_t actionId, Unit& owner);
    void BreakChain(std::int32_t num);
    void RemoveChainPoint();
    void RemoveChainByOwner(const Unit& unit);
    void ClearChain();
    std::size_t ChainPointCount() const;

    // Keeps an effect from starting again while it runs. A running duration is not changed.
    void AddEffectDuration(std::int32_t effectId, std::int32_t frame);
    std::int32_t GetEffectDuration(std::int32_t effectId) const;

    bool PRDRandom(std::int64_t iPercent, std::int32_t buffId);  // see `PrdRolls`

    State currentState = State::FirstGuildance;
    TeamData* currentPlayerTeamData = nullptr;
    bool isOnlineLevel = false;     // another player's level, which ends after 30 minutes
    float timer = 0;                // seconds spent in it
    std::int32_t nowTimeStamp = 0;  // Unix time of the set-up

    // Shared with the battle screen, which clears the requests that it has served
    bool useSuccess = true;  // false while a tutorial rejects the place where a card is dropped
    bool isFightJustStart = false;
    bool isFightJustEnd = false;
    bool isOpenCardChoosePanel = false;
    std::int32_t chooseCardPanelCardNum = 0;
    bool isOpenCardFoundPanel = false;
    std::int32_t foundCardPanelCardNum = 0;
    std::int32_t curFoundCardBuffId = 0;
    OrderedMap<std::int32_t, std::int32_t> curCardFountLimit;  // by card id: how often the running search may find it
    bool isOverHaneCard = false;                               // a found card may exceed the hand limit
    bool forceHideDiscardTip = false;
    float bulletTimeTweenTime = 0;  // seconds that views advance per step in bullet time

    // Shared by the card AI and its logic nodes
    const Shared<logic::LogicCpu>& cardAILogicCPU() const { return _cardAILogicCPU; }  // runs all logic scripts
    CardAICore* currentCore = nullptr;
    CardAICore* playerCardAICore = nullptr;
    std::vector<Unit*> rtUnitList;
    BuffBase* curGSBuff = nullptr;

private:
    struct BulletTime {
        bool isOn = false;
        bool isStopping = false;  // ends at the next logical step
        bool isLogicalFrame = false;
        std::int32_t frameIndex = 0;  // steps since the last logical one, from 1
    };
    struct EffectDuration {
        std::int32_t effectId;
        std::int32_t frames;
    };

    TeamData& CreateTeam(std::int32_t teamNO);
    TeamData* TeamOrPlayers(std::int32_t teamNO) const;
    void InitCardAI();
    void StartOnlineClock();
    void FeedReplay();
    void UpdateTeams();
    void UpdateEffectDuration();
    void CheckAfterLosses();
    void UpdateState();
    void InitBulletTime();
    void BulletTimeHandler();

    std::vector<std::unique_ptr<TeamData>> _teams;  // in the order of creation; kept readable after `Clear`
    bool _isStarted = false;                        // has entered its first state
    bool _isCleared = false;
    std::int32_t _battleFrame = 0;  // the time base of operations; stands still while guidance waits for the player
    std::int32_t _skippedSteps = 0;
    std::int32_t _countdown = 0;  // of `StartFightDelay` and `Victory`
    bool _isUseCardAI = false;
    Holders _pauses;
    bool _isViewPaused = false;
    BulletTime _bulletTime;
    std::vector<EffectDuration> _effectDurations;
    OrderedMap<std::int32_t, OrderedMap<std::int32_t, std::int32_t>> _foundCardDic;  // card id, buff id, times
    std::vector<ChainPoint> _chainPoints;                                            // oldest first
    PrdRolls _prdRolls;
    Shared<logic::LogicCpu> _cardAILogicCPU;
    ISimulatorBridge* _simulator = nullptr;
};

// Numbers the steps, for what holds for one step only. In bullet time the teams and the units take their parts of a
// step in different runs of the frame driver, and both get the same number.
std::int32_t LogicalStep();

}  // namespace battle

}  // namespace rail
