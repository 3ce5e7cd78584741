// Orders that point things out on the battle screen, and limit what the player can press. What they show or lock stays
// until another order changes it, or `LessonHolds` does.

#include <optional>
#include <utility>

#include "battle/flow/battle_peers.h"
#include "battle/levels/level_manager.h"
#include "battle/view/screen/battle_ui.h"
#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/product_rows.h"
#include "engine/animation/animator.h"
#include "engine/input/input.h"
#include "engine/scene/game_object.h"
#include "records/order_click_tip_ca.h"
#include "records/order_drag_finger_ca.h"
#include "records/order_finger_show_ca.h"
#include "records/order_hide_tips_ca.h"
#include "records/order_pause_btn_ca.h"
#include "records/order_screen_dark_ca.h"
#include "records/order_screen_dark_with_card_ca.h"
#include "records/order_select_ui_by_name_ca.h"
#include "records/order_set_object_ca.h"
#include "records/order_show_tips_ca.h"
#include "story/guidance/guidance_kinds.h"
#include "story/guidance/guildance_manager.h"
#include "story/guidance/order_base.h"
#include "story/guidance/peers.h"
#include "ui/components/panel_guide.h"

namespace rail::story {

namespace {

// Local to the screen, also for a node of another panel.
std::optional<engine::Vector3> PlaceOfNode(const battle::BattleUI& screen, const String& panel, const String& path) {
    const engine::Transform* node = screen.GetNodeByName(panel, path);
    if (node == nullptr) return std::nullopt;
    return screen.Node().InverseTransformPoint(node->Position());
}

}  // namespace

// Darkens the screen around a window.
class OrderScreenDark : public ProductOf<OrderScreenDarkCA, OrderBase> {
    void OnStart() override {
        HOT_PATCH(OrderScreenDark, OnStart);
        SetScreenDark();
    }

    virtual void SetScreenDark() {
        HOT_PATCH(OrderScreenDark, SetScreenDark);
        Overlays().SetScreenDark(ca().position_x, ca().position_y, 2 * ca().height_half, 2 * ca().width_half,
                                 ca().isCircle, ca().customSortingOrder);
    }
};

// The window's position is relative to a hand card.
class OrderScreenDarkWithCard : public ProductOf<OrderScreenDarkWithCardCA, OrderScreenDark> {
    void SetScreenDark() override {
        HOT_PATCH(OrderScreenDarkWithCard, SetScreenDark);
        if (ca().cardIndex == 0) return LogSkipped("0 is no position in the hand");
        Overlays().SetScreenDarkWithCard(ca().position_x, ca().position_y, 2 * ca().height_half, 2 * ca().width_half,
                                         ca().cardIndex, ca().isCircle, ca().customSortingOrder);
    }
};

// The window lies on a node.
class OrderSelectUIByName : public ProductOf<OrderSelectUIByNameCA, OrderBase> {
    void OnStart() override {
        HOT_PATCH(OrderSelectUIByName, OnStart);
        const auto place = PlaceOfNode(Screen(), ca().panelName, ca().nodeName);
        if (!place) return LogSkipped("its node doesn't exist");
        Overlays().SetScreenDark(place->x, place->y, 2 * ca().height_half, 2 * ca().width_half, ca().isCircle,
                                 ca().customSortingOrder);
    }
};

class OrderScreenNormal : public OrderBase {
    void OnStart() override {
        HOT_PATCH(OrderScreenNormal, OnStart);
        Overlays().SetScreenNormal();
    }
};

// A typed text ends the order once it is complete. A press completes it; with `isWait` only the second one, since the
// first may be the press that started the guidance.
class OrderShowTips : public ProductOf<OrderShowTipsCA, OrderBase> {
public:
    void RecyclePrivate() override {
        if (const Shared<engine::Tween> typing = std::exchange(_tweener, nullptr)) typing->Kill();
        OrderBase::RecyclePrivate();
    }

private:
    void OnStart() override {
        HOT_PATCH(OrderShowTips, OnStart);
        _isSkippable = !ca().isWait;
        _tweener = Overlays().SetTipsShow(ca().text, ca().tipsIndex, ca().isDoTween, static_cast<float>(ca().speed),
                                          ca().isDoTween ? Await() : nullptr, ca().soundId.id);
        if (_tweener) OEF::Instance().AddCantPauseLink(*this, {"Update", [this] { Update(); }});
    }

    void Update() {
        if (!_tweener->IsActive()) return SetEnd();  // another tip has replaced it
        if (engine::Input::Get().WasButtonPressed() && std::exchange(_isSkippable, true)) _tweener->Complete();
    }

    Shared<engine::Tween> _tweener;
    bool _isSkippable = false;
};

class OrderHideTips : public ProductOf<OrderHideTipsCA, OrderBase> {
    void OnStart() override {
        HOT_PATCH(OrderHideTips, OnStart);
        Overlays().HideTips(ca().isHideAll);
    }
};

class OrderFingerShow : public ProductOf<OrderFingerShowCA, OrderBase> {
    void OnStart() override {
        HOT_PATCH(OrderFingerShow, OnStart);
        Overlays().SetFingerShow(ca().fingerIndex);
    }
};

class OrderFingerHide : public OrderBase {
    void OnStart() override {
        HOT_PATCH(OrderFingerHide, OnStart);
        Overlays().SetFingerHide();
    }
};

class OrderDragFinger : public ProductOf<OrderDragFingerCA, OrderBase> {
    void OnStart() override {
        HOT_PATCH(OrderDragFinger, OnStart);
        Overlays().DragFinger(ca().isActiveSelf, ca().cardIndex, static_cast<float>(ca().endX),
                              static_cast<float>(ca().endY), static_cast<float>(ca().duration));
    }
};

// The hint lies on the node if one is named. Hiding it doesn't need the node, whose panel may have closed.
class OrderClickTip : public ProductOf<OrderClickTipCA, OrderBase> {
    void OnStart() override {
        HOT_PATCH(OrderClickTip, OnStart);
        std::optional place = engine::Vector3{static_cast<float>(ca().posX), static_cast<float>(ca().posY), 0};
        if (ca().isActive && !ca().nodeName.IsNullOrEmpty())
            place = PlaceOfNode(Screen(), ca().panelName, ca().nodeName);
        if (!place) return LogSkipped("its node doesn't exist");
        Overlays().ClickTip(ca().isActive, ca().isLoop, place->x, place->y);
    }
};

class OrderClickForbid : public OrderBase {
    void OnStart() override {
        HOT_PATCH(OrderClickForbid, OnStart);
        // A lesson that goes on after the battle's end can't keep the player from leaving.
        _cbus->Get<ui::PanelGuide>().clickForbidders.Set(Guidances(), !battle::Peers().levels->IsGameOver());
    }
};

class OrderClickRelease : public OrderBase {
    void OnStart() override {
        HOT_PATCH(OrderClickRelease, OnStart);
        _cbus->Get<ui::PanelGuide>().SetForbidBtnClick(false);
    }
};

class OrderPauseBtn : public ProductOf<OrderPauseBtnCA, OrderBase> {
    void OnStart() override {
        HOT_PATCH(OrderPauseBtn, OnStart);
        Screen().SetBtnState(ca().isActivePauseBtn, ca().isActiveDeckBtn, ca().isActiveDiscardBtn,
                             ca().isActiveWeatherBtn, ca().isActiveEnvironmentBtn, ca().isActiveSubUIBtn);
    }
};

// Shows or hides an object of the scene. Only active objects can be found by name, so a hidden one is reached through
// its parent, and one without a parent is always hidden, whatever `isActive` says.
class OrderSetObject : public ProductOf<OrderSetObjectCA, OrderBase> {
    void OnStart() override {
        HOT_PATCH(OrderSetObject, OnStart);
        engine::GameObject* object = FindObject();
        if (object == nullptr) return LogSkipped("its object doesn't exist");
        if (ca().parentName.IsNullOrEmpty()) return object->SetActive(false);

        object->SetActive(ca().isActive);
        auto* animator = object->GetComponent<engine::Animator>();
        if (animator == nullptr || ca().setAnimationName.IsNullOrEmpty()) return;
        animator->SetEnabled(true);
        animator->Play(ca().setAnimationName);
    }

    engine::GameObject* FindObject() const {
        using engine::GameObject;
        if (ca().parentName.IsNullOrEmpty()) return ca().name.IsNullOrEmpty() ? nullptr : GameObject::Find(ca().name);
        const GameObject* parent = GameObject::Find(ca().parentName);
        const engine::Transform* child = parent == nullptr ? nullptr : parent->GetTransform().Find(ca().name);
        return child == nullptr ? nullptr : &child->Owner();
    }
};

void DescribeScreenOrders(ClassRegistry& classes) {
    AddProducts<OrderScreenDark, OrderScreenDarkWithCard, OrderSelectUIByName, OrderScreenNormal, OrderShowTips,
                OrderHideTips, OrderFingerShow, OrderFingerHide, OrderDragFinger, OrderClickTip, OrderClickForbid,
                OrderClickRelease, OrderPauseBtn, OrderSetObject>(classes);
}

}  // namespace rail::story
