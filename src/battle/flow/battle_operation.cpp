/*
 * Puts operations back to their blank state and builds the XML records that new ones are produced
 * from. `Init` has to run before `Produce`, because it sets the `factoryID` that turns a small
 * index into a record id.
 */
#include "battle/flow/battle_operation.h"

#include "base/text/format.h"
#include "battle/cards/card_property.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/record_rows.h"
#include "data/manager/data_manager.h"
#include "records/tables.h"

namespace rail::battle {

void BattleOperation::InitParams() {
    Product::InitParams();
    battleFrame = cardIndex = cardUniqueId = getTeamCardIndex = teamNO = -1;
    cardTargetXSN = cardTargetZSN = 0;
    targetUniqueId = nullptr;
    isRefreshCard = false;
    pickedCard = {};
}

BattleOperationFactory::BattleOperationFactory() : FactoryBase(&tables::BattleOperationFactory) {}

void BattleOperationFactory::Init() {
    HOT_PATCH(BattleOperationFactory, Init);
    FactoryBase::Init();
    factoryID = _cbus->Get<DataManager>().GetStartID(alias);
    std::string rows;
    std::int32_t id = factoryID;
    // Ids follow the order of the table: if the start id were 5000, its first kind would get 5000
    // and the second 5001. Reordering the kinds therefore changes what `Produce(1)` makes.
    for (const KindRow& kind : tables::BattleOperationFactory.kinds) {
        rows += Format(R"(<item id="{0}" idCN="{1}"><mod>{1}</mod></item>)", id++, kind.name);
    }
    SetData(FactoryData::FromXml("<root>" + rows + "</root>", alias));
}

Product* BattleOperationFactory::Produce(std::int32_t id) { return FactoryBase::Produce(factoryID + id); }

// The cast isn't checked, so the first kind in the table has to be a `BattleOperation`.
BattleOperation& BattleOperationFactory::NewOperation() { return static_cast<BattleOperation&>(*Produce(0)); }

}  // namespace rail::battle
