/*
 * Puts a single coach on its segment's spline, turns its model the right way and loads or drops
 * its skin. A coach is bound once to its controller and spline follower, then goes through `Init`,
 * `SetPathIndex` and `SetPosition` for each use, in that order, since placing it needs the
 * spline's length. The skin comes separately and may be absent at any time, so the code that
 * touches the model checks for it first. `Dispose` strips the coach for the pool but leaves the
 * binding in place.
 */
#include "train/coaches/train.h"

#include <algorithm>
#include <utility>

#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_manager.h"
#include "core/settings/game_setting.h"
#include "data/framework/factory_base.h"
#include "engine/tween/transform_tweens.h"
#include "engine/tween/tweens.h"
#include "records/train_config_ca.h"
#include "script/containers/random.h"
#include "train/bodies/home_coach_skin.h"
#include "train/coaches/train_base_ctrl.h"
#include "train/journey/pool_ctrl.h"
#include "train/journey/road_ctrl.h"

namespace rail::train {

using engine::Transform;
using engine::Vector3;

static FactoryBase& CoachSkinTable() { return *CBus::Instance().GetFactory("HomeCoachSkinFactory"); }

// The journey's steps don't run while the game is paused, and several times each in a fast battle.
static float TimeScaleOfSteps() {
    return OEF::Instance().IsPaused() ? 0 : static_cast<float>(GameSetting::Instance().processSpeed);
}

void Train::InitBase(TrainBaseCtrl& owner) {
    // `GenerateTrain` takes a set `Ctrl` as the sign that a coach is bound. If the lookup below
    // throws, it destroys the object, so a half-bound coach doesn't reach the pool.
    Ctrl = owner;
    Controller = Owner().GetComponentInChildren<engine::SplineFollower>(engine::Inactive::Include);
    if (!Controller) throw InvalidOperationException(Format("the coach {0} has no spline follower", Owner().name));
    Controller->onEndReached = [coach = Ref(this)](engine::SplineFollower*) { coach->OnEndReach(); };
    // A function rather than a number, so the scale isn't fixed at the moment of binding.
    Controller->timeScale = TimeScaleOfSteps;
}

void Train::Init(int idx, std::int32_t skinId) {
    HOT_PATCH(Train, Init, idx, skinId);
    Index = idx;
    _skinRecord = CoachSkinTable().GetCA<HomeCoachSkinCA>(skinId);
    GetTransform().SetParent(&Ctrl->Go->GetTransform());
    GetTransform().SetLocalPosition({});
    GetTransform().SetLocalRotation({});
    Owner().name = std::to_string(idx);
    // A pooled coach still has the speed of its last use, so it is zeroed before the follower
    // plays again.
    SetSpeed(0);
    Controller->Play();
}

void Train::Dispose() {
    HOT_PATCH(Train, Dispose);
    // Comes first, while the model is still in place for the map objects to be taken off it.
    ClearSkin();
    if (Controller) Controller->Stop();
    if (const Ref<engine::GameObject>& pool = Journey().PoolCtrl->Go) GetTransform().SetParent(&pool->GetTransform());
    _skinRecord = nullptr;
    CurrInfo = nullptr;
    Index = StrikeId = 0;
    StrikeUid = "";
}

void Train::SetPathIndex(int pathIndex) {
    CurrInfo = Journey().GetPathInfo(pathIndex);
    _pathIndex = pathIndex;
    // Past the end of the route the index changes, but the spline, direction and end points stay
    // those of the previous segment.
    if (!CurrInfo) return;
    Direction = Ctrl->DirectionOn(*CurrInfo);
    Controller->SetSpline(Journey().RoadCtrl->GetSpline(CurrInfo->name));
    // Needs the new spline from the line above. On a length of 120, Forward runs from 0 to 120 and
    // the other way from 120 to 0.
    TargetPosition = Direction == train::Direction::Forward ? SplineLength() : 0;
    StartPosition = SplineLength() - TargetPosition;
}

void Train::SwitchSpline() {
    HOT_PATCH(Train, SwitchSpline);
    if (!CurrInfo || Spline() == nullptr) return;
    Controller->SwitchTo(*Spline(), Heading() == train::Direction::Forward ? 0 : 1);
    SetDirection();
}

void Train::SetPosition(float remainDis) {
    HOT_PATCH(Train, SetPosition, remainDis);
    // While the train goes astern, the follower's direction and the model are left as they are.
    if (Journey().CurrTrainState() != TrainState::Astern) SetDirection();
    PlaceByRemaining(remainDis);
}

void Train::PlaceByRemaining(float remainDis) {
    const float length = SplineLength();
    // Caps the distance at the segment's start: 150 remaining on a length of 100 counts as 100.
    // Going Forward, 30 remaining on that length is position 70.
    Controller->SetPosition(RemainingAt(std::min(remainDis, length), length, Direction));
}

void Train::SetOffset(float offset) {
    HOT_PATCH(Train, SetOffset, offset);
    // From position 50, an offset of 12 gives 38 going Forward and 62 the other way. A negative
    // offset moves the coach ahead, which `ControlTrainPosition` relies on.
    Controller->SetPosition(Position() + (Direction == train::Direction::Forward ? -offset : offset));
}

void Train::SetDirection() {
    // The follower takes the way the coach moves, the model the way it faces; a subclass can make
    // the two differ through `Heading`.
    Controller->direction = Heading();
    SetDirectionView();
}

void Train::SetDirectionView() {
    Transform* model = Model();
    if (model == nullptr) return;
    // A shake that is still running would go on turning the model after it has been placed, so it
    // is finished first.
    engine::Tweens::Get().Complete(*model);
    const TrainConfigCA& config = *Journey().TrainCA;
    const auto side = static_cast<float>(config.offset);
    PlaceModel({Direction == train::Direction::Forward ? side : -side, static_cast<float>(config.offsetY), 0});
}

// Models face their negative z axis.
void Train::PlaceModel(Vector3 position) const {
    // Needs a loaded model; `SetDirectionView` has checked that before it calls this.
    Model()->SetLocalPosition(position);
    Model()->SetLocalEulerAngles({0, Direction == train::Direction::Forward ? 180.0f : 0.0f, 0});
}

void Train::LoadSkin() {
    HOT_PATCH(Train, LoadSkin);
    if (IsHaveSkin) return;
    Skin = CoachSkinTable().Produce<HomeCoachSkin>(SkinRecord().id);
    // Set before the calls below that can reach scripts, so a nested `LoadSkin` returns at once.
    IsHaveSkin = true;
    Skin->Index = Index;
    const Weapons weapons = CarriedWeapons();
    Skin->InitView({.loadWeapon = weapons != Weapons::None, .isPlayer = weapons == Weapons::OtherPlayers});
    // Asked before the model is fetched, so that the null check comes after the last call that
    // could clear the skin.
    const bool hasInterior = !Journey().Lua().IsStopCarriage(SkinId());
    Transform* model = Model();
    if (model == nullptr) return;  // a script cleared it meanwhile

    // Coaches without an interior use up no number: if the second of three has none, the others
    // get 0 and 1.
    if (hasInterior) Skin->InnerIndex = Ctrl->InnerIdx++;
    model->SetParent(&GetTransform().GetChild(0));
    model->SetLocalScale(Vector3::one * static_cast<float>(Journey().TrainCA->trainScale));
    SetDirectionView();
    AttachRam();
}

void Train::AttachRam() {
    // Also drops an old ram when `StrikeId` is 0 or the skin is gone.
    Strike = IsHaveStrike() && Skin ? Skin->Strike() : nullptr;
    if (Strike) Strike->SetUid(StrikeUid);
}

void Train::ClearSkin() {
    HOT_PATCH(Train, ClearSkin);
    // Has to precede `Recycle`, or objects attached to the model would leave with the skin.
    if (const Transform* model = Model()) Journey().TakeMapObjectsOff(*model);
    IsHaveSkin = false;
    Strike = nullptr;
    // The member is emptied before the skin is recycled, so code that runs during `Recycle` finds
    // the coach already without one.
    if (const Ref<HomeCoachSkin> skin = std::exchange(Skin, nullptr)) skin->Recycle();
}

void Train::RandomShake() {
    HOT_PATCH(Train, RandomShake);
    Transform* model = Model();
    if (model == nullptr) return;
    // Lets an earlier shake finish, so that the new one starts from the model's rest pose.
    engine::Tweens::Get().Complete(*model);
    const TrainConfigCA& config = *Journey().TrainCA;
    const float seconds =
        vj::Random::Range(static_cast<float>(config.trainShakeTimeMin), static_cast<float>(config.trainShakeTimeMax));
    const engine::ShakeOptions shake{.strength = Vector3::one * static_cast<float>(config.trainShakeStrength),
                                     .vibrato = 5};
    // The delay is drawn from whole numbers, so the coaches of a train don't all begin together.
    engine::ShakeRotation(*model, shake, seconds)->delay = static_cast<float>(vj::Random::Range(0, 2));
}

float Train::SplineLength() const {
    const engine::Spline* spline = Spline();
    if (spline == nullptr) {
        throw InvalidOperationException(Format("coach {0} has no spline on segment {1}", Index, _pathIndex));
    }
    return spline->Length();
}

float Train::Span() const {
    const HomeCoachSkinCA& skin = SkinRecord();
    const TrainConfigCA& config = *Journey().TrainCA;
    const auto length = static_cast<float>(skin.leftPointX + skin.rightPointX + skin.skinSize);
    // The gap isn't scaled: points of 1 and 1 and a size of 10 make 12, and at a scale of 0.5 with
    // a gap of 0.2 the span is 6.2.
    return length * static_cast<float>(config.trainScale) + static_cast<float>(config.trainGap);
}

std::int32_t Train::SkinId() const { return _skinRecord ? _skinRecord->id : 0; }
// Valid from `Init` to `Dispose`; outside that there is no record, and `SkinId` gives 0.
const HomeCoachSkinCA& Train::SkinRecord() const { return *_skinRecord; }
Transform* Train::Model() const { return Skin && Skin->view ? &Skin->view->GetTransform() : nullptr; }
InternalTrainManager& Train::Journey() const { return Ctrl->Owner; }

}  // namespace rail::train
