#pragma once

#include <deque>

#include "battle/view/widget_parts.h"
#include "data/framework/product_use.h"

namespace rail::battle {

class EffectBase;

// Stacks the banners of cards that are played close together: each newer one pushes the others down.
class CutInController {
public:
    explicit CutInController(engine::GameObject& node);
    void Destroy();  // also its node

    void AddCutIn(EffectBase& cutIn);
    void Update();  // once per step: forgets the oldest banners once they have ended, and makes room for new ones

private:
    void HandlePosition();

    Ref<engine::GameObject> _gameObject;
    std::deque<ProductUse<EffectBase>> _cutInQueue;
    bool _hasNew = false;
};

// A full-screen layer for a skill's video, figure and name. The battle keeps it hidden; a script may show it.
class CutinUnit final : public Object {
public:
    explicit CutinUnit(engine::GameObject& object);
    void Destroy();  // also its object

    void SetParams(const String& videoPath, const String& effectPath, const String& skillNamePath);
    void SetActive(bool isActive) { _object->SetActive(isActive); }
    void SetParent(engine::Transform* parent) {
        _object->GetTransform().SetParent(parent, engine::Placement::KeepLocal);
    }

private:
    Ref<engine::GameObject> _object, _skillName;
};

}  // namespace rail::battle
