#pragma once

#include <cstdint>
#include <vector>

#include "base/object/ref.h"
#include "base/text/string.h"
#include "battle/flow/point_sn.h"
#include "battle/units/property_table.h"
#include "data/framework/product.h"
#include "data/framework/product_use.h"
#include "records/enum_unit.h"

namespace rail {
class ActionStateFVO;
class Property;
class SkillBaseCA;
class UnitActionCA;
}  // namespace rail

namespace rail::battle {

class ActionData;
class Card;
class CardProperty;
class Snapshot;
class Unit;
class UnitState;

// Tables may give levels between the named ones, so levels are compared as numbers.
constexpr std::int32_t LevelOf(Enum_Unit::ActionLevel level) { return static_cast<std::int32_t>(level); }

// A buff that the owner gets when the action starts.
struct ActionAddBuff {
    std::int32_t buffId = 0;
    std::int32_t level = 0;
};

// The plain values of an action, as each use of a pooled one starts.
struct UnitActionFields {
    ActionData* actionData = nullptr;  // null once recycled
    Snapshot* snapshot = nullptr;      // null before `HandleSnapShot` and once recycled

    UnitState* currentState = nullptr;
    const ActionStateFVO* curActionStateFvo = nullptr;
    std::int32_t currentFrame = 0;  // within the current state
    std::int32_t frameTotal = 0;    // of all states, each counted once
    std::int32_t curStatePlayTimes = 0;
    std::int32_t playTimesValue = 0;
    std::int32_t lastStateIndex = -1;          // the repeating state that `playTimesValue` is for
    std::int64_t speedUpFrameRateSN = 10'000;  // attack speed; only normal attacks use it

    bool isNormalAttack = false;
    bool isLeaderCard = false;
    bool isClearEnergy = false;      // empties the owner's energy when it starts
    bool isForceChange = false;      // replaces the current action whatever its level
    bool isShowUp = false;           // one of the owner's entrance actions
    bool isUseSingleTarget = false;  // the target filter keeps only the unit with the target's id
};

// One thing that a unit does, such as standing, attacking or dying: a sequence of states, and all that one use of it
// is aimed at and carries.
//
// A use goes: `Unit::GetAction`, `SetTarget`, then `Unit::ChangeAction`, which calls `HandleSnapShot` and `Excute`;
// `Update` once per step; `Stop`.
class UnitAction : public ProductOf<UnitActionCA>, public UnitActionFields {
public:
    using Direction = Enum_Unit::Direction;

    void Init() override;
    void InitParams() override;
    void RecyclePrivate() override;
    void Destroy() override;

    // Preparing a use
    void SetOwner(Unit* owner);
    void SyncHitMask();
    // With a target unit, its position and id replace the given ones. Runs the record's target filter.
    void SetTarget(Unit* target, std::int64_t targetXSN, std::int64_t targetYSN, std::int64_t targetZSN,
                   const String& targetUniqueId = {});
    void SetDirection(Direction direction, std::int64_t targetXOffSetSN);  // fixes the facing
    void TakeDirection(const UnitAction& replaced);                        // takes over its facing if that is fixed
    void SetCard(Card* card);                                              // the action data keeps a clone of it
    void InheritCards(const ActionData& replaced);  // clones them, as those of the replaced action end with it
    void SetSkillLv(const SkillBaseCA* skillCA, std::int32_t skillLv);
    void SetIsSkill(bool isSkill) { _use.isSkill = isSkill; }
    void SetFrameMax(std::int32_t frameMax) { _use.frameMax = frameMax; }  // caps each state; below 1: no cap
    void AddHitBuffAfterDamage(std::int32_t tBuffId);
    void AddHitBuffAfterHeal(std::int32_t tBuffId);

    // The played card's attributes count for the owner while the action's snapshot is taken.
    void CopyCardProperty(CardProperty& cardProperty);
    void CopyCardProperty(const UnitAction& iAction);
    void AddCardProperty();
    void RemoveCardProperty();

    // Playing. `Excute`, `Update` and `ChangeState` return true when no state is left to play.
    void HandleSnapShot(bool isCrit);
    bool Excute();
    bool Update();
    bool ChangeState(std::int32_t index);
    void Stop();  // tells the owner's controller and recycles the action

    Unit* owner() const { return _use.owner; }
    Unit* Target() const;  // may have left the battle
    std::int64_t TargetX_SN() const { return _use.targetPoint.x_SN; }
    std::int64_t TargetY_SN() const { return _use.targetPoint.y_SN; }
    std::int64_t TargetZ_SN() const { return _use.targetPoint.z_SN; }
    String TargetUniqueId() const { return _use.targetUniqueId.IsNull() ? "" : _use.targetUniqueId; }
    std::vector<Unit*> targetList() const;
    std::int32_t targetMask() const { return _use.targetMask; }
    std::int32_t GetCreateBulletTargetIndex() const { return 0; }  // bullets never move on to the next target
    bool isUseFixedDirection() const { return _use.isDirectionFixed; }
    Direction direction() const { return _use.direction; }
    Direction GetDirection(std::int64_t x_SN, Direction currentDirection) const;
    Card* card() const;
    const SkillBaseCA* skillCA() const { return _use.skillCA; }
    std::int32_t skillLv() const { return _use.skillLv; }
    bool GetIsSkill() const { return _use.isSkill; }
    std::int32_t GetFrameMax() const { return _use.frameMax; }

    std::int32_t actionLevel() const;
    std::int32_t GetCurrentActionLevel() const;  // of the current state; -1 when that is over
    std::int32_t excuteFrame() const { return _use.excuteFrame; }
    bool IsCurrentStateFinish() const;
    bool IsInBackShake() const;  // in its last frames, where an action of the same level may replace it
    bool IsReady() const { return true; }
    std::int64_t GetSpeedSN() const;
    std::int64_t GetOffsetXSN() const;  // already turned to the owner's facing
    std::int64_t GetOffsetYSN() const;

    PropertyTable cardPropertyDic;
    std::vector<ActionAddBuff> startBuffs;

private:
    struct Use {
        Unit* owner = nullptr;
        ProductUse<Unit> target;
        PointSN targetPoint;
        String targetUniqueId;
        std::int32_t targetMask = 0;
        bool isDirectionFixed = false;
        Direction direction = Direction::right;
        std::int64_t targetXOffset_SN = 0;

        ProductUse<Card> card;
        const SkillBaseCA* skillCA = nullptr;
        std::int32_t skillLv = 1;
        bool isSkill = false;
        String comboId;

        std::int32_t stateIndex = 0;
        std::int32_t frameMax = -1;
        std::int32_t excuteFrame = -1;   // since the start
        std::int64_t stateFrame_SN = 0;  // `currentFrame` with its fraction
        std::int64_t excuteFrame_SN = 0;
    };

    Unit& GetOwner() const;
    ActionData& GetActionData() const;
    void ChangeByCardProperty(std::int32_t times);
    bool CanEnter(std::int32_t index);
    std::int64_t FirstFrameSN() const;

    Use _use;
    std::vector<ProductUse<Unit>> _targetList;
    std::vector<Ref<UnitState>> _stateList;  // made once, recycled when the action is destroyed
};

}  // namespace rail::battle
