#pragma once

#include <optional>

#include "base/containers/ordered_map.h"
#include "battle/view/battle_infos.h"
#include "battle/view/info/recent_places.h"
#include "data/framework/factory_base.h"
#include "data/framework/product_use.h"

namespace rail::engine {
class Transform;
}

namespace rail::battle {

class BattleInfoComboNumber;

// Chooses the style of each floating number from the battle configuration. The caller writes its digits and places it.
class BattleInfoManager final : public BattleInfos {
public:
    void InitParams() override;
    void Clear() override;

    FloatingInfo* CreateText(std::int32_t type) override;
    FloatingInfo* CreateNumber(const NumberStyle& style) override;
    FloatingInfo* CreateNumber(std::int32_t id) override;

    void AddComboNum(const String& comboId, DamageType dmgType, std::int64_t num_SN, const Unit& target) override;
    void RemoveComboNum(const String& comboId) override;  // it rises and disappears
    void UnregComboNum(const String& comboId) { _comboNumDic.Erase(comboId); }
    BattleInfoComboNumber* CreateComboNumber(DamageType dmgType);  // null if the table has no style for it

    RecentPlaces places;

private:
    template <class Record>
    FloatingInfo* Produce(std::int32_t id, engine::Transform& area);
    std::int32_t FindComboStyle() const;

    Ref<FactoryBase> _battleInfoFactory;
    OrderedMap<String, ProductUse<BattleInfoComboNumber>> _comboNumDic;
    std::optional<std::int32_t> _comboStyleId;  // once it was looked for
};

}  // namespace rail::battle
