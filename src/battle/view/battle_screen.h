#pragma once

#include <cstdint>
#include <string_view>

#include "data/framework/manager_base.h"

namespace rail::battle {

struct CardViewRequest;

// The battle screen as the simulation sees it, registered as "BattleUIManager". This class shows nothing and serves
// battles without views; the real screen derives from it.
class BattleScreen : public ManagerBase {
public:
    virtual void InitUI() {}
    virtual void CountCardPosition(std::int32_t /*handCardNumMax*/) {}
    virtual void InitCardView() {}
    virtual void InitCoreBuffView() {}
    virtual void OpenPanel(std::string_view /*prefabUrl*/, const String& /*initParam*/) {}

    virtual void PlayAnimation(std::string_view /*name*/) {}
    virtual void AddCardViewOperation(const CardViewRequest&) {}
    virtual void RestoreChosenCard() {}  // puts the card that the player holds back into the hand
    virtual void RefreshCoreBuffCount() {}

    virtual void SetActive(bool /*isActive*/) {}
    virtual void GameOver(bool /*isWin*/) {}

    static void PauseTweens(bool isPause);
    static void StoreCardAIChoice(bool isOn);  // in the player's preferences
};

}  // namespace rail::battle
