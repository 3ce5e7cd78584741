#pragma once

#include <cstdint>

#include "battle/view/widget_parts.h"
#include "data/framework/product.h"

namespace rail {
class BattleTagCA;
namespace engine {
class CanvasGroup;
class Image;
}  // namespace engine
}  // namespace rail

namespace rail::battle {

// The badge of a buff's tag: it fades in above a unit while it rises, stays, and fades out rising again. The unit's
// view keeps it above the unit.
class BattleTag final : public ProductOf<BattleTagCA> {
public:
    void Init() override;
    void InitParams() override;
    void RecyclePrivate() override;
    void Destroy() override;
    void Update();

    void RefreshRes() { AdoptUIComponents(*_view); }
    void SetViewByTagId(std::int32_t id);
    void SetParent(engine::Transform* parent) { Node().SetParent(parent, engine::Placement::KeepLocal); }
    void SetPosition(float x, float y) { Node().SetLocalPosition({x, y, infoDepth}); }
    void SetPositionX(float x) { SetPosition(x, Node().LocalPosition().y); }
    void StartMove(float moveY, float duration);
    void SetAlpha(float alpha);

    engine::Transform& Node() const { return _view->GetTransform(); }

    String currentIcon;

private:
    void BindParts();

    Ref<engine::GameObject> _view;
    Ref<engine::Image> _bg, _icon;  // all four are null when the template is missing or of another shape
    Ref<engine::TextGraphic> _name;
    Ref<engine::CanvasGroup> _nameGroup;
    std::int32_t _curFrame = 0;
    TweenSlot _rising;
};

// One row of a card's description that explains a tag.
class TagDetail {
public:
    explicit TagDetail(engine::GameObject& row);

    void SetTag(const String& name, const String& detail);
    void SetActive(bool isActive) { _go->SetActive(isActive); }

private:
    Ref<engine::GameObject> _go;
    Ref<engine::TextGraphic> _name, _detail;
};

}  // namespace rail::battle
