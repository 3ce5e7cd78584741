/*
 * Connects the battle screen's buttons to the battle: clicks queue a discard, pause, toggle
 * automatic play or open panels, while Update repaints the discard cooldown and the automatic
 * battle state. The constructor ties the click handlers to this object and listens for the discard
 * event, which the destructor gives up again. A discard runs in two steps: the click only queues
 * an operation for the team, and the effect waits for the event.
 */
#include "battle/view/screen/screen_buttons.h"

#include <algorithm>
#include <functional>

#include "battle/events.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/flow/player_input.h"
#include "battle/replay/replay_manager.h"
#include "battle/teams/team_data.h"
#include "battle/view/battle_screen.h"
#include "battle/view/screen/screen_sounds.h"
#include "battle/view/widget_parts.h"
#include "core/bus/cbus.h"
#include "core/events/event_manager.h"
#include "core/lua/lua_manager.h"
#include "engine/ui/image.h"
#include "engine/ui/selectable.h"
#include "records/battle_config_ca.h"
#include "ui/components/panel_guide.h"

namespace rail::battle {

namespace {

// While a tutorial forbids clicks, the buttons that close a panel are dead too.
bool MayOpenPanels() {
    // Without a guide panel, nothing is forbidden.
    const auto* guide = CBus::Instance().Find<ui::PanelGuide>();
    return guide == nullptr || !guide->IsBtnClickForbidden();
}

}  // namespace

ScreenButtons::ScreenButtons(engine::Transform& screen, ScreenSounds& sounds)
    : _sounds(sounds), _eventManager(Peers().events) {
    // Returns the button's object so that the caller can keep it or look up nodes below it.
    const auto wire = [&](std::string_view path, auto onClick) -> engine::GameObject& {
        auto& button = RequirePart<engine::Button>(screen, path);
        button.onClick.Add(*this, [this, onClick] { std::invoke(onClick, this); });
        return button.Owner();
    };
    wire("CardArea/Deck/ScaleUnit/BtnIcon", &ScreenButtons::DeckBtnOnClick);
    _btnDiscard = wire("CardArea/BtnRefresh", &ScreenButtons::BtnDiscardClick).GetTransform();
    _btnDiscardCD = RequirePart<engine::Image>(*_btnDiscard, "CD");
    _pauseBtn = wire("Other/BtnConfig", &ScreenButtons::BtnConfigClick);
    _btnCube = wire("Other/Btn_CubeRogueEnemyInfo", &ScreenButtons::SubUIBtnOnClick);
    _btnSubUI = RequireNode(screen, "Other/Btn_SbuUI").Owner();
    engine::Transform& autoBattle = wire("Other/Btn_AutoBattle", &ScreenButtons::BtnAutoBattleClick).GetTransform();
    _btnAutoBattleOn = RequireNode(autoBattle, "Group_On").Owner();
    _btnAutoBattleOff = RequireNode(autoBattle, "Group_Off").Owner();
    _btnAutoBattleDisable = RequireNode(autoBattle, "Group_Disabled").Owner();
    // Has to follow the lookup of the three groups, because it switches them.
    RefreshAutoBattleBtn();
    _eventManager->AddListener(Events::PressDiscardCardBtn, *this, &ScreenButtons::DiscardClickCallBack);
}

ScreenButtons::~ScreenButtons() {
    // A script may have cleared the events.
    if (_eventManager && _eventManager->HasListener(Events::PressDiscardCardBtn.id))
        _eventManager->RemoveListener(Events::PressDiscardCardBtn, *this, &ScreenButtons::DiscardClickCallBack);
}

void ScreenButtons::Update(const TeamData& team) {
    SetBtnRefreshCD(team.GetDiscardCardPercent());
    ShowAutoBattleState();
}

void ScreenButtons::SetBtnRefreshCD(float percent) {
    const BattleConfigCA& config = *Peers().config;
    const float waiting = std::clamp(percent, 0.0f, 1.0f);
    // The image fills as the wait runs down: a percent of 0.25 fills 0.75 of it, and the glow
    // counts as ready only at 0.
    _btnDiscardCD->SetFillAmount(1 - waiting);
    _discardGlow.Update(
        waiting == 0,
        {config.discardBtnAppearEffectId.id, config.discardBtnEnableEffectId.id, config.discardBtnDisappearEffectId.id},
        *_btnDiscard);
}

void ScreenButtons::BtnDiscardClick() const {
    // If the discard couldn't be queued, the tutorial doesn't hear of it and no sound plays.
    if (!CardAIBtnDiscard()) return;
    Peers().events->Broadcast(Events::GuildanceCondition_PressDiscardCardBtn);
    _sounds.PlaySoundCardDropButton();
}

bool ScreenButtons::CardAIBtnDiscard() const {
    TeamData* team = Peers().control->currentPlayerTeamData;
    // Replays and moments without a player team take no discard from here.
    if (!isActiveDiscardBtn || team == nullptr || Peers().replays->isReplay) return false;
    team->AddOperation({.targetUniqueId = "", .isRefreshCard = true});
    return true;
}

// Runs on the event rather than the click, so a click that only queues shows no effect yet.
void ScreenButtons::DiscardClickCallBack() { PlayEffect(Peers().config->discardAllEffectId.id, nullptr); }

void ScreenButtons::BtnConfigClick() const {
    if (!MayOpenPanels()) return;
    Peers().screen->OpenPanel("UI/Battle/Pause/BattlePause", nullptr);
    Peers().control->Pause(true);
}

void ScreenButtons::Resume() const { Peers().control->Pause(false); }

void ScreenButtons::BtnAutoBattleClick() {
    // The scripts' answer may have changed since the last check, so it is asked for again before
    // the toggle.
    RefreshAutoBattleBtn();
    if (!_isAutoBattleAvailable) return Peers().lua->OpenTips.CallIfBound("80602391", false);
    Peers().control->SetCardAIActive(!Peers().control->isUseCardAI());
    ShowAutoBattleState();
}

void ScreenButtons::RefreshAutoBattleBtn() {
    const auto& isAvailable = Peers().lua->IsAutoBattleAvailable;
    // An unbound script function counts as not available.
    _isAutoBattleAvailable = isAvailable && isAvailable();
    // Automatic play that is no longer allowed is switched off, not merely shown as disabled.
    if (!_isAutoBattleAvailable && Peers().control->isUseCardAI()) Peers().control->SetCardAIActive(false);
    ShowAutoBattleState();
}

// Exactly one of the three groups is active: disabled wins, otherwise on or off by the card AI's
// state.
void ScreenButtons::ShowAutoBattleState() const {
    const bool isOn = Peers().control->isUseCardAI();
    _btnAutoBattleDisable->SetActive(!_isAutoBattleAvailable);
    _btnAutoBattleOn->SetActive(_isAutoBattleAvailable && isOn);
    _btnAutoBattleOff->SetActive(_isAutoBattleAvailable && !isOn);
}

void ScreenButtons::DeckBtnOnClick() const {
    if (isActiveDeckBtn && MayOpenPanels()) Peers().screen->OpenPanel("UI/CardYardOnBattle/CardYard", nullptr);
}

void ScreenButtons::SubUIBtnOnClick() const {
    if (MayOpenPanels()) Peers().lua->OpenSubUI();
}

}  // namespace rail::battle
