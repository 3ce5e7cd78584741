/*
 * Offers a few cards and turns a click on one of them into an operation of the current team.
 * `ShowCards` fills the entries, pauses the battle and opens the panel; an entry's click then
 * reaches `ChooseCardByIndex` through its callback. `_offerCount` ties these together: it is above
 * 0 while a pick is awaited, and clicks at other times do nothing. A found card's pick closes the
 * panel at once, while for a deck card `CloseAfterPick` has to be called later.
 */
#include "battle/view/cards/choice_panel.h"

#include <algorithm>
#include <string>

#include "base/text/format.h"
#include "battle/events.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "battle/flow/player_input.h"
#include "battle/teams/team_data.h"
#include "core/bus/cbus.h"
#include "core/events/event_manager.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "engine/ui/text/label.h"
#include "records/card_ca.h"
#include "ui/components/panel_guide.h"

namespace rail::battle {

using engine::PointerAct;

TeamCardChooseUnit::TeamCardChooseUnit() : PointerHandler({PointerAct::Down, PointerAct::Up, PointerAct::Click}) {}

void TeamCardChooseUnit::Init(const engine::GameObject& cardPrefab) {
    const engine::Transform* own = GetTransform().Find("Card");
    engine::GameObject& face =
        own != nullptr ? own->Owner() : engine::GameObject::Instantiate(cardPrefab, &GetTransform());
    AdoptUIComponents(face);
    card = face.AddComponent<CardWithCost>();
    card->Init();
    card->SetEnabled(false);  // presses on the card reach the entry
    SetChosen(false);
}

void TeamCardChooseUnit::SetCard(CardProperty& cardProperty) {
    HOT_PATCH(TeamCardChooseUnit, SetCard, cardProperty);
    // Has to come before the new card is set, because `Release` empties `shown`.
    card->Release();
    card->shown = ShownCard(cardProperty);
    cardProperty.appearEffectID = card->cardProperty()->appearEffectID;  // making the copy has taken it
    card->RefreshView();
    // `Release` has cleared the cooldown flag, so this shows the card as ready without the pop.
    card->SetCooldown(0, false);
    RequireText(GetTransform(), "SkillName").SetText(cardProperty.GetCardName());
    RequireText(GetTransform(), "SkillLv").SetText(std::to_string(cardProperty.GetCardLv()));
    RequireText(GetTransform(), "SkillDes").SetText(cardProperty.GetCardDes());
    // Hidden by default; `SetRemain` shows it again and so has to be called after `SetCard`.
    RequireNode(GetTransform(), "SkillRemain").Owner().SetActive(false);
}

void TeamCardChooseUnit::SetRemain(std::int32_t remainNum) {
    RequireNode(GetTransform(), "SkillRemain").Owner().SetActive(true);
    RequireText(GetTransform(), "SkillRemain/Count_Remain").SetText(std::to_string(remainNum));
}

void TeamCardChooseUnit::MouseClick(const engine::PointerEvent& event) {
    if (event.button == engine::PointerButton::Left && mouseClickCallBack) mouseClickCallBack(this);
}

// Each of the two parts has a child for either state, and one of them is on at a time. The entry
// looks chosen from pointer down to pointer up.
void TeamCardChooseUnit::SetChosen(bool isChosen) {
    HOT_PATCH(TeamCardChooseUnit, SetChosen, isChosen);
    for (const char* part : {"BG", "Confirm"}) {
        engine::Transform& node = RequireNode(GetTransform(), part);
        RequireNode(node, "Active").Owner().SetActive(isChosen);
        RequireNode(node, "Inactive").Owner().SetActive(!isChosen);
    }
}

PanelChooseCard::PanelChooseCard(engine::Transform& node, const engine::GameObject& cardPrefab) : _node(node) {
    // The nodes are numbered against the order of the list: with a `teamRoleNum` of 4, entry 0 is
    // TeamCard2, entry 1 TeamCard1 and entry 2 TeamCard0.
    for (std::int32_t number = Peers().setting->teamRoleNum - 2; number >= 0; --number) {
        auto& entry = RequireNode(node, Format("TeamCard{0}", number)).Owner().AddComponent<TeamCardChooseUnit>();
        entry.Init(cardPrefab);
        // The size before the entry is added is the entry's own index. The callback keeps `this`,
        // so the panel must stay at its address as long as the entries can be clicked.
        entry.mouseClickCallBack = [this, index = std::ssize(_cardList)](TeamCardChooseUnit*) {
            ChooseCardByIndex(static_cast<std::int32_t>(index));
        };
        _cardList.emplace_back(entry);
    }
    node.Owner().SetActive(false);
}

bool PanelChooseCard::ShowCards(const CardPile& pile, std::int32_t cardNum, bool isFoundCard) {
    const std::int32_t count = std::min({cardNum, pile.count(), static_cast<std::int32_t>(_cardList.size())});
    // Leaving before the pause matters: with nothing to click, no pick would end the offer.
    if (count <= 0) return false;
    _offerCount = count;
    _isFoundCard = isFoundCard;
    BattleControlManager& control = *Peers().control;
    for (std::int32_t i = 0; i < std::ssize(_cardList); ++i) {
        TeamCardChooseUnit& entry = *_cardList[static_cast<std::size_t>(i)];
        entry.Owner().SetActive(i < count);
        if (i >= count) continue;
        constexpr std::int32_t interval = BattleUIConfig::teamCardInterval;
        // Centres the row on 0: three cards stand at -interval, 0 and interval, two at half an
        // interval to either side.
        entry.GetTransform().SetLocalPosition({static_cast<float>(interval * (1 - count) / 2 + interval * i), 0, 0});
        entry.SetCard(*pile.At(i));
        const std::int32_t cardId = entry.card->card()->ca().id;
        const std::int32_t* limit = isFoundCard ? control.curCardFountLimit.Find(cardId) : nullptr;
        // A card without a positive limit shows no count. With a limit of 5 and 2 found so far,
        // the entry shows 3.
        if (limit != nullptr && *limit > 0)
            entry.SetRemain(*limit - control.GetFoundCardNum(cardId, control.curFoundCardBuffId));
    }
    control.PauseFor(*control.currentPlayerTeamData, true);
    _node->Owner().SetActive(true);
    return true;
}

void PanelChooseCard::ChooseCardByIndex(std::int32_t index) {
    const auto* guide = CBus::Instance().Find<ui::PanelGuide>();
    if (!AwaitsPick() || (guide != nullptr && guide->IsBtnClickForbidden())) return;
    // `AwaitsPick` has made sure that the count is at least 1, so the bounds are valid.
    index = std::clamp(index, 0, _offerCount - 1);
    // Read now, as closing the panel releases the entries' cards before the broadcast needs the
    // id.
    const std::int32_t cardId = OfferedId(index);
    // Picking the wanted card clears the wish, so the loop below lets it through. With card 7
    // wanted and 5, 7, 9 on offer, index 0 is refused and index 1 accepted. If 7 isn't on offer,
    // the wish stays for a later one.
    if (_giudeCardId == cardId) _giudeCardId = -1;
    // A tutorial's card is the only one accepted, but only if it is on offer: otherwise the battle would stay paused.
    for (std::int32_t i = 0; i < _offerCount; ++i) {
        if (OfferedId(i) == _giudeCardId) return;
    }

    // Ends the offer before the pick is passed on: a second click is ignored, `CloseAfterPick` may
    // close, and a new offer opened from the calls below keeps its own count.
    _offerCount = 0;
    // The index field has two meanings: the record id for a found card, the position in the offer
    // for a deck card.
    Peers().control->currentPlayerTeamData->AddOperation(
        {.targetUniqueId = "", .getTeamCardIndex = _isFoundCard ? cardId : index});
    if (_isFoundCard) CloseAfterPick();
    Peers().control->AfterChoseTeamCard();
    Peers().events->Broadcast(Events::OnChooseCard, cardId);
}

// The index must be below the count of the offer, since the entries after it aren't filled.
std::int32_t PanelChooseCard::OfferedId(std::int32_t index) const {
    return _cardList[static_cast<std::size_t>(index)]->card->card()->ca().id;
}

void PanelChooseCard::CloseAfterPick() {
    if (AwaitsPick()) return;  // the next offer is open already
    for (const Ref<TeamCardChooseUnit>& entry : _cardList) entry->card->Release();
    _node->Owner().SetActive(false);
}

engine::Vector3 PanelChooseCard::CardPositionOf(std::int32_t index) const {
    // Checked against the entries, not the offer, whose count is already 0 after the pick. Any
    // other index, such as -1, gives the panel's own position.
    if (index < 0 || index >= std::ssize(_cardList)) return _node->Position();
    return _cardList[static_cast<std::size_t>(index)]->card->GetTransform().Position();
}

}  // namespace rail::battle
