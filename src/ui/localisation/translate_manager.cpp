/*
 * Redirects resource paths to translated copies and runs the download of those copies. Selecting a
 * text or voice language loads its path list, which MapResPath consults through a cache of both
 * hits and misses. A download goes from StartDownloadRes to either FinishDownload or
 * AbandonDownload, while UpdateCantPause polls its progress. isDownloading guards that path: it is
 * set before the update starts and reset before any callback runs.
 */
#include "ui/localisation/translate_manager.h"

#include <algorithm>

#include "base/object/ref.h"
#include "base/text/format.h"
#include "base/text/lower_case.h"
#include "base/text/split.h"
#include "core/files/file_tool.h"
#include "core/files/hotfix_setting.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "engine/log/log.h"
#include "engine/time/notify.h"

namespace rail::ui {

void TranslateManager::InitParams() {
    HOT_PATCH(TranslateManager, InitParams);
    // Without this link, progress would stay at 0 during a download and ended updates would never
    // be freed.
    OEF::Instance().AddCantPauseLink(*this, {"UpdateCantPause", [this] { UpdateCantPause(); }});
}

void TranslateManager::Clear() {
    HOT_PATCH(TranslateManager, Clear);
    resMapCache.Clear();
    // With both path lists empty, MapResPath returns null until a language is selected again. A
    // running download isn't affected.
    _text = _voice = {.folder = ""};
    ManagerBase::Clear();
}

void TranslateManager::SetTextLanguage(const String& languageType) {
    HOT_PATCH(TranslateManager, SetTextLanguage, languageType);
    if (const GameSetting& settings = GameSetting::Instance(); settings.logSwitch_hotfix) {
        engine::Log::Info(
            Format("currentTextLanguage:{0}\ndefaultLanguage:{1}", languageType, settings.defaultLanguage()));
    }
    Select(_text, languageType, "/TextResPack");
}

void TranslateManager::SetSVLanguage(const String& languageType) {
    HOT_PATCH(TranslateManager, SetSVLanguage, languageType);
    if (const GameSetting& settings = GameSetting::Instance(); settings.logSwitch_hotfix) {
        engine::Log::Info(
            Format("currentSVLanguage:{0}\n defaultSVLanguage:{1}", languageType, settings.defaultSVLanguage()));
    }
    Select(_voice, languageType, "/SVResPack");
}

// For folder "en" and texts, the list is read from "en/TextResPack". A missing file gives an empty
// list, so nothing of that kind is translated. The cache must go, because its entries hold paths
// into the old folder and misses from the old list.
void TranslateManager::Select(Language& language, const String& folder, std::string_view listName) {
    const std::string path = HotfixSetting::Instance().GetFilePath(FileType::Translate, String(folder, listName).Str());
    language = {.folder = folder, .paths = GenTranslateRestList(FileTool::Read(path).value_or(""))};
    resMapCache.Clear();
}

// Lines are stored as they stand, so they match only if already in lower case with "/", the form
// in which Translate looks them up.
TranslateManager::PathSet TranslateManager::GenTranslateRestList(std::string_view bytes) {
    PathSet paths;
    for (const std::string_view line : Lines(bytes)) paths.emplace(line);
    return paths;
}

const TranslateFileInfo* TranslateManager::MapResPath(std::string_view path) {
    if (_text.paths.empty() && _voice.paths.empty()) return nullptr;
    const std::optional<TranslateFileInfo>* mapped = resMapCache.Find(path);
    if (mapped == nullptr) {
        // Counts misses since the last thinning, not cache entries. Thinning comes before the
        // insertion, so the new entry can't be dropped while its pointer is returned. From an
        // empty cache with a cap of 4, the fourth miss thins 3 entries to 2 and then adds its own.
        if (++mapResGcCounter >= resMapCacheCap) ThinCache();
        mapped = &resMapCache.Set(path, Translate(path));
    }
    return mapped->has_value() ? &**mapped : nullptr;
}

// "UI\Icon.png" is looked up as "ui/icon.png". A path in both lists is taken as a voice.
// TranslatePath is joined without a separator, whereas the language folder gets one.
std::optional<TranslateFileInfo> TranslateManager::Translate(std::string_view path) const {
    std::string key = ToLowerAscii(path);
    std::ranges::replace(key, '\\', '/');
    const bool isVoice = _voice.paths.contains(key);
    if (!isVoice && !_text.paths.contains(key)) return std::nullopt;

    const GameSetting& settings = GameSetting::Instance();
    return TranslateFileInfo{
        .path = Format("{0}{1}/{2}", settings.TranslatePath, (isVoice ? _voice : _text).folder, key),
        .isDefaultLanguage = isVoice ? settings.currentSVLanguage == settings.defaultSVLanguage()
                                     : settings.currentTextLanguage == settings.defaultLanguage(),
    };
}

void TranslateManager::ThinCache() {
    mapResGcCounter = 0;
    Cache kept;
    bool keeps = true;
    for (const auto& [path, mapped] : resMapCache) {
        // The exchange yields the old flag and flips it, so every second entry stays, starting
        // with the first: of 5 entries, 3 are kept.
        if (std::exchange(keeps, !keeps)) kept.Set(path, mapped);
    }
    resMapCache = std::move(kept);
}

void TranslateManager::StartDownloadRes(bool isText, bool isSV, std::function<void()> finishCallBack) {
    HOT_PATCH(TranslateManager, StartDownloadRes, isText, isSV, finishCallBack);
    if (isDownloading) return;
    if (_update) _endedUpdates.push_back(std::move(_update));
    _update = createUpdate ? createUpdate() : nullptr;
    // Must precede Start, which may finish before it returns; set afterwards, the flag would stay
    // true and block later downloads.
    isDownloading = true;
    progress = 0;
    progressStatus = "";
    // Makes the next step poll at once. After that the counter runs down from refreshInterval, so
    // with 30 each 30th step polls.
    _refreshIndex = 0;
    _finishCallBack = std::move(finishCallBack);
    // With nothing to download, the callback runs before this call returns.
    if (!_update) return FinishDownload();
    try {
        _update->Start([self = Ref(this)] {
            if (self) self->FinishDownload();
        });
    } catch (...) {
        // Resets the flag, so that a failed start doesn't block the next attempt.
        AbandonDownload();
        throw;
    }
}

void TranslateManager::CancelDownload() {
    HOT_PATCH(TranslateManager, CancelDownload);
    if (isDownloading) AbandonDownload();
}

// The update is cancelled but kept, and is freed only after a later StartDownloadRes has moved it
// to the ended ones.
void TranslateManager::AbandonDownload() {
    isDownloading = false;
    _finishCallBack = nullptr;
    if (_update) _update->Cancel();
}

void TranslateManager::UpdateCantPause() {
    // Comes before the early return, so ended updates are freed even when no download is running.
    _endedUpdates.clear();
    if (!isDownloading || !_update || --_refreshIndex > 0) return;
    _refreshIndex = refreshInterval;
    const ResourceUpdate::Progress current = _update->Poll();
    progressStatus = current.status;
    progress = current.percent;
}

void TranslateManager::FinishDownload() {
    isDownloading = false;  // first, because the callback may start the next download
    // The member is emptied before the call, so a callback stored by a download started from
    // within isn't wiped.
    engine::Notify(std::exchange(_finishCallBack, nullptr));
}

}  // namespace rail::ui
