#include "battle/weather/environment_base.h"

#include <algorithm>
#include <utility>

#include "battle/flow/battle_peers.h"
#include "battle/levels/level_manager.h"
#include "battle/units/snapshot.h"
#include "battle/units/snapshot_factory.h"
#include "battle/units/summon.h"
#include "battle/weather/weather_manager.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "records/environment_base_ca.h"
#include "records/unit_ca.h"

namespace rail::battle {

void EnvironmentBase::InitParams() {
    HOT_PATCH(EnvironmentBase, InitParams);
    RequireBattle(ca());
    Product::InitParams();
    static_cast<EnvironmentFields&>(*this) = {};
    _snapshot = &Peers().snapshotFactory->NewSnapshot();
    _recycleDelayIndex = ca().recycleDelayFrame;
}

void EnvironmentBase::RecyclePrivate() {
    HOT_PATCH(EnvironmentBase, RecyclePrivate);
    Unregister();
    _effects.Reset();
    if (_snapshot != nullptr) std::exchange(_snapshot, nullptr)->Recycle();
    SetOwner(nullptr);
    Product::RecyclePrivate();
}

void EnvironmentBase::SetSnapshot(const Snapshot& source) {
    if (_snapshot != nullptr && _snapshot != &source) _snapshot->Clone(source);
}

void EnvironmentBase::SetOwner(Unit* unit) {
    HOT_PATCH(EnvironmentBase, SetOwner, unit);
    if (isRecycled) unit = nullptr;
    if (unit != nullptr) unit->AddRef(*this);
    if (Unit* previous = std::exchange(_owner, unit)) previous->RemoveRef(*this);
}

void EnvironmentBase::SetPosition(std::int64_t x_SN, std::int64_t y_SN, std::int64_t z_SN) {
    HOT_PATCH(EnvironmentBase, SetPosition, x_SN, y_SN, z_SN);
    _effects.MoveTo({x_SN, y_SN, z_SN});
}

void EnvironmentBase::Excute() {
    HOT_PATCH(EnvironmentBase, Excute);
    if (isRecycled || std::exchange(_isRegistered, true)) return;
    intervalIndex = ca().interval;
    durationIndex = ca().duration;
    battleNO = Peers().levels->currentEnemyWave();
    _effects.Play(OwnersEffectId(ca().startEffectId.id));
    _effects.PlayLasting(OwnersEffectId(ca().effectId.id));
    Peers().weather->RegEnv(*this);
}

void EnvironmentBase::Disappear() {
    HOT_PATCH(EnvironmentBase, Disappear);
    if (isRecycled) return;
    if (isShowDisapperEffect) _effects.Play(OwnersEffectId(ca().endEffectId.id));
    if (_recycleDelayIndex < 1) return Recycle();
    OEF::Instance().Add(*this, {.name = "EnvironmentBase.Update", .run = [this] { Update(); }});
    Unregister();
}

std::int32_t EnvironmentBase::CreditedUnitId() const {
    Unit* unit = _owner;
    while (unit != nullptr && unit->AsSummon() != nullptr) unit = unit->AsSummon()->Owner();
    return unit == nullptr ? -1 : unit->ca().id;
}

void EnvironmentBase::Update() {
    HOT_PATCH(EnvironmentBase, Update);
    if (--_recycleDelayIndex < 0) Recycle();
}

void EnvironmentBase::Unregister() {
    const bool wasRegistered = std::exchange(_isRegistered, false);
    WeatherManager* weather = Peers().weather;
    if (weather == nullptr) return;
    // A script can put it on the list without `Excute`.
    if (wasRegistered || std::ranges::count(weather->envList(), this) > 0) weather->UnregEnv(*this);
}

std::int32_t EnvironmentBase::OwnersEffectId(std::int32_t effectId) const {
    return _owner == nullptr ? effectId : _owner->GetViewExchangeEffect(effectId);
}

}  // namespace rail::battle
