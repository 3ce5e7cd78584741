#pragma once

#include <string_view>

#include "data/framework/manager_base.h"

namespace rail {

// The dice board game's place on the bus. Its rules are left to scripts, which also describe its tables.
class MonopolyManager : public ManagerBase {
public:
    static constexpr std::string_view busName = "MonopolyManager";
};

}  // namespace rail
