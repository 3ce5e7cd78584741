/*
 * Creates a panel's template if it is missing, packs the assets, loads the template back from the
 * bundles and generates the panel's scripts from it. The order matters: the generator gets the
 * packed object, so a change of the template shows up in the scripts only after packing. Anything
 * that throws a standard exception on the way ends the command with its message and exit code 1.
 */
#include "app/commands/panel_command.h"

#include <cstdio>
#include <exception>
#include <filesystem>
#include <string>

#include "app/commands/pack_command.h"
#include "app/commands/packed_assets.h"
#include "base/error/exception.h"
#include "base/registry/convert.h"
#include "base/text/format.h"
#include "base/text/path.h"
#include "engine/engine.h"
#include "engine/platform/files.h"
#include "engine/scene/game_object.h"
#include "ui/panels/script_generator.h"

namespace rail {

namespace {

constexpr std::string_view assetFolder = "content/GameRes/Res", packageFolder = "content/streaming";

// This goes through Format, so doubled braces stand for single ones and {0} is the panel's name,
// which serves as both the object's name and the title's text.
constexpr std::string_view emptyPanel = R"({{"name": "{0}", "components": [
  {{"class": "Engine.RectTransform", "anchorMin": [0, 0], "anchorMax": [1, 1], "sizeDelta": [0, 0]}},
  {{"class": "Engine.Canvas", "overrideSorting": true}}, {{"class": "LuaBehaviour"}}], "children": [
  {{"name": "Txt_Title", "components": [
    {{"class": "Engine.RectTransform", "sizeDelta": [1200, 100], "anchoredPosition": [0, 300]}},
    {{"class": "Engine.Label", "text": "{0}", "fontSize": 60, "alignment": "MiddleCenter"}}, {{"class": "UITxt"}}]}}]}}
)";

void WriteScripts(const std::string& url) {
    const std::string path = url + ".prefab", file = Format("{0}/{1}", assetFolder, path);
    if (!engine::Files::Find(file)) {
        engine::Files::Write(file, Format(emptyPanel, FileNameOf(url)));
        std::printf("Began the template %s\n", file.c_str());
    }
    // This also packs a template begun just above. Invalid files make it throw, so the scripts
    // then stay as they were.
    PackAssets(std::string(assetFolder), std::string(packageFolder));
    const PackedAssets assets(Format("{0}/Asset", packageFolder));
    const auto* panel = static_cast<engine::GameObject*>(assets.Find(path, ClassIn(slotOf<engine::GameObject>)));
    if (panel == nullptr) throw MissingKeyException(file + " is no template");
    const std::string folder = Format("{0}/Script", packageFolder);
    ui::GeneratePanelScripts(*panel, folder);
    // The folder follows the name of the template's root object, not the file's: a root named
    // Quest has its scripts in UIQuest.
    for (const auto& script : std::filesystem::directory_iterator(Format("{0}/UI{1}", folder, panel->name))) {
        std::string text = engine::Files::Read(script.path());
        std::erase(text, '\r');  // the generator ends lines as its table editor does, the project with a line feed
        engine::Files::Write(script.path(), text);
    }
    std::printf("Wrote %s/UI%s. Scripts open it with UIManager:Open(\"%s\")\n", folder.c_str(),
                panel->name.Str().c_str(), url.c_str());
}

}  // namespace

int RunPanelCommand(std::span<char* const> arguments) {
    // Exit code 2 means wrong usage, 1 a failure during the work.
    if (arguments.size() != 1) {
        std::fputs("panel URL: its template's path below GameRes/Res, like UI/Quest/Quest\n", stderr);
        return 2;
    }
    const engine::Engine engine;
    try {
        WriteScripts(arguments[0]);
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}

}  // namespace rail
