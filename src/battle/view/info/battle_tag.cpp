/*
 * Takes a tag's badge through its fades by counting frames. InitParams registers Update, which
 * steps _curFrame, derives the alpha from it, starts the two rises and finally recycles the badge.
 * The rises run as tweens in _rising, beside the frame count. SetViewByTagId fills in the name and
 * icon and holds one icon asset at a time.
 */
#include "battle/view/info/battle_tag.h"

#include <algorithm>

#include "battle/flow/battle_peers.h"
#include "battle/view/product_assets.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "data/framework/find_record.h"
#include "engine/tween/transform_tweens.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "engine/ui/text/label.h"
#include "records/battle_tag_ca.h"
#include "records/tag_ca.h"
#include "resources/loading/held_assets.h"

namespace rail::battle {

void BattleTag::Init() {
    HOT_PATCH(BattleTag, Init);
    Product::Init();
    RequireBattle(ca());
    _view = InstantiateTemplate(*this, "resStr", ca().resStr, nullptr);
    if (_view) {
        BindParts();
    } else {
        // Stands in for the template, so that Node, moves and activation still have an object to
        // work on.
        _view = &engine::GameObject::Create(ca().idCN);
    }
}

// By their order: the background is the first child, and the icon and the name are its children.
void BattleTag::BindParts() {
    if (Node().ChildCount() < 1 || Node().GetChild(0).ChildCount() < 2) {
        return LogMissingPart(Node(), "background with an icon and a name");
    }
    engine::Transform& back = Node().GetChild(0);
    _bg = &RequirePart<engine::Image>(back);
    _icon = &RequirePart<engine::Image>(back.GetChild(0));
    _name = &RequireText(back, back.GetChild(1).Owner().name);
    _nameGroup = &RequirePart<engine::CanvasGroup>(back.GetChild(1));
}

void BattleTag::InitParams() {
    HOT_PATCH(BattleTag, InitParams);
    Product::InitParams();
    OEF::Instance().Add(*this, {"BattleTag.Update", [this] { Update(); }});
    _curFrame = 0;
    _view->SetActive(true);
    // Update sets the alpha only during the fades, so without a fade-in the badge must be opaque
    // from the start.
    SetAlpha(ca().fadeInFrame > 0 ? 0 : 1);
}

void BattleTag::RecyclePrivate() {
    HOT_PATCH(BattleTag, RecyclePrivate);
    // A tween left running could go on moving the view after this use has ended.
    _rising.Stop();
    if (_view) _view->SetActive(false);
    Product::RecyclePrivate();
}

void BattleTag::Destroy() {
    HOT_PATCH(BattleTag, Destroy);
    ReleaseAsset(currentIcon, *this);
    ReleaseTemplate(ca().resStr, *this);
    engine::GameObject::DestroyImmediate(_view.Get());
    Product::Destroy();
}

void BattleTag::Update() {
    HOT_PATCH(BattleTag, Update);
    const BattleTagCA& times = ca();
    const std::int32_t fadeOutStart = times.fadeInFrame + times.keepFrame;
    const std::int32_t end = fadeOutStart + times.fadeOutFrame;
    // With 10, 20 and 10 frames, fadeOutStart is 30 and end is 40. The alpha climbs from 0.1 in
    // call 1 to 1 in call 10, falls from 0.9 in call 31 to 0 in call 40, and call 42 recycles.
    if (_curFrame++ > end) return Recycle();

    const auto rise = [this](double metres, std::int32_t frames) {
        StartMove(static_cast<float>(metres), GameSetting::Instance().frameTime * static_cast<float>(frames));
    };
    if (_curFrame == 1) rise(times.fadeInDistance, times.fadeInFrame);
    if (_curFrame == fadeOutStart) rise(times.fadeOutDistance, times.fadeOutFrame);
    // The last call before recycling passes a part of -1, and a fade-out of 0 frames passes a
    // whole of 0; both limits make the result 0.
    const auto share = [](std::int32_t part, std::int32_t whole) {
        return static_cast<float>(std::max(part, 0)) / static_cast<float>(std::max(whole, 1));
    };
    if (_curFrame <= times.fadeInFrame) {
        SetAlpha(share(_curFrame, times.fadeInFrame));
    } else if (_curFrame > fadeOutStart) {
        SetAlpha(share(end - _curFrame, times.fadeOutFrame));
    }
}

void BattleTag::SetViewByTagId(std::int32_t id) {
    HOT_PATCH(BattleTag, SetViewByTagId, id);
    if (!_name || Peers().tagFactory == nullptr) return;
    const auto* tag = FindCA<TagCA>(*Peers().tagFactory, id);
    const String icon = tag == nullptr ? String() : tag->icon;
    _name->SetText(tag == nullptr ? String() : tag->tagNameRichText);
    if (icon == currentIcon) return;
    // The old icon is released and the new name stored in one step; Destroy releases the one held
    // last.
    ReleaseAsset(std::exchange(currentIcon, icon), *this);
    _icon->SetSprite(
        Shared<engine::Sprite>(icon.IsNullOrEmpty() ? nullptr : LoadAsset<engine::Sprite>(*this, "icon", icon)));
}

void BattleTag::StartMove(float moveY, float duration) {
    // Counts from the present height, so the second rise adds to the first.
    _rising.Start(engine::MoveLocal(Node(), engine::Axis::Y, Node().LocalPosition().y + moveY, duration),
                  engine::Ease::InQuad);
}

void BattleTag::SetAlpha(float alpha) {
    HOT_PATCH(BattleTag, SetAlpha, alpha);
    if (!_name) return;
    for (engine::Image* image : {&*_bg, &*_icon}) {
        const engine::Color color = image->GetColor();
        image->SetColor({color.r, color.g, color.b, alpha});
    }
    _nameGroup->alpha = alpha;
}

// The row must contain texts named Name and Des.
TagDetail::TagDetail(engine::GameObject& row)
    : _go(&row), _name(&RequireText(row.GetTransform(), "Name")), _detail(&RequireText(row.GetTransform(), "Des")) {}

void TagDetail::SetTag(const String& name, const String& detail) {
    _name->SetText(name);
    _detail->SetText(detail);
}

}  // namespace rail::battle
