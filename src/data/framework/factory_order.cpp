#include "data/framework/factory_order.h"
#include "data/framework/ca_base.h"

namespace rail {
String FactoryOrder::factoryName() const { return _factoryName; }
FactoryBase* FactoryOrder::factory() const { return nullptr; }
CABase* FactoryOrder::GetCA() const { return nullptr; }
}  // namespace rail
