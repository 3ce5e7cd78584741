// Where a unit is and how it moves: walking, flying, being knocked up.

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "base/text/format.h"
#include "battle/actions/unit_action.h"
#include "battle/actions/unit_state.h"
#include "battle/buffs/buff_sustain.h"
#include "battle/buffs/buff_system.h"
#include "battle/control/ai_controller.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/levels/level_manager.h"
#include "battle/replay/replay_manager.h"
#include "battle/teams/home_team.h"
#include "battle/units/unit.h"
#include "battle/view/unit_view_base.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "engine/log/log.h"
#include "records/battle_config_ca.h"
#include "records/unit_ca.h"

namespace rail::battle {

namespace {

// Without gravity a knocked-up unit would never land, and without friction never stop. The part of the knock-up
// that needs the missing force is left out.
bool HasForce(std::int64_t BattleConfigCA::*force_SN, const char* column) {
    const BattleConfigCA& config = *Peers().config;
    if (config.*force_SN > 0) return true;
    // Names the record and the column, so that the faulty entry can be found in the data.
    engine::Log::Error(Format("{0}: {1} must be above 0 for knock-ups", config.DebugName(), column));
    return false;
}

bool HasGravity() { return HasForce(&BattleConfigCA::gravitySN, "gravitySN"); }
bool HasFriction() { return HasForce(&BattleConfigCA::frictionSN, "frictionSN"); }

// In degrees: a whole number of turns between take-off and landing.
float SpinPerStep(std::int64_t speedYSN, Direction toward) {
    const BattleConfigCA& config = *Peers().config;
    const std::int32_t fps = Peers().setting->fps;
    // Without upward speed there is no flight to spin in, and an fps below 1 would end in a
    // division by zero.
    if (speedYSN < 1 || fps < 1) return 0;
    const float airTime =
        static_cast<float>(2 * speedYSN) / static_cast<float>(config.gravitySN) / static_cast<float>(fps);
    // Rising takes speed / gravity steps and falling as many. Speed 3000, gravity 100 and 30 fps
    // give 60 steps, or 2 seconds. With a knockUpTurnRound of 1 that makes 2 turns: 2 * -360 / 30
    // = -24, divided by 2 seconds is -12 degrees per step, and 60 steps make -720.
    const double turns = config.knockUpTurnRound * airTime;
    // Less than one whole turn means no spin, as the unit would land tilted. The upper bound keeps
    // the integer product below in range, and the negated form also catches a result that is not a
    // number.
    if (!(turns >= 1 && turns < 1e6)) return 0;
    return static_cast<float>(static_cast<std::int32_t>(turns) * -360 / fps) / airTime *
           static_cast<float>(Sign(toward));
}

}  // namespace

// Sets the last position along with the current one, so a jump to a new place doesn't look like
// movement. The view is moved at once.
void Unit::SetCoordinate(std::int64_t x, std::int64_t y, std::int64_t z, Direction facing) {
    HOT_PATCH(Unit, SetCoordinate, x, y, z, facing);
    lastX_SN = x_SN = x;
    lastY_SN = y_SN = y;
    lastZ_SN = z_SN = z;
    _motion.direction = facing;
    if (view == nullptr) return;
    const engine::Vector3 place = PointSN{x, y, z}.ExchangeToVector3();
    view->SetPosition(place.x, place.y, place.z);
    view->SetDirection(facing);
}

// Changes x and z alone. Height, facing, last position and view stay as they are, and hitRect
// follows at the next UpdateHitRect.
void Unit::Blink(std::int64_t iXSN, std::int64_t iZSN) {
    HOT_PATCH(Unit, Blink, iXSN, iZSN);
    x_SN = iXSN;
    z_SN = iZSN;
}

void Unit::CoordinateMove(std::int64_t iXSN, std::int64_t iYSN, std::int64_t iZSN) {
    HOT_PATCH(Unit, CoordinateMove, iXSN, iYSN, iZSN);
    x_SN += iXSN;
    y_SN += iYSN;
    z_SN += iZSN;
}

void Unit::UpdateDirection() {
    HOT_PATCH(Unit, UpdateDirection);
    // The facing also gives walking its sign, so a unit that is kept from turning goes on moving
    // the way it faced.
    if (!isAlive || Peers().levels->IsGameOver() || _buffSystem->Has(SpecialEffect::BanTurn)) return;
    _motion.direction = currentAction->GetDirection(x_SN, _motion.direction);
}

// Runs one step of movement. The old place is saved before anything moves, walking and climbing
// come before the knock-up and gravity, and the hit rectangle is last, so that it matches the
// final place.
void Unit::UpdateCoordinate() {
    HOT_PATCH(Unit, UpdateCoordinate);
    if (isRecycled) return;
    lastX_SN = x_SN;
    lastY_SN = y_SN;
    lastZ_SN = z_SN;

    const std::int64_t speed_SN = currentAction->GetSpeedSN();
    // Worked out before the unit moves, because the slope is taken from where it stands now.
    const std::int64_t climbSpeed_SN = ClimbSpeed(speed_SN);
    if (Peers().control->isBulletTime()) SetBulletTimeSpeeds(speed_SN, climbSpeed_SN);
    const bool hasReachedX = MoveAlongGround(speed_SN);
    const bool hasReachedY = Climb(climbSpeed_SN);
    // Both must hold in the same step. A flying unit that is already at its x is set back there
    // each step while it goes on climbing.
    if (hasReachedX && hasReachedY) Arrive();
    UpdateShadow();

    // Slides before falling, so the step in which the unit lands still counts as flight and
    // friction starts with the next one.
    if (_motion.knockUp != KnockUpState::stop) Slide();
    Fall();
    // Landing in Fall forces Stand, but the knock-up lasts until the slide has ended, so the
    // action is asked for again here.
    if (_motion.knockUp != KnockUpState::stop && isAlive) ChangeAction(BaseAction::KnockUp);
    UpdateHitRect();
}

std::int64_t Unit::ClimbSpeed(std::int64_t groundSpeed_SN) const {
    const std::int64_t run_SN = x_SN - controller->currentOrderParam1_SN;
    if (!ca().flyOnStraight || run_SN == 0) return groundSpeed_SN;
    const std::int64_t slope_SN = SafeMath::Division(y_SN - controller->currentOrderParam2_SN, run_SN);
    // Keeps the flight on a straight line to the ordered point. With 400 to go along x and 200 in
    // height the slope is a half, so a ground speed of 100 climbs by 50. A run of 0 has returned
    // above, as it can't be divided by.
    return SafeMath::Multiplication(groundSpeed_SN, std::abs(slope_SN));
}

void Unit::SetBulletTimeSpeeds(std::int64_t groundSpeed_SN, std::int64_t climbSpeed_SN) {
    const std::int32_t steps = Peers().setting->bulletTimeDelayFrame;
    const std::int64_t rise_SN = y_SN > controller->currentOrderParam2_SN ? -climbSpeed_SN : climbSpeed_SN;
    // Spreads one step's movement over the skipped ones: a speed of 80 over 4 steps gives 20 each,
    // or -20 when facing left. The position itself isn't changed here.
    btSpeedX_SN = SafeMath::DivisionByCount(groundSpeed_SN * Sign(direction()), steps);
    btSpeedY_SN = ca().isFly ? SafeMath::DivisionByCount(rise_SN, steps) : 0;
    btSpeedZ_SN = 0;
}

// Returns whether the step reached the x that the unit was ordered to.
bool Unit::MoveAlongGround(std::int64_t speed_SN) {
    // A unit without speed never reports an arrival, even if it stands on its destination.
    if (speed_SN < 1) return false;
    x_SN += speed_SN * Sign(direction());
    const std::int64_t destination_SN = controller->currentOrderParam1_SN;
    // A unit told to stay is put back on its place, whatever the step above added.
    if (controller->currentOrder == ControllerOrder::Stay) x_SN = destination_SN;
    if (controller->currentOrder != ControllerOrder::MoveTo) return false;

    // A step may pass the destination, so this tests for reaching or crossing it. From 950 with
    // speed 100 the unit gets to 1050, and a destination of 1000 sets it back to 1000.
    const bool hasReached = controller->isOrderDirRight ? x_SN >= destination_SN : x_SN <= destination_SN;
    if (hasReached) x_SN = destination_SN;
    return hasReached;
}

// Returns whether the height is no reason to move on.
bool Unit::Climb(std::int64_t speed_SN) {
    // Units on the ground have no height to reach, so x alone decides. While a flying unit is
    // knocked up, Fall governs its height.
    if (!ca().isFly || _motion.knockUp != KnockUpState::stop) return true;
    const bool isOrdered = controller->currentOrder == ControllerOrder::MoveTo;
    const std::int64_t destination_SN = controller->currentOrderParam2_SN;
    if (isOrdered && y_SN < destination_SN) {
        y_SN = std::min(y_SN + speed_SN, destination_SN);
    } else if (isOrdered && y_SN > destination_SN) {
        y_SN = std::max(y_SN - speed_SN, destination_SN);
    }
    // Remembers the height outside knock-ups only, so that Fall can bring the unit back to it.
    flyY_SN = y_SN;
    return isOrdered && y_SN == destination_SN;
}

void Unit::Arrive() {
    BattleControlManager& control = *Peers().control;
    // Between fights the home team marches and waits in its places. Others only walk where a buff sends them.
    const bool isMarching = control.currentState != BattleControlManager::State::Fight && GetTeamNO() == homeTeamNO;
    if (isMarching) {
        // The new order is in place before the team's arrival is checked.
        controller->SetOrder(ControllerOrder::Stay, x_SN, y_SN);
        control.CheckArriveDest(GetTeamNO());
    } else {
        controller->SetOrder(ControllerOrder::Null);
    }
    // The command to move has been fulfilled, so each such buff is dispelled by its whole level.
    for (BuffSustain& command : _buffSystem->GetSpecialLink(SpecialEffect::MoveCommand).Live()) {
        command.Dispel(command.Level);
    }
}

void Unit::UpdateShadow() {
    if (view == nullptr) return;
    // Counts the height that the action adds, so a jump within an action changes the shadow too.
    const std::int64_t height_SN = y_SN + PeekActionOffset().y_SN;
    if (height_SN < 1) {
        view->ResetShadowScale();
    } else {
        view->UpdateShadowScale(height_SN);
    }
}

void Unit::Slide() {
    std::int64_t& speed_SN = _motion.slideSpeed_SN;
    // A step that would leave the visible field is skipped, but the speed stays and friction still
    // wears it down, so the knock-up ends there as well.
    if (Peers().levels->IsInSight(x_SN + speed_SN)) x_SN += speed_SN;
    if (_motion.knockUp == KnockUpState::inSky) {
        rotation += _motion.spinPerStep;
        return;
    }
    const std::int64_t friction_SN = Peers().config->frictionSN;
    // Friction pulls the speed towards 0 without crossing it: 250 with friction 100 becomes 150,
    // 50, then 0, and the knock-up is over.
    speed_SN = speed_SN > 0 ? std::max<std::int64_t>(speed_SN - friction_SN, 0)
                            : std::min<std::int64_t>(speed_SN + friction_SN, 0);
    if (speed_SN == 0) _motion.knockUp = KnockUpState::stop;
}

void Unit::Fall() {
    // A flying unit lands on its cruising height, the others on 0.
    const std::int64_t ground_SN = ca().isFly ? flyY_SN : 0;
    // A unit at rest stops here, so landing isn't repeated in every step. Upward speed lets a unit
    // on the ground take off.
    if (y_SN <= ground_SN && _motion.speedY_SN < 1) return;
    // Gravity acts before the move. Speed 300 with gravity 100 leads to the heights 200, 300, 300,
    // 200 and 0.
    _motion.speedY_SN -= Peers().config->gravitySN;
    y_SN = std::max(y_SN + _motion.speedY_SN, ground_SN);
    if (y_SN == ground_SN && _motion.speedY_SN <= 0) {
        // Landing doesn't end the knock-up; Slide does that once friction has used up the speed.
        _motion.knockUp = KnockUpState::onGround;
        rotation = 0;
        if (isAlive) ForceAction(BaseAction::Stand);
        _motion.speedY_SN = 0;
    }
    if (view != nullptr) view->UpdateShadowScale(y_SN);
}

void Unit::UpdateHitRect() {
    // A dead unit keeps its last rectangle.
    if (!isAlive) return;
    hitRect.x_SN = x_SN + ca().hitAreaX_SN * Sign(direction());
    // The action's height offset lifts the rectangle, while its x offset is left out above.
    hitRect.y_SN = ca().hitAreaY_SN + y_SN + yOffset_SN();
}

void Unit::KnockUp(std::int64_t speedYSN, std::int64_t speedXSN, Direction toward) {
    HOT_PATCH(Unit, KnockUp, speedYSN, speedXSN, toward);
    RequireBattle(ca());
    // Gravity is only asked for when the unit is thrown upwards, so other knock-ups log no error.
    // The new speeds replace those of a running knock-up.
    _motion.speedY_SN = speedYSN < 1 || HasGravity() ? speedYSN : 0;
    _motion.slideSpeed_SN = speedXSN == 0 || HasFriction() ? speedXSN : 0;
    // Uses the speed that passed the check, so gravity is above 0 wherever SpinPerStep divides by
    // it.
    _motion.spinPerStep = SpinPerStep(_motion.speedY_SN, toward);
    // Without lift the unit counts as landed already, and friction brakes it from the first step.
    _motion.knockUp = _motion.speedY_SN > 0 ? KnockUpState::inSky : KnockUpState::onGround;
}

void Unit::KnockUpToFixPos(std::int64_t speedYSN, std::int64_t tPosX) {
    HOT_PATCH(Unit, KnockUpToFixPos, speedYSN, tPosX);
    RequireBattle(ca());
    const BattleConfigCA& config = *Peers().config;
    const Direction toward = tPosX > x_SN ? Direction::right : Direction::left;
    // Without friction no sliding speed can be worked out, so the unit is only thrown up, spinning
    // towards the target.
    if (!HasFriction()) return KnockUp(speedYSN, 0, toward);

    // At speed v the unit covers v * airSteps in the air, and v * v / (2 * friction) on the ground.
    const std::int64_t risingSteps = speedYSN > 0 && config.gravitySN > 0 ? speedYSN / config.gravitySN : 0;
    const auto airSteps = static_cast<float>(risingSteps * 2);
    const float friction = SafeMath::SafeNumberToFloat(static_cast<double>(config.frictionSN));
    const float distance = SafeMath::SafeNumberToFloat(std::abs(static_cast<double>(tPosX - x_SN)));
    const double root = std::sqrt(static_cast<double>(airSteps * airSteps + 2 * distance / friction));
    // Solves that sum for v. With 6 steps in the air, friction 100 and a distance of 3200, the
    // root of 36 + 64 is 10, so v is (10 - 6) * 100 = 400: 2400 in the air and 800 on the ground.
    KnockUp(speedYSN, SafeMath::DoubleToSafeNumber((root - airSteps) * friction * Sign(toward)), toward);
}

std::int64_t Unit::xOffset_SN() const { return currentAction == nullptr ? 0 : currentAction->GetOffsetXSN(); }

std::int64_t Unit::yOffset_SN() const { return currentAction == nullptr ? 0 : currentAction->GetOffsetYSN(); }

PointSN Unit::hitPointCA() const { return {ca().hitPointX_SN, ca().hitPointY_SN, 0}; }

// Reads the offset for the current frame from the action's state and changes nothing. Without an
// action or a state it is zero.
PointSN Unit::PeekActionOffset() const {
    const UnitState* state = currentAction == nullptr ? nullptr : currentAction->currentState;
    return state == nullptr ? PointSN() : state->PeekZeroOffset(currentAction->currentFrame);
}

// The action's offset is already turned to the facing, so this turns it back to the sign it has in the table.
PointSN Unit::MovedBy(PointSN actionOffset) const {
    return {x_SN + actionOffset.x_SN * Sign(direction()), y_SN + actionOffset.y_SN, z_SN};
}

PointSN Unit::HitPointAt(PointSN position) const {
    // The record's hit point is added as it stands, whichever way the unit faces.
    return {position.x_SN + ca().hitPointX_SN, position.y_SN + ca().hitPointY_SN, position.z_SN};
}

PointSN Unit::PeekOffsetPosition() const { return MovedBy(PeekActionOffset()); }

PointSN Unit::PeekHitPoint() const { return HitPointAt(PeekOffsetPosition()); }

// Worked out at the first call in a logical step and kept until the next one, so later moves
// within the step don't show. PeekOffsetPosition computes afresh and leaves the kept point alone.
PointSN Unit::GetUnitOffsetPosition() {
    const std::int32_t step = LogicalStep();
    if (_motion.offsetPosition.step != step)
        _motion.offsetPosition = {.step = step, .point = MovedBy({xOffset_SN(), yOffset_SN(), 0})};
    return _motion.offsetPosition.point;
}

PointSN Unit::GetHitPoint() {
    const std::int32_t step = LogicalStep();
    // Has a kept point of its own, so it may date from another moment of the step than the one in
    // GetUnitOffsetPosition.
    if (_motion.hitPoint.step != step)
        _motion.hitPoint = {.step = step, .point = HitPointAt(MovedBy({xOffset_SN(), yOffset_SN(), 0}))};
    return _motion.hitPoint.point;
}

}  // namespace rail::battle
