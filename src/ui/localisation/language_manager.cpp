#include "ui/localisation/language_manager.h"

#include <span>

#include "base/bytes/byte_reader.h"
#include "base/error/exception.h"
#include "base/text/format.h"
#include "core/files/file_tool.h"
#include "core/files/hotfix_setting.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "engine/log/log.h"

namespace rail {

void LanguageManager::LoadLanguage(const String& lang, bool useCache, bool lazyExpand) {
    HOT_PATCH(LanguageManager, LoadLanguage, lang, useCache, lazyExpand);
    const String language = lang == "readPlayerPrefs" ? GameSetting::Instance().currentTextLanguage : lang;
    if (useCache && !_language.IsNull() && _language == language) {
        engine::Log::Info(
            Format("LanguageManager::重复加载语言{0}，可能在其他流程已执行加载，跳过了此次执行", language));
        return;
    }
    OrderedMap<String, std::shared_ptr<FactoryLanguagePack>> packs;
    std::shared_ptr<FactoryLanguagePack::File> file;
    if (language != "zh") {
        const std::string fileName = language.Str() + "/Config/ConfigLanguage.bin";
        const auto bytes = FileTool::Read(HotfixSetting::Instance().GetFilePath(FileType::Translate, fileName));
        if (!bytes) throw Exception(Format("致命错误，无法加载语言包{0}", language));
        const auto stored = std::as_bytes(std::span(*bytes));
        file = std::make_shared<FactoryLanguagePack::File>(stored.begin(), stored.end());

        ByteReader reader(*file);
        reader.Read<std::uint8_t>();  // version
        reader.ReadCountedText();
        reader.Read<std::int64_t>();
        const auto count = reader.Read<std::int16_t>();
        for (int i = 0; i < count; ++i) {
            const String factory = reader.ReadCountedText();
            const auto size = static_cast<std::size_t>(reader.Read<std::int32_t>());
            auto pack = std::make_shared<FactoryLanguagePack>(factory, file, reader.Position(), size, language);
            reader.Skip(size);
            if (!lazyExpand) pack->Expand();
            packs.Set(factory, std::move(pack));
        }
    }
    // Swap in the new language only once it is fully loaded.
    _packs = std::move(packs);
    _file = lazyExpand ? file : nullptr;
    _language = language;
}

std::shared_ptr<const FactoryLanguagePack> LanguageManager::GetLanguagePack(const String& factoryName,
                                                                            bool createEmptyOnNull) {
    std::shared_ptr<FactoryLanguagePack>* found = _packs.Find(factoryName);
    if (found == nullptr) {
        if (!createEmptyOnNull) return nullptr;
        found = &_packs.Set(factoryName, std::make_shared<FactoryLanguagePack>(factoryName));
    }
    (*found)->Expand();
    return *found;
}

}  // namespace rail
