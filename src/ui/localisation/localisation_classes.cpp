/*
 * Registers the localisation classes under the names that scripts use, together with adapters
 * where the C++ signature doesn't suit them. The adapters turn null pointers into null values,
 * copy results that live in a cache and wrap packs in a view that shares ownership. The remaining
 * members are bound directly, so scripts act on the same managers as the C++ code.
 */
#include "ui/localisation/localisation_classes.h"

#include "base/registry/class_builder.h"
#include "data/describe_data.h"
#include "ui/localisation/language_manager.h"
#include "ui/localisation/translate_manager.h"
#include "ui/localisation/translated_resources.h"

namespace rail::ui {

namespace {

// What scripts get of a pack, which is too large to copy.
struct LanguagePackView {
    // The pack must not be null, as GetText uses it unchecked; GetLanguagePackForScripts tests it
    // first. Shared ownership keeps the view usable after another language has replaced the
    // manager's packs.
    explicit LanguagePackView(std::shared_ptr<const FactoryLanguagePack> shown) : pack(std::move(shown)) {}
    String GetText(const String& propertyName, const String& source) const {
        return pack->GetText(propertyName, source);
    }

    std::shared_ptr<const FactoryLanguagePack> pack;
};

Value GetLanguagePackForScripts(LanguageManager& languages, const String& factoryName, bool createEmptyOnNull) {
    auto pack = languages.GetLanguagePack(factoryName, createEmptyOnNull);
    return pack ? Convert<LanguagePackView>::Box(LanguagePackView(std::move(pack))) : Value();
}

// Scripts get an untranslated path back unchanged, and null only for null.
Value MapResPathForScripts(TranslateManager& translations, const String& path) {
    if (path.IsNull()) return {};
    const TranslateFileInfo* mapped = translations.MapResPath(path);
    // The result of MapResPath is valid only until the next call, so a copy is boxed. An unmapped
    // path counts as being in the default language, hence the true.
    return Convert<TranslateFileInfo>::Box(mapped != nullptr ? *mapped : TranslateFileInfo{path, true});
}

// Presents the set as a map whose values are all true. Repeated lines give one key, and the keys
// don't follow the order of the lines, because they come from an unordered set. The unused manager
// parameter lets the function be bound as a method.
OrderedMap<String, bool> ResourceListForScripts(TranslateManager&, const String& bytes) {
    OrderedMap<String, bool> set;
    for (const std::string& path : TranslateManager::GenTranslateRestList(bytes)) set.Set(path, true);
    return set;
}

}  // namespace

void DescribeLocalisation(ClassRegistry& classes) {
    classes.Include(DescribeData);
    classes.AddEnumeration<NullStrategy>("LanguageManager.NullStrategy",
                                         {{"THROW_EXCEPTION", NullStrategy::THROW_EXCEPTION},
                                          {"RETURN_EMPTY", NullStrategy::RETURN_EMPTY},
                                          {"RETURN_ZH", NullStrategy::RETURN_ZH},
                                          {"RETURN_SP_ZH", NullStrategy::RETURN_SP_ZH}});
    // Scripts see the view under the pack's own name, with GetText as its one method.
    classes.Add<LanguagePackView>("FactoryLanguagePack").Method("GetText", &LanguagePackView::GetText);
    // The two static fields live in FactoryLanguagePack and so apply to all packs, although
    // scripts reach them through LanguageManager. The language and version are read-only, because
    // they have to match the packs that LoadLanguage put in place.
    classes.Add<LanguageManager, ManagerBase>("LanguageManager")
        .StaticField("nullStrategy", &FactoryLanguagePack::nullStrategy)
        .StaticField("logWarningOnNull", &FactoryLanguagePack::logWarningOnNull)
        .ReadOnlyField("languageType", &LanguageManager::languageType)
        .ReadOnlyField("currentLoadedLanguage", &LanguageManager::currentLoadedLanguage)
        .ReadOnlyField("version", &LanguageManager::version)
        .Method("LoadLanguage", &LanguageManager::LoadLanguage)
        .Method("GetLanguagePack", GetLanguagePackForScripts);
    classes.Add<TranslateFileInfo>("TranslateFileInfo")
        .Field("path", &TranslateFileInfo::path)
        .Field("isDefaultLanguage", &TranslateFileInfo::isDefaultLanguage);
    // The two folders are properties since they are read through getters, and they change only
    // with their path lists. The download fields are bound as plain fields, the same ones that
    // StartDownloadRes and the polling write.
    classes.Add<TranslateManager, ManagerBase>("TranslateManager")
        .Property("languagePackDir", &TranslateManager::languagePackDir)
        .Property("SVPackDir", &TranslateManager::SVPackDir)
        .Field("refreshInterval", &TranslateManager::refreshInterval)
        .Field("progressStatus", &TranslateManager::progressStatus)
        .Field("progress", &TranslateManager::progress)
        .Field("isDownloading", &TranslateManager::isDownloading)
        .Method("SetTextLanguage", &TranslateManager::SetTextLanguage)
        .Method("SetSVLanguage", &TranslateManager::SetSVLanguage)
        .Method("GenTranslateRestList", ResourceListForScripts)
        .Method("MapResPath", MapResPathForScripts)
        .Method("StartDownloadRes", &TranslateManager::StartDownloadRes)
        .Method("CancelDownload", &TranslateManager::CancelDownload);
    classes.Add<TranslateResList, Product>("TranslateResList").Method("IsResInList", &TranslateResList::IsResInList);
    // TranslateBG reads the path in Start, so setting it later doesn't change the material by
    // itself.
    classes.Add<TranslateBG, engine::Behaviour>("TranslateBG").Field("materialPath", &TranslateBG::materialPath);
}

}  // namespace rail::ui
