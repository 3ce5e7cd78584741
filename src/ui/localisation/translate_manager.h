#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string_view>
#include <unordered_set>
#include <vector>

#include "base/containers/ordered_map.h"
#include "core/bus/peers.h"
#include "ui/localisation/resource_update.h"

namespace rail::ui {

// Maps resource paths to their translated copies, and downloads those. Each language lists the paths that it has a
// copy of; texts and voices may be in different languages.
class TranslateManager : public ResourceTranslator {
public:
    using PathSet = std::unordered_set<std::string>;

    void InitParams() override;
    void Clear() override;

    void SetTextLanguage(const String& languageType);
    void SetSVLanguage(const String& languageType);
    const String& languagePackDir() const { return _text.folder; }
    const String& SVPackDir() const { return _voice.folder; }
    // The result is valid until the next call.
    const TranslateFileInfo* MapResPath(std::string_view path) override;
    static PathSet GenTranslateRestList(std::string_view bytes);  // one path per line

    // Always updates both kinds, whatever the flags say. Ignored while an update is running.
    void StartDownloadRes(bool isText, bool isSV, std::function<void()> finishCallBack);
    // Ends the running update. Its callback isn't called, since the language's files may be incomplete.
    void CancelDownload();

    std::function<std::unique_ptr<ResourceUpdate>()> createUpdate;  // without it, there is nothing to download
    bool isDownloading = false;
    std::int32_t refreshInterval = 30;  // fixed steps between updates of the two fields below
    String progressStatus = "";
    float progress = 0;
    std::int32_t resMapCacheCap = 65535;  // misses after which half the cache is dropped

private:
    struct Language {
        String folder;
        PathSet paths;  // lower case, with "/"
    };
    using Cache = OrderedMap<String, std::optional<TranslateFileInfo>>;

    void Select(Language& language, const String& folder, std::string_view listName);
    std::optional<TranslateFileInfo> Translate(std::string_view path) const;
    void ThinCache();
    void UpdateCantPause();
    void FinishDownload();
    void AbandonDownload();

    Language _text, _voice;
    Cache resMapCache;  // by the path as given
    std::int32_t mapResGcCounter = 0;

    std::unique_ptr<ResourceUpdate> _update;
    // Freed in the next step, because an update may start its successor from its own `FinishDownload` call.
    std::vector<std::unique_ptr<ResourceUpdate>> _endedUpdates;
    std::function<void()> _finishCallBack;
    std::int32_t _refreshIndex = 0;
};

}  // namespace rail::ui
