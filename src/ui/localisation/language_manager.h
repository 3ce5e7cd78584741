#pragma once

#include <memory>
#include <string_view>

#include "base/containers/ordered_map.h"
#include "core/bus/peers.h"
#include "data/framework/factory_language_pack.h"

namespace rail {

// The table translations for the selected language, one pack per factory.
class LanguageManager : public TableTranslator {
public:
    // "readPlayerPrefs" selects the text language from the settings. Tables are written in Chinese, so it has no file.
    // Throws if another language's file is missing.
    void LoadLanguage(const String& lang, bool useCache, bool lazyExpand) override;
    // Returns null if there is none, unless `createEmptyOnNull` creates and caches an empty pack.
    std::shared_ptr<const FactoryLanguagePack> GetLanguagePack(const String& factoryName,
                                                               bool createEmptyOnNull) override;

private:
    String _language;
    std::shared_ptr<const FactoryLanguagePack::File> _file;  // kept open while packs may still read it
    OrderedMap<String, std::shared_ptr<FactoryLanguagePack>> _packs;
};

}  // namespace rail
