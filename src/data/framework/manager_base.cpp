/*
 * Connects a service to the bus in `Init`; `Destroy` runs the virtual `Clear` first, so overrides
 * still have the connection.
 */
#include "data/framework/manager_base.h"

#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"

namespace rail {

void ManagerBase::Init() {
    HOT_PATCH(ManagerBase, Init);
    _cbus.Connect();
}

void ManagerBase::Clear() {
    HOT_PATCH(ManagerBase, Clear);
    OEF::Instance().Remove(*this);
}

void ManagerBase::Destroy() {
    HOT_PATCH(ManagerBase, Destroy);
    Clear();
    _cbus.Disconnect();
}

}  // namespace rail
