/*
 * Provides the server, the game and the fixture for the hot update tests. ContentSite turns a
 * PublishedVersion into served pages, with a signed file list and a signed index that points to
 * it. UpdatingGame starts the sample game on a device folder and runs frames until there is a
 * dialog to answer or the game has started. HotUpdate holds one server, one device folder and at
 * most one game, so that tests can restart the game while content and installed files stay.
 * Changes to the platform have to precede publishing, because the platform is part of each file's
 * path.
 */
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <map>

#include "app/commands/list_command.h"
#include "base/text/format.h"
#include "core/files/hotfix_setting.h"
#include "core/settings/game_setting.h"
#include "engine/lua/environment.h"
#include "engine/platform/system_info.h"
#include "engine/scene/game_object.h"
#include "engine/testing/loopback_server.h"
#include "engine/ui/selectable.h"
#include "engine/ui/text/label.h"
#include "online/download/hotfix_desc.h"
#include "resources/archives/jab_packer.h"
#include "tests/core/started_game.h"
#include "tests/online/download_helpers.h"
#include "tests/packaged_key.h"
#include "tests/signing_key.h"

namespace rail::online {

// A content server for the sample game, whose app version is 1.0.0.
class ContentSite : public engine::LoopbackServer {
public:
    // With the default platform, "1.0.1/Etc/a" becomes "/JP/StandaloneLinux64/1.0.1/Etc/a".
    std::string PathOf(const std::string& item) const { return Format("/JP/{0}/{1}", platform, item); }
    static std::string Archive(const std::map<std::string, std::string>& files) {
        JabContent content;
        for (const auto& [path, bytes] : files) content.files.push_back({.path = path, .bytes = bytes});
        return PackJab(content);
    }

    // Serves the description and the files, then a signed list that covers them all, and finally
    // the index. The version published last is therefore the one announced, and a package has to
    // be published before its patch.
    void Publish(const PublishedVersion& published) {
        std::map<std::string, std::string> files = {{"desc.bin", WriteHotfixDesc(published)}};
        for (const auto& file : published.files) files[file.path] = file.bytes;
        const std::string folder = PathOf(published.version);
        for (const auto& [path, bytes] : files)
            Serve(folder + "/" + path, {.body = _bodies[folder + "/" + path] = bytes});
        // The list names its files without the leading slash but with platform and version, which
        // ties its signature to this folder.
        ServeSigned(folder + "/files.txt", ListFiles(folder.substr(1), files));
        Announce(published.baseVersion, published.version);
    }

    void DeleteFolder(const std::string& version) {
        for (const auto& [path, bytes] : _bodies) {
            // The slash at the end keeps 1.0.1 from matching 1.0.10 as well.
            if (path.starts_with(PathOf(version) + "/")) Serve(path, {.status = 404});
        }
    }

    // `more` is added directly after the last address, so it has to begin with a comma if it is to
    // form new fields.
    void Announce(const std::string& package, const std::string& patch, const std::string& more = "") {
        ServeSigned("/index_Release.txt",
                    Format("// index_Release.txt\n*,*,*,*,{0},{1},{2},{2},{2}{3}", package, patch, Url(""), more));
    }

    void ServeSigned(const std::string& path, const std::string& text) {
        Serve(path, {.body = _bodies[path] = text});
        Serve(path + ".sig", {.body = _bodies[path + ".sig"] = publisher.Sign(text)});
    }
    // Serves the bytes published at `from` also at `to`. They must have been published or signed
    // before, otherwise `at` throws. The remembered content of `to` stays as it was.
    void Replay(const std::string& from, const std::string& to) {
        Serve(PathOf(to), {.body = _bodies.at(PathOf(from))});
    }

    std::ptrdiff_t RequestsFor(const std::string& item) const {
        return std::ranges::count_if(Requests(), [&](const Request& request) { return request.path == PathOf(item); });
    }

    std::string platform = "StandaloneLinux64";
    const SigningKey publisher{};

private:
    std::map<std::string, std::string> _bodies;
};

// One start of the sample game with its hot update. The device's folder may serve several.
class UpdatingGame : public StartedGame {
public:
    UpdatingGame(const std::string& server, std::string deviceFolder, const std::string& publicKey,
                 const std::string& appVersion = "1.0.0")
        : device(std::move(deviceFolder)), _key(publicKey) {
        engine::Application::Get().persistentDataPath = device;
        engine::Application::Get().version = appVersion;
        engine::AssetStore::Get().OfferPackagedScenes();
        // Done after the base class has set up the game, as are the settings below. One retry and
        // no update interval keep failing downloads short.
        FileTool::Write(packaged / "Script/Main.lua", plainMain);
        GameSetting& setting = GameSetting::Instance();
        setting.IsSkipHotfix = false;
        setting.DownloadRetry = 1;
        setting.SetMainIndexURL(server);
        setting.SetBackupIndexURL(server + "/backup");
        HotfixSetting::Instance().updateInterval = 0;
    }

    // Runs until a dialog is shown and returns its text, or until the game has started and returns "started".
    std::string Run() {
        // Only the first call loads the entrance scene. Later calls carry on with the running
        // game, for instance after a button was tapped.
        if (!std::exchange(_isLaunched, true)) engine::SceneManager::Get().LoadScene("Entrance");
        // Also the result if neither a dialog nor the started game appears in time.
        std::string seen = "stuck";
        Eventually([&] {
            app.Frame();
            if (engine::GameObject::Find("Button_Login") != nullptr) Tap("Button_Login");
            if (GameSetting::Instance().isDownloadingFinish &&
                engine::GameObject::Find("Downloading(Clone)") == nullptr)
                seen = "started";
            // Comes after the check for the started game, so an open dialog takes precedence over
            // "started".
            if (const auto* text = engine::GameObject::Find("Dialog/Img_BG/Txt_")) {
                seen = text->GetComponent<engine::Label>()->Text().Str();
            }
            return seen != "stuck";
        });
        return seen;
    }

    std::string Confirm() {
        Tap(engine::GameObject::Find("Btn_Confirm") != nullptr ? "Btn_Confirm" : "Btn_Confirm_Only");
        return Run();
    }

    // Accepts the download if there is one.
    std::string Update() {
        const std::string seen = Run();
        // Any other dialog is returned unanswered, so failures and the prompt for mobile data
        // reach the test.
        return seen.starts_with("发现") ? Confirm() : seen;
    }

    static void Tap(std::string_view button) {
        engine::GameObject* found = engine::GameObject::Find(button);
        // On a missing button this records a failure and leaves the function before the pointer is
        // used, which is why Tap returns nothing.
        ASSERT_NE(found, nullptr) << button;
        found->GetComponent<engine::Button>()->onClick.Notify();
    }

    std::optional<std::string> Installed(const std::string& path) const {
        return FileTool::Read(device + "/Patch/" + path);
    }
    std::string Versions() const { return FileTool::Read(device + "/Version.cfg").value_or(""); }

    const std::string device;

private:
    const PackagedKey _key;
    WithoutDownloadPauses _pace;
    bool _isLaunched = false;
};

// Based on the app's own version, so only the patch number changes and no package is involved.
inline PublishedVersion PatchOf(std::vector<PublishedVersion::File> files, const std::string& version = "1.0.1") {
    return {.version = version, .baseVersion = "1.0.0", .files = std::move(files)};
}

// Evaluates in the current game's Lua environment, so a game must have been started.
inline std::string LuaText(const std::string& expression) {
    return std::string(CBus::Instance().luaEnv().DoString("return " + expression)[0].TextView());
}

class HotUpdate : public testing::Test {
protected:
    UpdatingGame& Launch(const std::string& appVersion = "1.0.0") {
        // Replacing the game destroys the previous one before the new one is built, so two games
        // never run at once. References to the old game are invalid afterwards.
        return game.emplace(site.Url(""), device.path, site.publisher.Public(), appVersion);
    }
    UpdatingGame& LaunchWithoutKey(const std::string& appVersion = "1.0.0") {
        return game.emplace(site.Url(""), device.path, "", appVersion);
    }

    // Call it after Launch and before publishing, since it changes both the running game's
    // platform and the path used for served files.
    void UseBackgroundDownloads() {
        site.platform = "IOS";
        engine::Application::Get().platform = engine::Platform::IPhone;
        engine::SystemInfo::Get().deviceModel = "iPad9,1";
    }

    ContentSite site;
    engine::TempFolder device;
    // Declared last and so destroyed first, while the server and the folder it uses still exist.
    std::optional<UpdatingGame> game;
};

}  // namespace rail::online
