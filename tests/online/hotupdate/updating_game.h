#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <map>

#include "base/text/format.h"
#include "core/files/hotfix_setting.h"
#include "core/settings/game_setting.h"
#include "engine/platform/system_info.h"
#include "engine/scene/game_object.h"
#include "engine/testing/loopback_server.h"
#include "engine/ui/selectable.h"
#include "engine/ui/text/label.h"
#include "online/download/hotfix_desc.h"
#include "resources/archives/jab_packer.h"
#include "tests/core/started_game.h"
#include "tests/online/download_helpers.h"

namespace rail::online {

// A content server for the sample game, whose app version is 1.0.0.
class ContentSite : public engine::LoopbackServer {
public:
    std::string PathOf(const std::string& item) const { return Format("/JP/{0}/{1}", platform, item); }
    static std::string Archive(const std::map<std::string, std::string>& files) {
        JabContent content;
        for (const auto& [path, bytes] : files) content.files.push_back({.path = path, .bytes = bytes});
        return PackJab(content);
    }

    void Publish(const PublishedVersion& published) {
        Serve(PathOf(published.version + "/desc.bin"), {.body = WriteHotfixDesc(published)});
        for (const auto& file : published.files)
            Serve(PathOf(published.version + "/" + file.path), {.body = file.bytes});
        Announce(published.baseVersion, published.version);
    }

    void Announce(const std::string& package, const std::string& patch, const std::string& more = "") {
        Serve("/index_Release.txt", {.body = Format("*,*,*,*,{0},{1},{2},{2},{2}{3}", package, patch, Url(""), more)});
    }

    std::ptrdiff_t RequestsFor(const std::string& item) const {
        return std::ranges::count_if(Requests(), [&](const Request& request) { return request.path == PathOf(item); });
    }

    std::string platform = "StandaloneLinux64";
};

// One start of the sample game with its hot update. The device's folder may serve several.
class UpdatingGame : public StartedGame {
public:
    UpdatingGame(const std::string& server, std::string deviceFolder) : device(std::move(deviceFolder)) {
        engine::Application::Get().persistentDataPath = device;
        engine::AssetStore::Get().OfferPackagedScenes();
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
        if (!std::exchange(_isLaunched, true)) engine::SceneManager::Get().LoadScene("Entrance");
        std::string seen = "stuck";
        Eventually([&] {
            app.Frame();
            if (engine::GameObject::Find("Button_Login") != nullptr) Tap("Button_Login");
            if (GameSetting::Instance().isDownloadingFinish &&
                engine::GameObject::Find("Downloading(Clone)") == nullptr)
                seen = "started";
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
        return seen.starts_with("发现") ? Confirm() : seen;
    }

    static void Tap(std::string_view button) {
        engine::GameObject* found = engine::GameObject::Find(button);
        ASSERT_NE(found, nullptr) << button;
        found->GetComponent<engine::Button>()->onClick.Notify();
    }

    std::optional<std::string> Installed(const std::string& path) const {
        return FileTool::Read(device + "/Patch/" + path);
    }
    std::string Versions() const { return FileTool::Read(device + "/Version.cfg").value_or(""); }

    const std::string device;

private:
    WithoutDownloadPauses _pace;
    bool _isLaunched = false;
};

class HotUpdate : public testing::Test {
protected:
    UpdatingGame& Launch() { return game.emplace(site.Url(""), device.path); }

    void UseBackgroundDownloads() {
        site.platform = "IOS";
        engine::Application::Get().platform = engine::Platform::IPhone;
        engine::SystemInfo::Get().deviceModel = "iPad9,1";
    }

    ContentSite site;
    engine::TempFolder device;
    std::optional<UpdatingGame> game;
};

}  // namespace rail::online
