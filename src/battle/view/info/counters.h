#pragma once

// The banners at the side of the battle screen. The screen makes them on their nodes, and updates them in every step.

#include <memory>
#include <vector>

#include "base/object/object.h"
#include "battle/buffs/listening.h"
#include "battle/view/info/sliding_counter.h"

namespace rail::engine {
class Image;
}

namespace rail::battle {

class BuffBase;

// The running total of the damage of one card's action.
class DamageCount final : public Object, public SlidingCounter {
public:
    explicit DamageCount(engine::GameObject& panel);
    void Destroy();  // also its panel

    void Listener(std::int32_t damage, std::int32_t cardId, String uniqueId, bool isDot);

private:
    void OnFadeIn() override { _banner->Owner().SetActive(true); }
    void FadeOutComplete() override;

    String _uniqueId;  // of the action that is being counted; empty for none
    BuffListeners _listeners;
};

// How often one kind of buff has come from the player's units.
class BuffCount final : public Object, public SlidingCounter {
public:
    BuffCount(engine::GameObject& banner, std::int32_t duration);
    void Destroy();  // also its banner

    void SetParams(std::int32_t tagId, std::int32_t slot);  // the tag gives it its name and icon
    void Recycle();

    std::int32_t buffId = 0;
    std::int32_t index = 0;  // its slot, from the top

private:
    Ref<engine::Image> _icon;
    Ref<engine::TextGraphic> _buffName;
};

// Shows a `BuffCount` for each kind of buff that the battle configuration lists.
class BuffCountMain final : public Object {
public:
    explicit BuffCountMain(engine::GameObject& node);
    void Destroy();  // also its node

    void AddBuff(BuffBase* buff);
    void Update();
    void SetActive(bool isActive) { _gameObject->SetActive(isActive); }

private:
    std::int32_t GetBuffCountIndex() const;  // the first free slot
    BuffCount& GetBuffCount(std::int32_t tagId, std::int32_t index);

    Ref<engine::GameObject> _gameObject, _buffCountTemplate;
    std::vector<std::unique_ptr<BuffCount>> _shown, _buffCountPool;
    BuffListeners _listeners;
};

}  // namespace rail::battle
