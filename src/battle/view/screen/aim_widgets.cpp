/*
 * Shows the player what a card is aimed at: an arrow from the card to the finger, a frame with a
 * unit's face and health, and signs on the ground. Aim redraws the arrow on each call and steps
 * through its images. AreaSigns holds its effects from Create on, then moves, colours and shows or
 * hides them as the aim changes. The widgets read shared settings and records from Peers, and do
 * without parts that weren't found.
 */
#include "battle/view/screen/aim_widgets.h"

#include <algorithm>
#include <utility>

#include "battle/flow/battle_peers.h"
#include "battle/flow/safe_math.h"
#include "battle/units/unit.h"
#include "battle/view/units/unit_view.h"
#include "battle/view/widget_parts.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "core/util/curves.h"
#include "engine/render/camera.h"
#include "engine/render/line_renderer.h"
#include "engine/render/sprite_renderer.h"
#include "records/battle_config_ca.h"
#include "records/effect_frame_sequence_ca.h"
#include "records/effect_frame_sequence_fvo.h"
#include "records/enum_cards.h"
#include "records/unit_view_ca.h"

namespace rail::battle {

using engine::GameObject;
using engine::Vector3;

namespace {

// Keeps the order of the record. Without a record the result is empty, and Aim then leaves the
// image as it is.
template <class T>
std::vector<Shared<T>> LoadArrowFrames(const Object& arrow, const FactoryOrder& sequence) {
    std::vector<Shared<T>> frames;
    if (const auto* record = sequence.GetCA<EffectFrameSequenceCA>()) {
        for (const EffectFrameSequenceFVO& frame : record->pathList)
            frames.push_back(LoadForWidget<T>(arrow, frame.resUrl));
    }
    return frames;
}

engine::Color AreaColorOf(Enum_Cards::Color cardColor) {
    using enum Enum_Cards::Color;
    const GameSetting& setting = *Peers().setting;
    switch (cardColor) {
        case Red: return setting.areaColorRed;
        case Yellow: return setting.areaColorYellow;
        case Blue: return setting.areaColorBlue;
        case Green: return setting.areaColorGreen;
        case Purple: return setting.areaColorPurple;
        case Black: return setting.areaColorBlack;
        case Orange: return setting.areaColorOrange;
    }
    // A card colour without a setting of its own gives white.
    return engine::Color::white;
}

void PlaceSign(EffectBase& sign, Enum_Cards::Color cardColor, Vector3 position) {
    sign.SetColor(AreaColorOf(cardColor));
    sign.SetLocalPosition(position.x, position.y, position.z);
    // Shown last, so that the sign doesn't appear with its former colour or place.
    sign.SetActive(true);
}

}  // namespace

ArrowUnit::ArrowUnit() {
    _arrowUnit = InstantiateForWidget(*this, "UI/Battle/ArrowUnit", nullptr);
    if (!_arrowUnit) return;
    const engine::Transform& root = _arrowUnit->GetTransform();
    // The parts are known by their order: the head is child 0 and the body child 1. With fewer
    // children _body stays null, and Aim returns before it shows anything.
    if (root.ChildCount() >= 2) {
        _head = RequirePart<engine::SpriteRenderer>(root.GetChild(0));
        _body = RequirePart<engine::LineRenderer>(root.GetChild(1));
        // Aim turns the head relative to this angle, so it is read before the first turn.
        _defaultArrowAngle = _head->GetTransform().EulerAngles();
    } else {
        LogMissingPart(root, "head and body");
    }
    _arrowLineArray = LoadArrowFrames<engine::Texture>(*this, Peers().config->arrowUnitEffectId);
    _arrowTopArray = LoadArrowFrames<engine::Sprite>(*this, Peers().config->effectArrowTopId);
    SetActive(false);
}

ArrowUnit::~ArrowUnit() {
    if (_arrowUnit) GameObject::DestroyImmediate(_arrowUnit.Get());
}

void ArrowUnit::SetActive(bool isActive) const {
    if (_arrowUnit) _arrowUnit->SetActive(isActive);
}

void ArrowUnit::Aim(engine::Vector2 fromScreen, engine::Vector2 toScreen) {
    const engine::Camera* camera = engine::Camera::Main();
    if (!_body || camera == nullptr) return;
    SetActive(true);
    constexpr std::size_t stepsPerImage = 3;
    // The image changes on every third call: steps 0 to 2 show image 0, and step 3 brings image 1.
    // Head and body wrap by their own length, so their sequences may differ in size.
    if (const std::size_t image = _step / stepsPerImage; _step++ % stepsPerImage == 0) {
        if (!_arrowTopArray.empty()) _head->sprite = _arrowTopArray[image % _arrowTopArray.size()];
        engine::PropertyBlock block;
        if (!_arrowLineArray.empty()) block.SetTexture("_MainTex", _arrowLineArray[image % _arrowLineArray.size()]);
        _body->SetPropertyBlock(block);
    }

    constexpr float linePosOffsetY = 100;
    // The arrow starts 100 pixels above the given point.
    const Vector3 start = camera->ScreenToWorldPoint({fromScreen.x, fromScreen.y + linePosOffsetY, 10});
    const Vector3 end = camera->ScreenToWorldPoint({toScreen.x, toScreen.y, 12});
    // The middle control point lies halfway in x and z, but its height is the sum of both ends and
    // not their mean. Ends at heights 1 and 3 give 4, which bends the curve upwards.
    const Vector3 arch{(start.x + end.x) / 2, start.y + end.y, (start.z + end.z) / 2};
    // The body has a point for each image, and stops one short of the finger.
    const std::size_t count = std::max<std::size_t>(_arrowLineArray.size(), 1);
    // There is at least one point, so the division below and back() work without images too. With
    // 10 images the last point lies at 0.9 of the curve.
    _body->positions.resize(count);
    for (std::size_t i = 0; i < count; ++i)
        _body->positions[i] = Bezier::GetPoint(start, arch, end, static_cast<float>(i) / static_cast<float>(count));

    const float angle = engine::Angle(Vector3::right, end - start);
    // The head sits on the last point of the body, so the two stay joined.
    _head->GetTransform().SetPosition(_body->positions.back());
    // The template's head points upwards at 90 degrees, so an angle of 120 turns it by 30 from its
    // default.
    _head->GetTransform().SetEulerAngles(_defaultArrowAngle + Vector3{0, 0, angle - 90});
    // A steep aim, strictly between 50 and 145 degrees, tips the body by 90 degrees about x;
    // otherwise it returns to 0.
    _body->GetTransform().SetEulerAngles({angle > 50 && angle < 145 ? 90.0f : 0.0f, 0, 0});
}

void TargetFrameUnit::SetRole(Unit* role) {
    HOT_PATCH(TargetFrameUnit, SetRole, role);
    // Without a unit the frame keeps what it showed before.
    if (role == nullptr) return;
    const auto* view = dynamic_cast<const UnitView*>(role->view.Get());
    // A view of another kind clears the face and leaves the position, but the health below is
    // still updated.
    SetFace(view != nullptr ? view->faceSp : nullptr);
    if (view != nullptr) {
        const Vector3 barOffset{static_cast<float>(view->ca().hpBarOffsetX),
                                static_cast<float>(view->ca().hpBarOffsetY), 0};
        GetTransform().SetLocalPosition(view->GetPosition() + (isUseHpOffset ? barOffset : Vector3()) +
                                        Vector3{0, yOffset, 0});
    }
    SetPercent(SafeMath::SafeNumberToFloat(static_cast<double>(role->property().GetHpPercentSN())));
}

void TargetFrameUnit::SetFace(Shared<engine::Sprite> sprite) const {
    if (face) face->sprite = std::move(sprite);
}

void TargetFrameUnit::SetPercent(float percent) const {
    if (frontMask) {
        const Vector3 scale = frontMask->GetTransform().LocalScale();
        // The mask's height is the share of health, limited to 0 to 1 so that it can't flip or
        // outgrow the frame.
        frontMask->GetTransform().SetLocalScale({scale.x, std::clamp(percent, 0.0f, 1.0f), scale.z});
    }
    if (frontColor)
        frontColor->color = percent < hpPercentRed      ? hpColorRed
                            : percent < hpPercentYellow ? hpColorYellow
                                                        : hpColorGreen;
}

void TargetFrameUnit::ShowIconByIndex(std::int32_t index) const {
    // An index past the end changes nothing, whereas a negative one matches no icon and hides them
    // all.
    if (index >= std::ssize(iconList)) return;
    // The loop runs over a copy, so a change to iconList during SetActive can't disturb it.
    for (std::int32_t i = 0; const Ref<GameObject>& icon : std::vector(iconList)) icon->SetActive(i++ == index);
}

void AlertCircle::Update() {
    // The height is fixed, so the circle stays near the ground when the unit rises. Once the unit
    // is gone, it stays where it was.
    if (follow) GetTransform().SetPosition({follow->Position().x, 0.14f, follow->Position().z});
}

void AreaSigns::Create() {
    const BattleConfigCA& config = *Peers().config;
    _atkSignDiagonal = HeldEffect(config.attackSignDiagonalId.id);
    _atkSignDirection = HeldEffect(config.attackSignDirectionId.id);
    _selectRoleAllyEffect = HeldEffect(config.selectRoleAllyId.id);
    _atkSignAllyList.clear();
    // There are two signs for each place in a team, so a teamRoleNum of 4 makes 8. SetAtkArea
    // marks no more targets than that.
    for (std::int32_t i = 0; i < 2 * Peers().setting->teamRoleNum; ++i) {
        if (EffectBase* sign = _atkSignAllyList.emplace_back(config.attackSignDiagonalId.id).Get())
            sign->SetScale(1, 1, 1);
    }
}

void AreaSigns::SetAtkArea(bool isActive, const AreaSign& area, const std::vector<Unit*>& targetList) const {
    using Type = Enum_Cards::AttackAreaType;
    // For AllAlly each target gets its own sign; other types use one sign for the whole area.
    const bool marksAllies = isActive && area.signType == Type::AllAlly;
    for (std::size_t i = 0; i < _atkSignAllyList.size(); ++i) {
        const Unit* ally = marksAllies && i < targetList.size() ? targetList[i] : nullptr;
        EffectBase* sign = ally == nullptr ? nullptr : _atkSignAllyList[i].Get();
        // Signs beyond the number of targets are hidden, so none remain from a longer list.
        sign != nullptr ? PlaceSign(*sign, area.areaColorType, PlaceOf(*ally)) : _atkSignAllyList[i].SetActive(false);
    }

    const bool isDirection = area.signType == Type::Direction;
    const HeldEffect& fitting = isDirection ? _atkSignDirection : _atkSignDiagonal;
    (isDirection ? _atkSignDiagonal : _atkSignDirection).SetActive(false);
    // With AllAlly this is null, and as the direction sign was hidden above, both area signs end
    // up hidden.
    EffectBase* sign = isActive && !marksAllies ? fitting.Get() : nullptr;
    if (sign == nullptr) return fitting.SetActive(false);
    sign->SetScale(area.scale.x, area.scale.y, area.scale.z);
    PlaceSign(*sign, area.areaColorType, area.position);
    sign->SetDirection(area.direction);
}

void AreaSigns::SetAllySelectEffect(bool isActive, Vector3 position, Enum_Cards::Color cardColor) const {
    _selectRoleAllyEffect.SetActive(isActive);
    // The effect is fetched only when it is to be shown; hiding ends here.
    EffectBase* ring = isActive ? _selectRoleAllyEffect.Get() : nullptr;
    if (ring == nullptr) return;
    ring->SetLocalPosition(position.x, position.y, position.z);
    ring->ChangeByCardColor(cardColor);
}

// Turns the unit's safe-number coordinates into the floats that the view works with.
Vector3 PlaceOf(const Unit& unit) { return PointSN{unit.x_SN, unit.y_SN, unit.z_SN}.ExchangeToVector3(); }

}  // namespace rail::battle
