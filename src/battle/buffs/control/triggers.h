#pragma once

// Event triggers: lasting buffs that listen to one battle event and then add their record's buff to their own carrier.
// A kind that only names its event is one line:
//
//     class BuffTriggerFightEnd : public EventTrigger<BuffTriggerFightEndCA, Events::BattleStatus_BattleEnd> {};
//
// Any other overrides `AddListener`, calls `Listen` there, and ends its handler in `AddBuff()`.

#include <cstdint>

#include "battle/buffs/buff_kind.h"
#include "battle/buffs/listening.h"
#include "records/buff_trigger_base_ca.h"
#include "records/buff_trigger_card_base_ca.h"

namespace rail {
class ClassRegistry;
}

namespace rail::battle {

// Limits how often a trigger fires and how often it refreshes its snapshot.
class TriggerClock {
public:
    void Update() { _cooldown -= _cooldown > 0; }
    bool StartCooldown(std::int32_t frames);  // returns false, and does nothing, while one is running
    // Copies the unit's attributes and skill parameters, at most once a step. Does nothing for null.
    void RefreshSnapshot(Snapshot& snapshot, Unit* source);

private:
    std::int32_t _cooldown = 0;  // updates left
    std::int32_t _lastRefreshFrame = -1;
};

// A sum that reports when it reaches a threshold, and then keeps only the remainder.
class TriggerSum {
public:
    // The threshold is the snapshot's custom value `targetTag`, or `targetSN` when the tag is empty.
    bool Reaches(std::int64_t amount_SN, const Snapshot& snapshot, const String& targetTag, std::int64_t targetSN);

private:
    std::int64_t _sum_SN = 0;
};

class BuffTriggerBase : public Listening<WithState<TriggerClock, ProductOf<BuffTriggerBaseCA, BuffSustain>>> {
public:
    std::int32_t OnStart(BuffCarrier& target) override;
    void Update() override;
    // Fires the trigger. An event that arrives during the cooldown is dropped.
    void AddBuff();

protected:
    virtual void AddListener() = 0;  // the listeners are removed when the buff ends
};

template <class Record, const EventOf<>& event>
class EventTrigger : public ProductOf<Record, BuffTriggerBase> {
    void AddListener() override { this->Listen(event, &BuffTriggerBase::AddBuff); }
};

// A trigger that hands the event's card to its buff, as the snapshot's target card. See card_triggers.cpp.
class BuffTriggerCardBase : public ProductOf<BuffTriggerCardBaseCA, BuffTriggerBase> {
public:
    virtual void ListenerCallBack(CardProperty* cardProperty) { SetCard(*cardProperty); }

protected:
    void SetCard(CardProperty& cardProperty);  // stores the card, then fires
    // Writes the card into the snapshot. Returns whether the trigger may fire for it.
    bool StoreCard(Card* card, bool takesActionData);
};

template <class Record, const EventOf<CardProperty*>& event>
class CardTrigger : public ProductOf<Record, BuffTriggerCardBase> {
    void AddListener() override { this->Listen(event, &BuffTriggerCardBase::ListenerCallBack); }
};

void DescribeTriggers(ClassRegistry& classes);  // before the others: it has their base
void DescribeCardTriggers(ClassRegistry& classes);
void DescribeUnitTriggers(ClassRegistry& classes);
void DescribeDamageTrigger(ClassRegistry& classes);

}  // namespace rail::battle
