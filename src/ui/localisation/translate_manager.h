#pragma once

#include "data/framework/manager_base.h"

namespace rail {

// Which resources the chosen languages replace.
class TranslateManager : public ManagerBase {
public:
    void SetTextLanguage(const String&) {}
    void SetSVLanguage(const String&) {}
};

}  // namespace rail
