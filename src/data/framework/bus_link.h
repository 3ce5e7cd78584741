#pragma once

#include "base/object/ref.h"

namespace rail {

class CBus;

// The bus as a manager, factory or product holds it between `Init` and `Destroy`. Any other use throws.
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
