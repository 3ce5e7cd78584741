/*
 * Builds a train from pooled or newly spawned coaches, spaces them out and passes speed, skin and
 * placement on to each. Coaches are first put at the same point and then pushed back by their
 * spans, so spacing has to follow every fresh placement. The list of coaches is the source for the
 * front and last coach and the lengths, which are measured again whenever coaches are released or
 * spaced. Distances to the route's end come from the route, by segment index and position.
 */
#include "train/coaches/train_base_ctrl.h"

#include <algorithm>

#include "base/registry/class.h"
#include "base/text/format.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/log/log.h"
#include "resources/loading/held_assets.h"
#include "train/journey/failure_text.h"
#include "train/journey/pool_ctrl.h"

namespace rail::train {

TrainBaseCtrl::TrainBaseCtrl(InternalTrainManager& journey, const char* kind, const Class& coachClass)
    : CtrlBase(journey, kind, journey.GetTransform()),
      _kind(kind),
      _templatePath("BigMap\\", kind),
      _coachClass(coachClass) {}

void TrainBaseCtrl::Dispose() {
    HOT_PATCH(TrainBaseCtrl, Dispose);
    // The coaches go to the pool before the hold on their template is given up.
    ReleaseCoaches();
    ReleaseTemplate(_templatePath, this);
    InnerIdx = 0;
    CurrInfo = nullptr;
}

void TrainBaseCtrl::LoadTrainsBasic(const SkinIds& skinIds, float remainDis, int pathIndex) {
    HOT_PATCH(TrainBaseCtrl, LoadTrainsBasic, skinIds, remainDis, pathIndex);
    if (!Trains.empty()) return;
    InnerIdx = 0;
    for (int i = 0; i < std::ssize(skinIds); ++i) AddCoach(i, skinIds[i], remainDis, pathIndex);
    SpaceCoaches();
}

void TrainBaseCtrl::AddCoach(int index, std::int32_t skinId, float remainDis, int pathIndex) {
    try {
        Owner.GetRoute().Get(pathIndex);  // a pooled coach would stay on its old spline
        Train& coach = GenerateTrain();
        // Listed before its set-up, so that the release in the handler covers this coach too if
        // `Init` or the placement throws.
        Trains.emplace_back(coach);
        coach.Init(index, skinId);
        coach.SetPathIndex(pathIndex);
        coach.SetPosition(remainDis);
    } catch (const Exception&) {
        ReleaseCoaches();  // the next set-up would keep half a train
        throw;
    }
}

Train& TrainBaseCtrl::GenerateTrain() {
    engine::GameObject* object = Owner.PoolCtrl->Pop(_kind);
    if (object == nullptr) object = &Spawn(_templatePath, this, &Go->GetTransform());
    try {
        auto* coach = static_cast<Train*>(object->GetComponent(_coachClass));
        if (coach == nullptr)
            throw InvalidOperationException(Format("{0} has no {1}", _templatePath, _coachClass.Name()));
        // A coach from the pool is still bound, so this runs for newly spawned ones.
        if (!coach->Ctrl) coach->InitBase(*this);
        return *coach;
    } catch (const Exception&) {
        // An object without a usable coach is destroyed rather than left under the controller.
        engine::GameObject::Destroy(object);
        throw;
    }
}

void TrainBaseCtrl::ReleaseCoaches(const std::function<bool(const Train&)>& isReleased) {
    const auto released = std::stable_partition(Trains.begin(), Trains.end(), [&](const Ref<Train>& coach) {
        // True means the coach stays. Destroyed coaches go in any case, and without a predicate so
        // do all others; the partition is stable because the order of the list is the order of the
        // train.
        return coach && isReleased && !isReleased(*coach);
    });
    const std::vector<Ref<Train>> idle(released, Trains.end());
    Trains.erase(released, Trains.end());
    // Measured after the removal, because `Span` needs a live coach with its skin record, and
    // before `Dispose`, so that code called from there sees the shortened train.
    MeasureTrain();
    for (const Ref<Train>& coach : idle) {
        if (!coach) continue;
        coach->Dispose();
        Owner.PoolCtrl->Push(_kind, coach->Owner());
    }
}

// A coach stands its own span behind the one before it, so the front coach's span adds nothing to `Length`.
void TrainBaseCtrl::MeasureTrain() {
    CarLength = static_cast<int>(Trains.size());
    FirstTrain = Trains.empty() ? nullptr : Trains.front();
    LastTrain = Trains.empty() ? nullptr : Trains.back();
    // With spans of 5, 6 and 7 the total is 18 and `Length` is 13.
    TrainTotalLength = Length = 0;
    for (const Ref<Train>& coach : Trains) {
        TrainTotalLength += coach->Span();
        if (coach != FirstTrain) Length += coach->Span();
    }
}

void TrainBaseCtrl::SpaceCoaches() {
    MeasureTrain();
    float behind = 0;
    // Offsets add to the current position, so the coaches must stand at one point beforehand; a
    // second call would spread them further. Spans of 5, 6 and 7 move them back by 0, 6 and 13.
    // The loop uses a copy because `SetOffset` can be patched and may change the list.
    for (const Ref<Train>& coach : std::vector(Trains)) {
        if (coach != FirstTrain) coach->SetOffset(behind += coach->Span());
    }
}

void TrainBaseCtrl::ControlTrainPosition() {
    if (!FirstTrain) return;
    // Measured in the opposite direction, this is the distance from the segment's start to the
    // front coach. With 10 behind it and a `Length` of 13 the tail would be 3 off the spline, so
    // the whole train moves 13 ahead.
    const float behind =
        RemainingAt(FirstTrain->Position(), FirstTrain->SplineLength(), Opposite(FirstTrain->Direction));
    if (behind - Length >= 0) return;
    for (const Ref<Train>& coach : std::vector(Trains)) coach->SetOffset(-Length);
}

void TrainBaseCtrl::SetTrainInfo(int pathIndex, float remainDis) {
    HOT_PATCH(TrainBaseCtrl, SetTrainInfo, pathIndex, remainDis);
    for (const Ref<Train>& coach : std::vector(Trains)) {
        // The segment comes first, since `SetPosition` counts from the end of the coach's current
        // spline.
        coach->SetPathIndex(pathIndex);
        coach->SetPosition(remainDis);
    }
    SpaceCoaches();
}

void TrainBaseCtrl::EnterSegment(const Shared<PathInfo>& segment, train::Direction direction) {
    // Records the segment for the train as a whole; the coaches keep their own and aren't moved
    // here.
    CurrInfo = segment;
    Direction = direction;
    TargetPosition = segment->EndTowards(direction);
    StartPosition = segment->EndTowards(Opposite(direction));
}

void TrainBaseCtrl::SetCurrSpeed(float speed) {
    // Kept even if a coach throws below. A coach added later stands at 0 until the next call,
    // because `Init` resets its speed.
    _currSpeed = speed;
    try {
        for (const Ref<Train>& coach : Trains) coach->SetSpeed(speed);
    } catch (const Exception& error) {
        engine::Log::Error(MessageAndTrace(error));
        throw;
    }
}

void TrainBaseCtrl::LoadTrainsSkin() {
    HOT_PATCH(TrainBaseCtrl, LoadTrainsSkin);
    EachCoach(&Train::LoadSkin);
}

void TrainBaseCtrl::ClearSkin() {
    HOT_PATCH(TrainBaseCtrl, ClearSkin);
    EachCoach(&Train::ClearSkin);
}

void TrainBaseCtrl::RandomShake() {
    HOT_PATCH(TrainBaseCtrl, RandomShake);
    EachCoach(&Train::RandomShake);
}

// By index: a script that a coach calls may change the list.
void TrainBaseCtrl::EachCoach(void (Train::*operation)()) const {
    for (std::size_t i = 0; i < Trains.size(); ++i) {
        // `LoadSkin` and `ClearSkin` are virtual, so a subclass's version runs through the pointer
        // as well.
        if (Train* coach = Trains[i].Get()) (coach->*operation)();
    }
}

float TrainBaseCtrl::RemainDistanceOf(const Ref<Train>& coach) const {
    const Route& route = Owner.GetRoute();
    // The result is also 0 at the route's end, so callers can't tell the two apart;
    // `RouteRemainDistance` gives -1 instead.
    if (!coach || !route.Has(FirstTrain->PathIndex()) || !route.Has(coach->PathIndex())) return 0;
    return route.ToEnd(coach->PathIndex(), coach->Position());
}

float TrainBaseCtrl::RouteRemainDistance() const {
    const Route& route = Owner.GetRoute();
    const Train* head = FirstTrain.Get();
    // Without coaches the player's segment index stands in, and what counts is the route after
    // that segment.
    const int index = head != nullptr ? head->PathIndex() : Owner.InnerPathIndex();
    if (!route.Has(index)) return -1;
    return head != nullptr ? route.ToEnd(index, head->Position()) : route.AfterSegment(index);
}

Train& TrainBaseCtrl::GetTrainByController(const engine::SplineFollower& controller) const {
    // Compares the follower object itself, so a follower from another train finds nothing and ends
    // in the exception.
    const auto found =
        std::ranges::find_if(Trains, [&](const Ref<Train>& coach) { return coach->Controller == &controller; });
    if (found == Trains.end()) throw InvalidOperationException(Format("no coach of {0} has this follower", _kind));
    return **found;
}

}  // namespace rail::train
