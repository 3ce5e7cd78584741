#pragma once

#include "data/framework/factory_base.h"

namespace rail::battle {

// Stands in for a factory of views or effects in a battle that shows nothing. Its records can still be read.
class SilentFactory final : public FactoryBase {
public:
    using FactoryBase::FactoryBase;
    using FactoryBase::Produce;

    Product* Produce(std::int32_t /*id*/) override { return nullptr; }
};

}  // namespace rail::battle
