#pragma once

#include <string_view>

#include "core/bus/peers.h"

namespace rail {

// Maps resources to their localized variants.
class TranslateManager : public ResourceTranslator {
public:
    void SetTextLanguage(const String&) {}
    void SetSVLanguage(const String&) {}
    const TranslateFileInfo* MapResPath(std::string_view) override { return nullptr; }
};

}  // namespace rail
