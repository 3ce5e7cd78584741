#pragma once

#include "base/object/ref.h"

namespace rail {

class CBus;

// The link of a manager, factory or product to the bus. Using it before `Init` or after `Destroy` throws.
class BusLink {
public:
    void Connect();  // to the current bus
    void Disconnect() { _bus = nullptr; }

    CBus& operator*() const;
    CBus* operator->() const { return &**this; }
    explicit operator bool() const;

private:
    Ref<Object> _bus;
};

}  // namespace rail
