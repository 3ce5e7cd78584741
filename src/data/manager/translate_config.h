#pragma once

#include "records/config_base.h"
#include "records/translate_config_ca.h"

namespace rail {

// The languages that the player can choose for texts and voices.
class TranslateConfig : public ProductOf<TranslateConfigCA, ConfigBase> {
public:
    std::int32_t FindTranslateResListIdByLanguage(const String& languageType) const;  // -1 unless it is a text language
};

}  // namespace rail
