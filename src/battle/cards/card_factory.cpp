/*
 * Turns skill records into cards with an owner, wraps cards in the instances that lie in piles,
 * and copies both. A Card comes from the table record its skill points to, while instances share
 * one record that Init builds and GetCA hands out under cardPropertyId. Both ways of binding a
 * first card go through BindFirstCard, so the instance remembers the skill it began with. Apart
 * from play, RegProperties ties the editor's buttons to CountChargeLink, which writes charge
 * numbers into the table rows.
 */
#include "battle/cards/card_factory.h"

#include <algorithm>
#include <vector>

#include "base/text/format.h"
#include "base/text/number_text.h"
#include "battle/actions/record_reference.h"
#include "battle/cards/card.h"
#include "battle/cards/card_property.h"
#include "battle/flow/battle_peers.h"
#include "battle/skills/skill_factory.h"
#include "battle/teams/team_data.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/find_record.h"
#include "records/card_ca.h"
#include "records/card_property_ca.h"
#include "records/skill_active_ca.h"

namespace rail::battle {

namespace {

constexpr const char* cardPropertyKind = "Normal";

// Reuses the child if the row has one, so numbering a row again replaces the old value instead of
// adding a second element.
void SetChildNumber(XmlElement row, std::string_view name, std::size_t number) {
    XmlElement child = row.Child(name);
    (child ? child : row.Append(name)).SetText(ToText(number));
}

// The card's skillCA must be set by now, as it is read here. ProduceCard and CloneCard both fill
// it in before they return.
void BindFirstCard(CardProperty& instance, Card& card) {
    instance.SetCard(card);
    instance.originalSkillID = card.skillCA->id;
}

}  // namespace

void CardFactory::Init() {
    HOT_PATCH(CardFactory, Init);
    FactoryBase::Init();
    RegMod(cardPropertyKind, "CardProperty", CardPropertyCA::recordClass);
    _cardPropertyCA = std::make_unique<CardPropertyCA>();
    _cardPropertyCA->mod = cardPropertyKind;
    _cardPropertyCA->id = cardPropertyId;
    _cardPropertyCA->idCN = "CardProperty";
    // GetMod can find this mod only because RegMod has registered it above under the same name.
    _cardPropertyCA->modVO = GetMod(cardPropertyKind);
    _cardPropertyCA->factory = this;
}

void CardFactory::RegProperties() {
    HOT_PATCH(CardFactory, RegProperties);
    FactoryBase::RegProperties();
    for (ModPropertyVO* column : GetMod("充能牌")->propertyList) {
        if (column->type == PropertyType::SysButton)
            column->SetOnEdit([this](XmlElement row) { CountChargeLink(row); });
    }
}

// The reserved id is answered before the table is asked, so a table row with that id would never
// be seen. Until Init has run, the answer for it is null.
CABase* CardFactory::GetCA(std::int32_t id, bool isRefresh) {
    return id == cardPropertyId ? _cardPropertyCA.get() : FactoryBase::GetCA(id, isRefresh);
}

// The cast of a null record is null too, so a missing skill and a skill of another kind end in the
// same exception.
const SkillActiveCA& CardFactory::GetActiveSkill(std::int32_t skillId) {
    const auto* skill = dynamic_cast<const SkillActiveCA*>(Peers().skillFactory->GetCA(skillId));
    if (skill == nullptr)
        throw ArgumentException(Format("skill {0} is not an active skill, so it has no card", skillId));
    return *skill;
}

Card& CardFactory::ProduceCard(const SkillActiveCA& skill, Unit* owner) {
    Card& card = ProduceReferenced<Card>(*this, skill.cardID.id, skill, "cardID");
    card.skillCA = &skill;
    card.owner = owner;
    return card;
}

Card& CardFactory::ProduceCard(std::int32_t skillId, Unit* owner) {
    return ProduceCard(GetActiveSkill(skillId), owner);
}

CardProperty& CardFactory::ProduceCardProperty(Card* card) {
    HOT_PATCH(CardFactory, ProduceCardProperty, card);
    CardProperty& instance = *Produce<CardProperty>(cardPropertyId);
    if (card != nullptr) BindFirstCard(instance, *card);
    return instance;
}

CardProperty& CardFactory::ProduceCardProperty(Card& card, TeamData& team) {
    HOT_PATCH(CardFactory, ProduceCardProperty, card, team);
    // Made without a card so that the team is set first. Passing the card here would bind it
    // before the instance has joined a team.
    CardProperty& instance = ProduceCardProperty(nullptr);
    instance.JoinTeam(team);
    BindFirstCard(instance, card);
    return instance;
}

// Produces a fresh card from the same record and carries the state over field by field, so a new
// field that copies need must be added here. The clone's cardProperty is not set here; binding the
// clone to an instance is left to the caller.
Card& CardFactory::CloneCard(const Card& card) {
    HOT_PATCH(CardFactory, CloneCard, card);
    Card& clone = *Produce<Card>(card.ca().id);
    clone.skillCA = card.skillCA;
    clone.owner = card.owner;
    clone.isShadowCard = card.isShadowCard;
    clone.target = card.target;
    clone.targetXSN = card.targetXSN;
    clone.targetZSN = card.targetZSN;
    clone.targetUniqueId = card.targetUniqueId;
    clone.CloneCardTag(card.TagList());
    clone.SetDestroyEffectId(card.temporaryDestroyEffectId());
    clone.temporaryViewDestroyDelay = card.temporaryViewDestroyDelay;
    clone.temporaryViewHideDelay = card.temporaryViewHideDelay;
    clone.RoleResPath = card.RoleResPath;
    return clone;
}

CardProperty& CardFactory::CloneCardProperty(CardProperty& iCardProperty) {
    HOT_PATCH(CardFactory, CloneCardProperty, iCardProperty);
    const Card* card = iCardProperty.card();
    // An instance that holds a card must also have a team, as teamData is dereferenced on that
    // branch. One without a card is cloned unbound.
    CardProperty& clone = card == nullptr ? ProduceCardProperty(nullptr)
                                          : ProduceCardProperty(CloneCard(*card), *iCardProperty.teamData());
    // Runs after the binding, so whatever it copies replaces what BindFirstCard has set.
    clone.Clone(iCardProperty);
    if (const Card* fake = iCardProperty.fakeCard()) clone.SetFakeCard(CloneCard(*fake));
    return clone;
}

void CardFactory::CountChargeLink(XmlElement element) {
    const auto nextInChain = [&](XmlElement row) {
        const FactoryOrder skillId(TryParse<std::int32_t>(row.Child("chargeSkillId").InnerText()).value_or(-1));
        FactoryBase* skills = skillId.id < 1 ? nullptr : skillId.factory();
        const auto* skill = skills == nullptr ? nullptr : FindCA<SkillActiveCA>(*skills, skillId.id);
        const FactoryData::Row* next = skill == nullptr ? nullptr : GetFactoryData()->dataDic.Find(skill->cardID.id);
        return next == nullptr ? XmlElement() : next->element;
    };
    std::vector<XmlElement> chain;
    // Ends at a row with no successor or at one already in the chain; without the second test, a
    // chain that loops back would never end.
    for (XmlElement row = element; row && std::ranges::find(chain, row) == chain.end(); row = nextInChain(row)) {
        chain.push_back(row);
    }
    for (std::size_t place = 0; place < chain.size(); ++place) {
        // A chain of 3 rows gets chargeTotal 2 throughout and currentCharge 0, 1 and 2. Counting
        // starts at the given row, so rows that lead to it are not touched.
        SetChildNumber(chain[place], "chargeTotal", chain.size() - 1);
        SetChildNumber(chain[place], "currentCharge", place);
    }
}

}  // namespace rail::battle
