#pragma once

#include <cstdint>

#include "engine/scene/game_object.h"
#include "engine/spline/spline_follower.h"
#include "train/journey/route.h"

namespace rail {
class HomeCoachSkinCA;
}

namespace rail::train {

class HomeCoachSkin;
class HomeStrike;
class InternalTrainManager;
class TrainBaseCtrl;

// One coach on the train map. Its spline follower moves it; the coach decides on which spline, from where and which
// way. Coach objects are pooled: `InitBase` runs once, `Init` for each use.
class Train : public engine::Behaviour {
public:
    static constexpr std::int32_t autoTrailerIndex = -1;

    void InitBase(TrainBaseCtrl& owner);      // throws if the object has no spline follower
    void Init(int idx, std::int32_t skinId);  // throws for an unknown skin
    virtual void Dispose();

    int PathIndex() const { return _pathIndex; }
    void SetPathIndex(int pathIndex);  // also takes the segment's spline and direction
    void SwitchSpline();               // to the point at which it enters its segment
    virtual void SetPosition(float remainDis);
    void SetOffset(float offset);  // moves it back against its direction of travel, even off the spline
    void SetDirection();
    virtual void SetDirectionView();
    void SetSpeed(float speed) { Controller->speed = speed; }

    virtual void LoadSkin();
    virtual void ClearSkin();
    void AttachRam();  // finds it in the skin and asks the scripts for its power
    void RandomShake();

    engine::Spline* Spline() const { return Controller->GetSpline(); }
    float SplineLength() const;  // throws without a spline
    float Position() const { return Controller->Position(); }
    float Speed() const { return Controller->speed; }
    float Span() const;  // the length it takes in the train
    std::int32_t SkinId() const;
    const HomeCoachSkinCA& SkinRecord() const;
    engine::Transform* Model() const;  // null while the skin isn't loaded
    bool IsHaveStrike() const { return StrikeId != 0; }

    Ref<engine::SplineFollower> Controller;
    Ref<TrainBaseCtrl> Ctrl;
    Shared<PathInfo> CurrInfo;  // null past the end of the route
    train::Direction Direction = train::Direction::Forward;
    float StartPosition = 0, TargetPosition = 0;  // the ends of its spline, in its direction of travel
    std::int32_t Index = 0;                       // its number in the train

    bool IsHaveSkin = false;
    Ref<HomeCoachSkin> Skin;
    std::int32_t StrikeId = 0;  // 0 without a ram
    String StrikeUid;
    Ref<HomeStrike> Strike;  // part of the skin

protected:
    enum class Weapons { None, Own, OtherPlayers };

    InternalTrainManager& Journey() const;
    void PlaceByRemaining(float remainDis);
    void PlaceModel(engine::Vector3 position) const;

private:
    virtual train::Direction Heading() const { return Direction; }  // the way it moves
    virtual Weapons CarriedWeapons() const { return Weapons::None; }
    virtual void OnEndReach() {}

    Ref<HomeCoachSkinCA> _skinRecord;
    int _pathIndex = 0;
};

}  // namespace rail::train
