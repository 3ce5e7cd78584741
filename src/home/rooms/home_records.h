/*
 * Looks up a typed record by the name of its table and its id, with one function for ids that must
 * exist and one for those that may not.
 */
#pragma once

#include <cstdint>
#include <string_view>

#include "core/bus/cbus.h"
#include "data/framework/factory_base.h"
#include "data/manager/factory_data.h"

namespace rail::home {

// Throws if the table lacks the id.
template <class Record>
Record& GetRecord(std::string_view factoryName, std::int32_t id) {
    return CBus::Instance().GetFactory(factoryName)->GetCA<Record>(id);
}

template <class Record>
Record* FindRecord(std::string_view factoryName, std::int32_t id) {
    // Asking for the id first avoids the throw; a record of another type also gives null.
    FactoryBase& table = *CBus::Instance().GetFactory(factoryName);
    return table.GetFactoryData()->dataDic.Contains(id) ? dynamic_cast<Record*>(table.GetCA(id)) : nullptr;
}

}  // namespace rail::home
