#include "resources/packing/bundle_packer.h"

#include <algorithm>
#include <filesystem>
#include <functional>
#include <set>

#include "base/error/exception.h"
#include "base/text/json_reader.h"
#include "base/text/json_text.h"
#include "base/value/collection.h"
#include "engine/assets/asset_file.h"
#include "engine/assets/asset_formats.h"
#include "engine/platform/files.h"
#include "resources/loading/resource_path.h"

namespace rail {

namespace {

using engine::BundleContent;

constexpr std::string_view manifestName = "Asset";

struct FileKind {
    std::string_view extension;
    ResType type;
};
constexpr FileKind fileKinds[] = {
    {.extension = ".prefab", .type = ResType::Prefab},
    {.extension = ResourcePath::sceneExtension, .type = ResType::Scene},
    {.extension = ".mat", .type = ResType::Material},
};

ResType TypeOf(std::string_view path) {
    const auto kind =
        std::ranges::find_if(fileKinds, [&](const FileKind& row) { return path.ends_with(row.extension); });
    return kind == std::end(fileKinds) ? ResType::Other : kind->type;
}

// Every {"asset": "..."} of a tree.
void EachLink(const Value& tree, const std::function<void(const String& link)>& visit) {
    const Collection* members = tree.GetCollection();
    if (members == nullptr) return;
    members->Each([&](const Value& name, const Value& member) {
        if (member.Kind() == ValueKind::Text && name.Kind() == ValueKind::Text && name.TextView() == "asset") {
            visit(member.Text());
        }
        EachLink(member, visit);
    });
}

bool IsTree(const BundleContent::File& file) {
    return engine::AssetFormats::Get().FormatOf(file.path, file.classNames.front()).decode == nullptr;
}

void AppendList(std::string& json, const std::vector<std::string>& texts) {
    json += '[';
    for (const std::string& text : texts) {
        if (json.back() != '[') json += ", ";
        AppendJsonText(json, text);
    }
    json += ']';
}

}  // namespace

BundlePacker::BundlePacker(const std::string& from, std::string_view strategy) {
    if (!std::filesystem::is_directory(from)) throw Exception("there is no folder " + from + " to pack");
    _names.LoadABStrategy(strategy);
    std::set<std::string> paths;  // in order, so that the same files give the same bundles
    for (const auto& file : std::filesystem::recursive_directory_iterator(from)) {
        if (file.is_regular_file()) paths.insert(std::filesystem::relative(file.path(), from).generic_string());
    }
    for (const std::string& path : paths) Add(path, engine::Files::Read(from + "/" + path));
    for (auto& [name, bundle] : _bundles) {
        FindDependencies(bundle);
        CheckNames(bundle);
    }
    if (!_faults.empty()) throw FormatException(_faults + "so nothing was packed");
}

void BundlePacker::Add(const std::string& path, std::string bytes) {
    const std::string name = _names.GetBundleName(ResourcePath::WithoutExtension(path), TypeOf(path)).Str();
    try {
        std::vector<std::string> classNames = engine::AssetFormats::Get().ClassesOf(path, bytes);
        BundleContent& bundle = _bundles[name];
        bundle.name = name;
        bundle.files.push_back({.path = path, .classNames = std::move(classNames), .bytes = std::move(bytes)});
        _bundleOf[path] = name;
    } catch (const Exception& error) {
        _faults += path + ": " + error.what() + "\n";
    }
}

void BundlePacker::FindDependencies(BundleContent& bundle) {
    for (const BundleContent::File& file : bundle.files) {
        if (!IsTree(file)) continue;
        try {
            EachLink(ReadJson(file.bytes), [&](const String& link) {
                const auto target = _bundleOf.find(engine::LinkedPath(file.path, link));
                if (target == _bundleOf.end()) {
                    _faults += file.path + " links to " + link.Str() + ", which isn't there\n";
                } else if (target->second != bundle.name &&
                           std::ranges::find(bundle.dependencies, target->second) == bundle.dependencies.end()) {
                    bundle.dependencies.push_back(target->second);
                }
            });
        } catch (const Exception& error) {
            _faults += file.path + ": " + error.what() + "\n";
        }
    }
}

// Assets are taken out by their files' names, so two alike would hide one another.
void BundlePacker::CheckNames(const BundleContent& bundle) {
    std::map<std::pair<std::string, std::string>, std::string> known;
    for (const BundleContent::File& file : bundle.files) {
        for (const std::string& className : file.classNames) {
            const std::string name = ResourcePath::Normalise(engine::AssetNameOf(file.path));
            const auto [other, isNew] = known.try_emplace({name, className}, file.path);
            if (!isNew)
                _faults +=
                    file.path + " has the name of " + other->second + " in the same bundle " + bundle.name + "\n";
        }
    }
}

BundleContent BundlePacker::Manifest() const {
    std::string json = R"({"class": "Engine.BundleManifest", "bundles": {)";
    for (const auto& [name, bundle] : _bundles) {
        json += json.back() == '{' ? "\n" : ",\n";
        AppendJsonText(json, name);
        json += ": ";
        AppendList(json, bundle.dependencies);
    }
    return {.name = std::string(manifestName),
            .files = {{.path = std::string(manifestName) + ".asset",
                       .classNames = {"Engine.BundleManifest"},
                       .bytes = json + "}}"}}};
}

void BundlePacker::Write(const std::string& folder) const {
    const std::string manifest = "/" + std::string(manifestName);
    if (std::filesystem::exists(folder) && !std::filesystem::exists(folder + manifest)) {
        throw Exception(folder + " isn't replaced: it holds something else than bundles");
    }
    const std::string packed = folder + ".new";
    std::filesystem::remove_all(packed);
    for (const auto& [name, bundle] : _bundles) engine::WriteBundle(packed + "/" + name, bundle);
    engine::WriteBundle(packed + manifest, Manifest());
    std::filesystem::remove_all(folder);
    std::filesystem::rename(packed, folder);
}

std::string BundlePacker::AtlasDictionary() const {
    std::string lines;
    for (const auto& [path, bundle] : _bundleOf) {
        if (!path.ends_with(".spriteatlas")) continue;
        lines += std::string(engine::AssetNameOf(path)) + "#" + path.substr(0, path.rfind('/')) + "\n";
    }
    return lines;
}

}  // namespace rail
