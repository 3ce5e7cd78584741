/*
 * Builds the player's train and steers it towards its arrival. Each update runs the train's state
 * machine, then the ram's, and then checks whether the train must start braking or has arrived.
 * Loading a train reuses the player's coaches where it can and puts the automatic trailers in
 * front of them. The head light and the brake effect are made on demand as children of the front
 * coach's model, and are made again when that model changes.
 */
#include "train/coaches/inner_train_ctrl.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_manager.h"
#include "data/framework/factory_base.h"
#include "records/train_config_ca.h"
#include "resources/loading/held_assets.h"
#include "train/bodies/home_coach_skin.h"
#include "train/coaches/inner_train.h"

namespace rail::train {
namespace {

constexpr std::string_view lightDefaultEffect = "Environment/MapEffect/Particle/Prefabs/Huochedengtou_light";
constexpr std::string_view groupBreakEffect = "Environment/MapEffect/TrainEffect/Group_Break";

bool IsAutoTrailer(const Train& coach) { return coach.Index == Train::autoTrailerIndex; }

engine::GameObject* ChildObject(const engine::Transform& parent, std::string_view name) {
    const engine::Transform* child = parent.Find(name);
    return child != nullptr ? &child->Owner() : nullptr;
}

}  // namespace

InnerTrainCtrl::InnerTrainCtrl(InternalTrainManager& journey)
    : TrainBaseCtrl(journey, "InnerTrain", ClassIn(slotOf<InnerTrain>)) {}

void InnerTrainCtrl::Init() {
    StateCtrl.Init();
    StrikeStateCtrl.Init();
}

void InnerTrainCtrl::OnUpdate() {
    HOT_PATCH(InnerTrainCtrl, OnUpdate);
    StateCtrl.OnUpdate();
    StrikeStateCtrl.OnUpdate();
    // The machines have already run, so this sees a state entered in the same update. In Event the
    // arrival is checked only while the train still moves.
    switch (StateCtrl.CurrState()) {
        case TrainState::None:
        case TrainState::Arrive:
        case TrainState::Stop:
        case TrainState::Eventing: return;  // it halts at the event first
        case TrainState::Event:
            if (!(CurrSpeed() > 0)) return;
            [[fallthrough]];
        default: CheckArrival();
    }
}

void InnerTrainCtrl::CheckArrival() {
    // While the train straddles two segments its arrival isn't judged. A train without coaches
    // can't arrive either.
    if (!FirstTrain || FirstTrain->PathIndex() != LastTrain->PathIndex()) return;
    const double remaining = RemainDistance();
    // With a tolerance of 1 and a braking distance of 30, nothing happens at 40 from the end, the
    // train starts Arriving at 25, and it counts as arrived at 0.5.
    const bool isThere = Owner.TrainCA->trainTolerance >= remaining;
    if (!isThere && !(DecelerationDistance() >= remaining)) return;
    TargetSpeed = 0;
    StateCtrl.ChangeState(isThere ? TrainState::Arrive : TrainState::Arriving);
}

void InnerTrainCtrl::Dispose() {
    HOT_PATCH(InnerTrainCtrl, Dispose);
    TrainBaseCtrl::Dispose();
    _light.Release(*this);
    _brakeEffect.Release(*this);
    _trailerSkinIds.clear();
    // Disposing a machine changes it to None; the machines themselves remain members and can be
    // used again after Init.
    StateCtrl.Dispose();
    StrikeStateCtrl.Dispose();
}

void InnerTrainCtrl::LoadTrainsBasic(const SkinIds& skinIds, float remainDis, int pathIndex) {
    HOT_PATCH(InnerTrainCtrl, LoadTrainsBasic, skinIds, remainDis, pathIndex);
    ClearTrailerTrain();
    // The trailers are gone by now, so Trains holds only the player's coaches and its size can be
    // compared with skinIds. Only the number counts: kept coaches don't take the new ids.
    if (Trains.size() != skinIds.size()) ClearInnerTrain();
    const std::ptrdiff_t keptCount = std::ssize(Trains);
    // Loops over a copy, so that a change to Trains during these calls can't invalidate the
    // iteration.
    for (const Ref<Train>& coach : std::vector(Trains)) {
        static_cast<InnerTrain&>(*coach).SetIsAstern(false);
        coach->SetPathIndex(pathIndex);
        coach->SetPosition(remainDis);
    }
    for (const std::int32_t id : SkinIds(_trailerSkinIds)) AddCoach(Train::autoTrailerIndex, id, remainDis, pathIndex);
    if (keptCount == 0) {
        for (int i = 0; i < std::ssize(skinIds); ++i) AddCoach(i, skinIds[i], remainDis, pathIndex);
    }
    // New trailers were added behind any kept coaches. Coaches 0, 1, 2 followed by trailers A, B
    // become A, B, 0, 1, 2: each group keeps its own order. This must come before the coaches are
    // spaced.
    std::stable_partition(Trains.begin(), Trains.end(), [](const Ref<Train>& coach) { return IsAutoTrailer(*coach); });
    SpaceCoaches();
    ControlTrainPosition();

    // The trailers now stand at the front, so the loop can end at the first coach that isn't one.
    for (std::size_t i = 0; Owner.IsInTrainMap && i < Trains.size() && IsAutoTrailer(*Trains[i]); ++i) {
        Trains[i]->LoadSkin();
    }
    if (keptCount > 0) InnerIdx = 0;
}

void InnerTrainCtrl::SetTrainInfo(int pathIndex, float remainDis) {
    HOT_PATCH(InnerTrainCtrl, SetTrainInfo, pathIndex, remainDis);
    TrainBaseCtrl::SetTrainInfo(pathIndex, remainDis);
    ControlTrainPosition();
}

void InnerTrainCtrl::LoadStrikeBasic(std::int32_t strikeId, const String& uid) {
    HOT_PATCH(InnerTrainCtrl, LoadStrikeBasic, strikeId, uid);
    if (!FirstTrain) return;
    FirstTrain->StrikeId = strikeId;
    FirstTrain->StrikeUid = uid;
    FirstTrain->AttachRam();  // unless the skin is yet to load
}

void InnerTrainCtrl::ClearTrailerTrain() { ReleaseCoaches(IsAutoTrailer); }
void InnerTrainCtrl::ClearInnerTrain() { ReleaseCoaches(std::not_fn(IsAutoTrailer)); }

void InnerTrainCtrl::SetControllerAsternState(bool isAstern) {
    for (const Ref<Train>& coach : std::vector(Trains)) static_cast<InnerTrain&>(*coach).SetIsAstern(isAstern);
}

void InnerTrainCtrl::Halt() {
    TargetSpeed = 0;
    SetCurrSpeed(0);
}

// The same script call that reports the progress of a rush, here with no time left.
void InnerTrainCtrl::KillRushTween() const { Owner.Lua().TrainRush(0, 0); }

void InnerTrainCtrl::SetLight(bool isBreak, std::int32_t weaponId) {
    HOT_PATCH(InnerTrainCtrl, SetLight, isBreak, weaponId);
    // Makes a light only to show it, and only if none hangs on the current front model. weaponId
    // therefore matters only when a light is made. Hiding doesn't need the model, which FrontModel
    // would demand by throwing.
    if (isBreak && (!_light.object || _light.object->GetTransform().Parent() != &FrontModel())) {
        const CABase* weapon =
            weaponId == 0 ? nullptr : &CBus::Instance().GetFactory("HomeWeaponFactory")->GetCA<CABase>(weaponId);
        _light.Release(*this);
        // The path is stored before the spawn, so that the next Release can give back the template
        // even if no instance came of it.
        _light.path = weapon == nullptr ? lightDefaultEffect : weapon->GetValue("specialEffects").TextView();
        _light.object = SpawnHeadLight(_light.path, *this, FrontModel());
        if (!_light.object) return;
        // Keeps what follows the last slash, so the default light is called "Huochedengtou_light",
        // the name that GetLight searches for. A path without a slash is used whole.
        _light.object->name = _light.path.View().substr(_light.path.View().rfind('/') + 1);
        if (weapon != nullptr) {
            const auto offset = [&](std::string_view column) { return ConvertTo<float>(weapon->GetValue(column)); };
            _light.object->GetTransform().SetLocalPosition(
                {offset("XEffects"), offset("YEffects"), offset("ZEffects")});
        }
    }
    InternalTrainManager::SetObjActive(_light.object.Get(), isBreak);
}

void InnerTrainCtrl::SetBreakEffect(bool isBreak) {
    HOT_PATCH(InnerTrainCtrl, SetBreakEffect, isBreak);
    if (isBreak && (!_brakeEffect.object || _brakeEffect.object->GetTransform().Parent() != &FrontModel())) {
        _brakeEffect.Release(*this);
        _brakeEffect.path = groupBreakEffect;
        _brakeEffect.object = TrySpawn(groupBreakEffect, this, &FrontModel());
        if (!_brakeEffect.object) return;
        _brakeEffect.object->name = "Group_Break";
        engine::Transform& effect = _brakeEffect.object->GetTransform();
        // Clears any offset, turn or scale, so that the effect sits exactly at the model's origin.
        effect.SetLocalPosition({});
        effect.SetLocalRotation({});
        effect.SetLocalScale(engine::Vector3::one);
    }
    InternalTrainManager::SetObjActive(_brakeEffect.object.Get(), isBreak);
}

engine::GameObject* InnerTrainCtrl::GetLight() const { return ChildObject(FrontModel(), "Huochedengtou_light"); }
engine::GameObject* InnerTrainCtrl::GetBreakEffect() const { return ChildObject(FrontModel(), "Group_Break"); }

engine::Transform& InnerTrainCtrl::FrontModel() const {
    engine::Transform* model = FirstTrain ? FirstTrain->Model() : nullptr;
    if (model == nullptr) throw InvalidOperationException("the front coach's model is not loaded");
    return *model;
}

void InnerTrainCtrl::Effect::Release(const Object& key) {
    // Both fields are emptied as they are handed over, so a second Release can't free the same
    // template or instance again.
    ReleaseTemplate(std::exchange(path, {}), key);
    engine::GameObject::Destroy(std::exchange(object, nullptr).Get());
}

float InnerTrainCtrl::DecelerationDistance() const {
    // AccelerationRatio scales the braking itself, so the estimate must include it or the train
    // would start to brake at the wrong distance.
    return BrakingDistance(CurrSpeed(), Owner.SpeedReduce() * AccelerationRatio);
}

float InnerTrainCtrl::HeadRemainingOn(const PathInfo& segment) const {
    const Train& head = *FirstTrain;
    // Minus infinity makes HasReached true for events at whatever distance. The caller must make
    // sure that there is a front coach.
    if (!head.CurrInfo) return -std::numeric_limits<float>::infinity();  // past the end of the route
    // If the head has 20 left on a segment that ends at 300 and is asked about one that ends at
    // 200, the result is 20 + (200 - 300) = -80: it is 80 past that end.
    return RemainingAt(head.Position(), head.SplineLength(), head.Direction) +
           static_cast<float>(segment.RouteEnd() - head.CurrInfo->RouteEnd());
}

// The front coach can answer for the train, because SetControllerAsternState turns all coaches
// alike.
bool InnerTrainCtrl::IsAstern() const { return FirstTrain && static_cast<InnerTrain&>(*FirstTrain).IsAstern(); }

}  // namespace rail::train
