#pragma once

#include <cstdint>

#include "base/value/value.h"
#include "data/framework/product_use.h"

namespace rail::battle {

// The logic script of a sensor, action or condition. It is made on the first run and kept.
class CardAIScript {
public:
    Value Run(std::int32_t logicId);  // to its end, on the battle's logic processor
    void Recycle();

private:
    ProductUse<Product> _logic;  // made again if its record lets it recycle itself
};

}  // namespace rail::battle
