#include "app/sample/content_server.h"

#include "app/sample/sample_update.h"
#include "base/error/exception.h"
#include "base/text/format.h"
#include "core/files/hotfix_setting.h"
#include "core/files/signed_files.h"
#include "core/settings/game_setting.h"
#include "engine/platform/files.h"

namespace rail {

SampleContentServer::SampleContentServer(const std::string& patchFolder) {
    const SampleUpdate update(patchFolder);
    const auto read = [&](std::string_view file) {
        return engine::Files::Find(Format("{0}/{1}", patchFolder, file)).value_or("");
    };
    const std::string list = read(SignedFiles::fileName);
    if (HotfixSetting::HasSignKey() && list != update.List()) {
        throw InvalidOperationException(Format("{0} isn't signed as it is now. Run ./dev sign {0}", patchFolder));
    }
    const std::string folder = Format("/{0}/", update.place);
    for (const auto& [path, bytes] : update.files) _server.Serve(folder + path, {.body = bytes});
    _server.Serve(Format("{0}{1}", folder, SignedFiles::fileName), {.body = list});
    _server.Serve(Format("{0}{1}.sig", folder, SignedFiles::fileName), {.body = read("files.txt.sig")});
    _server.Serve("/index_Release.txt", {.body = update.index});
    _server.Serve("/index_Release.txt.sig", {.body = read("index_Release.txt.sig")});
    _server.AnswerFor("content.example");

    GameSetting& setting = GameSetting::Instance();
    setting.IsSkipHotfix = false;
    setting.SetMainIndexURL("http://content.example");
    setting.SetBackupIndexURL("http://content.example");
}

}  // namespace rail
