/*
 * Translates a factory's strings by column and source text. A pack starts with only the position
 * of its block in the translation file; Expand reads the block into a map, and Clear drops the map
 * again. GetText works on whatever has been read, so a pack that isn't expanded treats strings as
 * untranslated. What is then shown depends on the static `nullStrategy`, which all packs share.
 */
#include "data/framework/factory_language_pack.h"

#include <span>

#include "base/bytes/byte_reader.h"
#include "base/error/exception.h"
#include "engine/log/log.h"

namespace rail {

namespace {

constexpr std::string_view marker = "#BK$";  // separates a string from its optional translation key

// Translations store every line break as a single carriage return.
std::string WithSingleBreaks(std::string_view text) {
    // "a\r\nb" becomes "a\rb", because the line feed after a carriage return is dropped; a lone
    // line feed turns into a carriage return.
    std::string single;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const bool isSecondHalf = text[i] == '\n' && i > 0 && text[i - 1] == '\r';
        if (!isSecondHalf) single += text[i] == '\n' ? '\r' : text[i];
    }
    return single;
}

}  // namespace

FactoryLanguagePack::FactoryLanguagePack(const String& factoryName, const std::shared_ptr<const File>& file,
                                         std::size_t startOffset, std::size_t size, const String& language)
    : _factoryName(factoryName),
      _languageName(language),
      _file(file),
      _startOffset(startOffset),
      _size(size),
      _expanded(file == nullptr) {}

void FactoryLanguagePack::Expand() {
    if (_expanded) return;
    const std::shared_ptr<const File> file = _file.lock();
    // The pack doesn't keep the file open. If it has been closed, the pack stays unexpanded and no
    // error is raised.
    if (file == nullptr) return;

    // Subtracting instead of adding offset and size avoids overflow. With a file of 100 bytes,
    // offset 90 and size 20, the test is 20 > 10 and throws.
    if (_startOffset > file->size() || _size > file->size() - _startOffset) {
        throw EndOfDataException("the translations of " + _factoryName.Str() + " extend past the end of their file");
    }
    ByteReader reader(std::span<const std::byte>(*file).subspan(_startOffset, _size));
    OrderedMap<String, Translations> read;  // so that a corrupt block changes nothing
    for (auto left = reader.Read<std::int32_t>(); left > 0; --left) {
        Translations& translations = read.Set(reader.ReadCountedText(), {});
        for (auto pairs = reader.Read<std::int32_t>(); pairs > 0; --pairs) {
            // Read in a statement of its own, because the order in which function arguments are
            // evaluated isn't fixed and the source precedes its translation in the block.
            const std::string_view source = reader.ReadCountedText();
            translations.Add(source, reader.ReadCountedText());
        }
    }
    _languageDataDic = std::move(read);
    _expanded = true;
}

void FactoryLanguagePack::Clear() {
    _languageDataDic.Clear();
    _expanded = false;
}

String FactoryLanguagePack::GetText(const String& propertyName, const String& source) const {
    if (source.IsNull()) return source;
    const std::string_view text = source.View();
    const std::size_t bar = text.find(marker);
    if (_languageName == "zh") return bar == std::string_view::npos ? source : String(text.substr(0, bar));

    const Translations* translations = _languageDataDic.Find(propertyName);
    if (translations == nullptr) return Untranslated(propertyName, source);
    const auto find = [&](std::string_view key) {
        const String* found = translations->Find(key);
        const bool hasBreak = key.find('\n') != std::string_view::npos;
        // The key is tried as written first, and with converted line breaks only if that fails.
        return found != nullptr || !hasBreak ? found : translations->Find(WithSingleBreaks(key));
    };
    // The text before the marker takes precedence over the key after it. Without a marker `bar` is
    // npos and this is the whole string.
    if (const String* found = find(text.substr(0, bar))) return *found;
    if (bar == std::string_view::npos) return Untranslated(propertyName, WithSingleBreaks(text));
    if (const String* found = find(text.substr(bar + marker.size()))) return *found;
    return Untranslated(propertyName, source);
}

String FactoryLanguagePack::Untranslated(const String& propertyName, const String& source) const {
    // A lambda, so that the message is only built when it is thrown or logged.
    const auto describe = [&] {
        return "[" + _factoryName.Str() + "]的属性[" + propertyName.Str() + "]发现未翻译[" + _languageName.Str() +
               "]文字[" + source.Str() + "]";
    };
    if (nullStrategy == NullStrategy::THROW_EXCEPTION) throw Exception(describe());
    if (logWarningOnNull) engine::Log::Warning(describe());
    switch (nullStrategy) {
        case NullStrategy::RETURN_EMPTY: return "";
        case NullStrategy::RETURN_SP_ZH: return "【未译】" + source.Str();
        default: return source;
    }
}

}  // namespace rail
