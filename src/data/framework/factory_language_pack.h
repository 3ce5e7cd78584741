#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <vector>

#include "base/containers/ordered_map.h"
#include "base/text/string.h"

namespace rail {

// What is shown for a text that has no translation.
enum class NullStrategy : std::int32_t { THROW_EXCEPTION, RETURN_EMPTY, RETURN_ZH, RETURN_SP_ZH };

// The translations of one factory's texts into one language, by column and Chinese text.
class FactoryLanguagePack {
public:
    using File = std::vector<std::byte>;

    // An empty one, which shows texts as they are written.
    explicit FactoryLanguagePack(const String& factoryName) : _factoryName(factoryName), _languageName("zh") {}
    // One that reads its block of the translation file when it is expanded, if that is still open.
    FactoryLanguagePack(const String& factoryName, const std::shared_ptr<const File>& file, std::size_t startOffset,
                        std::size_t size, const String& language);

    void Expand();
    void Clear();  // to be expanded again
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
