#pragma once

#include <cstdint>

#include "data/framework/factory_base.h"

// For callers that carry on without a record, where `FactoryBase::GetCA` would throw.
namespace rail {

inline bool HasRow(FactoryBase& factory, std::int32_t id) {
    const Shared<FactoryData>& data = factory.GetFactoryData();
    return data != nullptr && data->dataDic.Find(id) != nullptr;
}

// Null also for a record of another class.
template <class T>
T* FindCA(FactoryBase& factory, std::int32_t id) {
    return HasRow(factory, id) ? dynamic_cast<T*>(factory.GetCA(id)) : nullptr;
}

}  // namespace rail
