/*
 * Runs a battle's two weathers and its ground environments step by step and hands out their buffs.
 * InitParams hooks Update into the frame driver. A step ages the environments, then the timed
 * weather changes, then the weathers' buff intervals; the first step after game over removes the
 * environments and stops both weathers instead. Weathers come and go through ChangeIn,
 * CreateWeather and StopIn, which share the two slot records with their timer, fallback and buff
 * count. The buffs of weathers and environments meet in AddBuffToUnit, which names the system unit
 * as their owner.
 */
#include "battle/weather/weather_manager.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "base/text/format.h"
#include "battle/actions/record_reference.h"
#include "battle/buffs/buff_factory.h"
#include "battle/buffs/buff_system.h"
#include "battle/events.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/levels/level_manager.h"
#include "battle/units/snapshot.h"
#include "battle/units/snapshot_factory.h"
#include "battle/units/unit.h"
#include "battle/units/unit_manager.h"
#include "battle/view/battle_screen.h"
#include "battle/weather/environment_base.h"
#include "core/bus/cbus.h"
#include "core/events/event_manager.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/find_record.h"
#include "records/battle_config_ca.h"
#include "records/environment_base_ca.h"
#include "records/weather_base_ca.h"

namespace rail::battle {

// _buffSystem is declared last, so _property already exists when BuffSystem receives *this.
WeatherManager::WeatherManager() : _buffSystem(std::make_unique<BuffSystem>(*this)) {}

WeatherManager::~WeatherManager() = default;

void WeatherManager::InitParams() {
    HOT_PATCH(WeatherManager, InitParams);
    RequireOwnBattle();
    // Without this reset a new battle would skip the clean-up that Update runs at game over.
    _isGameOver = false;
    OEF::Instance().Add(*this, {.name = "WeatherManager.Update", .run = [this] { Update(); }});
}

void WeatherManager::Clear() {
    HOT_PATCH(WeatherManager, Clear);
    ManagerBase::Clear();
    // The pointer is cleared before the unit is recycled, so nothing that runs meanwhile finds it
    // here, and the next buff makes a new unit.
    if (_sysUnit != nullptr) std::exchange(_sysUnit, nullptr)->Recycle();
    // This drops the default weathers, timers and buff counts along with the weathers.
    for (SlotState& state : _slots) state = {};
    _property.InitParams();
    _buffSystem->Clear();
    RemoveAllEnv();
}

void WeatherManager::Destroy() {
    HOT_PATCH(WeatherManager, Destroy);
    Clear();
    ManagerBase::Destroy();
}

void WeatherManager::Update() {
    HOT_PATCH(WeatherManager, Update);
    RequireOwnBattle();
    if (Peers().levels->IsGameOver()) {
        // The first step after game over gets false back and cleans up. Later steps get true and
        // leave at once, until InitParams resets the flag.
        if (std::exchange(_isGameOver, true)) return;
        RemoveAllEnv();
        Stop(Slot::Primary);
        Stop(Slot::Second);
        return;
    }
    if (Peers().control->IsStepSkipped()) return;

    // A buff may remove any number of environments.
    for (std::size_t i = _envList.size(); i > 0; i = std::min(i - 1, _envList.size())) {
        // Going from the newest to the oldest keeps the index valid when the list shrinks: if the
        // buff of the fifth environment leaves only two, i becomes min(4, 2) = 2 and the second is
        // next.
        UpdateEnvironment(*_envList[i - 1]);
    }
    // A restored weather ends the step. If the primary slot is restored, the second slot's timer
    // doesn't count in this step, and neither buff interval advances.
    if (RestoreWhenDue(Slot::Primary) || RestoreWhenDue(Slot::Second)) return;
    UpdateWeatherBuff(Slot::Primary);
    UpdateWeatherBuff(Slot::Second);
}

// Both counters run below zero: a durationIndex of 0 still gives one step, and an interval of 30
// puts 31 steps between two buffs. In another wave the duration goes on, but the short-circuit
// keeps the interval standing still.
void WeatherManager::UpdateEnvironment(EnvironmentBase& env) {
    if (env.durationIndex < 0) return env.Disappear();
    if (env.battleNO == Peers().levels->currentEnemyWave() && --env.intervalIndex < 0) {
        const EnvironmentBaseCA& record = env.ca();
        env.intervalIndex = env.intervalAtOnce >= 1 ? env.intervalAtOnce : record.interval;
        AddBuffToUnit({.buffId = record.buffId.id,
                       .isSkill = record.isSkill,
                       .xSN = env.xSN(),
                       .radiusSN = record.radiusSN,
                       .snapshot = env.snapshot(),
                       .isToTeam1 = env.isToTeam1,
                       .isToTeam2 = env.isToTeam2,
                       .isToTeam3 = env.isToTeam3,
                       .ownerId = env.CreditedUnitId()});
    }
    // If the buff led to ExpireEnv, the value goes from -1 to -2, which still makes the
    // environment disappear.
    --env.durationIndex;
}

// Returns true when the time was up and the slot was restored or emptied. With a frameCounter of
// 3, three steps return false and the fourth restores.
bool WeatherManager::RestoreWhenDue(Slot slot) {
    SlotState& state = StateOf(slot);
    if (!state.isTimed || state.frameCounter-- > 0) return false;
    if (state.fallback.hasDefault) {
        // The duration of 0 marks the slot as timed again; the last assignment below clears that.
        Change(slot, state.fallback.weatherId, state.fallback.weatherLv, 0);
    } else {
        Stop(slot);
    }
    state.isTimed = state.frameCounter > 0;  // a listener may have answered with a change of its own
    return true;
}

// With an intervalFrame of 30 in the record the buff comes in the 31st step, and AddBuffToUnit
// sets the count back to 0. For a weather without a buff it returns before that, so the count just
// goes on.
void WeatherManager::UpdateWeatherBuff(Slot slot) {
    const WeatherBase* weather = Current(slot);
    if (weather == nullptr || ++StateOf(slot).intervalFrame <= weather->ca().intervalFrame) return;
    const WeatherBaseCA& record = weather->ca();
    AddBuffToUnit({.buffId = record.buffId.id, .isSkill = record.isSkill, .isSecond = slot == Slot::Second});
}

// Weather

void WeatherManager::CreateWeather(std::int32_t id, std::int32_t level, bool isOpenning) {
    HOT_PATCH(WeatherManager, CreateWeather, id, level, isOpenning);
    // An id below 1 stands for no weather, so a change to 0 empties the slot without reporting a
    // mistake.
    if (id < 1) return;
    RequireOwnBattle();
    FactoryBase& factory = *Peers().weatherFactory;
    // The record is looked up first, so an unknown id ends in a report and doesn't reach Produce.
    WeatherBase* weather = FindCA<WeatherBaseCA>(factory, id) == nullptr ? nullptr : factory.Produce<WeatherBase>(id);
    if (weather == nullptr) return Peers().buffFactory->ReportMistake(Format("there is no weather {0}", id));

    // The caller may have made room in the other slot. Both weathers may use one camera filter, so the old one stops
    // before the new one starts.
    const WeatherBaseCA& record = weather->ca();
    const Slot slot = record.isSecond ? Slot::Second : Slot::Primary;
    // Stopping an empty slot would still send null details to the screen.
    if (Current(slot) != nullptr) Stop(slot);
    weather->SetPostion(PointSN{.x_SN = Peers().levels->GetFightAreaCenterX_SN()}.ExchangeToVector3());
    weather->SetWeatherLevel(level, 0);
    isOpenning ? weather->PlayOnOpenning() : weather->Play();
    StateOf(slot).weather = weather;
    BattleScreen::StoreWeather(id, record.isSecond);
    // A primary weather with this mod stays off the weather display; a secondary one is shown
    // whatever its mod.
    if (!record.isSecond && record.mod == "只加BUFF") return;
    Peers().screen->SetWeatherUIActive(true);
    Peers().screen->SetWeatherUIDetails(&record, !record.isSecond);
}

void WeatherManager::ChangeWeather(std::int32_t id, std::int32_t lv, std::int32_t durationFrame) {
    HOT_PATCH(WeatherManager, ChangeWeather, id, lv, durationFrame);
    ChangeIn(Slot::Primary, id, lv, durationFrame);
}

void WeatherManager::ChangeSecondWeather(std::int32_t id, std::int32_t lv, std::int32_t durationFrame) {
    HOT_PATCH(WeatherManager, ChangeSecondWeather, id, lv, durationFrame);
    ChangeIn(Slot::Second, id, lv, durationFrame);
}

// Goes through the public methods rather than ChangeIn, so their HOT_PATCH lines apply to internal
// calls too.
void WeatherManager::Change(Slot slot, std::int32_t id, std::int32_t lv, std::int32_t durationFrame) {
    slot == Slot::Second ? ChangeSecondWeather(id, lv, durationFrame) : ChangeWeather(id, lv, durationFrame);
}

void WeatherManager::ChangeIn(Slot slot, std::int32_t id, std::int32_t lv, std::int32_t durationFrame) {
    RequireOwnBattle();
    SlotState& state = StateOf(slot);
    // The timer is set first: asking for the weather that already runs renews its time, and a time
    // set by a listener of WeatherChange isn't overwritten here.
    state.isTimed = true;
    state.frameCounter = durationFrame;
    // The same weather gets its new level without a restart, and no WeatherChange is broadcast.
    if (WeatherBase* current = Current(slot); current != nullptr && current->ca().id == id) {
        return current->SetWeatherLevel(lv, 0);
    }
    Stop(slot);
    CreateWeather(id, lv, false);
    Peers().events->Broadcast(Events::WeatherChange);
}

void WeatherManager::StopWeather() {
    HOT_PATCH(WeatherManager, StopWeather);
    StopIn(Slot::Primary);
}

void WeatherManager::StopSecondWeather() {
    HOT_PATCH(WeatherManager, StopSecondWeather);
    StopIn(Slot::Second);
}

void WeatherManager::Stop(Slot slot) { slot == Slot::Second ? StopSecondWeather() : StopWeather(); }

void WeatherManager::StopIn(Slot slot) {
    RequireOwnBattle();
    // The slot is emptied before the weather stops, so code called from there finds no current
    // weather.
    if (WeatherBase* weather = std::exchange(StateOf(slot).weather, {}).Get()) {
        weather->Stop();
        if (!weather->stoppingWeather) weather->Recycle();
    }
    Peers().screen->SetWeatherUIDetails(nullptr, slot == Slot::Primary);
}

void WeatherManager::SetDefaultWeather(std::int32_t weatherId, std::int32_t weatherLv) {
    HOT_PATCH(WeatherManager, SetDefaultWeather, weatherId, weatherLv);
    // Stored for RestoreWhenDue; nothing starts now. An id of 0 still counts as a default: the
    // slot is then emptied through Change, which unlike StopIn broadcasts WeatherChange.
    StateOf(Slot::Primary).fallback = {weatherId, weatherLv, true};
}

void WeatherManager::SetDefaultSecondWeather(std::int32_t weatherId, std::int32_t weatherLv) {
    HOT_PATCH(WeatherManager, SetDefaultSecondWeather, weatherId, weatherLv);
    StateOf(Slot::Second).fallback = {weatherId, weatherLv, true};
}

void WeatherManager::Setlevel(std::int32_t level, std::int32_t waitFrame) {
    HOT_PATCH(WeatherManager, Setlevel, level, waitFrame);
    if (WeatherBase* weather = Current(Slot::Primary)) weather->SetWeatherLevel(level, waitFrame);
}

// The slots' timers and buff counts aren't touched here.
void WeatherManager::Pause(bool isPause) {
    for (const SlotState& state : _slots) {
        if (WeatherBase* weather = state.weather.Get()) weather->Pause(isPause);
    }
}

void WeatherManager::Follow(engine::Vector3 position) {
    for (const SlotState& state : _slots) {
        if (WeatherBase* weather = state.weather.Get()) weather->SetPostion(position);
    }
}

std::int32_t WeatherManager::CurrentId(Slot slot) const {
    const WeatherBase* weather = Current(slot);
    return weather == nullptr ? -1 : weather->ca().id;
}

// Environments

void WeatherManager::RegEnv(EnvironmentBase& env) {
    HOT_PATCH(WeatherManager, RegEnv, env);
    RequireOwnBattle();
    if (env.isRecycled) return;
    // Added before the event, so a listener already finds the environment in the list; UnregEnv
    // likewise removes it before its event.
    _envList.push_back(&env);
    Peers().events->Broadcast(Events::OnEnvTrigger, env.ca().id, true);
}

void WeatherManager::UnregEnv(EnvironmentBase& env) {
    HOT_PATCH(WeatherManager, UnregEnv, env);
    RequireOwnBattle();
    std::erase(_envList, &env);
    // While the scene is being cleared, the listeners' carriers may be gone already.
    if (!CBus::Instance().IsClearing) Peers().events->Broadcast(Events::OnEnvTrigger, env.ca().id, false);
}

void WeatherManager::RemoveAllEnv() {
    HOT_PATCH(WeatherManager, RemoveAllEnv);
    // A copy: each one leaves the list, and a listener of that may start new ones.
    for (std::vector<EnvironmentBase*> left = _envList; !left.empty(); left.pop_back()) left.back()->Recycle();
    // Recycled environments that are still listed go too, while those that a listener has just
    // started stay.
    std::erase_if(_envList, [](const EnvironmentBase* env) { return env->isRecycled; });
}

void WeatherManager::UpdateEnvAtOnce(std::int32_t envID, std::int32_t interval) {
    HOT_PATCH(WeatherManager, UpdateEnvAtOnce, envID, interval);
    for (EnvironmentBase* env : _envList) {
        // An intervalAtOnce of 0 or more means this was done before, so a second call can't
        // shorten the duration again.
        if (!IsOfThisWave(*env, envID) || env->intervalAtOnce >= 0) continue;
        env->intervalIndex = env->intervalAtOnce = interval;
        // Converts the remaining duration to the new interval: 90 steps at an interval of 30 are 3
        // applications, which at an interval of 5 leave 15 steps.
        const auto left = static_cast<std::int32_t>(SafeMath::DivisionByCount(env->durationIndex, env->ca().interval));
        env->durationIndex = left * interval;
    }
}

// Marks instead of removing, so the list doesn't change under a running Update. GetEnvCountByID
// counts the marked ones until they have left.
void WeatherManager::ExpireEnv(std::int32_t envID, bool isShowDisapperEffect) {
    for (EnvironmentBase* env : _envList) {
        if (!IsOfThisWave(*env, envID)) continue;
        env->durationIndex = -1;
        env->isShowDisapperEffect = isShowDisapperEffect;
    }
}

std::int32_t WeatherManager::GetEnvCountByID(std::int32_t envID) const {
    const auto counts = [&](const EnvironmentBase* env) { return IsOfThisWave(*env, envID); };
    return static_cast<std::int32_t>(std::ranges::count_if(_envList, counts));
}

bool WeatherManager::IsOfThisWave(const EnvironmentBase& env, std::int32_t envID) const {
    return env.ca().id == envID && env.battleNO == Peers().levels->currentEnemyWave();
}

// Buffs

void WeatherManager::AddBuffToUnit(const AreaBuff& area) {
    // Leaving here also avoids the random draw for the system unit and keeps the slot's interval
    // count.
    if (area.buffId < 1) return;
    static const AttributeName ownerId("OwnerId");
    static const AttributeName ownerSide("OwnerSide");
    CreateSysUnit();
    Snapshot& snapshot = Peers().snapshotFactory->NewSnapshot();
    // Works on a clone, so the owner values set below don't end up in the source snapshot.
    snapshot.Clone(area.snapshot != nullptr ? *area.snapshot : _sysUnit->property().snapshot());
    if (snapshot.actionData() == nullptr) snapshot.SetActionData(&Peers().snapshotFactory->NewActionData());
    snapshot.SetCustomValueSN(area.ownerId, ownerId);
    // An environment restarts the primary weather's interval too; recorded battles depend on that.
    StateOf(area.isSecond ? Slot::Second : Slot::Primary).intervalFrame = 0;

    // Whatever hits a team is credited to the other one. The neutral side gets the value that was set last.
    if (area.isToTeam1) {
        snapshot.SetCustomValueSN(2, ownerSide);
        AddBuffToSide(area, 1, snapshot);
    }
    if (area.isToTeam2) {
        snapshot.SetCustomValueSN(1, ownerSide);
        AddBuffToSide(area, 2, snapshot);
    }
    // With all three sides chosen, the neutral units get 1, the value set for team 2.
    if (area.isToTeam3) AddBuffToSide(area, 4, snapshot);
    // One snapshot serves the sides in turn, so it is recycled after the last.
    snapshot.Recycle();
}

void WeatherManager::AddBuffToSide(const AreaBuff& area, std::int32_t selfMask, Snapshot& snapshot) {
    const UnitList& units = Peers().units->GetUnitList(selfMask);
    // Units that the buff summons or revives wait for the next time.
    for (std::size_t i = 0, count = units.size(); i < std::min(count, units.size()); ++i) {
        Unit& unit = *units[i];
        // The edge is outside: at xSN 1000 and a radius of 500, units from 501 to 1499 are hit. A
        // radius of 0 hits nobody.
        if (area.radiusSN >= 0 && std::abs(unit.x_SN - area.xSN) >= area.radiusSN) continue;
        const BuffOrigin origin{.owner = _sysUnit,
                                .snapshot = &snapshot,
                                .positionSN = unit.GetHitPoint(),
                                .isSkill = area.isSkill,
                                .from = -1};
        Peers().buffFactory->Apply(area.buffId, origin, &unit);
    }
}

void WeatherManager::CreateSysUnit() {
    HOT_PATCH(WeatherManager, CreateSysUnit);
    RequireOwnBattle();
    // The unit is kept until Clear, so later buffs share it.
    if (_sysUnit != nullptr) return;
    _sysUnit = &ProduceReferenced<Unit>(*Peers().unitFactory, Peers().config->sysUnit.id, *Peers().config, "sysUnit");
    _sysUnit->SetCoordinate(-999, 0, 0, Direction::right);
    _sysUnit->SetSide(Enum_Unit::Side::TeamSys);
}

std::int32_t WeatherManager::GetTeamNO() const { return static_cast<std::int32_t>(Enum_Unit::Side::TeamSys); }

// Stops a call on a manager that its peers don't name as their weather manager, before it changes
// anything of theirs.
void WeatherManager::RequireOwnBattle() const {
    if (Peers().weather != this) throw InvalidOperationException("This weather manager belongs to no running battle");
}

}  // namespace rail::battle
