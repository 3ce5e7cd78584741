#pragma once

#include <string_view>

#include "data/framework/manager_base.h"

namespace rail {

struct TranslateFileInfo {
    String path;
    bool isDefaultLanguage;
};

// Which resources the chosen languages replace.
class TranslateManager : public ManagerBase {
public:
    void SetTextLanguage(const String&) {}
    void SetSVLanguage(const String&) {}
    const TranslateFileInfo* MapResPath(std::string_view) { return nullptr; }  // null: the path itself
};

}  // namespace rail
