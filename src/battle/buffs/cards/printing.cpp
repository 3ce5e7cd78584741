// Buffs that print new cards into a team's piles.

#include <utility>
#include <vector>

#include "battle/buffs/buff_kind.h"
#include "battle/buffs/cards/card_buffs.h"
#include "battle/buffs/cards/card_picks.h"
#include "battle/buffs/cards/carrier_team.h"
#include "battle/buffs/cards/new_cards.h"
#include "battle/cards/card_factory.h"
#include "battle/teams/home_team.h"
#include "battle/units/formula.h"
#include "battle/units/player.h"
#include "battle/units/snapshot.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/product_rows.h"
#include "records/buff_call_back_card_ca.h"
#include "records/buff_create_card_by_skill_lv_ca.h"
#include "records/buff_create_fake_card_ca.h"
#include "records/skill_active_ca.h"
#include "records/unit_ca.h"

namespace rail::battle {

// Prints copies of the card that carries it.
class BuffCreateCardBase : public InstantBuff<BuffCreateCardBaseCA> {
protected:
    void CountSkillParam() override {
        HOT_PATCH(BuffCreateCardBase, CountSkillParam);
        _cardNum = SafeMath::SafeNumberToInt(
            Formula::GetValueSNBySource(ca().source, ca().customDataTag, ca().rateFactorSN, snapshot()));
    }

    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(BuffCreateCardBase, OnStart, target);
        BuffBase::OnStart(target);
        if (const SkillActiveCA* skill = CarriersSkill()) {
            DealCard(snapshot().skillLv(), skill);
            _cardNum = 0;  // the copies take the place of what a derived kind would print
        }
        return branch::all;
    }

    const SkillActiveCA* CarriersSkill() const {
        const CardProperty* carrier = FindCarrierCard(target());
        return carrier == nullptr ? nullptr : carrier->card()->skillCA;
    }

    void DealCard(std::int32_t skillLv, const SkillActiveCA* skillActiveCA) {
        HOT_PATCH(BuffCreateCardBase, DealCard, skillLv, skillActiveCA);
        DealFakeCard(skillLv, skillActiveCA, nullptr);
    }

    // With `fakeSkillCA` the printed cards are disguised as its card.
    void DealFakeCard(std::int32_t skillLv, const SkillActiveCA* skillActiveCA, const SkillActiveCA* fakeSkillCA) {
        TeamData* team = FindCarrierTeam(*target());
        if (team == nullptr || skillActiveCA == nullptr) return;
        Unit* carriersUnit = ca().isTarget ? CarriersUnit(*this) : nullptr;
        PrintCards(*this, *team,
                   {.skill = *skillActiveCA,
                    .skillLv = skillLv,
                    .owner = carriersUnit == nullptr ? owner() : carriersUnit,
                    .count = _cardNum,
                    .destination = ca().destination,
                    .canOverHand = ca().canOverHand,
                    .beforeDealing = [this, fakeSkillCA](CardProperty& card) { Prepare(card, fakeSkillCA); }});
    }

private:
    void Prepare(CardProperty& card, const SkillActiveCA* disguise) const {
        card.AddCostSN(ca().cost_SN, ca().isTempCost);
        Card& shown = disguise == nullptr ? *card.card() : Peers().cardFactory->ProduceCard(*disguise, nullptr);
        if (ca().isChangeCardType) shown.SetCardType(ca().cardType);
        if (disguise != nullptr) card.SetFakeCard(shown);
    }

    std::int32_t _cardNum = 0;
};

class BuffCreateCard : public ProductOf<BuffCreateCardCA, BuffCreateCardBase> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(BuffCreateCard, OnStart, target);
        BuffCreateCardBase::OnStart(target);
        DealCard(snapshot().skillLv(), FindCardSkill(*this, ca().drawCardId.id));
        return branch::all;
    }
};

// Prints at the level that the carrier has in one of its own skills.
class BuffCreateCardBySkillLv : public ProductOf<BuffCreateCardBySkillLvCA, BuffCreateCard> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(BuffCreateCardBySkillLv, OnStart, target);
        StartQuietly(target);
        Player* player = targetUnit() == nullptr ? nullptr : targetUnit()->AsPlayer();
        const auto slot = static_cast<std::int32_t>(SkillIndexOf(ca().skillSelect)) + 1;
        DealCard(player == nullptr ? 0 : player->property().GetSkillLv(slot), FindCardSkill(*this, ca().drawCardId.id));
        return branch::all;
    }
};

// Prints the record's card, disguised as the card that carries the buff.
class BuffCreateFakeCard : public ProductOf<BuffCreateFakeCardCA, BuffCreateCardBase> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(BuffCreateFakeCard, OnStart, target);
        StartQuietly(target);
        TryAddBuffTags();
        if (const SkillActiveCA* disguise = CarriersSkill()) {
            DealFakeCard(snapshot().skillLv(), FindCardSkill(*this, ca().drawCardId.id), disguise);
        }
        return branch::all;
    }
};

// Brings back the carrier's cards that were destroyed for a while. The count applies to each of them.
class BuffCreateCardTemporyDestory : public BuffCreateCardBase {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(BuffCreateCardTemporyDestory, OnStart, target);
        BuffCreateCardBase::OnStart(target);
        TeamData* keeper = FindHomeTeam();
        if (targetUnit() == nullptr || keeper == nullptr) return branch::all;
        std::vector<std::int32_t>* remembered = keeper->cardSystem().temporarySkillIdList.Find(targetUnit()->ca().id);
        if (remembered == nullptr) return branch::all;
        // Taken out first: a card may be destroyed again as it arrives, and then waits for the next recall.
        for (const std::int32_t skillId : std::exchange(*remembered, {})) {
            DealCard(snapshot().skillLv(), FindCardSkill(*this, skillId));
        }
        return branch::all;
    }
};

// Prints one of the use-once cards that the team has played into its hand.
class BuffCallBackCard : public InstantBuff<BuffCallBackCardCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH(BuffCallBackCard, OnStart, target);
        BuffBase::OnStart(target);
        TeamData* team = FindCarrierTeam(target);
        if (team == nullptr || !team->cardSystem().IsHandCardNotFull()) return branch::all;
        const CardSystem::StorageCardVO used =
            team->cardSystem().GetStorageCard(Enum_Cards::CardType::UseOnce, ca().tagList, ca().tagType);
        if (const SkillActiveCA* skill = used.cardId > 0 ? FindCardSkill(*this, used.skillId) : nullptr) {
            Unit* cardOwner = Peers().control->GetRoleByIndex(used.ownerIndex, used.teamNO);
            PrintCards(*this, *team, {.skill = *skill, .skillLv = used.skillLv, .owner = cardOwner});
        }
        return branch::all;
    }
};

void DescribePrintingBuffs(ClassRegistry& classes) {
    AddProducts<BuffCreateCardBase, BuffCreateCard, BuffCreateCardBySkillLv, BuffCreateFakeCard,
                BuffCreateCardTemporyDestory, BuffCallBackCard>(classes);
}

}  // namespace rail::battle
