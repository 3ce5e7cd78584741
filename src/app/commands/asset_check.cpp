/*
 * Finds faults in packed bundles by building what they hold and listening to the engine's log.
 * CheckAssets subscribes first, then opens the bundles, builds the scenes and loads the other
 * assets. Log lines other than Info, exceptions from scenes and the script checks all append to
 * one list. A game object with a LuaBehaviour also has its scripts compared with the handlers that
 * its buttons call.
 */
#include "app/commands/asset_check.h"

#include <algorithm>
#include <string_view>

#include "app/commands/packed_assets.h"
#include "app/commands/panel_functions.h"
#include "app/commands/silent_console.h"
#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/text/similar_name.h"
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

// Without `deserialize` a panel stays as its template is.
void CheckLifeCycle(std::string_view path, const std::string& scriptFolder, const std::string& script,
                    std::vector<std::string>& faults) {
    constexpr std::string_view wanted = "deserialize";
    const auto functions = FindFunctions(scriptFolder, script, "LuaBehaviour");
    // Only a script that was found and lacks the exact name is searched for a misspelling.
    if (!functions || std::ranges::count(*functions, wanted) > 0) return;
    for (const std::string& name : *functions) {
        // serialize is accepted as a name of its own, not as a misspelling.
        if (name == "serialize" || DidYouMean(name, {&wanted, 1}).empty()) continue;
        faults.push_back(Format("{0}: {1}/{2}/{2}LuaBehaviour.lua has a function {3}, expected {4}", path, scriptFolder,
                                script, name, wanted));
    }
}

void CheckHandlers(const engine::GameObject& panel, std::string_view path, const std::string& scriptFolder,
                   std::vector<std::string>& faults) {
    if (panel.GetComponent<ui::LuaBehaviour>() == nullptr) return;
    // A panel named Shop is looked up as UIShop, so its handlers are in
    // UIShop/UIShopViewFunction.lua.
    const std::string script = "UI" + panel.name.Str();
    CheckLifeCycle(path, scriptFolder, script, faults);
    const auto handlers = FindFunctions(scriptFolder, script, "ViewFunction");
    if (!handlers) return;  // its behaviour may set the buttons' functions itself
    for (const String& wanted : ui::CollectCallBackNames(panel)) {
        if (std::ranges::count(*handlers, wanted.View()) > 0) continue;
        faults.push_back(Format("{0}: {1}/{2}/{2}ViewFunction.lua has no function {3}{4}", path, scriptFolder, script,
                                wanted,
                                DidYouMean(wanted, std::vector<std::string_view>(handlers->begin(), handlers->end()))));
    }
}

}  // namespace

std::vector<std::string> CheckAssets(const std::string& bundleFolder, const std::string& scriptFolder) {
    std::vector<std::string> faults;
    const SilentConsole silence;
    // Subscribed before the bundles open, so that their messages count too. `faults` is declared
    // earlier and so outlives the listener.
    const auto listening = engine::Log::Subscribe([&](const engine::LogLine& line) {
        if (line.level != engine::LogLevel::Info) faults.push_back(line.text);
    });
    const PackedAssets assets(bundleFolder);
    const auto find = [&](std::string_view path, const Class& type) { return assets.Find(path, type); };
    for (engine::AssetBundle* bundle : assets.Bundles()) {
        for (const engine::BundleFile::Entry& entry : bundle->File().Entries()) {
            if (entry.path.ends_with(ResourcePath::sceneExtension)) {
                // A scene that throws becomes one fault, and the check goes on with the next
                // entry.
                try {
                    engine::Scene scene;
                    engine::AssetFile(std::string(entry.path), std::string(entry.className), bundle->File().Read(entry))
                        .MakeScene(scene, find);
                } catch (const Exception& error) {
                    faults.push_back(Format("{0}: {1}", entry.path, error.what()));
                }
            } else if (const auto* panel = dynamic_cast<engine::GameObject*>(bundle->LoadAsset(entry.name))) {
                // The load in the condition runs for every entry but scenes, so the messages of
                // other assets are caught too. Only game objects reach the scripts.
                CheckHandlers(*panel, entry.path, scriptFolder, faults);
            }
        }
    }
    return faults;
}

}  // namespace rail
