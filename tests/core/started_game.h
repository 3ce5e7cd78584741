/*
 * Runs the sample game without a window for tests that need loaded data, the bus and the Lua
 * environment. The constructor moves the game to a private copy of its assets, Start writes the
 * main script there and loads the first scene, and Reach runs frames until a scene is ready.
 * Meanwhile logged errors are collected, and Said searches them.
 */
#pragma once

#include <filesystem>
#include <string>

#include "core/bus/cbus.h"
#include "core/files/file_tool.h"
#include "engine/assets/asset_store.h"
#include "engine/log/log.h"
#include "engine/platform/application.h"
#include "engine/scene/scene_manager.h"
#include "engine/testing/headless_app.h"
#include "engine/testing/temp_folder.h"

namespace rail {

// The sample game with a custom main script. `Start` runs it from the first scene to the login.
class StartedGame {
public:
    static constexpr std::string_view plainMain = "require('CommonTips') require('PlayerData') return '1'";

    StartedGame() {
        engine::Application& application = engine::Application::Get();
        // Start overwrites Main.lua, so it must work on a copy and not on the shared sample files.
        std::filesystem::copy(application.streamingAssetsPath, packaged.path, std::filesystem::copy_options::recursive);
        application.streamingAssetsPath = packaged.path;
    }
    CBus& Start(std::string_view mainScript = plainMain) {
        // The script must be written before the first scene loads, as the start sequence runs it.
        FileTool::Write(packaged / "Script/Main.lua", mainScript);
        engine::AssetStore::Get().OfferPackagedScenes();
        engine::SceneManager::Get().LoadScene("Entrance");
        Reach("Login");
        return CBus::Instance();
    }
    // Returns whether the scene finishes starting within a second.
    bool Reach(std::string_view scene) {
        for (int i = 0; i < 60; ++i) {
            app.Frames(1);
            // A scene can be active while the bus is still clearing, so both conditions must hold.
            if (engine::SceneManager::Get().ActiveScene().name == scene && !CBus::Instance().IsClearing) return true;
        }
        return false;
    }
    bool Said(std::string_view text) const { return faults.find(text) != std::string::npos; }

    engine::HeadlessApp app;
    engine::TempFolder packaged;
    std::string faults;  // logged errors

private:
    // Declared after `faults`, so it is destroyed first and cannot write to a string that is gone.
    engine::LogSubscription _log = engine::Log::Subscribe([this](const engine::LogLine& line) {
        if (line.level != engine::LogLevel::Info && line.level != engine::LogLevel::Warning) faults += line.text + "\n";
    });
};

}  // namespace rail
