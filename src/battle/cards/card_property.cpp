/*
 * Keeps one pooled card instance consistent from binding to recycling. It owns the card that holds
 * its rules, an optional disguise and a clone from before the last change, and recycles them along
 * with itself. Binding a card also settles the team and holds the owner; pricing, playing and
 * describing then combine that card with the instance's own offsets, level and buffs.
 * Announcements, buffs and plays can recycle the instance in the middle of a method, so several
 * methods test `isRecycled` again before they go on. The frame driver is joined when the first
 * buff stays and left when an update finds none.
 */
#include "battle/cards/card_property.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "base/text/format.h"
#include "battle/buffs/buff_roles.h"
#include "battle/cards/card.h"
#include "battle/cards/card_factory.h"
#include "battle/cards/card_notices.h"
#include "battle/cards/use_way.h"
#include "battle/levels/level_manager.h"
#include "battle/skills/skill_factory.h"
#include "battle/teams/team_data.h"
#include "battle/units/summon.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "records/card_buff_lock_cost_ca.h"
#include "records/card_ca.h"
#include "records/skill_active_ca.h"

namespace rail::battle {

using Enum_Cards::CardPropertyType;

namespace {

// A summon's cards belong to its summoner's team.
TeamData& TeamOfCard(const Card& card) {
    Unit* unit = card.owner;
    const Summon* summon = unit == nullptr ? nullptr : unit->AsSummon();
    // Goes up one step only. A summon without an owner falls back on its own team.
    if (summon != nullptr && summon->Owner() != nullptr) unit = summon->Owner();
    if (unit == nullptr || unit->teamData == nullptr) {
        throw InvalidOperationException(Format("card {0} has no owner on a team", card.ca().DebugName()));
    }
    return *unit->teamData;
}

// Each card serves only one instance, which recycles it.
void RequireFreeFor(const CardProperty& instance, const Card& card) {
    const auto fail = [&card](std::string_view problem) {
        throw InvalidOperationException(Format("card {0} {1}", card.ca().DebugName(), problem));
    };
    if (card.isRecycled) fail("has been recycled");
    const CardProperty* holder = card.cardProperty;
    if (holder == nullptr || holder == &instance) return;
    // The card's back pointer alone proves nothing, as its holder may have been bound to another
    // card since. The claim counts only if the holder still points back at the card.
    if (holder->card() == &card || holder->fakeCard() == &card) fail("belongs to another card instance");
}

}  // namespace

CardProperty::CardProperty() = default;
// The piles link cards through the cards themselves, so a destroyed one must be unlinked or its
// neighbours would point at freed memory.
CardProperty::~CardProperty() { CardPile::Remove(*this); }

void CardProperty::JoinTeam(TeamData& team) { _teamData = team; }

TeamData* CardProperty::teamData() const { return _teamData.Get(); }

void CardProperty::InitParams() {
    HOT_PATCH(CardProperty, InitParams);
    Product::InitParams();
    // The cast limits the reset to the public fields. The private pointers were already let go in
    // RecyclePrivate.
    static_cast<CardPropertyFields&>(*this) = {};
    _property.Reset(Peers().config);
}

void CardProperty::RecyclePrivate() {
    HOT_PATCH(CardProperty, RecyclePrivate);
    // Buffs go first, while the card, its owner and the team can still be reached from here.
    if (_buffSystem != nullptr) _buffSystem->Clear();
    CardPile::Remove(*this);
    // Clone copies `isLeaderCard`, so other instances can carry the flag too. The slot is emptied
    // only if it names this one, or recycling an old clone would take the live leader card out of
    // it.
    if (isLeaderCard && _teamData != nullptr && _teamData->cardSystem().leaderCard == this) {
        _teamData->cardSystem().leaderCard = nullptr;
    }
    // Each field is null before its object is recycled, so anything that comes back here meanwhile
    // finds no half-recycled card.
    if (_card != nullptr) std::exchange(_card, nullptr)->Recycle();
    if (_fakeCard != nullptr) std::exchange(_fakeCard, nullptr)->Recycle();
    if (_oldCardProperty != nullptr) std::exchange(_oldCardProperty, nullptr)->Recycle();
    // The owner is let go only after the cards that refer to it.
    HoldOwner(nullptr);
    _teamData = nullptr;
    state = CardViewState::Destroy;
    _isOEFAdded = false;
    Product::RecyclePrivate();
}

void CardProperty::SetCard(Card& card) {
    HOT_PATCH(CardProperty, SetCard, card);
    if (card.skillCA == nullptr) throw ArgumentException(Format("card {0} has no skill", card.ca().DebugName()));
    RequireFreeFor(*this, card);
    // A card without an owner ends here, because TeamOfCard throws for it, and the previous card
    // is still bound then. With an owner, a team that is already set stays, so JoinTeam takes
    // precedence over the owner's team.
    if (_teamData == nullptr || card.owner == nullptr) _teamData = &TeamOfCard(card);
    // Binding the same card again must not recycle it.
    if (_card != nullptr && _card != &card) _card->Recycle();
    _card = &card;
    card.cardProperty = this;
    HoldOwner(card.owner);
}

void CardProperty::HoldOwner(Unit* owner) {
    // One instance holds at most one reference, so setting the same owner twice must not count
    // twice.
    if (owner == _heldOwner) return;
    if (owner != nullptr) owner->AddRef(*this);
    if (Unit* previous = std::exchange(_heldOwner, owner)) previous->RemoveRef(*this);
}

void CardProperty::ReplaceCard(std::int32_t skillId, Unit& owner) {
    Card& next = Peers().cardFactory->ProduceCard(skillId, &owner);
    // The flag is read from the outgoing card, which SetCard recycles on the next line.
    next.isLeaderCard = BoundCard().isLeaderCard;
    SetCard(next);
}

void CardProperty::SetFakeCard(Card& card) {
    HOT_PATCH(CardProperty, SetFakeCard, card);
    RequireFreeFor(*this, card);
    if (_fakeCard != nullptr && _fakeCard != &card) _fakeCard->Recycle();
    _fakeCard = &card;
    card.cardProperty = this;
    if (_card == nullptr) return;
    // The real card takes on the tags and type of its disguise, while the owner goes the other
    // way, from the real card to the disguise. Without a real card the disguise is just stored.
    _card->AddTags(card.TagList());
    _card->SetCardType(card.cardType());
    card.owner = _card->owner;
}

void CardProperty::ChangeCard(std::int32_t skillId, Unit& owner, bool isDespelAll, bool isChangeOriginSkill) {
    HOT_PATCH(CardProperty, ChangeCard, skillId, owner, isDespelAll, isChangeOriginSkill);
    CardFactory::GetActiveSkill(skillId);  // a wrong id must throw before anything has changed
    if (isDespelAll) {
        DispelAll();
        // The flag stays set until a later change without a dispel, which announces the card as a
        // copy and clears it.
        isBeenDispeled = true;
    } else if (isBeenDispeled) {
        AnnounceCard(Events::CombineCard_CopyCard, *this);
        isBeenDispeled = false;
    }
    // Dispelling or the announcement may have recycled the instance, and then there is nothing
    // left to change.
    if (isRecycled) return;

    if (_oldCardProperty != nullptr) std::exchange(_oldCardProperty, nullptr)->Recycle();
    // The clone must be taken before ReplaceCard, which recycles the card that it describes. Only
    // one earlier state is kept, so the older clone went just before.
    CardProperty& before = Peers().cardFactory->CloneCardProperty(*this);
    ReplaceCard(skillId, owner);
    // Decides what AfterUsed turns the card back into. With an original skill 100 changed to 200,
    // a use brings back 100, but if this line ran the card stays 200.
    if (isChangeOriginSkill) originalSkillID = skillId;

    if (state == CardViewState::InHand) {
        AnnounceChangeInHand(before);
    } else if (isLeaderCard) {
        PostCardView(CardViewAction::ChangeLeaderCard, *this, -1, cardUniqueId);
    }
    // Listeners may have banished the card or changed it again.
    if (isRecycled || _oldCardProperty != nullptr) {
        before.Recycle();
    } else {
        _oldCardProperty = &before;
    }
    AnnounceCard(Events::GuildanceCondition_ChangeCard, *this);
}

// To listeners a change in the hand is one card arriving and another leaving.
void CardProperty::AnnounceChangeInHand(CardProperty& before) {
    PostCardView(CardViewAction::ChangeCardHand, *this, -1, cardUniqueId);
    AnnounceCard(Events::GetCardInHand_AnyWay, *this);
    // Listeners to the arrival may have recycled the instance, so `_card` is read only after that
    // test. ChangeCard keeps or recycles `before` only after this method, so it is still valid for
    // the last announcement.
    if (!isRecycled && _card->isDestroyAfterInHand) _card->Banished(true, _card->isTemporyDestroyAfterInHand);
    AnnounceCard(Events::LoseCardFromHand_AnyWay, before);
}

void CardProperty::Clone(CardProperty& tProperty) {
    // Fields that are not copied here, such as `lockCostSN` and `resortWeight`, keep the values of
    // this instance.
    HOT_PATCH(CardProperty, Clone, tProperty);
    _property.Clone(tProperty._property);
    handIndexLogical = tProperty.handIndexLogical;
    cardUniqueId = tProperty.cardUniqueId;
    state = tProperty.state;
    cardSource = tProperty.cardSource;
    isBeenDispeled = tProperty.isBeenDispeled;
    isLeaderCard = tProperty.isLeaderCard;
    // Moved rather than copied, so the effect is not played for both instances.
    appearEffectID = std::exchange(tProperty.appearEffectID, -1);
}

void CardProperty::GetCardUniqueId() {
    // Called for its exception alone: SetCard settles the team before it binds a card, so a bound
    // card means that `_teamData` is set.
    BoundCard();
    cardUniqueId = _teamData->cardSystem().GetHandCardUniqueId();
}

void CardProperty::SetCardLv(std::int32_t level) {
    _property.SetAttributeBase(SafeMath::IntToSafeNumber(level), CardPropertyType::SkillLv, NumType::Number);
}

void CardProperty::AddCostSN(std::int64_t costOffSetSN, bool isTemp) {
    HOT_PATCH(CardProperty, AddCostSN, costOffSetSN, isTemp);
    const CardPropertyType offset = isTemp ? CardPropertyType::TempCostOffset : CardPropertyType::CostOffset;
    // Offsets add up. With +2 lasting and -1 temporary the card costs 1 more until its next use,
    // and 2 more after it.
    _property.AddAttributeBase(costOffSetSN, offset, NumType::Number);
}

void CardProperty::Use(Unit* target, std::int64_t targetXSN, std::int64_t targetZSN, const String& targetUniqueId,
                       bool isHand) {
    // A recycled instance ignores the call, whereas one that was never bound throws.
    if (!isRecycled) BoundCard().Use(target, targetXSN, targetZSN, targetUniqueId, isHand);
}

void CardProperty::InHand() {
    HOT_PATCH(CardProperty, InHand);
    BoundCard().InHand();
    // The card's own InHand may already have recycled this instance.
    if (isRecycled || !_card->ca().isUseInHand) return;
    Unit& owner = *_card->owner;
    // A copy, because UseCard may recycle the card that holds the original.
    const String targetUniqueId = _card->targetUniqueId;
    if (owner.isAlive) _teamData->UseCard(*this, &owner, owner.x_SN, owner.z_SN, targetUniqueId, {.isAutoUse = true});
}

void CardProperty::AfterUsed() {
    HOT_PATCH(CardProperty, AfterUsed);
    if (isRecycled) return;
    // Changing back does not dispel and leaves `_property` as it is, so the buffs and the
    // temporary offset are removed separately below. The lasting offset stays.
    if (BoundCard().skillCA->id != originalSkillID) ChangeCard(originalSkillID, *_card->owner);
    if (_buffSystem != nullptr) Dispel();
    _property.SetAttributeBase(0, CardPropertyType::TempCostOffset, NumType::Number);
}

std::int64_t CardProperty::GetCostSN(bool isIgnoreLockCost, bool isIgnoreFakeCard) {
    HOT_PATCH(CardProperty, GetCostSN, isIgnoreLockCost, isIgnoreFakeCard);
    // Comes before any lock, so not even a cost lock puts a price on the leader card.
    if (isLeaderCard) return 0;
    Card& priced = isIgnoreFakeCard || _fakeCard == nullptr ? BoundCard() : *_fakeCard;
    std::int64_t costSN = _property.GetValueSN(CardPropertyType::CostOffset) + priced.Cost_SN() +
                          _property.GetValueSN(CardPropertyType::TempCostOffset);
    if (priced.owner != nullptr && priced.owner->isAlive) costSN += priced.owner->GetCostOffsetSN(priced);
    // The team's adjustment is given the sum so far, so it has to come after the other parts.
    if (state == CardViewState::InHand) costSN += _teamData->GetAdjustHandCost(*this, costSN);

    // A lock replaces the whole sum. `lockCostSN` goes before lock buffs, and 0 is a real lock,
    // since only negative values mean none. The clamp below applies to locks too.
    if (isIgnoreLockCost && lockCostSN >= 0) {
        costSN = lockCostSN;
    } else if (isIgnoreLockCost && _buffSystem != nullptr) {
        const auto* lock = _buffSystem->GetSpecialLink<SpecialEffect::LockCardCost>().WithEnded().NewestFirst().first();
        if (lock != nullptr) costSN = lock->ca().lockCost_SN;
    }
    return std::clamp(costSN, Card::costMin_SN, Card::costMax_SN);
}

bool CardProperty::IsEnoughCost() {
    const std::int64_t costSN = PriceSN();
    // The leader card passes whatever the team has left. For others the real card's price counts,
    // even under a disguise.
    return isLeaderCard || _teamData->Cost_SN() >= costSN;
}

bool CardProperty::IsPlayable() {
    // The null test must come first, because pricing an unbound card throws.
    return _card != nullptr && IsEnoughCost() && _card->IsReady() && _card->IsCanBeUsed();
}

const String& CardProperty::GetCardName() const { return BoundCard().ca().name; }

std::int32_t CardProperty::GetCardLv() const {
    return SafeMath::SafeNumberToInt(_property.GetValueSN(CardPropertyType::SkillLv));
}

std::string CardProperty::GetCardDes() const {
    const Card& real = BoundCard();
    // On a copy: a skill's parameters are loaded only once, and reading a description must not change the battle.
    Property preview;
    preview.CloneSkillParams(real.SkillParamSource());
    preview.SetSkillParamSN(*real.skillCA, GetCardLv());
    const Card& shown = _fakeCard == nullptr ? real : *_fakeCard;
    // The wording is that of the disguise, but the parameters filled into it are the real card's,
    // at this instance's level.
    return Peers().skillFactory->GetSkillDes(shown.skillCA->id, preview);
}

String CardProperty::CardSourceName() const {
    // Neither marker is an enumerator, so both are handled before the lookup by name.
    if (cardSource == notMoved) return "";
    return cardSource == discarded ? "state" : Named<CardViewState>(cardSource).Text();
}

BuffSystem& CardProperty::buffSystem() {
    if (_buffSystem == nullptr) _buffSystem = std::make_unique<BuffSystem>(*this);
    return *_buffSystem;
}

// The owner needs no test, since SetCard refuses a card without one.
std::int32_t CardProperty::GetTeamNO() const { return _card == nullptr ? -1 : _card->owner->GetTeamNO(); }

bool CardProperty::IsForViews(BuffBase& buff) {
    constexpr SpecialEffect kinds[] = {SpecialEffect::CardViewBanUse, SpecialEffect::CardViewBanDrag,
                                       SpecialEffect::CardViewBanDescription, SpecialEffect::LockCardCost};
    const BuffSustain* lasting = buff.AsSustain();
    return lasting != nullptr && std::ranges::find(kinds, lasting->effectType()) != std::end(kinds);
}

std::int32_t CardProperty::ReceiveBuff(BuffBase& buff) {
    const bool isRefused = isViewCopy && !IsForViews(buff);
    if (isRefused) buff.ReportMistake("a card's view carries only bans and cost locks");
    if (isRefused || isRecycled) {  // or the buff would turn up on the next card that this object becomes
        // The buff is consumed here either way: the caller must not use it after `stop`.
        buff.Recycle();
        return branch::stop;
    }
    const std::int32_t code = buffSystem().AddBuff(buff);
    // Adding the buff may have recycled the card or left no buff behind, so both are tested again.
    // The flag keeps a second buff from registering the instance twice.
    if (!_isOEFAdded && !isRecycled && HasBuffs()) {
        _isOEFAdded = true;
        OEF::Instance().Add(*this, {"UpdateBuff", [this] { UpdateBuff(); }});
    }
    return code;
}

void CardProperty::UpdateBuff() {
    // Buffs stand still during a skipped step or after the game, but the instance stays
    // registered.
    if (Peers().levels->IsGameOver() || Peers().control->IsStepSkipped()) return;
    buffSystem().UpdateBuff();
    // If the update recycled the card, RecyclePrivate has cleared the flag and this is skipped.
    if (_isOEFAdded && !HasBuffs()) {
        _isOEFAdded = false;
        OEF::Instance().Remove(*this);
    }
}

bool CardProperty::HasBuffs() const {
    // Needs an existing buff system. Both callers have gone through buffSystem(), which makes one.
    // Buffs that cannot be dispelled sit in a link of their own and count as well.
    return !_buffSystem->GetBuffLink().WithEnded().empty() ||
           !_buffSystem->GetCannotBeDispelledBuffLink().WithEnded().empty();
}

Card& CardProperty::BoundCard() const {
    if (_card == nullptr) throw InvalidOperationException("the card instance has no card: it is unbound or recycled");
    return *_card;
}

}  // namespace rail::battle
