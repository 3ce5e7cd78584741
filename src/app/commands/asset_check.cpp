#include "app/commands/asset_check.h"

#include <algorithm>
#include <string_view>

#include "app/commands/packed_assets.h"
#include "base/text/format.h"
#include "base/text/similar_name.h"
#include "base/text/split.h"
#include "base/text/trim.h"
#include "core/files/file_tool.h"
#include "engine/assets/asset_bundle.h"
#include "engine/assets/asset_file.h"
#include "engine/log/log.h"
#include "engine/scene/game_object.h"
#include "engine/scene/scene_manager.h"
#include "resources/loading/resource_path.h"
#include "ui/panels/lua_behaviour.h"
#include "ui/panels/script_generator.h"

namespace rail {

namespace {

// The functions that a panel's ViewFunction module defines, one at the start of a line each.
std::vector<std::string_view> HandlersIn(std::string_view module) {
    std::vector<std::string_view> names;
    for (const std::string_view line : Lines(module)) {
        const std::size_t mark = line.find('=');
        if (mark != line.npos && line.find("function", mark) != line.npos) names.push_back(Trim(line.substr(0, mark)));
    }
    return names;
}

void CheckHandlers(const engine::GameObject& panel, std::string_view path, const std::string& scriptFolder) {
    if (panel.GetComponent<ui::LuaBehaviour>() == nullptr) return;
    const std::string file = Format("{0}/UI{1}/UI{1}ViewFunction.lua", scriptFolder, panel.name);
    const std::string module = FileTool::Read(file).value_or("");
    if (module.empty()) return;  // its behaviour may set the buttons' functions itself
    const std::vector<std::string_view> known = HandlersIn(module);
    for (const String& wanted : ui::CollectCallBackNames(panel)) {
        if (std::ranges::count(known, wanted.View()) > 0) continue;
        engine::Log::Error(Format("{0}: {1} has no function {2}{3}", path, file, wanted, DidYouMean(wanted, known)));
    }
}

}  // namespace

int CheckAssets(const std::string& bundleFolder, const std::string& scriptFolder) {
    int faultCount = 0;
    const auto listening = engine::Log::Subscribe([&](const engine::LogLine& line) {
        if (line.level != engine::LogLevel::Info) ++faultCount;
    });
    const PackedAssets assets(bundleFolder);
    const auto find = [&](std::string_view path, const Class& type) { return assets.Find(path, type); };
    for (engine::AssetBundle* bundle : assets.Bundles()) {
        for (const engine::BundleFile::Entry& entry : bundle->File().Entries()) {
            if (entry.path.ends_with(ResourcePath::sceneExtension)) {
                engine::Scene scene;
                engine::AssetFile(std::string(entry.path), std::string(entry.className), bundle->File().Read(entry))
                    .MakeScene(scene, find);
            } else if (const auto* panel = dynamic_cast<engine::GameObject*>(bundle->LoadAsset(entry.name))) {
                CheckHandlers(*panel, entry.path, scriptFolder);
            }
        }
    }
    return faultCount;
}

}  // namespace rail
