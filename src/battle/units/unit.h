#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "battle/buffs/buff_carrier.h"
#include "battle/buffs/buff_origin.h"
#include "battle/flow/point_sn.h"
#include "battle/replay/unit_info.h"
#include "battle/units/hit.h"
#include "battle/units/property.h"
#include "battle/units/target_filter.h"
#include "battle/units/unit_bindings.h"
#include "battle/units/unit_fields.h"
#include "data/framework/product.h"
#include "framework/pools/reference_counter.h"

namespace rail {
class BuffShieldFVO;
class SkillPassiveCA;
class UnitActionCA;
class UnitCA;
class UnitViewCA;
}  // namespace rail

namespace rail::battle {

class BulletControllerBase;
class Card;
class Player;
class PolymorphRole;
class Summon;
class SysUnit;

// Everyone who fights: characters, enemies, summons. Each group of operations below has the source file that its
// heading names. The plain public state is in `UnitFields`, the bound effects, sounds and lasers in `UnitBindings`.
class Unit : public ProductOf<UnitCA>, public BuffCarrier, public UnitFields, public UnitBindings {
public:
    Unit();
    ~Unit() override;

    // Life as a product, and sides: unit.cpp
    void InitParams() override;  // throws for a record without an AI controller or a stand action
    void AddRecycleList() override;
    void RecyclePrivate() override;
    void Destroy() override;
    // A recycled unit returns to its pool once every `AddRef` has been released.
    void AddRef(const Object& refOwner);
    void RemoveRef(const Object& refOwner);
    void SetController(AIController& next);  // recycles the former one
    void SetController(std::int32_t controllerId);
    void SetSide(Enum_Unit::Side side);  // and the masks and the team
    void SetPowerRate(std::int64_t atkRateSN, std::int64_t defRateSN, std::int64_t hpRateSN);

    Enum_Unit::Side Side() const { return _life.side; }
    std::int32_t GetTeamNO() const final { return static_cast<std::int32_t>(_life.side); }
    // Names the unit in operations and replays, so it depends on nothing but the course of the battle.
    const String& uniqueId() const { return _life.uniqueId; }
    std::int32_t birthNumber() const { return _life.birthNumber; }  // counts the units of a battle
    Unit* AsUnit() final { return this; }
    virtual Player* AsPlayer() { return nullptr; }
    virtual Summon* AsSummon() { return nullptr; }
    virtual SysUnit* AsSysUnit() { return nullptr; }

    // The step, death and revival: unit_step.cpp
    virtual void Update();
    virtual void UpdateAction();
    virtual void UpdateAI();
    virtual void Dead();         // at once; the unit's next step then runs `DeadHandler`
    virtual void DeadHandler();  // starts the death action and drops buffs and cards
    virtual void Revive();
    void ChangeEnergy(std::int64_t energySN);

    bool IsFreezed() const;
    bool IsStun() const;
    bool isReady2Recycle() const { return _life.isReady2Recycle; }  // its death action has ended

    // Damage and healing: unit_damage.cpp
    HitResult HandleDamage(const Hit& hit);
    void Block() { _life.isAddBlockEffect = true; }
    std::int64_t CountShield(std::span<const BuffShieldFVO> idList) const;  // of all shields when the list is empty
    std::int64_t CountShield() const;
    float CountShieldPercent() const;

    // As the owner of buffs: unit_buffs.cpp
    Property& property() final { return _property; }
    const Property& property() const { return _property; }
    BuffSystem& buffSystem() final { return *_buffSystem; }
    const BuffSystem& buffSystem() const { return *_buffSystem; }
    using BuffCarrier::AddBuff;
    void AddBuff(std::int32_t buffId);  // on its own behalf
    void AddPassiveSkill();             // those of its record
    // `valueSN` replaces the skill's parameter `tag`, if given. Returns the buff, which may already be recycled, or
    // null.
    BuffBase* AddPassiveSkill(const SkillPassiveCA& skillCA, std::int32_t skillLv, const String& tag = "",
                              std::int64_t valueSN = 0);
    void BeforeAddBuff(BuffSustain& buff) override;
    void BeforeRemoveBuff(BuffSustain& buff) override;
    void SetExtraAttack(BuffSustain& buff, bool isAdded);  // one of the key `ExtraAttack`
    void DispelBuffFightEnd();
    std::int64_t GetCostOffsetSN(Card& card);  // what its buffs add to the card's cost

    // Actions: unit_actions.cpp
    UnitAction& GetAction(BaseAction baseAction);  // a new one; the stand action if it has none of that kind
    UnitAction& GetAction(std::int32_t id);
    const UnitActionCA& GetActionRecord(BaseAction baseAction) const;
    // A refused action is recycled, unless it is the controller's pending one.
    bool ChangeAction(BaseAction baseAction, bool isForce = false);
    bool ForceAction(BaseAction baseAction) { return ChangeAction(baseAction, true); }  // whatever the current one is
    bool ChangeAction(UnitAction& action, bool isForce = false);
    // Creates the action only if it would be accepted. Controllers ask for standing or walking in nearly every step.
    bool ChangeAction(const UnitActionCA& record, Unit* target, PointSN point, bool isForce);

    // Place and movement: unit_movement.cpp
    void SetCoordinate(std::int64_t x, std::int64_t y, std::int64_t z, Direction facing);
    void Blink(std::int64_t iXSN, std::int64_t iZSN);
    void CoordinateMove(std::int64_t iXSN, std::int64_t iYSN, std::int64_t iZSN);
    void SetDirection(Direction facing) { _motion.direction = facing; }
    virtual void UpdateDirection();
    virtual void UpdateCoordinate();
    void UpdateHitRect();
    void KnockUp(std::int64_t speedYSN, std::int64_t speedXSN, Direction toward);
    void KnockUpToFixPos(std::int64_t speedYSN, std::int64_t tPosX);  // comes to rest near `tPosX`

    Direction direction() const { return _motion.direction; }
    KnockUpState isKnockUp() const { return _motion.knockUp; }
    // The offset of the current action's animation. Asking for one axis changes what the other answers, so views and
    // effects use `PeekActionOffset`.
    std::int64_t xOffset_SN() const;
    std::int64_t yOffset_SN() const;
    PointSN PeekActionOffset() const;
    PointSN hitPointCA() const;  // relative to the unit
    // Both keep their first result for the rest of the step. Views use the `Peek` forms, which keep nothing.
    PointSN GetUnitOffsetPosition();
    PointSN GetHitPoint();
    PointSN PeekOffsetPosition() const;
    PointSN PeekHitPoint() const;

    // As a target: unit_targeting.cpp
    virtual bool HitTest(std::int64_t iX_SN, std::int64_t iY_SN, std::int64_t iHalfWidth_SN,
                         std::int64_t iHalfHeight_SN, Enum_Unit::Side fromSide, bool isFindTarget,
                         bool isForceSearch) const;
    void SetExtraTagList(TagList fvo, bool isAdd);     // removes only the very items that were added
    void WithholdTags(TagList list, bool isWithheld);  // whoever has given them
    bool TagFilter(TagList targetTagList, Enum_Buff::CheckTagType compareType) const;  // true for an empty list

    // View, skin, polymorph and voice: unit_appearance.cpp
    UnitViewBase* ChangeView(std::int32_t viewId);
    void SetSkin(std::int32_t id);
    void Polymorph(PolymorphRole& buff);
    void DispelPolymorph(PolymorphRole& buff);
    void ChangeViewStatus(ViewStatus status);
    virtual void UpdateViewStatus();
    using UnitBindings::AddBindEffect;
    void AddBindEffect(std::int32_t effectId);
    void AddRoleShakeEffect(RoleShake& effect);
    std::int32_t GetBattleSound(std::string_view sound_type);  // -1 for none; draws from the battle stream

    std::int32_t GetViewId() const;
    const UnitViewCA* viewCA() const { return _form.viewCA; }  // known also when no view is shown
    // What the skin uses in place of an id; the id itself when it has nothing.
    std::int32_t GetViewExchangeEffect(std::int32_t effectId) const;
    std::int32_t GetViewExchangeBullet(std::int32_t bulletId) const;
    std::int32_t GetViewExchangeSound(std::int32_t soundId) const;
    String GetEnergyBarColorStr() const;
    bool IsVisible() const;  // false before the entrance of a unit that starts hidden

    const std::int32_t sid;  // of the object: a pooled unit keeps it
    UnitInfo fromUnitInfo;
    std::vector<Summon*> summonList;
    std::vector<const UnitTagFVO*> extraTagList;  // the record's tags and those that buffs add
    std::vector<const UnitTagFVO*> withheldTags;  // those that buffs have taken out of it for a time
    std::vector<BulletControllerBase*> bulletControllerList;

protected:
    // Recycles the buff and returns -1 when the unit is dead, 0 when the buff refuses the unit.
    std::int32_t ReceiveBuff(BuffBase& buff) override;

private:
    struct Life {
        Enum_Unit::Side side{};
        std::int32_t birthNumber = 0;
        String uniqueId;
        bool isDying = false;  // its death is being announced
        bool isDeadHandled = false;
        bool isReady2Recycle = false;
        bool isAwaitingHolders = false;  // recycled, but not yet on its way to the pool
        bool isAddBlockEffect = false;
        std::int32_t hitFlashSteps = 0;
    };
    struct StepPoint {
        std::int32_t step = -1;  // in which it was worked out
        PointSN point;
    };
    struct Motion {
        Direction direction = Direction::right;
        KnockUpState knockUp = KnockUpState::stop;
        std::int64_t speedY_SN = 0;
        std::int64_t slideSpeed_SN = 0;
        float spinPerStep = 0;
        StepPoint offsetPosition;
        StepPoint hitPoint;
    };
    struct Form {
        const UnitViewCA* viewCA = nullptr;
        const UnitCA* polymorphCA = nullptr;
        AIController* polymorphController = nullptr;
    };

    void ResetState();
    void CreateBulletControllers();
    void InitAttributes();
    void OnUnheld();
    AIController& ProduceController(std::int32_t id) const;
    AIController* ThinkingController() const;
    void LeaveField();

    BuffOrigin OwnOrigin(Snapshot& snapshot);
    void SetStaggerBar(BuffSustain* bar);

    bool WinsOverCurrent(std::int32_t level) const;
    void RedirectMove(std::int32_t level, Unit* target, PointSN point);
    static void Refuse(UnitAction& action);
    void EndCurrentAction(const UnitAction& next);
    UnitAction& SwapForCritical(UnitAction& action);
    UnitAction& SwapForExchanged(UnitAction& action);
    UnitAction& MakeReplacement(UnitAction& action, std::int32_t id);
    void StartAction(UnitAction& action, bool isCrit);
    void AddStartBuffs(UnitAction& action);
    void StartNormalAttack();

    std::int64_t ClimbSpeed(std::int64_t groundSpeed_SN) const;
    void SetBulletTimeSpeeds(std::int64_t groundSpeed_SN, std::int64_t climbSpeed_SN);
    bool MoveAlongGround(std::int64_t speed_SN);
    bool Climb(std::int64_t speed_SN);
    void Arrive();
    void UpdateShadow();
    PointSN MovedBy(PointSN actionOffset) const;
    PointSN HitPointAt(PointSN position) const;
    void Slide();
    void Fall();

    const UnitCA& FormCA() const;  // the record that its base actions come from
    void DropView();
    void DropPolymorphForm();
    void RenewBuffEffects();

    Property _property;
    std::unique_ptr<BuffSystem> _buffSystem;
    ReferenceCounter _refCounter;
    Life _life;
    Motion _motion;
    Form _form;
};

}  // namespace rail::battle
