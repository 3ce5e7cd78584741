// A unit's life as a pooled product.

#include "battle/units/unit.h"

#include <atomic>
#include <utility>

#include "base/text/format.h"
#include "battle/actions/record_reference.h"
#include "battle/actions/unit_action.h"
#include "battle/buffs/buff_system.h"
#include "battle/bullets/bullet_controller.h"
#include "battle/control/ai_controller.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/units/record_attributes.h"
#include "battle/units/snapshot.h"
#include "battle/units/unit_manager.h"
#include "battle/view/unit_view_base.h"
#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/factory_base.h"
#include "records/bullet_controller_fvo.h"
#include "records/unit_ca.h"

namespace rail::battle {

namespace {

// The constructor draws one number per object, so a sid stays the same when the unit is reused
// from the pool. The birth number, in contrast, is renewed for each use.
std::int32_t NextUnitSerial() {
    static std::atomic<std::int32_t> next = 1;
    return next++;
}

}  // namespace

Unit::Unit()
    : sid(NextUnitSerial()), _buffSystem(std::make_unique<BuffSystem>(*this)), _refCounter([this] { OnUnheld(); }) {}

Unit::~Unit() = default;

void Unit::InitParams() {
    HOT_PATCH(Unit, InitParams);
    RequireBattle(ca());
    Product::InitParams();
    // Must run before anything is produced, since it clears lists and bindings that the steps
    // below may fill.
    ResetState();
    try {
        SetController(ca().controllerId.id);
        CreateBulletControllers();
        OEF::Instance().Add(*this, {.name = "Unit.Update", .run = [this] { Update(); }});
        isAlive = true;
        InitAttributes();
        if (UnitViewBase* made = ChangeView(ca().viewId.id)) made->ResetSpineTime();
    } catch (Exception& error) {
        // The call is virtual, so a derived unit cleans up as well. Overrides must therefore cope
        // with a unit that has no view, controller or attributes yet.
        RecyclePrivate();  // a half-made unit must not go on in the battle, nor its controllers
        error.AddPlace(Format("unit {0}", ca().DebugName()));
        // Rethrows the same exception object, caught by reference, so the place added above
        // travels with it.
        throw;
    }
    SetExtraTagList(ca().tagList, true);
}

// Nothing of a former use may be left when the first action is chosen.
void Unit::ResetState() {
    const UnitCA& record = ca();
    RequireBattle(record);
    // Fields not named here fall back to their defaults, so a new member of UnitFields is reset by
    // itself. State kept elsewhere in the unit needs its own line below.
    static_cast<UnitFields&>(*this) = {
        .isCantBeHit = record.isCantBeHit,
        .isImmuneAlly = record.isImmuneAlly,
        .isImmuneEnemy = record.isImmuneEnemy,
        .hitRect = {record.hitAreaX_SN, record.hitAreaY_SN, record.hitAreaHalfWidth_SN, record.hitAreaHalfHeight_SN},
        .flyY_SN = record.originFlyYSN,
    };
    // Record 1203 with birth number 45 gives the uniqueId 120345.
    const std::int32_t number = Peers().units->NextBirthNumber();
    _life = {.birthNumber = number, .uniqueId = Format("{0}{1}", record.id, number)};
    _motion = {};
    _form = {};
    fromUnitInfo = {};
    summonList.clear();
    extraTagList.clear();
    withheldTags.clear();
    ReleaseAllBindings();  // an effect may have bound itself while the unit was recycled
    _property.Reset(Peers().config);
}

void Unit::CreateBulletControllers() {
    for (const BulletControllerFVO& entry : ca().bulletControllerList) {
        auto& formation = ProduceReferenced<BulletControllerBase>(*Peers().bulletControllerFactory,
                                                                  entry.controllerId.id, ca(), "bulletControllerList");
        formation.SetOwner(this);
    }
}

void Unit::InitAttributes() {
    _property.debugInfo = GetDebugInfo();
    _property.InitParams();
    SetRecordAttributes(_property, ca(), *Peers().config);
    // Written after the record's attributes: the unit starts with the record's full hit points and
    // no energy.
    const std::pair<Attribute, std::int64_t> inBattle[] = {
        {Attribute::OriginalAtk, ca().atk_SN},
        {Attribute::CurrentHp, ca().hp_SN},
        {Attribute::Energy, 0},
        {Attribute::ExMaxEnergy, 0},
        {Attribute::BodyScale, SafeMath::safeNumberTime},
    };
    for (const auto& [attribute, valueSN] : inBattle) _property.SetAttributeBase(valueSN, attribute, NumType::Number);
}

void Unit::AddRecycleList() {
    HOT_PATCH(Unit, AddRecycleList);
    // The flag has to be set before the check, because OnUnheld does nothing without it. With two
    // holders left, the unit waits until the second one lets go.
    _life.isAwaitingHolders = true;
    if (_refCounter.GetRefCount() == 0) OnUnheld();
}

void Unit::OnUnheld() {
    // The count can also drop to zero during normal life, when nobody has asked for recycling; the
    // flag tells the two apart. Taking it down at once lets each request act a single time.
    if (!std::exchange(_life.isAwaitingHolders, false)) return;
    if (CBus::Instance().IsClearing) {
        RecycleForOEF();
    } else {
        Product::AddRecycleList();
    }
}

void Unit::RecyclePrivate() {
    HOT_PATCH(Unit, RecyclePrivate);
    isAlive = false;  // also when it is removed without dying: those who aim at it must let go
    // Buffs are cleared first, while the unit still has its controller, action, team and view.
    _buffSystem->Clear();
    // Without a controller, so that stopping the action starts no entrance or shape shift.
    AIController* ownController = std::exchange(controller, nullptr);
    // The member is null before Stop runs, so code reached from there finds no current action to
    // stop again.
    if (UnitAction* action = std::exchange(currentAction, nullptr)) action->Stop();
    if (ownController != nullptr) ownController->Recycle();
    // Each entry leaves the list before it is recycled, and the list is checked anew each round,
    // so a Recycle that changes the list does no harm.
    while (!bulletControllerList.empty()) {
        BulletControllerBase* last = bulletControllerList.back();
        bulletControllerList.pop_back();
        last->Recycle();
    }
    teamData = nullptr;
    if (Peers().units != nullptr) Peers().units->UnregUnit(*this);

    ReleaseAllBindings();
    summonList.clear();
    extraTagList.clear();
    if (view != nullptr) std::exchange(view, nullptr)->Recycle();
    DropPolymorphForm();
    Product::RecyclePrivate();
}

void Unit::Destroy() {
    HOT_PATCH(Unit, Destroy);
    // The registered update captures this unit's address, so it must be gone before the object is.
    OEF::Instance().Remove(*this);
    // Dropped before the counter is cleared: should that report a count of zero, OnUnheld must not
    // queue a unit that is being destroyed.
    _life.isAwaitingHolders = false;
    _refCounter.Clear();
    _buffSystem->Destroy();
    Product::Destroy();
}

void Unit::AddRef(const Object& refOwner) { _refCounter.AddRef(refOwner); }

void Unit::RemoveRef(const Object& refOwner) { _refCounter.RemoveRef(refOwner); }

AIController& Unit::ProduceController(std::int32_t id) const {
    return ProduceReferenced<AIController>(*Peers().controllerFactory, id, ca(), "controllerId");
}

void Unit::SetController(std::int32_t controllerId) { SetController(ProduceController(controllerId)); }

void Unit::SetController(AIController& next) {
    HOT_PATCH(Unit, SetController, next);
    if (isRecycled) return;
    AIController* former = std::exchange(controller, &next);
    // Setting the current controller again must not recycle it. The team distance is read before
    // the former one returns to its pool.
    if (former != nullptr && former != &next) {
        next.SetTeamDisSN(former->teamDis_SN);  // the place in the marching line is the unit's
        former->Recycle();
    }
    next.SetOwner(this);
    next.isMainController = true;
    ForceAction(BaseAction::Stand);
    // Once the fight is running, a replacement has to start its entrance here.
    if (Peers().control->currentState == BattleControlManager::State::Fight) next.ShowUp();
}

void Unit::SetSide(Enum_Unit::Side side) {
    HOT_PATCH(Unit, SetSide, side);
    _life.side = side;
    if (side >= Enum_Unit::Side::Team1 && side <= Enum_Unit::Side::Team3) {
        // Team number 2 gives a selfMask of 1 << 1 = 2, and hitMask is every bit but that one. A
        // side outside the three teams leaves both masks as they were.
        selfMask = 1 << (GetTeamNO() - 1);
        hitMask = static_cast<std::int32_t>(Enum_Unit::HitMask::Every) & ~selfMask;
    }
    // The snapshot carries its own mask, which would otherwise still describe the former side.
    _property.snapshot().targetMask = hitMask;
    teamData = Peers().control->GetTeamData(GetTeamNO());
}

void Unit::SetPowerRate(std::int64_t atkRateSN, std::int64_t defRateSN, std::int64_t hpRateSN) {
    HOT_PATCH(Unit, SetPowerRate, atkRateSN, defRateSN, hpRateSN);
    levelAtkRateSN = atkRateSN;
    levelDefRateSN = defRateSN;
    levelHpRateSN = hpRateSN;
    _property.SetPowerRate(atkRateSN, defRateSN, hpRateSN);
}

}  // namespace rail::battle
