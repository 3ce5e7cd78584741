#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "train/coaches/train.h"
#include "train/journey/internal_train_manager.h"

namespace rail::train {

// The distance in which a speed falls to zero. NaN for a rate of 0, so that every comparison with it fails.
constexpr float BrakingDistance(float speed, float rate) {
    const float seconds = speed / rate;
    return rate * (seconds * (seconds * 0.5f));
}

// A train on the map: its coaches, their spacing and their speed.
class TrainBaseCtrl : public CtrlBase<InternalTrainManager> {
public:
    using SkinIds = std::vector<std::int32_t>;

    void Dispose() override;

    // Builds the coaches with the front one at `remainDis`, unless there are some already. A failure leaves none.
    virtual void LoadTrainsBasic(const SkinIds& skinIds, float remainDis, int pathIndex);
    virtual void SetTrainInfo(int pathIndex, float remainDis);  // places them again
    void EnterSegment(const Shared<PathInfo>& segment, train::Direction direction);
    void SetCurrSpeed(float speed);  // of every coach

    void LoadTrainsSkin();
    void ClearSkin();
    void RandomShake();

    float CurrSpeed() const { return _currSpeed; }
    virtual float DecelerationDistance() const = 0;
    virtual float RemainDistance() const { return RemainDistanceOf(FirstTrain); }  // to the end of the route
    float LastTrainRemainDistance() const { return RemainDistanceOf(LastTrain); }
    virtual train::Direction DirectionOn(const PathInfo& segment) const { return segment.TravelDirection(); }
    Train& GetTrainByController(const engine::SplineFollower& controller) const;  // throws if it isn't of this train

    std::vector<Ref<Train>> Trains;  // the front coach first
    Ref<Train> FirstTrain, LastTrain;
    int CarLength = 0;           // the number of coaches
    float Length = 0;            // from the front coach to the last one
    float TrainTotalLength = 0;  // the spans of all coaches
    int InnerIdx = 0;            // the next interior number for a loading skin
    float TargetSpeed = 0;

    // The segment that the whole train has entered.
    Shared<PathInfo> CurrInfo;
    train::Direction Direction = train::Direction::Forward;
    float StartPosition = 0, TargetPosition = 0;

protected:
    // `kind` names the controller's object, its coach template and their pool.
    TrainBaseCtrl(InternalTrainManager& journey, const char* kind, const Class& coachClass);

    void AddCoach(int index, std::int32_t skinId, float remainDis, int pathIndex);
    void ReleaseCoaches(const std::function<bool(const Train&)>& isReleased = {});  // all by default
    void SpaceCoaches();                // moves them apart, from the front one's place backwards
    void ControlTrainPosition();        // moves the train ahead by `Length` if its tail is off the spline
    float RouteRemainDistance() const;  // like `RemainDistance`, but -1 off the route

private:
    Train& GenerateTrain();
    void MeasureTrain();
    void EachCoach(void (Train::*operation)()) const;
    float RemainDistanceOf(const Ref<Train>& coach) const;

    String _kind, _templatePath;
    const Class& _coachClass;
    float _currSpeed = 0;
};

}  // namespace rail::train
