#pragma once

#include <memory>

#include "base/containers/ordered_map.h"
#include "core/bus/peers.h"
#include "data/framework/factory_language_pack.h"

namespace rail::ui {

// The table translations for the selected language, one pack per factory.
class LanguageManager : public TableTranslator {
public:
    void Init() override;
    void Clear() override;

    static bool IsInstalled(const String& language);

    // "readPlayerPrefs" selects the text language from the settings. Tables are written in Chinese, so it has no file.
    // Throws if another language's file is missing or damaged, and keeps the loaded language then.
    void LoadLanguage(const String& lang, bool useCache, bool lazyExpand) override;
    // Returns null if there is none, unless `createEmptyOnNull` creates and caches an empty pack.
    std::shared_ptr<const FactoryLanguagePack> GetLanguagePack(const String& factoryName,
                                                               bool createEmptyOnNull) override;

    String languageType;           // the last one asked for
    String currentLoadedLanguage;  // null before the first load
    std::int32_t version = -1;     // of the last file loaded

private:
    using File = FactoryLanguagePack::File;

    std::shared_ptr<File> ReadFile(const std::string& path);  // null if missing
    void LoadPacks(const std::shared_ptr<File>& file, bool lazyExpand);

    std::shared_ptr<const File> _file;  // kept open while packs may still read it
    OrderedMap<String, std::shared_ptr<FactoryLanguagePack>> languageFactoryDic;
};

}  // namespace rail::ui
