#pragma once

#include <cstdint>
#include <typeinfo>

#include "base/text/string.h"

namespace rail {

class CABase;
class FactoryBase;

// A reference by id to a record of any factory. An id of 0 or less is a null reference.
class FactoryOrder {
public:
    FactoryOrder() = default;
    explicit FactoryOrder(std::int32_t recordId) : id(recordId) {}
    explicit FactoryOrder(const String& name) : _factoryName(name) {}
    // A copy doesn't take the cached record, because other threads may copy while the main thread is setting it.
    FactoryOrder(const FactoryOrder& other) : id(other.id), _factoryName(other._factoryName) {}
    FactoryOrder& operator=(const FactoryOrder& other) {
        id = other.id;
        SetFactoryName(other._factoryName);
        return *this;
    }

    std::int32_t id = -1;

    String factoryName() const;  // the name that was set, else derived from the id
    void SetFactoryName(const String& name) {
        _factoryName = name;
        _record = nullptr;
    }
    FactoryBase* factory() const;

    // Returns null for an id below 1. On the main thread the record is cached until tables are loaded again.
    CABase* GetCA() const;
    template <class T>
    T* GetCA() const {  // also null for a record of another class
        return dynamic_cast<T*>(GetCA());
    }
    template <class T>
    T& RequireCA() const {  // throws where `GetCA<T>` returns null
        T* record = GetCA<T>();
        if (record == nullptr) [[unlikely]]
            ThrowNotA(typeid(T));
        return *record;
    }

    static void ForgetRecords();  // drops every cached record; call it when an id may lead to another one

    friend bool operator==(const FactoryOrder& a, const FactoryOrder& b) { return a.id == b.id; }

private:
    [[noreturn]] void ThrowNotA(const std::type_info& wanted) const;

    mutable std::uint32_t _generation = 0;  // of the tables, when `_record` was found
    mutable CABase* _record = nullptr;
    String _factoryName;
};

}  // namespace rail
