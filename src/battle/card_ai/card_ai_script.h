#pragma once

#include <string_view>

#include "base/value/value.h"
#include "data/framework/product_use.h"

namespace rail {
class FactoryOrder;
namespace logic {
class LogicBase;
}
}  // namespace rail

namespace rail::battle {

// The logic script of a sensor, action or condition. It is made on the first run and kept.
class CardAIScript {
public:
    // Runs it to its end on the battle's logic processor. `from` and `column` say where the id stands, for errors.
    Value Run(const FactoryOrder& logicId, const CABase& from, std::string_view column);
    void Recycle();

private:
    ProductUse<logic::LogicBase> _logic;  // made again if its record lets it recycle itself
};

}  // namespace rail::battle
