#include "data/manager/translate_config.h"

#include <algorithm>

#include "records/translate_config_fvo.h"

namespace rail {

std::int32_t TranslateConfig::FindTranslateResListIdByLanguage(const String& languageType) const {
    const auto* found = std::ranges::find(ca().list, languageType, &TranslateConfigFVO::languageType);
    return languageType.IsNullOrEmpty() || found == ca().list.end() ? -1 : found->translateResListId.id;
}

}  // namespace rail
