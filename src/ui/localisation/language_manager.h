#pragma once

#include "data/framework/manager_base.h"

namespace rail {

// The translations of all tables into the chosen language.
class LanguageManager : public ManagerBase {};

}  // namespace rail
