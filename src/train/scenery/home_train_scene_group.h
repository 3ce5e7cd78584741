#pragma once

#include <cstdint>
#include <deque>
#include <vector>

#include "engine/tween/tween.h"
#include "records/home_train_scene_group_ca.h"
#include "train/scenery/home_train_scene.h"

namespace rail::train {

// The landscape behind the home train: seven layers, from the sky to the foreground, that scroll left at their own
// speeds. Strips that leave the view are reused on the right.
class HomeTrainSceneGroup final : public ProductOf<HomeTrainSceneGroupCA> {
public:
    struct Layer {
        std::vector<Ref<HomeTrainScene>> scenes;  // shown or hidden
        std::deque<Ref<HomeTrainScene>> shown;    // from left to right
        float halfViewWidth = 0;
        float baseSpeed = 0;  // at a train speed of 100
        float speed = 0;
    };

    void RecyclePrivate() override;

    void LoadGroup();  // throws outside the home
    void Update();
    void ChangeSpeed(float speed);  // stops at once unless it is positive
    void ResetSpeed(float speed);
    void TweenStopSpeed(float time);  // ignored until the next `ResetSpeed` after a stop
    void Active(bool active) { isActive = active; }

    const std::vector<Layer>& Layers() const { return _layers; }

    bool isActive = true;

private:
    enum class Order : bool { AsListed, Random };

    void Fill(std::size_t key, Order order);
    HomeTrainScene& TakeScene(std::size_t key, Order order, std::size_t& added);
    HomeTrainScene& AddScene(std::size_t key, std::int32_t id, float z);
    void RecycleScenes();

    std::vector<Layer> _layers;
    float _left = 0, _right = 0;  // the train's ends
    Shared<engine::Tween> stopSpeedSeq;
    bool isStop = false;
};

}  // namespace rail::train
