#pragma once

#include <cstdint>
#include <vector>

#include "base/containers/ordered_map.h"
#include "battle/units/property.h"
#include "data/framework/product.h"
#include "data/framework/record_list.h"
#include "engine/math/vector.h"

namespace rail {
class UnitActionHitBuffVO;
}

namespace rail::battle {

class Card;
class Unit;

// What all snapshots of one use of an action share: its custom values and skill parameters, clones of the cards, and
// the extra buffs of its hits. The last `RemoveQuote` recycles it.
class ActionData : public Product {
public:
    using NumType = PropertyUnit::NumType;

    void RecyclePrivate() override;

    void AddQuote(const Object& refOwner) { _holders.push_back(&refOwner); }  // a holder may be added more than once
    void RemoveQuote(const Object& refOwner);

    void SetValueSN(std::int64_t valueSN, AttributeName type, NumType numType, bool isCustom);
    void AddValueSN(std::int64_t valueSN, AttributeName type, NumType numType, bool isCustom);
    void SetCustomValueSN(std::int64_t valueSN, AttributeName tag) { SetValueSN(valueSN, tag, NumType::Number, true); }
    void AddCustomValueSN(std::int64_t valueSN, AttributeName tag) { AddValueSN(valueSN, tag, NumType::Number, true); }
    void AddPropertyType(AttributeName type, bool isCustom);  // resets the value to 0
    // Skill parameters are custom values. Null is allowed.
    void SetSkillParamSN(const Property::SkillParams* paramDic);
    void AddSkillParamSN(const Property::SkillParams* paramDic);
    void ClearSkillParamSN();  // "A" to "J", "T" and "L"
    void CloneCustomPropertyDic(const PropertyTable& tCustomPropertyDic) { _customPropertyDic = tCustomPropertyDic; }

    // Both store a clone in place of the previous one, and ignore null.
    void SetSourceCard(Card* tCard);
    void SetCard(Card* tCard);
    void SetCardViewPos(float x, float y, float z);  // for scripts: as the interface camera sees it
    void SetBuffExchange(Unit& owner);

    std::int64_t GetValueSN(AttributeName type, bool isCustom) const {
        const PropertyUnit* unit = (isCustom ? _customPropertyDic : _propertyDic).Find(type);
        return unit == nullptr ? 0 : unit->ReadValueSN();
    }
    const PropertyTable& customPropertyDic() const { return _customPropertyDic; }
    Card* sourceCard() const { return _sourceCard; }  // the card that was played
    std::int32_t GetExchangeBuffId(std::int32_t id) const;

    Card* card = nullptr;         // the card that the use aims at
    engine::Vector2 cardViewPos;  // where the played card was, as a point of the battlefield
    RecordList<UnitActionHitBuffVO> damageHitBuffList;
    std::vector<std::int32_t> tempDamageHitBuffList;
    std::vector<std::int32_t> tempHealHitBuffList;

private:
    PropertyUnit& FindOrAdd(AttributeName type, bool isCustom);

    std::vector<const Object*> _holders;
    PropertyTable _propertyDic;
    PropertyTable _customPropertyDic;
    Card* _sourceCard = nullptr;
    OrderedMap<std::int32_t, std::int32_t> _buffExchangeDic;
};

}  // namespace rail::battle
