/*
 * Draws one pooled card widget. `Init` looks up the prefab's nodes and has to run before the other
 * methods, which use those nodes without checking them. After that `RefreshView` can be called
 * again and again: it copies the state of the held card to the nodes, and redraws the pictures and
 * the name just when another card is to be seen. `SetCost` and `SetCooldown` remember their last
 * value, so that a change can be told from a repeat and gets its effect. `Release` clears that
 * memory before the widget serves another card.
 */
#include "battle/view/cards/card_with_cost.h"

#include <algorithm>

#include "battle/cards/card.h"
#include "battle/flow/battle_data.h"
#include "battle/flow/battle_peers.h"
#include "battle/flow/safe_math.h"
#include "battle/view/battle_screen.h"
#include "core/hotpatch/hot_patch.h"
#include "data/manager/battle_config.h"
#include "data/manager/data_manager.h"
#include "engine/render/sprite.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "engine/ui/rect_transform.h"
#include "engine/ui/text/label.h"
#include "records/battle_info_number_ca.h"
#include "records/battle_text_base_ca.h"
#include "records/card_ca.h"
#include "records/effect_ca.h"

namespace rail::battle {

using engine::Image;
using Enum_Cards::CardEffect;

void CardWithCost::Init() {
    engine::Transform& front = RequireNode(GetTransform(), "Group_Front");
    const auto object = [&](std::string_view path) -> engine::GameObject& { return RequireNode(front, path).Owner(); };
    _front = front.Owner();
    _roleImg = RequirePart<Image>(front, "Img_MaskCharacter/Img_Character");
    _skillIconArea = object("Group_SkillIcon");
    _skillIconImg = RequirePart<Image>(front, "Group_SkillIcon/Img_MaskSkill/Img_Skill");
    _cardTypeImage = RequirePart<Image>(front, "Img_CardType");
    _cost = object("Group_Cost");
    _cost1 = RequirePart<Image>(front, "Group_Cost/Img_Cost1");
    _cost2 = RequirePart<Image>(front, "Group_Cost/Img_Cost2");
    _noCostSign = object("Img_NoCostSign");
    _leaderCardSign = object("Img_LeaderCardSign");
    _cooldown = RequirePart<Image>(front, "Img_Cooldown");
    _notEnoughCost = object("Img_NotEnoughCost");
    _ownerDead = object("Img_OwnerDead");
    if (const engine::Transform* name = front.Find("Txt_Name")) _name = name->GetComponent<engine::TextGraphic>();
    // `SetNameBeside` overwrites the size, so the template's width is kept to compute from afresh
    // each time.
    if (_name) _nameWidth = _name->Rectangle().SizeDelta().x;
    // Two nodes have this name. Effects under this one vanish with the front, while those under
    // the root's node, `_effectTotal`, still show when the front is off.
    _effectFront = RequireNode(front, "Group_Effect");
    _back = RequireNode(GetTransform(), "Group_Back").Owner();
    _backImage = RequirePart<Image>(GetTransform(), "Group_Back/Img_Back");
    _effectTotal = RequireNode(GetTransform(), "Group_Effect");
    _group = GetComponent<engine::CanvasGroup>();
    if (!_group) _group = Owner().AddComponent<engine::CanvasGroup>();
    for (const auto& sign : {_notEnoughCost, _ownerDead, _noCostSign, _leaderCardSign}) sign->SetActive(false);
}

void CardWithCost::Release() {
    HOT_PATCH(CardWithCost, Release);
    ClearTween();
    SetFaceUp();
    shown = {};
    RecycleCardEffect();
    // A negative cost tells `SetCost` that nothing was drawn before, so the next card doesn't
    // start with a cost change effect.
    _lastCost = noCost;
    // Otherwise the next card would pop on its first `SetCooldown(0, false)`, as if its own
    // cooldown had ended.
    _isCooldown = false;
}

void CardWithCost::RefreshView() {
    HOT_PATCH(CardWithCost, RefreshView);
    Card* const real = card();
    if (real == nullptr) return;
    // A disguise gives the card all of its look but the character.
    Card& face = cardProperty()->fakeCard() != nullptr ? *cardProperty()->fakeCard() : *real;
    ShowOwnerState(face, _front->GetTransform());
    _ownerDead->SetActive(_isLastOwnerAlive);
    // While the lock is on, cost, pictures and name stay as they are; a later call catches up.
    if (_isViewLock) return;

    const bool hasCost = real->ca().color != Enum_Cards::Color::Black;
    _cost->SetActive(hasCost);
    _noCostSign->SetActive(!hasCost);
    if (hasCost) {
        shown.SyncCost();
        SetCost(SafeMath::SafeNumberToInt(cardProperty()->ShownCostSN()), face);
    }
    // The face is compared, not the real card, so putting on or dropping a disguise redraws the
    // pictures.
    if (_drawnCard.Get() == &face) return;  // looking a missing picture up in every step would be slow
    _drawnCard = &face;
    ShowSprite(*_roleImg, real->roleSp());
    _roleImg->Owner().SetActive(_roleImg->GetSprite() != nullptr);
    ShowSprite(*_skillIconImg, face.skillIcon());
    _skillIconArea->SetActive(_skillIconImg->GetSprite() != nullptr);
    ShowSprite(*_cardTypeImage, face.cardTypeSp());
    ShowSprite(*_backImage, face.backSp());
    _leaderCardSign->SetActive(face.isLeaderCard);
    if (_name) _name->SetText(face.ca().name);
}

// The neighbour's right edge lies at cardWidth / 2 - leftNeighbour and the name's left edge at
// -_nameWidth / 2; their difference is the covered part. With a card 200 wide, a name 180 wide and
// a distance of 100, 90 is covered and 90 visible. The box is then 120 wide at a scale of 0.75,
// moved right by 45.
void CardWithCost::SetNameBeside(float leftNeighbour) {
    if (!_name) return;
    constexpr float longestWord = 120;  // where there is less room, the name shrinks
    const float cardWidth = GetComponent<engine::RectTransform>()->GetRect().width;
    // The upper bound leaves at least 1 visible, which keeps the scale above 0. It also needs a
    // name width of 1 or more, as the bounds of a clamp must not cross.
    const float covered = std::clamp((cardWidth + _nameWidth) / 2 - leftNeighbour, 0.0f, _nameWidth - 1);
    const float visible = _nameWidth - covered;
    const float box = std::max(visible, std::min(longestWord, _nameWidth));
    engine::RectTransform& name = _name->Rectangle();
    name.SetSizeDelta({box, name.SizeDelta().y});
    name.SetAnchoredPosition({covered / 2, name.AnchoredPosition().y});
    name.SetLocalScale({visible / box, visible / box, 1});
}

void CardWithCost::SetCost(std::int32_t cost, const Card& face) {
    // Both memories are updated before the early return, so the next call compares with this one.
    // Cards count as the same if their record ids match.
    const bool isSameCard = std::exchange(_lastCardId, face.ca().id) == face.ca().id;
    const std::int32_t before = std::exchange(_lastCost, cost);
    if (cost == before && isSameCard) return;
    // The effect is for a card whose own cost has changed, say from 3 to 2. A first drawing or a
    // change of card gets none.
    if (before >= 0 && isSameCard) {
        const FactoryOrder& effect =
            cost > before ? Peers().config->cardAddCostEffectId : Peers().config->cardSubCostEffectId;
        AddCardEffect(effect.id, CardEffect::SetCost);
    }

    const BattleConfig& styles = *Peers().data->battleConfig;
    // The colour compares with the record's cost, not with the cost before: a card of cost 3 that
    // goes from 5 to 4 plays the reducing effect but keeps the debuff style.
    const std::int64_t change_SN = SafeMath::IntToSafeNumber(cost) - face.ca().cost_SN;
    const BattleInfoNumberCA* style = change_SN > 0   ? styles.cardCostDebuffCA()
                                      : change_SN < 0 ? styles.cardCostBuffCA()
                                                      : styles.cardCostNormalCA();
    if (style == nullptr) return;
    const std::int32_t unitsWidth = ShowDigit(*_cost2, cost % 10, *style);
    _cost1->Owner().SetActive(cost > 9);
    float offset = 0;
    // Two digits are centred as a pair. With both 20 wide and an interval of 4, the offset is 44 /
    // 2 - 10 = 12, so the centres are 24 apart and the gap is 4. There are two images, so the cost
    // has to stay below 100.
    if (cost > 9) {
        const std::int32_t tensWidth = ShowDigit(*_cost1, cost / 10, *style);
        offset = static_cast<float>((unitsWidth + tensWidth + style->interval) / 2 - tensWidth / 2);
    }
    _cost1->GetTransform().SetLocalPosition({-offset, 0, 0});
    _cost2->GetTransform().SetLocalPosition({offset, 0, 0});
}

// Returns the scaled width, cut to a whole number, for `SetCost` to place the digits. Without a
// glyph it returns 0 and leaves the image as it was.
std::int32_t CardWithCost::ShowDigit(Image& image, std::int32_t digit, const BattleInfoNumberCA& style) {
    const BattleTextBaseCA* glyph = BattleData::GetNumTextCA(digit, style);
    if (glyph == nullptr) return 0;
    const auto width = static_cast<std::int32_t>(glyph->scale * glyph->width);
    const auto height = static_cast<std::int32_t>(glyph->scale * glyph->height);
    image.SetSprite(LoadForWidget<engine::Sprite>(*Peers().screen, glyph->resStr));
    image.Rectangle().SetSizeDelta({static_cast<float>(width), static_cast<float>(height)});
    return width;
}

void CardWithCost::SetActive(bool isActive) {
    _front->SetActive(isActive);
    _back->SetActive(isActive);
}

void CardWithCost::SetCardEffect(std::int32_t effectId, bool isActive) {
    HOT_PATCH(CardWithCost, SetCardEffect, effectId, isActive);
    const ProductUse<EffectBase> use = ReplaceCardEffect(effectId);
    EffectBase* effect = use.Get();
    if (effect == nullptr) return;
    effect->SetParent(effect->ca().isCardTotalEffect ? _effectTotal.Get() : _effectFront.Get());
    effect->Excute();
    // The handle is asked again because the effect may be gone after `Excute`.
    if (use.Get() != nullptr) effect->SetActive(isActive);
}

void CardWithCost::AddEffect(EffectBase* effect, CardEffect effectType) {
    HOT_PATCH(CardWithCost, AddEffect, effect, effectType);
    if (effect == nullptr) return;
    // These three play while the card comes or goes, so they hang on the root's node and don't
    // depend on the front being active.
    const bool outlastsFace =
        effectType == CardEffect::Appear || effectType == CardEffect::Disappear || effectType == CardEffect::Destroy;
    effect->SetParent(outlastsFace ? _effectTotal.Get() : _effectFront.Get());
    effect->Excute();
}

void CardWithCost::SetCooldown(float percent, bool isCurrentPressedCard) {
    HOT_PATCH(CardWithCost, SetCooldown, percent, isCurrentPressedCard);
    const bool isCooling = percent > 0;
    _cooldown->Owner().SetActive(isCooling);
    if (isCooling) _cooldown->SetFillAmount(percent);
    _roleImg->SetColor(isCooling ? disabledTint : engine::Color::white);
    // The exchange comes first, so the new state is stored on each path. The card pops just on the
    // step from cooling to ready: 1 then 0 pops, 0 then 0 doesn't, nor does a pressed card.
    if (!std::exchange(_isCooldown, isCooling) || isCooling || isCurrentPressedCard) return;
    constexpr float pop = BattleUIConfig::enableScale;
    SetScale({pop, pop, 1}, BattleUIConfig::cardEnableScaleTime, [this] {
        SetScale({1, 1, 1}, BattleUIConfig::cardSettleScaleTime);
    });
}

}  // namespace rail::battle
