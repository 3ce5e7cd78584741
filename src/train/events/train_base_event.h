#pragma once

#include <memory>

#include "data/framework/product.h"
#include "engine/animation/animator.h"
#include "records/train_base_event_ca.h"
#include "train/events/train_event_anim_ctrl.h"
#include "train/journey/route.h"

namespace rail {
class TrainLevelEventCA;
class TrainNeedleEventCA;
class TrainRewardEventCA;
class TrainRobEventCA;
class TrainStationEventCA;
}  // namespace rail

namespace rail::train {

class InternalTrainManager;

// What stands beside the track for one route event: a holder, which its controller places, with the model inside.
class TrainBaseEvent : public ProductOf<TrainBaseEventCA> {
public:
    void InitParams() override;
    void Destroy() override;  // takes effect at once, and recycles the product; a second call is harmless
    bool isHardGCKey() const override { return true; }  // a journey outlasts scenes

    virtual void LoadRes();    // throws if the model is missing; a second call only shows it again
    virtual void UnLoadRes();  // only hides it
    virtual void InnerUpdate();
    void ChangeState(TrainEventState state);  // logs an error for a record without animations
    // Puts the holder at a remaining distance on a spline, facing a train that comes in `direction`.
    void PlaceOnRoad(const engine::Spline& spline, Direction direction, float remaining);

    TrainEventState CurrEventState() const;
    engine::GameObject* GetView() const { return View.Get(); }
    engine::Transform& GetTran() const { return View->GetTransform(); }
    engine::Transform& GetChild() const { return _instance->GetTransform(); }  // the model
    TrainEventAnimCtrl* AnimCtrl() const { return _animCtrl.get(); }           // null without animations
    InternalTrainManager* FindJourney() const;

    Ref<engine::GameObject> View;  // the holder
    Ref<engine::Animator> Anim;
    String resPath = "";

protected:
    InternalTrainManager& Journey() const;
    void SpawnModel(const String& path);
    void EnableAnimator();  // adds one if the model has none
    void DestroyModel();

    Ref<engine::GameObject> _instance;

private:
    std::unique_ptr<TrainEventAnimCtrl> _animCtrl;
    mutable Ref<InternalTrainManager> _journey;
};

class TrainLevelEvent final : public ProductOf<TrainLevelEventCA, TrainBaseEvent> {};
class TrainNeedleEvent final : public ProductOf<TrainNeedleEventCA, TrainBaseEvent> {};  // never loads a model
class TrainRewardEvent final : public ProductOf<TrainRewardEventCA, TrainBaseEvent> {};
class TrainRobEvent final : public ProductOf<TrainRobEventCA, TrainBaseEvent> {};
class TrainStationEvent final : public ProductOf<TrainStationEventCA, TrainBaseEvent> {};

}  // namespace rail::train
