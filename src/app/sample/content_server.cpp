#include "app/sample/content_server.h"

#include "base/text/format.h"
#include "core/files/hash_tool.h"
#include "core/settings/game_setting.h"
#include "engine/platform/application.h"
#include "framework/settings/sasset_version.h"
#include "online/download/hotfix_desc.h"
#include "resources/archives/jab_packer.h"

namespace rail {

SampleContentServer::SampleContentServer(const std::string& patchFolder, const std::string& gameServerAddress) {
    const std::string& appVersion = engine::Application::Get().version;
    SAssetVersion next = SAssetVersion::Decode(appVersion);
    ++next.min;
    online::PublishedVersion patch{.version = next.Short(), .baseVersion = appVersion};
    for (JabContent::File& file : ReadJabContent(patchFolder).files) {
        const bool isTableSource = file.path.ends_with(".xml");  // the build converts it
        if (!isTableSource) patch.files.push_back({.path = file.path, .bytes = std::move(file.bytes)});
    }

    GameSetting& setting = GameSetting::Instance();
    const std::string folder = Format("/{0}/{1}/{2}/", setting.fromRes, setting.platform(), patch.version);
    const std::string desc = WriteHotfixDesc(patch);
    const std::string root = _server.Url("");
    for (const auto& file : patch.files) _server.Serve(folder + file.path, {.body = file.bytes});
    _server.Serve(folder + "desc.bin", {.body = desc});
    _server.Serve("/index_Release.txt",
                  {.body = Format("*, *, *, *, {0}, {1}, {2}, {3}/notices, {3}, , {4}\n", appVersion, patch.version,
                                  gameServerAddress, root, HashTool::CreateMD5(desc))});
    setting.IsSkipHotfix = false;
    setting.SetMainIndexURL(root);
    setting.SetBackupIndexURL(root);
}

}  // namespace rail
