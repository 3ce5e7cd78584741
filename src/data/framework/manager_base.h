#pragma once

#include "base/object/make.h"
#include "base/object/object.h"
#include "base/text/string.h"
#include "data/framework/bus_link.h"
#include "records/enum_system.h"
#include "resources/loading/res_gc_key.h"

namespace rail {

class CBus;

// The base of the long-lived services that the component bus owns and holds by name. Made by `Make`.
class ManagerBase : public Object, public IResGCKey {
public:
    void SetUp() { Init(); }

    virtual void Init();          // once; subclasses call the base first
    virtual void InitParams() {}  // each time a scene starts, after every factory's: find peers, reset
    virtual void Clear();
    virtual void Destroy();

    String alias;  // the name it is registered under
    String name;
    Enum_System::OperationType changeSceneOperation = Enum_System::OperationType::None;

protected:
    BusLink _cbus;
};

}  // namespace rail
