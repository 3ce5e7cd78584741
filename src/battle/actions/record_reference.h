#pragma once

#include <cstdint>
#include <string_view>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "data/framework/factory_base.h"

namespace rail::battle {

// Runs `use`, which follows the reference in `column` of `from`, and adds both names to an error that it throws.
template <class Use>
decltype(auto) WithReference(const CABase& from, std::string_view column, const Use& use) {
    try {
        return use();
    } catch (Exception& error) {
        error.AddPlace(Format("{0} {1}", from.DebugName(), column));
        throw;
    }
}

// The record that `column` of `from` refers to. Throws an error that names both when it is missing.
template <class Record>
const Record& GetReferenced(FactoryBase& factory, std::int32_t id, const CABase& from, std::string_view column) {
    return WithReference(from, column, [&]() -> const Record& { return factory.GetCA<Record>(id); });
}

// The same for a product of that record.
template <class T>
T& ProduceReferenced(FactoryBase& factory, std::int32_t id, const CABase& from, std::string_view column) {
    const auto& record = GetReferenced<CABase>(factory, id, from, column);
    Product* product = factory.Produce(id);
    if (auto* wanted = dynamic_cast<T*>(product)) return *wanted;
    if (product != nullptr) product->Recycle();
    throw InvalidCastException(
        Format("{0} {1}: {2} is of the wrong kind, {3}", from.DebugName(), column, record.DebugName(), record.mod));
}

}  // namespace rail::battle
