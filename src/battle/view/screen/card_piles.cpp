/*
 * Shows how many cards a team has in its deck and its graveyard, and how long it is until the next
 * automatic draw. CardPiles::Update reads the numbers from TeamData, passes the deck's to Deck and
 * writes the graveyard's itself. The numbers last shown are kept and start at -1, which is no real
 * count, so the first update sets the texts and later ones touch them only on a change.
 */
#include "battle/view/screen/card_piles.h"

#include <cmath>
#include <string>
#include <utility>

#include "base/text/format.h"
#include "battle/flow/battle_peers.h"
#include "battle/teams/team_data.h"
#include "core/settings/game_setting.h"
#include "engine/render/sprite.h"
#include "engine/tween/sequence.h"
#include "engine/tween/transform_tweens.h"
#include "engine/tween/value_tween.h"
#include "engine/ui/image.h"
#include "engine/ui/text/label.h"

namespace rail::battle {

using engine::Ease;
using engine::Image;

Deck::Deck(engine::Transform& node)
    : _node(node),
      _deckCardNum(RequireText(node, "CardNum")),
      _deckCardCDNum(RequireText(node, "DrawCDNum")),
      _drawCardCD(RequirePart<Image>(node, "ScaleUnit/DrawCardCD")) {
    // The images are found by name, so the children of this node have to be called 0, 1, 2 and so
    // on without a gap.
    engine::Transform& stack = RequireNode(node, "ScaleUnit/Cards");
    for (int i = 0, count = stack.ChildCount(); i < count; ++i)
        _deckCards.emplace_back(RequirePart<Image>(stack, std::to_string(i)));
}

void Deck::SetCardNum(std::int32_t cardNum) {
    if (std::exchange(_shownCardNum, cardNum) == cardNum) return;
    _deckCardNum->Owner().SetActive(cardNum > 0);
    _deckCardNum->SetText(std::to_string(cardNum));
    _drawCardCD->Owner().SetActive(cardNum > 0);
    constexpr float fullStack = 40;
    // Back number i shows from i * 40 / size cards on. With five backs the steps are 0, 8, 16, 24
    // and 32, so 20 cards show three. The first step is 0, hence the separate test for an empty
    // deck.
    float threshold = 0;
    for (const Ref<Image>& back : _deckCards) {
        back->Owner().SetActive(cardNum > 0 && cardNum >= static_cast<std::int32_t>(threshold));
        threshold += fullStack / static_cast<float>(_deckCards.size());
    }
}

void Deck::SetDrawCardCDPercent(float percent, std::int32_t drawInterval) {
    _drawCardCD->SetFillAmount(percent);
    // Reads the active state that SetCardNum sets, so SetCardNum has to run first, as in
    // CardPiles::Update; an empty deck shows no countdown.
    _deckCardCDNum->Owner().SetActive(percent > 0 && _drawCardCD->Owner().IsActiveSelf());
    // An interval of 300 frames at 0.02 s with percent 0.5 gives 3 s, kept as 30 tenths and shown
    // as 3.0.
    const float seconds = static_cast<float>(drawInterval) * percent * Peers().setting->frameTime;
    const auto tenths = static_cast<std::int32_t>(std::lround(seconds * 10));
    if (std::exchange(_shownTenths, tenths) != tenths) _deckCardCDNum->SetText(Format("{0:0.0}", tenths / 10.0));
}

void Deck::SetNextCard(const CardProperty* next) {
    engine::Sprite* back = next == nullptr || next->card() == nullptr ? nullptr : next->card()->backSp();
    if (back != nullptr && !_deckCards.empty()) _deckCards.front()->SetSprite(Shared<engine::Sprite>(back));
}

// _zones is filled once, from the positions at this moment. The deck's place is turned into one
// relative to the hand, which needs both nodes to have the same parent.
CardPiles::CardPiles(engine::Transform& deck, engine::Transform& hand)
    : _deck(deck),
      _graveyard(RequireNode(hand, "Graveyard")),
      _graveEffect(RequirePart<Image>(*_graveyard, "Effect")),
      _graveCardNum(RequireText(*_graveyard, "Num")),
      _zones{.deckPosition = deck.LocalPosition() - hand.LocalPosition(),
             .gravePosition = _graveyard->LocalPosition()} {
    _graveEffect->SetColor({1, 1, 1, 0});
}

void CardPiles::Update(const TeamData& team) {
    const CardSystem& cards = team.cardSystem();
    _deck.SetCardNum(cards.GetDeckCardNum());
    SetDrawCardCDPercent(team, cards.GetAutoDrawCardPercent());
    if (std::exchange(_shownGraveNum, cards.GetGraveCardNum()) != cards.GetGraveCardNum())
        _graveCardNum->SetText(std::to_string(_shownGraveNum));
}

void CardPiles::SetDrawCardCDPercent(const TeamData& team, float percent) {
    _deck.SetDrawCardCDPercent(percent, team.GetIntValue(Enum_Unit::TeamAttritebuteType::AutoDrawInterval));
}

void CardPiles::ShowGraveEffect() {
    _graveyard->SetLocalScale({1.05f, 1.05f, 1});
    const auto pulse = engine::Sequence::Create();
    for (const float scale : {0.9f, 1.0f})
        pulse->Append(WithEase(engine::Scale(*_graveyard, {scale, scale, 1}, 0.06f), Ease::InQuad));
    _pulse.Start(pulse);

    // The tween's functions hold this bare pointer, so the image has to outlive the flash.
    Image* const image = &*_graveEffect;
    const auto fadeTo = [image](float alpha, float seconds) {
        return engine::TweenTo(
            image, [image] { return image->GetColor().a; },
            [image](float a) {
                image->SetColor({1, 1, 1, a});
            },
            alpha, seconds);
    };
    const auto flash = engine::Sequence::Create();
    flash->Append(WithEase(fadeTo(1, 0.03f), Ease::OutQuint)).Append(WithEase(fadeTo(0, 0.21f), Ease::InQuad));
    _flash.Start(flash);
}

}  // namespace rail::battle
