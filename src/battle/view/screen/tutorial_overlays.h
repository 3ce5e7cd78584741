#pragma once

#include <cstdint>
#include <functional>
#include <optional>

#include "battle/view/held_product.h"
#include "battle/view/widget_parts.h"
#include "ui/audio/sound.h"

namespace rail::battle {

class CardDescription;
class CardUse;
class CardWithCost;
class HandView;

// What tutorials draw over the battle screen. Positions are local to the screen. Hand cards are numbered from 1, or
// from the end if negative. Everything stays until the tutorial changes it.
class TutorialOverlays {
public:
    using Callback = std::function<void()>;
    struct Parts {
        HandView& hand;
        CardUse& cardUse;
        CardDescription& description;
    };

    TutorialOverlays(const Parts& parts, engine::Transform& guidance);

    // Darkens all but a hole, and ends a card's press. With -1 for all four numbers it restores the last hole.
    void SetScreenDark(double x, double y, double h, double w, bool isCircular, std::int32_t maskSortingOrder);
    void RestoreScreenDark() { SetScreenDark(-1, -1, -1, -1, false, 0); }
    void SetScreenDarkWithCard(double offsetX, double offsetY, double h, double w, std::int32_t iCardIndex,
                               bool isCircle, std::int32_t customSortingOrder);
    void SetScreenNormal();

    // With `isDoTween` the text is typed at `speed` seconds per character; that tween is returned, and calls `action`.
    Shared<engine::Tween> SetTipsShow(const String& text, std::int32_t tIndex, bool isDoTween, float speed,
                                      Callback action, std::int32_t soundId);
    void HideTips(bool isHideAll);
    void SetFingerShow(std::int32_t fIndex);
    void SetFingerHide();
    // Moves a finger from a hand card, or for the index 0 from the leader card, to a point.
    void DragFinger(bool isActive, std::int32_t cardIndex, float endX, float endY, float duration);
    void ClickTip(bool isActive, bool isLoop, float posX, float posY);

    // Marks where a card must be dropped.
    void CreateGroundArea(float x, float scalex);
    void ShowGroundArea(bool show);
    void DestroyGuildanceArea() { _guildanceAreaSign.Reset(); }

    // Bans all hand cards but one.
    void SetCardDisable(std::int32_t handIndex, bool allowsLeader);
    void SetCardEnable();

    // Shows a hand card enlarged, with its description. `ShowHandCardOver` ends that, and always calls `callback`.
    void ShowHandCard(std::int32_t handCardUniqueId, float posX, float posY, float scaleX, float scaleY, float offsetX,
                      float offsetY);
    void ShowHandCardOver(std::int32_t handCardUniqueId, Callback callback);

private:
    engine::Vector3 HandToScreen(engine::Vector3 inHand) const;
    std::optional<engine::Vector3> SlotOnScreen(std::int32_t cardNumber) const;
    void StopTipVoice();

    Parts _parts;
    Ref<engine::Transform> _root;
    Ref<engine::GameObject> _lastTips, _lastFinger;
    Ref<CardWithCost> _enlarged;
    HeldProduct<ui::Sound> _tipSound;
    HeldEffect _guildanceAreaSign;
    TweenSlot _typing, _dragging;
};

}  // namespace rail::battle
