#pragma once

#include <cstdint>
#include <functional>
#include <string_view>
#include <vector>

#include "data/framework/manager_base.h"
#include "train/bodies/home_coach_skin.h"

namespace rail::train {

// The player's train as it stands in the main scene: a row of coaches that starts at its root and extends to the left.
class HomeTrainManager : public ManagerBase {
public:
    static constexpr std::string_view busName = "HomeTrainManager";

    void InitParams() override;
    void Clear() override;

    void Start();  // call after setting `trainTran`
    void LoadTrains(const std::vector<std::int32_t>& skinIds, float height, bool isAutoAddCollider);
    void ReloadTrains();  // picks the dirt skins again
    void ClearTrain();
    void ResetCoachPos();

    // For all coaches.
    void SetTarget(engine::GameObject* target);
    void AllTrainBreakDown();
    void AllTrainRevert();
    void AllTrainShowLight(bool isShow);
    void EnabledCoachSkinClick(bool enabled);

    // Lend the train to another scene's root, and take it back.
    void SetTrainParent(engine::Transform& tran);
    void ResetParent();

    // Slides the train along x, then puts it back. Speeds are per step; `moveTime` includes `delayTime`. A slide waits
    // while the train is lent, and ends early if another slide or train replaces it.
    void MoveTrain(float maxSpeed, float addSpeed, float moveTime, float delayTime,
                   std::function<void()> moveStartCallBack, std::function<void()> moveEndCallBack);
    void Update();

    std::int32_t GetCoachSkinState() const;                    // 0 without coaches
    HomeCoachSkin* GetTrainByIndex(std::int32_t index) const;  // null if there is none

    Ref<engine::Transform> trainTran;
    std::vector<Ref<HomeCoachSkin>> trains;  // the head, with `Index` 0, is last
    float trainLeftX = 0, trainRightX = 0;
    float trainHeight = 0;
    bool isOtherUse = false;  // it is under another scene's root

private:
    struct Slide {
        float speed = 0, acceleration = 0, maxSpeed = 0;  // no slide runs while `maxSpeed` is 0
        float time = 0, startTime = 0, endTime = 0;
        std::function<void()> onStart, onEnd;
    };

    void EachCoach(const std::function<void(HomeCoachSkin&)>& visit) const;
    void MoveUnder(engine::Transform* root);
    void EndSlide();
    static void ReportEnd(Slide cutShort);

    Slide _slide;
    Ref<engine::Transform> recordParent;
    bool nextFrameDo = false;  // the slide has ended and the train is not back yet
};

}  // namespace rail::train
