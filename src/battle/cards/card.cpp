/*
 * Carries a battle card through its pooled life: InitParams resets it for a new use,
 * RecyclePrivate lets go of what that use held, and Destroy also ends its AI actions. Those
 * actions outlive recycling and are rebuilt only when the AI core's replacement revision differs
 * from the one they were built for. Cost, readiness and usability are worked out on each call from
 * the record, the owner and the card property, and the last two may be missing.
 */
#include "battle/cards/card.h"

#include <algorithm>

#include "battle/buffs/buff_system.h"
#include "battle/card_ai/card_ai_actions.h"
#include "battle/card_ai/card_ai_condition.h"
#include "battle/card_ai/card_ai_core.h"
#include "battle/cards/card_notices.h"
#include "battle/cards/card_targeting.h"
#include "battle/control/card_controller.h"
#include "battle/teams/team_data.h"
#include "battle/units/unit.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "data/framework/factory_base.h"
#include "records/battle_config_ca.h"
#include "records/card_ai_action_fvo.h"
#include "records/card_ca.h"
#include "records/card_tag_fvo.h"
#include "records/tag_ca.h"

namespace rail::battle {

// Keeps a pointer to the record entry, which must outlive the tag. SetTagList tells tags apart by
// this pointer.
CardTag::CardTag(const CardTagFVO& from) : tagId{from.tagId.id}, entry(&from) {}

void Card::AIActionUnit::Destroy() {
    // The condition is optional, but BuildAIActionList gives every unit an action.
    if (condition != nullptr) condition->Recycle();
    action->Recycle();
}

Card::Card() = default;
Card::~Card() = default;

void Card::Init() {
    HOT_PATCH(Card, Init);
    Product::Init();
    RequireBattle(ca());
    _targeting = std::make_unique<const CardTargeting>(ReadTargeting());
}

void Card::InitParams() {
    HOT_PATCH(Card, InitParams);
    Product::InitParams();
    // Puts the whole CardFields part back to its defaults at once, so whatever is filled from the
    // record has to come after it. Members outside that part are reset one by one below.
    static_cast<CardFields&>(*this) = {};
    RoleResPath = ca().roleImgPath;
    _cardType = ca().cardType;
    _tagList.assign(ca().tagList.begin(), ca().tagList.end());
    _temporaryDestroyEffectId = -1;
    _targetList.clear();
    ForgetAction();
    if (Peers().setting->isUseCardAI) BuildAIActionList();
}

void Card::RecyclePrivate() {
    HOT_PATCH(Card, RecyclePrivate);
    // The AI core is reached through the card property and hears of the recycling first, while the
    // card's targets and tags are still in place.
    const TeamData* team = cardProperty == nullptr ? nullptr : cardProperty->teamData();
    if (team != nullptr && team->cardAICore() != nullptr) team->cardAICore()->OnCardRecycled(*this);
    ForgetAction();
    target = nullptr;
    _targetList.clear();
    _tagList.clear();
    ReleasePictures();
    Product::RecyclePrivate();
}

void Card::Destroy() {
    HOT_PATCH(Card, Destroy);
    Product::Destroy();
    // Recycling leaves the AI actions for the next use, so they have to be given back here.
    ClearAIActionList();
}

// A pooled card keeps its list unless the AI's replacement actions have changed meanwhile.
void Card::BuildAIActionList() {
    const CardAICore* core = Peers().control->playerCardAICore;
    // Without a core the revision counts as 0, the same as for a core whose replacements never
    // changed, so a list built in one case also serves the other.
    const std::int32_t revision = core == nullptr ? 0 : core->replaceRevision();
    if (revision == _aiRevision) {
        // Only the action's running weight starts again; the unit's own weight, by which the list
        // is sorted, stays.
        for (AIActionUnit& unit : aiActionList) unit.action->weight = 0;
        return;
    }
    ClearAIActionList();

    const auto add = [&](std::int32_t weight, std::int32_t conditionId, std::int32_t actionId) {
        const AIActionUnit unit{weight, CardAICondition::ProduceIfSet(conditionId),
                                &CardAIActionBase::Produce(actionId)};
        unit.action->card = this;
        // Keeps the list in ascending order of weight, with equal weights in the order they were
        // added: adding 5, 3, 5 gives 3, 5, 5 with the newer 5 last.
        aiActionList.insert(std::ranges::upper_bound(aiActionList, weight, {}, &AIActionUnit::weight), unit);
        // The copy holds the same pointers as the listed unit, so values set through it reach the
        // listed condition and action.
        return unit;
    };
    // An entry for this card shuts out the record's own actions, even if all its replacements are
    // skipped below for lack of an action id.
    if (const auto* replacements = core == nullptr ? nullptr : core->replaceCardAction().Find(ca().id)) {
        for (const CardAICore::ReplaceActionUnit& entry : *replacements) {
            if (entry.actionId < 1) continue;
            const AIActionUnit unit = add(entry.weight, entry.conditionId, entry.actionId);
            if (unit.condition != nullptr) unit.condition->SetValue(entry.param);
            unit.action->value = entry.param;
        }
    } else {
        for (const CardAIActionFVO& entry : ca().cardAIActionList) {
            if (entry.actionId.id > 0) add(entry.weight, entry.conditionId.id, entry.actionId.id);
        }
    }
    const std::int32_t defaultActionId = Peers().config->defaultUseCardActionId.id;
    // A card left with no action gets the configured default, with weight 1 and no condition. If
    // no default is configured, the list stays empty.
    if (aiActionList.empty() && defaultActionId > 0) add(1, 0, defaultActionId);
    _aiRevision = revision;
}

void Card::ClearAIActionList() {
    for (AIActionUnit& unit : aiActionList) unit.Destroy();
    aiActionList.clear();
    // Differs from the 0 of unchanged replacements, so the next build doesn't mistake the emptied
    // list for a finished one.
    _aiRevision = -1;
}

void Card::SetOwner(Unit& unit) {
    owner = &unit;
    // A property that holds another card by now is left alone, so changing the owner doesn't put
    // this card back into it.
    if (cardProperty != nullptr && cardProperty->card() == this) cardProperty->SetCard(*this);
}

void Card::SetTagList(std::span<const CardTag> tags, bool isAdd) {
    HOT_PATCH(Card, SetTagList, tags, isAdd);
    const CardTags changes(tags.begin(), tags.end());  // `tags` may be the card's own
    const std::size_t countBefore = _tagList.size();
    for (const CardTag& tag : changes) {
        // Adding a tag that is already held, or removing one that isn't, does nothing.
        const auto held = std::ranges::find(_tagList, tag.entry, &CardTag::entry);
        if (isAdd && held == _tagList.end()) _tagList.push_back(tag);
        if (!isAdd && held != _tagList.end()) _tagList.erase(held);
    }
    // One call either only adds or only removes, so any change shows in the count. However many
    // tags change, one notice is posted.
    if (_tagList.size() != countBefore && cardProperty != nullptr) {
        PostCardView(CardViewAction::SyncCardTag, *cardProperty, -1, cardProperty->cardUniqueId);
    }
}

void Card::SetTagList(const RecordList<CardTagFVO>& fvo, bool isAdd) {
    SetTagList(CardTags(fvo.begin(), fvo.end()), isAdd);
}

std::int64_t Card::Cost_SN() const {
    const TeamData* team = cardProperty == nullptr ? nullptr : cardProperty->teamData();
    const std::int64_t adjustment = team == nullptr ? 0 : team->GetAdjustCost(ca().id);
    // The minimum applies only to an adjusted cost. A cost of 300 adjusted by -500 gives -200,
    // which is raised to `costMin_SN` if that is higher; with no adjustment the record's cost
    // stands as it is.
    return adjustment == 0 ? ca().cost_SN : std::max(ca().cost_SN + adjustment, costMin_SN);
}

bool Card::IsReady() const {
    HOT_PATCH(Card, IsReady);
    if (isRecycled || owner == nullptr) return false;
    // For a leader card the team's card system alone decides, so the checks of colour, life and
    // cooldown below don't apply to it.
    if (cardProperty != nullptr && cardProperty->isLeaderCard) {
        return cardProperty->teamData()->cardSystem().isLeaderCardEnable();
    }
    if (ca().color == Enum_Cards::Color::Black || !owner->isAlive) return false;
    if (ca().isNoCD) return true;
    const auto* controller = dynamic_cast<const CardController*>(owner->controller);
    // An owner with no controller, or with one that isn't a CardController, has no cooldown to
    // wait for.
    return controller == nullptr || !controller->IsCardCDing();
}

bool Card::IsCanBeUsed() const {
    HOT_PATCH(Card, IsCanBeUsed);
    if (isMixMaterial || ca().color == Enum_Cards::Color::Black) return false;
    // The ban can lie on the card or on its owner, and either is enough. Cooldown plays no part
    // here; that is for IsReady.
    const BuffSystem* own = cardProperty == nullptr ? nullptr : cardProperty->FindBuffSystem();
    if (own != nullptr && own->Has(SpecialEffect::CardViewBanDrag)) return false;
    return owner == nullptr || !owner->buffSystem().Has(SpecialEffect::CardViewBanDrag);
}

OrderedMap<String, String> Card::GetTagDetail() const {
    OrderedMap<String, String> details;
    for (const CardTag& tag : _tagList) {
        const auto* record = tag.entry->tagId.GetCA<TagCA>();
        // Keyed by the displayed name, so tags that share a name share one entry.
        if (record != nullptr && record->isShowDetail) details.Set(record->tagNameRichText, record->detail);
    }
    return details;
}

std::int32_t Card::GetDestroyEffectId() const {
    // InitParams sets the temporary id to -1, so an override lasts for one use of the card. An id
    // of 0 also falls back to the record.
    return _temporaryDestroyEffectId > 0 ? _temporaryDestroyEffectId : ca().destroyEffectId.id;
}

}  // namespace rail::battle
