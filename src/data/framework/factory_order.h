#pragma once

#include <cstdint>

#include "base/text/string.h"

namespace rail {

class CABase;
class FactoryBase;

// A record's reference to a record of any factory, by id. Ids of 0 and below refer to none.
class FactoryOrder {
public:
    FactoryOrder() = default;
    explicit FactoryOrder(std::int32_t recordId) : id(recordId) {}
    explicit FactoryOrder(const String& name) : _factoryName(name) {}

    std::int32_t id = -1;

    String factoryName() const;  // the one that was set, else that of the id's head
    void SetFactoryName(const String& name) { _factoryName = name; }
    FactoryBase* factory() const;

    CABase* GetCA() const;  // null when the id refers to none
    template <class T>
    T* GetCA() const {  // null also for a record of another class
        return dynamic_cast<T*>(GetCA());
    }

    friend bool operator==(const FactoryOrder& a, const FactoryOrder& b) { return a.id == b.id; }

private:
    String _factoryName;
};

}  // namespace rail
