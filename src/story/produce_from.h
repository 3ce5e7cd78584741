#pragma once

#include <cstdint>
#include <string_view>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "data/framework/factory_base.h"

namespace rail::story {

// Throws for an unknown factory or id, and for a record whose product is of another class.
template <class T>
T& ProduceFrom(std::string_view factoryName, std::int32_t id) {
    T* product = CBus::Instance().GetFactory(factoryName)->Produce<T>(id);
    if (product == nullptr)
        throw InvalidCastException(Format("The record {0} of {1} makes a product of the wrong class", id, factoryName));
    return *product;
}

}  // namespace rail::story
