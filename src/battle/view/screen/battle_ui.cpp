#include "battle/view/screen/battle_ui.h"

#include <utility>

#include "battle/events.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/levels/level_kinds.h"
#include "battle/levels/level_manager.h"
#include "battle/replay/replay_manager.h"
#include "battle/teams/team_data.h"
#include "battle/view/observers.h"
#include "core/bus/cbus.h"
#include "core/events/event_manager.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/input/input.h"
#include "engine/ui/rect_transform.h"
#include "records/enum_common.h"
#include "ui/media/ui_video.h"
#include "ui/panels/ui_manager.h"

namespace rail::battle {

using engine::GameObject;
using engine::Transform;

namespace {

GameObject& MoveBanner(Transform& screen, std::string_view name, Transform& parent) {
    Transform& node = RequireNode(screen, name);
    node.SetParent(&parent, engine::Placement::KeepLocal);
    return node.Owner();
}

}  // namespace

BattleUI::BattleUI(GameObject& main, const GameObject& cardPrefab, Transform& bannerParent)
    : _main(main.GetTransform()),
      _cardArea(RequireNode(*_main, "CardArea")),
      cost(*_cardArea),
      piles(RequireNode(*_cardArea, "Deck"), RequireNode(*_cardArea, "Hand")),
      hand(RequireNode(*_cardArea, "Hand"), cardPrefab,
           [this](CardWidget& card) { cardUse.HandCardMouseDownCallBack(card); }),
      choice(RequireNode(*_main, "TeamCards"), cardPrefab),
      cardUse({hand, cost, description, sounds}, RequirePart<engine::RectTransform>(*_cardArea, "CancelArea")),
      queue({hand, piles, cardUse, choice, sounds}),
      buttons(*_main, sounds),
      overlays({hand, cardUse, description}, RequireNode(*_main, "Guildance")),
      buffCounts(MoveBanner(*_main, "BuffCount", bannerParent)),
      damageCount(MoveBanner(*_main, "ImmediateDamage", bannerParent)),
      cutInController(MoveBanner(*_main, "CutIn", bannerParent)),
      _skillVideo(RequirePart<ui::UIVideo>(*_main, "Video_Skill")),
      _shakes(CBus::Instance().Find<IScreenShakes>("ShakeManager")),
      _battleUIPosition(_main->LocalPosition()) {
    environment.Init(RequireNode(*_main, "WeatherEnv/Environment"));
    coreBuff.Init(RequireNode(*_main, "CoreBuff"));
    timerAndWave.Init(RequireNode(*_main, "Group_Count"));
    // Older templates have these two, which Lua panels have replaced.
    for (const char* unused : {"CardDes", "PlayerBuff"}) {
        if (const Transform* node = _cardArea->Find(unused)) node->Owner().SetActive(false);
    }
    OEF::Instance().AddCantPauseLink(*this, {.name = "BattleUI.Update", .run = [this] { Update(); }});
}

void BattleUI::Destroy() {
    OEF::Instance().Remove(*this);
    buffCounts.Destroy();
    damageCount.Destroy();
    cutInController.Destroy();
    environment.Destroy();
    if (_main) DestroyWidget(&_main->Owner());
    EndLife();
}

void BattleUI::InitCardView() {
    HOT_PATCH(BattleUI, InitCardView);
    TeamData* team = Peers().control->currentPlayerTeamData;
    if (team == nullptr) return;
    cardUse.InitCardView();
    hand.InitCardView(*team);

    const Level* level = Peers().levels->currentLevel;
    if (level == nullptr) return;
    if (level->HasTimeLimit()) timerAndWave.SetTimeMax(level->ca().timeLimit);
    const bool isEndless =
        dynamic_cast<const LevelDefence*>(level) != nullptr || dynamic_cast<const LevelTimeLimit*>(level) != nullptr;
    if (!isEndless) timerAndWave.SetWaveMax(level->GetLevelWaveNum());
    buttons.ShowCubeBtn(level->ca().saleLevelType == "CubeRogue");
}

void BattleUI::Update() {
    HOT_PATCH(BattleUI, Update);
    const BattleControlManager& control = *Peers().control;
    TeamData* team = control.currentPlayerTeamData;
    if (team == nullptr) return;
    ++_updateCount;
    OpenRequestedChoice(*team);
    FollowFightState();
    HandleTouch();
    if (HasEnded()) return;  // a script that the touch reached has left the scene

    buffCounts.Update();
    damageCount.Update();
    cutInController.Update();
    queue.UpdateCardViewOperation();
    piles.Update(*team);
    buttons.Update(*team);
    hand.Update(*team, cardUse.PressedCard());
    cost.RefreshCostView(*team);
    timerAndWave.SetTime(control.GetBattleFrame());
    timerAndWave.SetWave(Peers().levels->currentEnemyWave());
    sounds.ExcuteSound();
    Shake();
}

// A playback has the picks in its log.
void BattleUI::OpenRequestedChoice(TeamData& team) {
    BattleControlManager& control = *Peers().control;
    const auto offer = [&](bool& isRequested, const CardPile& cards, std::int32_t cardNum, bool isFoundCard) {
        if (choice.AwaitsPick() || !std::exchange(isRequested, false) || Peers().replays->isReplay) return;
        if (!choice.ShowCards(cards, cardNum, isFoundCard)) return;
        cardUse.RestoreChosenCard();
        if (control.isUseCardAI()) choice.ChooseCardByIndex(0);
    };
    offer(control.isOpenCardChoosePanel, team.cardSystem().deck, control.chooseCardPanelCardNum, false);
    offer(control.isOpenCardFoundPanel, team.cardSystem().cardFoundList, control.foundCardPanelCardNum, true);
}

// A press outlasts the end of a fight.
void BattleUI::FollowFightState() {
    BattleControlManager& control = *Peers().control;
    if (std::exchange(control.isFightJustStart, false)) {
        hand.isCardLocked = false;
        if (cardUse.IsHeldByPlayer()) control.SetBulletTimeActive(true);
    }
    if (std::exchange(control.isFightJustEnd, false)) {
        hand.isCardLocked = true;
        cardUse.HideAim();
    }
}

void BattleUI::HandleTouch() {
    if (const CardWidget* pressed = cardUse.PressedCard(); pressed != nullptr && hand.IsBanCardView(*pressed))
        cardUse.RestoreChosenCard();
    if (cardUse.IsHeldByPlayer() && OEF::Instance().isSysPause) overlays.ShowGroundArea(true);
    if (!Peers().replays->isReplay) cardUse.UpdateUseCard();
    if (engine::Input::Get().WasButtonPressed()) Peers().events->Broadcast(Events::GuildanceCondition_MouseDown);
}

void BattleUI::Shake() {
    constexpr float unitsPerShake = 50;
    engine::Vector3 position = _battleUIPosition;
    if (_shakes != nullptr && Peers().control->currentState == BattleControlManager::State::Fight) {
        position.x += static_cast<float>(_shakes->GetShake(Enum_Common::Axis::x, true)) * unitsPerShake;
        position.y += static_cast<float>(_shakes->GetShake(Enum_Common::Axis::y, true)) * unitsPerShake;
    }
    if (position != _main->LocalPosition()) _main->SetLocalPosition(position);
}

void BattleUI::SetBtnState(bool isActivePauseBtn, bool isActiveDeckBtn, bool isActiveDiscardBtn,
                           bool isActiveWeatherBtn, bool isActiveEnvironmentBtn, bool isActiveSubUIBtn) {
    buttons.ShowPauseBtn(isActivePauseBtn);
    buttons.ShowSubUIBtn(isActiveSubUIBtn);
    buttons.isActiveDeckBtn = isActiveDeckBtn;
    buttons.isActiveDiscardBtn = isActiveDiscardBtn;
    environment.isActiveWeatherBtn = isActiveWeatherBtn;
    environment.isActiveEnvBtn = isActiveEnvironmentBtn;
}

void BattleUI::AddEnergyBarEffectTop(EffectBase& effect) const {
    effect.SetParent(&RequireNode(*_cardArea, "BarEffectNode"));
    effect.SetLocalPosition(0, 0, 0);
}

void BattleUI::PlaySkillVideo(const String& path, ui::VideoOptions options) {
    _skillVideo->SetActive(true);
    _skillVideo->Play(path, std::move(options));
}

void BattleUI::SkillVideoFade(std::int32_t duration, float finalAlpha, float startAlpha, std::function<void()> action) {
    _skillVideo->DoFade(duration, finalAlpha, startAlpha, std::move(action));
}

void BattleUI::CloseSkillVideo() { _skillVideo->SetActive(false); }

Transform* BattleUI::GetNodeByName(std::string_view panelName, std::string_view name) const {
    if (panelName.empty()) return _main->Find(name);
    const auto* panels = CBus::Instance().Find<ui::UIManager>("UIManager");
    const Transform* panel =
        panels != nullptr && panels->uiCanvas ? panels->uiCanvas->GetTransform().Find(panelName) : nullptr;
    return panel == nullptr ? nullptr : panel->Find(name);
}

CardWidget* BattleUI::WidgetOf(const CardProperty& card) const {
    if (card.isLeaderCard) return &hand.leaderCard();
    return hand.FindByUniqueId(card.cardUniqueId);
}

Enum_UI::BattleUIStatus BattleUI::status() const {
    using enum Enum_UI::BattleUIStatus;
    constexpr std::int32_t uiStartInDurationFrame = 60;
    return _updateCount == 0 ? Invisible : _updateCount <= uiStartInDurationFrame + 1 ? StartTween : Ready;
}

}  // namespace rail::battle
