#pragma once

#include <string_view>

#include "core/bus/peers.h"

namespace rail {

// Which resources the chosen languages replace.
class TranslateManager : public ResourceTranslator {
public:
    void SetTextLanguage(const String&) {}
    void SetSVLanguage(const String&) {}
    const TranslateFileInfo* MapResPath(std::string_view) override { return nullptr; }
};

}  // namespace rail
