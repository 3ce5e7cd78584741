#include "app/commands/pack_command.h"

#include <fcntl.h>
#include <sys/file.h>

#include <cstdio>
#include <exception>
#include <filesystem>
#include <string>

#include "app/commands/asset_check.h"
#include "base/text/path.h"
#include "core/settings/game_setting.h"
#include "engine/engine.h"
#include "engine/platform/files.h"
#include "engine/platform/open_file.h"
#include "home/behaviour/behavior_tree_mgr_cfg.h"
#include "resources/packing/bundle_packer.h"

namespace rail {

namespace {

// Behaviour trees are edited as JSON, and read in binary.
std::optional<BundlePacker::CompiledFile> CompileBehaviourTrees(const std::string& from, const std::string& path) {
    using Manifest = home::ai::BehaviorTreeMgrCfg;
    if (!path.starts_with(Manifest::folder) || !path.ends_with(".txt")) return std::nullopt;
    const std::string_view address = WithoutExtension(path);
    return BundlePacker::CompiledFile{.path = std::string(address).append(Manifest::binarySuffix),
                                      .bytes = home::ai::CompileTreeFile(address.substr(Manifest::folder.size()),
                                                                         engine::Files::Read(from + "/" + path))};
}

}  // namespace

void PackAssets(const std::string& from, const std::string& to) {
    const GameSetting& setting = GameSetting::Instance();
    // Builds of several presets may pack into the same folder at once, so lock it.
    const engine::OpenFile turn(to, O_RDONLY);
    ::flock(turn.Number(), LOCK_EX);
    const BundlePacker packer(from, engine::Files::Read(to + "/Config/" + setting.packingStrategy.Str()),
                              CompileBehaviourTrees);
    packer.Write(to + "/Asset");
    engine::Files::Write(to + "/Config/" + setting.atlasData.Str(), packer.AtlasDictionary());
    std::printf("Packed %zu assets into %zu bundles\n", packer.FileCount(), packer.BundleCount());
}

int RunPackCommand(std::span<char* const> arguments) {
    if (arguments.size() != 2) {
        std::fputs(
            "pack FROM TO: FROM is the asset folder, TO the package folder that contains Config/PackingStrategy.data\n",
            stderr);
        return 2;
    }
    const engine::Engine engine;
    const std::string from = std::filesystem::absolute(arguments[0]).string();
    const std::string to = std::filesystem::absolute(arguments[1]).string();
    try {
        PackAssets(from, to);
        return CheckAssets(to + "/Asset", std::string(arguments[1]) + "/Script") == 0 ? 0 : 1;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}

}  // namespace rail
