#pragma once

#include <functional>

#include "home/characters/character_part.h"

namespace rail::train {
class TouchHandler;
}

namespace rail::home {

// Makes a character touchable, and reports touches to the scripts. One whose record has a `catchWalk` is picked up by
// holding it, and gets no plain taps.
class EffectPart final : public CharacterPart {
public:
    explicit EffectPart(HomeCharacter& owner) : CharacterPart(owner, enPart::effect) {}
    void OnInit() override;
    void OnUpdate() override;
    void OnDestroy() override;

    // For passengers only. Their tree is stopped while the outline shows.
    void ShowOutline(float time);
    void HideOutline();

    // A bubble above its head. A tap on it passes `param` to the scripts. An existing bubble only gets the new `param`.
    void SetTouchEvent(const String& path, const Value& param);  // with this icon
    void SetTouchEventWithObj(const String& objPath, const Value& param);
    void SetTouchEventPos(float x, float y, float z);
    void SetLayer(std::int32_t layer);

    // What a tap on the character does. Passengers and pets wait until the scripts confirm.
    void SetCharacterTouchEvent();
    void SetCharacterTouchEvent(const String& uipanel, const String& param);
    void SetPassengerTouchEvent(const String& uiId);
    void SetPetTouchEvent(const String& uiId);
    void PassengerBubbleConfirm();
    void BubbleConfirm();
    void Drop();  // sets a carried character down

    Ref<train::TouchHandler> touchHandler, childTouchHandler;  // of the character, and of the bubble
    String resPath;                                            // the bubble's icon
    bool isOutLine = false;

private:
    // Returns a callback that does nothing once the character is gone, since scripts may keep it for longer.
    std::function<void()> WhileAlive(void (EffectPart::*action)());
    void OnRelease(std::function<void()> action);
    void OnClick(std::function<void()> report);
    void SpawnBubble(const String& path);
    void ConnectBubble(const Value& param);
    void ReportPassenger();
    void ReportPet();
    void PickUp();
    void StandStill();
    engine::Vector3 UIPosition() const;

    Ref<engine::GameObject> _bubble;
    String _uiId;
    float curTime = 0;  // what is left of the outline
};

}  // namespace rail::home
