#pragma once

#include <functional>

#include "battle/view/widget_parts.h"
#include "data/framework/product.h"

namespace rail {
class BattleTextBaseCA;
}

namespace rail::battle {

// One picture of a floating number or text: a digit, a label or a word.
class BattleTextBase final : public ProductOf<BattleTextBaseCA> {
public:
    void Init() override;
    void InitParams() override;
    void RecyclePrivate() override;
    void Destroy() override;

    void SetParent(engine::Transform* parent) { Node().SetParent(parent, engine::Placement::KeepLocal); }
    void SetActive(bool isActive) { _view->SetActive(isActive); }
    // Without a positive time these three act at once and don't call `onComplete`.
    void SetLocalPosition(float x, float y, float z, float tweenTime = 0, std::function<void()> onComplete = nullptr);
    void SetLocalScale(float x, float y, float z, float tweenTime = 0, std::function<void()> onComplete = nullptr);
    void SetLocalMove(float upTime, float downTime, std::function<void()> onComplete, float moveY);  // a hop

    engine::Transform& Node() const { return _view->GetTransform(); }

    float width = 0;  // in metres
    float height = 0;

private:
    Ref<engine::GameObject> _view;
    engine::Vector3 _localPosition;  // where it rests
    TweenSlot _move, _scale;
};

}  // namespace rail::battle
