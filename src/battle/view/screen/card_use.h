#pragma once

#include <cstdint>

#include "battle/view/cards/card_widget.h"
#include "battle/view/screen/aim_widgets.h"

namespace rail::engine {
class Camera;
class RectTransform;
}  // namespace rail::engine

namespace rail::battle {

class CardDescription;
class CostView;
class HandView;
class MouseManager;
class ScreenSounds;

// Plays cards by touch. From the press on the battle runs in bullet time and the card is aimed at the pointer; lifting
// the finger outside the cancel area queues one operation for the player's team. Aiming works on the screen's copy of
// the card, so it leaves no trace in the battle.
class CardUse {
public:
    struct Parts {
        HandView& hand;
        CostView& cost;
        CardDescription& description;
        ScreenSounds& sounds;
    };

    CardUse(const Parts& parts, engine::RectTransform& cancelArea);
    ~CardUse();
    void InitCardView();

    void HandCardMouseDownCallBack(CardWidget& card);
    void SetCardPress(CardWidget* card);   // as if the player had pressed it; null ends the press
    void SetCardChosen(CardWidget* card);  // gives it the glow of the pressed card
    void UpdateUseCard();
    void CardAISetCardPress(CardWidget* card);            // only marks it; null clears the mark
    void RestoreChosenCard();                             // ends the press without playing the card
    void Forget(const CardWidget& card);                  // the same, if that is the pressed one
    void HideAim();                                       // but keeps the press
    void SetLeaderCardPosition(engine::Vector2 pointer);  // lifts the leader card if it is the pressed one
    // Hide a hand card behind its record's effect, and bring it back. The end of its press does the latter too.
    void CardDisappear(CardWidget* card);
    void CardAppear(CardWidget* card);

    CardWidget* PressedCard() const { return _pressed.Get(); }
    bool IsHeldByPlayer() const { return _pressed && !_isMarkedByAI; }
    bool IsInCancelArea(engine::Vector2 position) const;
    const AreaSigns& signs() const { return _signs; }

private:
    // What an operation says of its target.
    struct Target {
        std::int64_t x_SN = 0;
        std::int64_t z_SN = 0;
        String uniqueId = "";
    };

    bool IsAwaitedByTutorial() const;
    void MarkPressed(CardWidget* card);
    void Hold(CardWidget& widget, engine::Vector2 pointer);
    bool IsUsable(CardWidget& widget, engine::Vector2 pointer) const;
    Target Aim(CardWidget& widget, engine::Vector2 pointer);
    Target AimAtGround(Card& card, engine::Vector3 ground);
    void ShowTargetFrame(const Card& card, Unit* target) const;
    void Play(CardWidget& widget, const Target& target);
    const engine::Camera* CanvasCamera() const;

    Parts _parts;
    Ref<MouseManager> _mouseManager;
    Ref<engine::RectTransform> _cancelArea;
    Ref<TargetFrameUnit> _targetFrameUnit;  // only in single-target mode
    ArrowUnit _arrow;
    AreaSigns _signs;
    HeldEffect _cardChosenEffect, _cardDragEffect;
    Ref<CardWidget> _pressed, _disappeared;
    bool _isMarkedByAI = false;
};

}  // namespace rail::battle
