/*
 * Turns the lines of the packing strategy into rules and uses them to work out which bundle holds
 * an asset. LoadABStrategy replaces all earlier rules and sorts them, and GetBundleName then takes
 * the first that fits, so the sorting has to follow the last line read. Without a fitting rule the
 * name comes from the asset's folder.
 */
#include "resources/loading/bundle_names.h"

#include <algorithm>

#include "base/text/lower_case.h"
#include "base/text/split.h"
#include "base/text/trim.h"
#include "resources/loading/resource_path.h"

namespace rail {

namespace {

std::string Packed(std::string name) { return std::move(name.append(".").append(BundleNames::abExtension)); }

// The part must not be empty, or the loop would never end.
void CutOut(std::string& text, std::string_view part) {
    for (std::size_t at = text.find(part); at != text.npos; at = text.find(part, at)) text.erase(at, part.size());
}

}  // namespace

void BundleNames::LoadABStrategy(std::string_view text) {
    _rules.clear();
    _flattedFolders.clear();
    _hasStrategy = !text.empty();
    for (const std::string_view line : Lines(text)) ReadLine(Trim(line));
    std::ranges::stable_sort(_rules, std::ranges::greater(), [](const Rule& rule) { return rule.prefix.size(); });
}

void BundleNames::ReadLine(std::string_view line) {
    if (line.empty() || line.starts_with('/')) return;
    std::string rule = ToLowerAscii(line);
    if (!rule.ends_with('/')) rule += '/';

    if (const std::size_t files = rule.find("*."); files != rule.npos) {
        std::string extension = rule.substr(rule.rfind('.'));
        const bool isRecursive = extension.find(" recursive") != extension.npos;
        if (isRecursive) extension.erase(extension.rfind(' '));
        // A pattern with no folder before it has its "*." at 0; the max keeps the subtraction from
        // wrapping around and leaves an empty prefix, which matches every path.
        AddRule({.prefix = rule.substr(0, std::max<std::size_t>(files, 1) - 1),
                 .kind = isRecursive ? RuleKind::FileByExtension : RuleKind::FileHere,
                 .extension = extension});
    } else if (rule.ends_with("*/*/")) {
        AddRule({.prefix = rule.substr(0, rule.size() - 4), .kind = RuleKind::SecondFolders});
    } else if (rule.ends_with("*/")) {
        AddRule({.prefix = rule.substr(0, rule.size() - 2), .kind = RuleKind::SubFolders});
    } else if (rule.find('*') != rule.npos) {
        return;
    } else if (rule.find(" flatten") != rule.npos) {
        _flattedFolders.push_back("/" + rule.substr(0, rule.rfind(' ')));
    } else {
        AddRule({.prefix = rule, .kind = RuleKind::Folder});
    }
}

void BundleNames::AddRule(Rule rule) {
    const auto known = std::ranges::find(_rules, rule.prefix, &Rule::prefix);
    if (known == _rules.end()) {
        _rules.push_back(std::move(rule));
    } else {
        *known = std::move(rule);
    }
}

String BundleNames::GetBundleName(std::string_view resPath, ResType resType) const {
    if (resType == ResType::AssetBundle) return resPath;
    const std::string path = ResourcePath::Normalise(resPath);
    // A scene always has its own bundle, whatever the rules say.
    if (resType == ResType::Scene) return Packed(path + std::string(ResourcePath::sceneExtension));
    std::string name = Compute(path, resType);
    for (const std::string& folder : _flattedFolders) CutOut(name, folder);
    return name;
}

std::string BundleNames::Compute(const std::string& path, ResType resType) const {
    for (const Rule& rule : _rules) {
        if (!path.starts_with(rule.prefix)) continue;
        const std::size_t start = rule.prefix.size();
        const std::size_t slash = path.find('/', start);
        const std::string folder = Packed(rule.prefix.substr(0, std::max<std::size_t>(start, 1) - 1));
        switch (rule.kind) {
            case RuleKind::Folder: return folder;
            // These names have no extension, to match already published bundles.
            case RuleKind::SubFolders: return slash == path.npos ? folder : path.substr(0, slash);
            case RuleKind::SecondFolders:
                if (slash == path.npos) return folder;
                // For the prefix "effect/", effect/a/b/c gives effect/a/b.asset. A file only one
                // folder down, effect/a/b, has no further slash, so the last one is used and gives
                // effect/a.asset.
                return Packed(path.substr(0, std::min(path.find('/', slash + 1), path.rfind('/'))));
            case RuleKind::FileHere:
                if (slash != path.npos) continue;
                break;
            case RuleKind::FileByExtension: break;
        }
        // A rule for .prefab files serves only prefab requests. Others go on to the shorter
        // prefixes, and at last to NameWithoutRule.
        if (resType == ResType::Prefab || rule.extension != ".prefab") return Packed(path);
    }
    return NameWithoutRule(path, resType);
}

std::string BundleNames::NameWithoutRule(const std::string& path, ResType resType) const {
    constexpr std::string_view ownBundles[] = {"ui", "environment/prefab/", "home/furniture/3d"};
    // For a prefab ui/shop/panel this gives ui/shop/panel.asset without a strategy, but
    // ui/shop.asset once one is loaded.
    const bool hasOwnBundle =
        !_hasStrategy && resType == ResType::Prefab &&
        std::ranges::any_of(ownBundles, [&](std::string_view start) { return path.starts_with(start); });
    // A top-level file gets its own bundle.
    return Packed(hasOwnBundle ? path : path.substr(0, path.rfind('/')));
}

}  // namespace rail
