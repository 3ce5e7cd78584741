/*
 * Keeps the bus as a plain Object reference, so the header needs only a forward declaration of
 * CBus; each dereference checks for null, then casts back.
 */
#include "data/framework/bus_link.h"

#include "base/error/exception.h"
#include "core/bus/cbus.h"

namespace rail {

void BusLink::Connect() { _bus = &CBus::Instance(); }

CBus& BusLink::operator*() const {
    Object* bus = _bus.Get();
    if (bus == nullptr) [[unlikely]] {
        throw NullReferenceException("a manager, factory or product is used before its Init or after its Destroy");
    }
    return static_cast<CBus&>(*bus);
}

BusLink::operator bool() const { return _bus != nullptr; }

}  // namespace rail
