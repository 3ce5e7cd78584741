#include "data/framework/factory_order.h"

#include "core/bus/cbus.h"
#include "data/framework/ca_base.h"
#include "data/framework/factory_base.h"
#include "data/manager/data_manager.h"

namespace rail {

String FactoryOrder::factoryName() const {
    return _factoryName.IsNull() ? CBus::Instance().Get<DataManager>("DataManager").GetFactoryNameById(id)
                                 : _factoryName;
}

FactoryBase* FactoryOrder::factory() const { return CBus::Instance().GetFactory(factoryName()); }

CABase* FactoryOrder::GetCA() const { return id < 1 ? nullptr : factory()->GetCA(id, false); }

}  // namespace rail
