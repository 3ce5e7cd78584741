/*
 * Builds the battle's screen from its templates and hands the battle's calls on to the BattleUI it
 * owns. InitUI has to come first: it finds the canvas, then makes the screen, the cut-in layer and
 * the result panel, and goes on if one of them is missing. The methods that forward to _battleUI
 * test it, so without a screen a command does nothing and a query returns a fixed answer. Destroy
 * undoes this at once, so that a restart in the same scene can build it again.
 */
#include "battle/view/screen/battle_ui_manager.h"

#include <utility>

#include "battle/view/info/boss_status.h"
#include "battle/view/info/result_panel.h"
#include "battle/view/screen/battle_ui.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/log/log.h"
#include "engine/media/video_player.h"
#include "engine/time/callback.h"
#include "engine/ui/rect_transform.h"
#include "ui/panels/ui_manager.h"

namespace rail::battle {

using engine::GameObject;
using engine::Transform;

namespace {

// Counts down because destroying a child at once shortens the list. The second test covers a child
// whose destruction takes siblings along: if there are five and destroying child 4 also removes
// child 3, i = 3 is no longer below the count of 3 and the loop goes on with 2.
void DestroyChildrenNow(const Transform& parent) {
    for (int i = parent.ChildCount(); i-- > 0;) {
        if (i < parent.ChildCount()) GameObject::DestroyImmediate(&parent.GetChild(i).Owner());
    }
}

}  // namespace

// Defined here, where BattleUI and CutinUnit are complete types: the header only declares them,
// and the unique_ptr members could not delete them there.
BattleUIManager::BattleUIManager() = default;
BattleUIManager::~BattleUIManager() = default;

void BattleUIManager::InitUI() {
    HOT_PATCH(BattleUIManager, InitUI);
    auto& panels = _cbus->Get<ui::UIManager>();
    panels.GetCanvas();
    _panelParent = panels.uiCanvas;
    // Goes no further without a canvas, as InstantiateNewUI dereferences _panelParent.
    if (!_panelParent) return engine::Log::Error("The battle's scene has no Canvas/UICanvas");
    DestroyChildrenNow(hpBarArea());  // left by the battle before a restart
    BuildScreen();
    if (GameObject* layer = InstantiateNewUI("UI/Battle/Cutin")) {
        _cutin = std::make_unique<CutinUnit>(*layer);
        _cutin->SetActive(false);
    }
    if (GameObject* panel = InstantiateNewUI("UI/Battle/Result")) {
        _result = RequirePart<ResultTest>(panel->GetTransform());
        _result->SetActive(false);
    }
}

void BattleUIManager::BuildScreen() {
    // The card's template is loaded before the screen is made, so a missing one leaves no
    // half-built screen in the scene.
    const Object* card = LoadForWidget(*this, "UI/Common/Card/Card", ClassIn(slotOf<GameObject>));
    GameObject* screen = card == nullptr ? nullptr : InstantiateNewUI("UI/Battle/UI");
    if (screen == nullptr) return;
    AdoptUIComponents(*screen);
    Transform& bosses = RequireNode(screen->GetTransform(), "Group_BossStatus");
    bossStatusList = {RequirePart<BossStatus>(bosses, "BossStatus")};
    // Only the second display is optional, so it is looked for before it is required.
    if (bosses.Find("BossStatus2") != nullptr)
        bossStatusList.emplace_back(RequirePart<BossStatus>(bosses, "BossStatus2"));
    for (const Ref<BossStatus>& display : bossStatusList) display->SetActive(false);
    _battleUI =
        std::make_unique<BattleUI>(*screen, static_cast<const GameObject&>(*card), _panelParent->GetTransform());
}

GameObject* BattleUIManager::InstantiateNewUI(std::string_view prefabUrl) {
    HOT_PATCH(BattleUIManager, InstantiateNewUI, prefabUrl);
    // Uses the parent of _panelParent, so clearing the children of _panelParent in Destroy doesn't
    // reach what is made here; the screen, the cut-in layer and the result panel are destroyed one
    // by one.
    return InstantiateForWidget(*this, prefabUrl, _panelParent->GetTransform().Parent());
}

// A restart keeps the scene, so everything is destroyed at once.
void BattleUIManager::Destroy() {
    HOT_PATCH(BattleUIManager, Destroy);
    if (_battleUI != nullptr) _battleUI->Destroy();
    // The move leaves _battleUI null at once, so calls that arrive during the rest of the teardown
    // do nothing.
    engine::Callback::FreeLater(std::move(_battleUI));  // one of its callbacks may be running
    if (const auto layer = std::move(_cutin)) layer->Destroy();
    if (_result) GameObject::DestroyImmediate(&_result->Owner());
    if (_panelParent) DestroyChildrenNow(_panelParent->GetTransform());
    bossStatusList.clear();
    ReleaseGCKey();
    BattleScreen::Destroy();
}

void BattleUIManager::InitCardView() {
    if (_battleUI) _battleUI->InitCardView();
}

void BattleUIManager::InitCoreBuffView() {
    if (_battleUI) _battleUI->coreBuff.InitCoreBuffView();
}

// The battle goes on without a panel that fails.
void BattleUIManager::OpenPanel(std::string_view prefabUrl, const String& initParam) {
    engine::Callback::Run([&] { _cbus->Get<ui::UIManager>().Open(prefabUrl, initParam); });
}

void BattleUIManager::PlayAnimation(std::string_view animation) {
    if (_battleUI) _battleUI->PlayAnimation(animation);
}

void BattleUIManager::SetActive(bool isActive) {
    if (_battleUI) _battleUI->SetActive(isActive);
}

void BattleUIManager::GameOver(bool isWin) {
    HOT_PATCH(BattleUIManager, GameOver, isWin);
    RestoreChosenCard();
}

void BattleUIManager::AddCardViewOperation(const CardViewRequest& request) {
    if (_battleUI) _battleUI->AddCardViewOperation(request);
}

void BattleUIManager::RestoreChosenCard() {
    if (_battleUI) _battleUI->RestoreChosenCard();
}

void BattleUIManager::CheckPressedCardDestroy(CardProperty& card) {
    if (_battleUI) _battleUI->CheckPressedCardDestroy(card);
}

void BattleUIManager::CardAISetCardPress(CardProperty* card) {
    if (_battleUI) _battleUI->CardAISetCardPress(card == nullptr ? nullptr : _battleUI->WidgetOf(*card));
}

// True without a screen, whereas the queries below then give 0, null or an empty optional.
bool BattleUIManager::IsDiscardBtnActive() const { return !_battleUI || _battleUI->buttons.isActiveDiscardBtn; }

void BattleUIManager::RefreshCoreBuffCount() {
    if (_battleUI) _battleUI->coreBuff.RefreshCount();
}

void BattleUIManager::SetWeatherUIActive(bool isActive) {
    if (_battleUI) _battleUI->environment.SetWeatherUIActive(isActive);
}

void BattleUIManager::SetWeatherUIDetails(const WeatherBaseCA* weather, bool isNormal) {
    if (_battleUI) _battleUI->environment.SetWeatherUIDetails(weather, isNormal);
}

void BattleUIManager::AddEnergyBarEffect(EffectBase& effect) {
    if (_battleUI) _battleUI->AddEnergyBarEffect(effect);
}

void BattleUIManager::AddEnergyBarEffectTop(EffectBase& effect) {
    if (_battleUI) _battleUI->AddEnergyBarEffectTop(effect);
}

float BattleUIManager::GetEnergyBarPercent() const { return _battleUI ? _battleUI->GetEnergyBarPercent() : 0; }
float BattleUIManager::GetBarWidth() const { return _battleUI ? _battleUI->GetBarWidth() : 0; }

void BattleUIManager::AddCutIn(EffectBase& cutIn) {
    if (_battleUI) _battleUI->cutInController.AddCutIn(cutIn);
}

Transform* BattleUIManager::MainNode() const { return _battleUI ? &_battleUI->Node() : nullptr; }

Transform* BattleUIManager::GetNodeByName(std::string_view panel, std::string_view node) const {
    return _battleUI ? _battleUI->GetNodeByName(panel, node) : nullptr;
}

bool BattleUIManager::PlaySkillVideo(const String& path, bool isLoop, std::function<void()> onComplete) {
    // The clip is loaded here only to learn whether it exists; the screen gets the path. On false
    // onComplete is not called, so the caller has to go on by itself.
    if (!_battleUI || !LoadForWidget<engine::VideoClip>(*this, path)) return false;
    _battleUI->PlaySkillVideo(path, {.isLoop = isLoop, .completeCallBack = std::move(onComplete)});
    return true;
}

void BattleUIManager::SkillVideoFade(std::int32_t frames, float finalAlpha, float startAlpha,
                                     std::function<void()> onComplete) {
    if (_battleUI) _battleUI->SkillVideoFade(frames, finalAlpha, startAlpha, std::move(onComplete));
}

void BattleUIManager::CloseSkillVideo() {
    if (_battleUI) _battleUI->CloseSkillVideo();
}

std::optional<engine::Vector2> BattleUIManager::BattleScreenSize() const {
    // Empty both without a screen and if its node has no RectTransform, so a caller can tell an
    // unknown size from a size of 0.
    const auto* rect = _battleUI ? _battleUI->Node().GetComponent<engine::RectTransform>() : nullptr;
    if (rect == nullptr) return std::nullopt;
    return engine::Vector2{rect->GetRect().width, rect->GetRect().height};
}

}  // namespace rail::battle
