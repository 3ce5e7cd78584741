/*
 * Packs an asset folder into bundles, and can check the result by building it. Both ways lock the
 * target folder first, then read the assets with the packing strategy from its Config, and write
 * bundles and atlas data back. If the packer found faults, the check runs on a trial folder with
 * only the valid files, and the real bundles stay as they were.
 */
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
    // The packed path keeps the folder and changes the suffix, while the address given to the
    // compiler drops both folder and extension.
    return BundlePacker::CompiledFile{.path = std::string(address).append(Manifest::binarySuffix),
                                      .bytes = home::ai::CompileTreeFile(address.substr(Manifest::folder.size()),
                                                                         engine::Files::Read(from + "/" + path))};
}

// Builds of several presets may pack into the same folder at once, so each locks it.
class FolderLock {
public:
    // Waits while another build holds the lock, which ends when `_folder` closes the file.
    explicit FolderLock(const std::string& folder) : _folder(folder, O_RDONLY) { ::flock(_folder.Number(), LOCK_EX); }

private:
    const engine::OpenFile _folder;
};

BundlePacker ReadAssets(const std::string& from, const std::string& to) {
    const std::string strategy = GameSetting::Instance().packingStrategy.Str();
    return {from, engine::Files::Read(to + "/Config/" + strategy), CompileBehaviourTrees};
}

void WriteBundles(const BundlePacker& packer, const std::string& to) {
    packer.Write(to + "/Asset");
    engine::Files::Write(to + "/Config/" + GameSetting::Instance().atlasData.Str(), packer.AtlasDictionary());
    std::printf("Packed %zu assets into %zu bundles\n", packer.FileCount(), packer.BundleCount());
}

}  // namespace

void PackAssets(const std::string& from, const std::string& to) {
    // Taken before reading, since the strategy lies in the same folder that is written.
    const FolderLock lock(to);
    WriteBundles(ReadAssets(from, to), to);
}

std::vector<std::string> PackAndCheckAssets(const std::string& from, const std::string& to,
                                            const std::string& scriptFolder) {
    const FolderLock lock(to);
    const BundlePacker packer = ReadAssets(from, to);
    if (packer.Faults().empty()) {
        WriteBundles(packer, to);
        return CheckAssets(to + "/Asset", scriptFolder);
    }
    const std::string trial = to + "/Asset.trial";
    packer.WriteValid(trial);
    std::vector<std::string> faults = CheckAssets(trial, scriptFolder);
    std::filesystem::remove_all(trial);
    // With an invalid UI/Shop.prefab, the check's texts that end in Shop.prefab are dropped.
    for (const BundlePacker::Fault& fault : packer.Faults()) {
        // The errors of assets that refer to the invalid file only follow from it.
        std::erase_if(faults, [&](const std::string& text) { return text.ends_with(FileNameOf(fault.path)); });
    }
    // Added only after the loop above, which could otherwise remove the packer's own texts.
    for (const BundlePacker::Fault& fault : packer.Faults()) faults.push_back(fault.text);
    return faults;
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
        // Faults quote the script folder, so it keeps the form in which it was typed.
        const std::vector<std::string> faults = PackAndCheckAssets(from, to, std::string(arguments[1]) + "/Script");
        for (const std::string& fault : faults) std::fprintf(stderr, "%s\n", fault.c_str());
        // Faults that only the check found also give 1, though the bundles are written by then.
        return faults.empty() ? 0 : 1;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}

}  // namespace rail
