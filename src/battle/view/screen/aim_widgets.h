#pragma once

// What the player sees while aiming a card.

#include <cstdint>
#include <vector>

#include "battle/view/held_product.h"
#include "engine/math/color.h"
#include "engine/scene/behaviour.h"

namespace rail::engine {
class LineRenderer;
class Sprite;
class SpriteRenderer;
class Texture;
}  // namespace rail::engine

namespace rail::battle {

class Unit;

// A curved, animated arrow from the card to the finger. It is the resource key of its pictures.
class ArrowUnit final : public Object {
public:
    ArrowUnit();  // hidden
    ~ArrowUnit() override;

    void SetActive(bool isActive) const;
    void Aim(engine::Vector2 fromScreen, engine::Vector2 toScreen);  // in every step: it also advances the animation

private:
    Ref<engine::GameObject> _arrowUnit;  // null if the template is missing or of another shape
    Ref<engine::SpriteRenderer> _head;
    Ref<engine::LineRenderer> _body;
    engine::Vector3 _defaultArrowAngle;
    std::vector<Shared<engine::Texture>> _arrowLineArray;
    std::vector<Shared<engine::Sprite>> _arrowTopArray;
    std::size_t _step = 0;
};

// The portrait and health of the one unit that a card would hit.
class TargetFrameUnit final : public engine::Behaviour {
public:
    void SetRole(Unit* role);
    void SetFace(Shared<engine::Sprite> sprite) const;
    void SetPercent(float percent) const;
    void ShowIconByIndex(std::int32_t index) const;  // ignores an index past the end

    engine::Color hpColorGreen{0.2352f, 0.8705f, 0.4549f, 1};
    engine::Color hpColorYellow{1, 0.7411f, 0, 1};
    engine::Color hpColorRed{0.8274f, 0.047f, 0.0117f, 1};
    float hpPercentYellow = 0.5f;  // the colour changes below these
    float hpPercentRed = 0.15f;
    Ref<engine::GameObject> frontMask;  // its height is the share of health
    Ref<engine::SpriteRenderer> frontColor;
    Ref<engine::SpriteRenderer> face;
    bool isUseHpOffset = true;
    float yOffset = 0;
    std::vector<Ref<engine::GameObject>> iconList;
};

// Stays on the ground under another object.
class AlertCircle final : public engine::Behaviour {
public:
    Ref<engine::Transform> follow;

private:
    void Update() override;
};

struct AreaSign {
    Enum_Cards::AttackAreaType signType{};
    Enum_Cards::Color areaColorType{};
    engine::Vector3 position, scale;
    Direction direction = Direction::right;
};

// The marks on the ground: the area that a card would strike, and the ring under its owner.
class AreaSigns {
public:
    void Create();

    // A sign of the type `AllAlly` is shown under each of the targets instead.
    void SetAtkArea(bool isActive, const AreaSign& area = {}, const std::vector<Unit*>& targetList = {}) const;
    void SetAllySelectEffect(bool isActive, engine::Vector3 position = {}, Enum_Cards::Color cardColor = {}) const;

private:
    HeldEffect _atkSignDiagonal, _atkSignDirection, _selectRoleAllyEffect;
    std::vector<HeldEffect> _atkSignAllyList;
};

engine::Vector3 PlaceOf(const Unit& unit);  // in metres

}  // namespace rail::battle
