#pragma once

#include <memory>
#include <string_view>

#include "base/containers/ordered_map.h"
#include "core/bus/peers.h"
#include "data/framework/factory_language_pack.h"

namespace rail {

// The translations of all tables into the chosen language, one pack for each factory.
class LanguageManager : public TableTranslator {
public:
    // "readPlayerPrefs" means the text language of the settings. Chinese is what the tables are written
    // in, so it has no file. Throws when another language's is missing.
    void LoadLanguage(const String& lang, bool useCache, bool lazyExpand) override;
    // Null when there is none, unless an empty one shall be made and kept.
    std::shared_ptr<const FactoryLanguagePack> GetLanguagePack(const String& factoryName,
                                                               bool createEmptyOnNull) override;

private:
    String _language;
    std::shared_ptr<const FactoryLanguagePack::File> _file;  // while packs may still read it
    OrderedMap<String, std::shared_ptr<FactoryLanguagePack>> _packs;
};

}  // namespace rail
