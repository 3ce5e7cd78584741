#pragma once

#include "base/containers/ordered_map.h"
#include "battle/view/battle_infos.h"
#include "data/framework/factory_base.h"
#include "data/framework/product_use.h"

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

    // The configuration has no style for running totals, so hits make none; a script may register its own.
    void RegComboNum(const String& comboId, BattleInfoComboNumber& number);
    void RemoveComboNum(const String& comboId) override;  // lets it leave
    void UnregComboNum(const String& comboId) { _comboNumDic.Erase(comboId); }

private:
    template <class Record>
    FloatingInfo* Produce(std::int32_t id);

    Ref<FactoryBase> _battleInfoFactory;
    OrderedMap<String, ProductUse<BattleInfoComboNumber>> _comboNumDic;
};

}  // namespace rail::battle
