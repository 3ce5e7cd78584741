#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <vector>

#include "base/containers/ordered_map.h"
#include "base/text/string.h"

namespace rail {

// What to show for a string that has no translation.
enum class NullStrategy : std::int32_t { THROW_EXCEPTION, RETURN_EMPTY, RETURN_ZH, RETURN_SP_ZH };

// The translations of one factory's strings into one language, keyed by column and Chinese source text.
class FactoryLanguagePack {
public:
    using File = std::vector<std::byte>;

    // An empty pack, which returns strings untranslated.
    explicit FactoryLanguagePack(const String& factoryName) : _factoryName(factoryName), _languageName("zh") {}
    // A pack that reads its block of the translation file when expanded, provided the file is still open.
    FactoryLanguagePack(const String& factoryName, const std::shared_ptr<const File>& file, std::size_t startOffset,
                        std::size_t size, const String& language);

    void Expand();
    void Clear();  // it can be expanded again afterwards
    String GetText(const String& propertyName, const String& source) const;

    static inline NullStrategy nullStrategy = NullStrategy::RETURN_ZH;
    static inline bool logWarningOnNull = false;

private:
    using Translations = OrderedMap<String, String>;

    String Untranslated(const String& propertyName, const String& source) const;

    String _factoryName;
    String _languageName;
    OrderedMap<String, Translations> _languageDataDic;
    std::weak_ptr<const File> _file;
    std::size_t _startOffset = 0;
    std::size_t _size = 0;
    bool _expanded = true;
};

}  // namespace rail
