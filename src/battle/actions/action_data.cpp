/*
 * Stores the values, card clones and buff substitutions that belong to one use of an action.
 * Values live in two tables, and an isCustom flag picks between them on each access; writes go
 * through FindOrAdd, so a missing name is created on first use. The object owns its two card
 * clones and replaces or recycles them itself. Its life ends when RemoveQuote finds no holder left
 * and calls Recycle, and RecyclePrivate then empties it for the next use.
 */
#include "battle/actions/action_data.h"

#include <algorithm>
#include <utility>

#include "battle/buffs/buff_roles.h"
#include "battle/cards/card.h"
#include "battle/cards/card_factory.h"
#include "battle/cards/card_property.h"
#include "battle/events.h"
#include "battle/flow/battle_peers.h"
#include "battle/units/unit.h"
#include "battle/view/screen_points.h"
#include "core/bus/cbus.h"
#include "core/events/event_manager.h"
#include "core/hotpatch/hot_patch.h"
#include "records/buff_exchange_invalid_buff_ca.h"
#include "records/unit_action_hit_buff_vo.h"

namespace rail::battle {

namespace {

// The caller's pointer is set to null before anything is recycled, so a second call finds nothing
// to do. The property goes first because it is reached through the card.
void RecycleCardClone(Card*& clone) {
    Card* card = std::exchange(clone, nullptr);
    if (card == nullptr || CBus::Instance().IsClearing) return;  // then it goes with the scene's pools
    if (card->cardProperty != nullptr) card->cardProperty->Recycle();
    card->Recycle();
}

// Clones first, as `original` may be the very clone that is replaced.
void ReplaceCardClone(Card*& clone, Card* original) {
    // A card without a property is treated like null: the previous clone stays.
    if (original == nullptr || original->cardProperty == nullptr) return;
    Card* fresh = Peers().cardFactory->CloneCardProperty(*original->cardProperty).card();
    RecycleCardClone(clone);
    clone = fresh;
}

}  // namespace

void ActionData::RecyclePrivate() {
    HOT_PATCH(ActionData, RecyclePrivate);
    _propertyDic.Clear();
    _customPropertyDic.Clear();
    _holders.clear();
    // Asks for listeners first, because `uniqueId` builds a string.
    EventManager* events = Peers().events;
    if (_sourceCard != nullptr && events != nullptr && events->HasListener(Events::Record_CardDamageOver.id)) {
        events->Broadcast(Events::Record_CardDamageOver, uniqueId());
    }
    RecycleCardClone(card);
    // This sets _sourceCard to null, so the broadcast above, which depends on it, has to come
    // earlier.
    RecycleCardClone(_sourceCard);
    _buffExchangeDic.Clear();
    damageHitBuffList = {};
    tempDamageHitBuffList.clear();
    tempHealHitBuffList.clear();
    cardViewPos = {};
    Product::RecyclePrivate();
}

void ActionData::RemoveQuote(const Object& refOwner) {
    HOT_PATCH(ActionData, RemoveQuote, refOwner);
    // Removes one entry per call, compared by address. With holders A, A and B, removing A leaves
    // A and B, so each AddQuote needs its own RemoveQuote.
    const auto held = std::ranges::find(_holders, &refOwner);
    if (held != _holders.end()) _holders.erase(held);
    if (_holders.empty()) Recycle();
}

void ActionData::SetValueSN(std::int64_t valueSN, AttributeName type, NumType numType, bool isCustom) {
    FindOrAdd(type, isCustom).SetValue(valueSN, numType);
}

void ActionData::AddValueSN(std::int64_t valueSN, AttributeName type, NumType numType, bool isCustom) {
    FindOrAdd(type, isCustom).AddValue(valueSN, numType);
}

void ActionData::AddPropertyType(AttributeName type, bool isCustom) { FindOrAdd(type, isCustom) = PropertyUnit(type); }

// Returns a reference into the table, which the callers here use at once.
PropertyUnit& ActionData::FindOrAdd(AttributeName type, bool isCustom) {
    PropertyTable& table = isCustom ? _customPropertyDic : _propertyDic;
    PropertyUnit* found = table.Find(type);
    return found != nullptr ? *found : table.Set(PropertyUnit(type));
}

void ActionData::SetSkillParamSN(const Property::SkillParams* paramDic) {
    if (paramDic == nullptr) return;
    // Names that paramDic doesn't contain keep their earlier values. Call ClearSkillParamSN first
    // if they must not carry over.
    for (const auto& [name, valueSN] : *paramDic) SetCustomValueSN(valueSN, name);
}

void ActionData::AddSkillParamSN(const Property::SkillParams* paramDic) {
    if (paramDic == nullptr) return;
    for (const auto& [name, valueSN] : *paramDic) AddCustomValueSN(valueSN, name);
}

void ActionData::ClearSkillParamSN() {
    HOT_PATCH(ActionData, ClearSkillParamSN);
    static const AttributeName names[] = {"A", "B", "C", "D", "E", "F", "G", "H", "I", "J", "T", "L"};
    // Custom values with other names stay, and so does the whole of _propertyDic.
    for (const AttributeName name : names) _customPropertyDic.Remove(name);
}

void ActionData::SetSourceCard(Card* tCard) {
    HOT_PATCH(ActionData, SetSourceCard, tCard);
    ReplaceCardClone(_sourceCard, tCard);
}

void ActionData::SetCard(Card* tCard) {
    HOT_PATCH(ActionData, SetCard, tCard);
    ReplaceCardClone(card, tCard);
}

void ActionData::SetCardViewPos(float x, float y, float z) {
    HOT_PATCH(ActionData, SetCardViewPos, x, y, z);
    // If the point can't be converted, cardViewPos keeps its previous value.
    if (const auto point = InterfaceToBattlefield({x, y, z})) cardViewPos = {point->x, point->y};
}

void ActionData::SetBuffExchange(Unit& owner) {
    HOT_PATCH(ActionData, SetBuffExchange, owner);
    _buffExchangeDic.Clear();
    // Of two buffs that replace the same one the older wins.
    for (const auto& buff :
         owner.buffSystem().GetSpecialLink<SpecialEffect::ExchangeInvalidBuff>().WithEnded().NewestFirst()) {
        // Later assignments overwrite earlier ones. If the newest buff maps 5 to 9 and an older
        // one maps 5 to 7, the entry ends as 7.
        _buffExchangeDic[buff.ca().aimBuffId.id] = buff.ca().changeBuffId.id;
    }
}

// Substitutes one step only: with 5 to 7 and 7 to 8 stored, 5 gives 7. An id without an entry
// comes back unchanged.
std::int32_t ActionData::GetExchangeBuffId(std::int32_t id) const {
    const std::int32_t* substitute = _buffExchangeDic.Find(id);
    return substitute == nullptr ? id : *substitute;
}

}  // namespace rail::battle
