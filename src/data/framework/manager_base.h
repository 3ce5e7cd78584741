#pragma once

#include "base/object/make.h"
#include "base/object/object.h"
#include "base/text/string.h"
#include "data/framework/bus_link.h"
#include "records/enum_system.h"
#include "resources/loading/res_gc_key.h"

namespace rail {

class CBus;

// The base of long-lived services, which the bus owns and looks up by name. Create one with `Make`.
class ManagerBase : public Object, public IResGCKey {
public:
    void SetUp() { Init(); }

    virtual void Init();          // called once; overrides call the base first
    virtual void InitParams() {}  // called at each scene start, after the factories': find peers, reset state
    virtual void Clear();
    virtual void Destroy();

    String alias;  // the name it is registered under
    String name;
    Enum_System::OperationType changeSceneOperation = Enum_System::OperationType::None;

protected:
    BusLink _cbus;
};

}  // namespace rail
