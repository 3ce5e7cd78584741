#include "data/framework/manager_base.h"

#include "core/bus/cbus.h"
#include "core/frame/oef.h"

namespace rail {

void ManagerBase::Init() { _cbus = &CBus::Instance(); }

void ManagerBase::Clear() { OEF::Instance().Remove(*this); }

void ManagerBase::Destroy() {
    Clear();
    _cbus = nullptr;
}

}  // namespace rail
