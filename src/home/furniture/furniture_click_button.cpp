/*
 * Keeps a piece's floating buttons in step with what the scripts report and with where the piece
 * stands on the screen. Start hangs the object under the UI canvas, wires the clicks and
 * subscribes to stack changes, which rebuild the ids. From then on Update asks the scripts each
 * frame which button to show and follows the piece while one is due. Clicks go straight back to
 * the scripts.
 */
#include "home/furniture/furniture_click_button.h"

#include "core/bus/cbus.h"
#include "core/events/event_manager.h"
#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_manager.h"
#include "engine/ui/rect_transform.h"
#include "home/furniture/home_furniture.h"
#include "home/rooms/home_manager.h"
#include "ui/panels/ui_manager.h"

namespace rail::home {

void FurnitureClickButton::SetActive(bool isActive) {
    HOT_PATCH(FurnitureClickButton, SetActive, isActive);
    if (!_canvasGroup) return;
    // Only the canvas group is hidden; the object stays active, so Update goes on asking the
    // scripts.
    _isActive = _canvasGroup->interactable = isActive;
    _canvasGroup->alpha = isActive ? 1 : 0;
}

void FurnitureClickButton::FurnitureFurGroupChange() {
    HOT_PATCH(FurnitureClickButton, FurnitureFurGroupChange);
    if (!Furniture) return;
    std::string all;
    // A piece c stacked with a and b gives "a,b,c"; one standing alone gives just its own ufid.
    for (const Ref<HomeFurniture>& member : Furniture->furGroup) all += member->ufid.Str() + ",";
    ids = all + Furniture->ufid.Str();
}

void FurnitureClickButton::SetPosition() {
    HOT_PATCH(FurnitureClickButton, SetPosition);
    auto* rectangle = GetComponent<engine::RectTransform>();
    if (!Furniture || !Furniture->view || rectangle == nullptr) return;
    rectangle->SetAnchoredPosition(Furniture->Manager().cameraModes.GetUIPosition(Furniture->GetTran().Position()));
    // The detour through two dimensions drops the depth left over from the anchored placement.
    rectangle->SetLocalPosition(ToVector3(ToVector2(rectangle->LocalPosition())));
    rectangle->SetLocalScale(engine::Vector3::one);
}

void FurnitureClickButton::FurnitureShow() {
    Furniture->Manager().Scripts().SpecialFurnitureClickRewards(Furniture->ufid);
}

void FurnitureClickButton::CollectRubbish() {
    Furniture->Manager().Scripts().SpecialFurnitureCollectRubbish(Furniture->roomIdx, ids);
}

void FurnitureClickButton::Start() {
    if (const auto canvas = CBus::Instance().Get<ui::UIManager>().uiCanvas) {
        GetTransform().SetParent(&canvas->GetTransform());
    }
    if (buttonGet) buttonGet->onClick.Add(*this, [this] { FurnitureShow(); });
    if (buttonRubbish) buttonRubbish->onClick.Add(*this, [this] { CollectRubbish(); });
    _canvasGroup = GetComponent<engine::CanvasGroup>();
    SetActive(false);
    FurnitureFurGroupChange();
    _eventManager = CBus::Instance().Get<EventManager>();
    _eventManager->AddListener(Events::FurnitureFurGroupChange, *this, &FurnitureClickButton::FurnitureFurGroupChange);
}

void FurnitureClickButton::Update() {
    if (Furniture && !Furniture->ufid.IsNullOrEmpty()) {
        LuaManager& scripts = Furniture->Manager().Scripts();
        const bool hasRewards = scripts.FurnitureTipIsActive(Furniture->ufid);
        const bool hasRubbish = scripts.FurnitureRubbishTipIsActive(Furniture->roomIdx, ids);
        if (buttonGet) buttonGet->Owner().SetActive(hasRewards);
        if (buttonRubbish) buttonRubbish->Owner().SetActive(hasRubbish);
        // This decides whether the position is followed; the group's alpha stays as SetActive last
        // left it.
        _isActive = hasRewards || hasRubbish;
    }
    if (_isActive) SetPosition();
}

void FurnitureClickButton::OnDestroy() {
    // Still null if Start never ran, and then there is no listener to remove.
    if (!_eventManager) return;
    _eventManager->RemoveListener(Events::FurnitureFurGroupChange, *this,
                                  &FurnitureClickButton::FurnitureFurGroupChange);
}

}  // namespace rail::home
