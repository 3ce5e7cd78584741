#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "base/containers/ordered_map.h"
#include "base/object/object.h"
#include "base/text/string.h"
#include "battle/units/limited_layer.h"
#include "battle/units/property_table.h"

namespace rail {

class BattleConfigCA;
class SkillBaseCA;
class SkillParamFVO;

namespace battle {
class BuffSustainWithValue;
class Snapshot;
}  // namespace battle

struct AttributeChange {
    std::int64_t amount_SN;
    AttributeName type;
    Enum_Unit::AttributeNumType numType;
    bool isLimited = false;  // by the configuration
};

// The attributes of a unit, team, card or the weather, all as safe numbers.
class Property : public Object {
public:
    using NumType = PropertyUnit::NumType;
    using SkillParams = OrderedMap<String, std::int64_t>;  // by tag
    static constexpr std::int32_t generalSkillId = -1;     // has the parameters that all skills share

    // The configuration holds the limits of attributes; without one there are none.
    explicit Property(const BattleConfigCA* battleConfig = nullptr);
    ~Property() override;
    void Reset(const BattleConfigCA* battleConfig);  // as if newly constructed, but keeps its memory

    void InitParams();                      // resets for reuse
    void Clone(const Property& iProperty);  // copies attributes and skill levels

    // Base attributes (see `IsBaseAttribute`) have all four layers. The others have only Number and Multiplier, so
    // Percent changes go to Number.
    void SetAttributeBase(std::int64_t numSN, AttributeName type, NumType numType);
    // With `isUseAttrCtrl` the layer is clamped to the config's limits.
    void AddAttributeBase(std::int64_t numSN, AttributeName type, NumType numType, bool isUseAttrCtrl = false);
    // Adds a change that will end, such as a buff's, that many times, or takes it back if `times` is negative. `by` is
    // whose change it is.
    void ChangeAttribute(const AttributeChange& change, std::int32_t times, const Object& by);
    void SetPropertyMaxValueSN(std::int64_t val, AttributeName type);
    void SetPropertyMinValueSN(std::int64_t val, AttributeName type);
    // Scales a unit's stats for its level and restores its hit points.
    void SetPowerRate(std::int64_t atkRateSN, std::int64_t defRateSN, std::int64_t hpRateSN);

    std::int64_t GetValueSN(AttributeName type) const {  // 0 if never set
        const PropertyUnit* unit = _propertyDic.Find(type);
        return unit == nullptr ? 0 : unit->ReadValueSN();
    }
    bool ContainValueType(AttributeName type) const { return _propertyDic.Find(type) != nullptr; }
    const PropertyTable& propertyDic() const { return _propertyDic; }

    std::int64_t GetHpPercentSN() const;       // 0 if below one hit point
    std::int64_t GetBanHealPercentSN() const;  // the fraction of hit points that can't be healed
    std::int64_t GetLoseHP() const;
    std::int64_t GetSteakBarPercentSN() const;  // of the stagger bar; 0 without one
    std::int64_t GetMaxEnergySN() const;
    std::int64_t GetEnergyPercentSN() const;

    // Loads a skill's parameters from its record at the given level, once. Bonuses from talents and equipment are added
    // on top, by tag.
    void SetSkillParamSN(const SkillBaseCA& ca, std::int32_t skillLv);
    void AddSkillParamSN(const SkillBaseCA& ca, std::int32_t skillLv);
    void SetSkillParamSN(std::int32_t skillId, const String& tag, std::int64_t valueSN);
    void AddSkillParamSN(std::int32_t skillId, const String& tag, std::int64_t valueSN);
    // Loads the record at level 1 if needed. Returns null if the skill has no parameters.
    const SkillParams* GetSkillParam(std::int32_t skillId);
    std::int64_t GetSkillParam(std::int32_t skillId, std::string_view tag);
    void CloneSkillParams(const Property& iProperty);
    void ClearAllSkillParam();

    std::int32_t GetSkillLv(std::int32_t skillIndex) const;  // for skills 1 to 3; otherwise returns 1
    void SetSkillLv(std::int32_t skill1Lv, std::int32_t skill2Lv, std::int32_t skill3Lv);

    // The attributes as the owner's attacks copy them. Changes reach it only at the next `handleSnapshot`.
    battle::Snapshot& snapshot();
    void handleSnapshot();

    static bool IsBaseAttribute(AttributeName type);
    static bool IsMultiplier(AttributeName type);  // multiplies: adding 1.5 and then 2 gives 3
    // Whether adding to the attribute in this way multiplies it.
    static bool IsFactor(AttributeName type, NumType numType) {
        return numType == NumType::Multiplier || IsMultiplier(type);
    }

    // The twelve parameters of a skill's row.
    struct SkillRate {
        const char* tag;
        std::int64_t SkillParamFVO::*value_SN;
    };
    static std::span<const SkillRate> SkillRates();

    battle::BuffSustainWithValue* energyBuff = nullptr;  // the stagger bar that is shown
    String debugInfo;                                    // the owner, for messages

private:
    using StoreParam = void (Property::*)(std::int32_t skillId, const String& tag, std::int64_t valueSN);

    PropertyUnit& Take(AttributeName type);
    template <class Function>
    void Change(AttributeName type, const Function& change);
    void Add(const AttributeChange& change, const Object* by);
    void TakeBack(const AttributeChange& change, const Object& by);
    LimitedLayer::Bounds BoundsOf(AttributeName type, NumType layer) const;
    LimitedLayer* FindLimited(AttributeName type, NumType layer);
    bool IsSkillLoaded(std::int32_t skillId) const;
    void LoadSkillParams(const SkillBaseCA& ca, std::int32_t skillLv, StoreParam store);

    const BattleConfigCA* _battleConfig;
    PropertyTable _propertyDic;
    std::unique_ptr<battle::Snapshot> _snapshot;  // made on first use
    bool _isChanged = false;                      // since the snapshot was last updated
    std::vector<LimitedLayer> _limitedLayers;
    OrderedMap<std::int32_t, SkillParams> _skillParamDic;
    std::vector<std::int32_t> _skillParamsLoadList;  // skills whose records have been added
    std::int32_t _skillLvs[3] = {1, 1, 1};
};

}  // namespace rail
