#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <string_view>

#include "core/bus/cbus.h"
#include "core/settings/game_setting.h"
#include "engine/log/log.h"
#include "engine/platform/application.h"
#include "engine/platform/files.h"
#include "engine/testing/headless_app.h"
#include "engine/testing/temp_folder.h"
#include "resources/loading/bundle_loader.h"
#include "resources/loading/preload_order.h"
#include "resources/loading/res_gc_key.h"
#include "resources/loading/res_manager.h"
#include "resources/packing/bundle_packer.h"

namespace rail {

// A game whose resource manager loads files packed by the test. Paths are relative to the resource folder:
//
//     PackedGame game("UI/*", {{"UI/Shop.prefab", R"({"name": "Shop"})"}});
//     game.resources().GetRes<engine::GameObject>("UI/Shop", key);
class PackedGame {
public:
    using Sources = std::map<std::string, std::string>;

    PackedGame(std::string_view strategy, const Sources& sources) {
        Install(folder, strategy, sources);
        said.clear();
    }
    ~PackedGame() { CBus::Instance().Destroy(); }

    // Packs into the folder and registers the resource manager, for tests that have an app of their own.
    static void Install(const engine::TempFolder& folder, std::string_view strategy, const Sources& sources) {
        engine::Application& application = engine::Application::Get();
        application.dataPath = folder / "program";
        application.streamingAssetsPath = folder / "packaged";
        std::filesystem::create_directories(folder / "sources");
        for (const auto& [path, bytes] : sources)
            engine::Files::Write(folder / "sources/" + path, bytes, engine::Files::Flush::Later);
        engine::Files::Write(folder / "packaged/Config/PackingStrategy.data", strategy);
        BundlePacker(folder / "sources", strategy).Write(folder / "packaged/Asset");
        CBus::Instance().RegManager(Make<ResManager>(), CBus::OperationType::None);
    }

    ResManager& resources() const { return CBus::Instance().Get<ResManager>(); }
    ResLoaderBundle& bundles() const { return dynamic_cast<ResLoaderBundle&>(*resources().resloader()); }
    ABUnit* FindLoaded(std::string_view bundle) const {
        return bundles().FindAssetBundle(bundle, ResType::AssetBundle, false);
    }
    bool IsLoaded(std::string_view bundle) const { return FindLoaded(bundle) != nullptr; }
    void Collect() const { bundles().CollectNow(); }
    std::string Packaged(const std::string& bundle) const { return folder / "packaged/Asset/" + bundle; }

    engine::HeadlessApp app;
    engine::TempFolder folder;
    std::string said;  // all log lines since the test last cleared it
    engine::LogSubscription heard =
        engine::Log::Subscribe([this](const engine::LogLine& line) { said += line.text + '\n'; });
};

}  // namespace rail
