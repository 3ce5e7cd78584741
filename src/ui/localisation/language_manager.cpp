/*
 * Loads the table translations of one language from a binary file and hands out one pack per
 * factory. LoadLanguage settles the language, ReadFile fetches the bytes and LoadPacks cuts them
 * into packs. With lazy expansion the packs only point into the shared bytes until GetLanguagePack
 * expands them. The table language itself has no packs, so choosing it empties the dictionary.
 */
#include "ui/localisation/language_manager.h"

#include <filesystem>
#include <span>

#include "base/bytes/byte_reader.h"
#include "base/error/exception.h"
#include "base/text/format.h"
#include "core/files/file_tool.h"
#include "core/files/hotfix_setting.h"
#include "core/settings/game_setting.h"
#include "engine/log/log.h"
#include "resources/loading/patched.h"

namespace rail::ui {

namespace {

constexpr std::string_view tableLanguage = "zh";

// For "en" this gives "en/Config/ConfigLanguage.bin", relative to what HotfixSetting resolves for
// translations.
std::string FileOf(const String& language) { return language.Str() + "/Config/ConfigLanguage.bin"; }

}  // namespace

// Checks only that the file exists, so LoadLanguage can still fail on a damaged one.
bool LanguageManager::IsInstalled(const String& language) {
    return language == tableLanguage ||
           std::filesystem::exists(HotfixSetting::Instance().GetFilePath(FileType::Translate, FileOf(language)));
}

void LanguageManager::Init() {
    HOT_PATCH(LanguageManager, Init);
    ManagerBase::Init();
    // Only selects the language; its packs come with the first LoadLanguage call.
    languageType = GameSetting::Instance().defaultLanguage();
}

void LanguageManager::Clear() {
    HOT_PATCH(LanguageManager, Clear);
    _file = nullptr;
    // With null here, the next LoadLanguage can't take the cache branch and skip loading into the
    // emptied dictionary.
    currentLoadedLanguage = nullptr;
    languageType = tableLanguage;
    languageFactoryDic.Clear();
    ManagerBase::Clear();
}

// languageType changes before the file is read, while currentLoadedLanguage follows only on
// success. After a failure the two can therefore differ, and a retry with useCache still reads the
// file.
void LanguageManager::LoadLanguage(const String& lang, bool useCache, bool lazyExpand) {
    HOT_PATCH(LanguageManager, LoadLanguage, lang, useCache, lazyExpand);
    languageType = lang == "readPlayerPrefs" ? GameSetting::Instance().currentTextLanguage : lang;
    if (languageType == tableLanguage) {
        languageFactoryDic.Clear();
        _file = nullptr;
    } else if (useCache && !currentLoadedLanguage.IsNull() && currentLoadedLanguage == languageType) {
        engine::Log::Info(
            Format("LanguageManager::重复加载语言{0}，可能在其他流程已执行加载，跳过了此次执行", languageType));
    } else {
        const std::string path = HotfixSetting::Instance().GetFilePath(FileType::Translate, FileOf(languageType));
        const std::shared_ptr<File> file = ReadFile(path);
        if (!file) throw Exception(Format("致命错误，无法加载语言包{0}", lang));
        try {
            LoadPacks(file, lazyExpand);
        } catch (Exception& error) {
            // Reached only for a file that was read but couldn't be parsed; a missing one throws
            // before the try block.
            HotfixSetting::ReplaceBroken(FileType::Translate, FileOf(languageType));
            error.AddPlace(path);
            throw;
        }
    }
    currentLoadedLanguage = languageType;
}

// When a patch intercepts the read, the bytes come from BDHUManager::SaveRt() instead of the disk,
// and a null value there counts as a missing file.
std::shared_ptr<LanguageManager::File> LanguageManager::ReadFile(const std::string& path) {
    std::optional<std::string> bytes;
    if (!IsInterceptedByPatch("LanguageManager", "beforeLoadLanguage2", *this, path)) {
        bytes = FileTool::Read(path);
    } else if (const Value& supplied = BDHUManager::SaveRt(); !supplied.IsNull()) {
        bytes = Convert<std::string>::Unbox(supplied);
    }
    if (!bytes) return nullptr;
    const auto stored = std::as_bytes(std::span(*bytes));
    return std::make_shared<File>(stored.begin(), stored.end());
}

// The header fields must be read in this order even where the value is dropped, since each read
// moves the reader on. Then each pack follows as name, size and body.
void LanguageManager::LoadPacks(const std::shared_ptr<File>& file, bool lazyExpand) {
    ByteReader reader(*file);
    const auto fileVersion = reader.Read<std::uint8_t>();
    reader.ReadCountedText();     // a description
    reader.Read<std::int64_t>();  // a time stamp
    const auto count = reader.Read<std::int16_t>();
    decltype(languageFactoryDic) packs;
    for (int i = 0; i < count; ++i) {
        const String factory = reader.ReadCountedText();
        const auto size = static_cast<std::size_t>(reader.Read<std::int32_t>());
        // The pack gets the position of its body before Skip passes it: a body of 100 bytes at
        // position 40 puts the next name at 140.
        auto pack = std::make_shared<FactoryLanguagePack>(factory, file, reader.Position(), size, languageType);
        reader.Skip(size);
        if (!lazyExpand) pack->Expand();
        packs.Set(factory, std::move(pack));
    }
    // Swap in the new language only once it is fully loaded.
    languageFactoryDic = std::move(packs);
    _file = lazyExpand ? file : nullptr;
    version = fileVersion;
}

std::shared_ptr<const FactoryLanguagePack> LanguageManager::GetLanguagePack(const String& factoryName,
                                                                            bool createEmptyOnNull) {
    std::shared_ptr<FactoryLanguagePack>* found = languageFactoryDic.Find(factoryName);
    if (found == nullptr) {
        if (!createEmptyOnNull) return nullptr;
        // The empty pack stays in the dictionary until the next load or Clear, so later calls find
        // it even without createEmptyOnNull.
        found = &languageFactoryDic.Set(factoryName, std::make_shared<FactoryLanguagePack>(factoryName));
    }
    (*found)->Expand();
    return *found;
}

}  // namespace rail::ui
