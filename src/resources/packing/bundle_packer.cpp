/*
 * Sorts a folder of assets into bundles and writes them with a manifest of their dependencies. The
 * constructor does the analysis: it compiles and assigns the files first, then resolves links
 * between bundles and looks for name clashes, collecting the faults of the files rather than
 * stopping at them. Write refuses if there is a fault; otherwise it builds the complete result in
 * a folder beside the target and swaps the two. Except for compiled files, contents are read from
 * the source folder while writing, so it must stay unchanged until then.
 */
#include "resources/packing/bundle_packer.h"

#include <fcntl.h>

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <functional>
#include <set>
#include <utility>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "base/text/json_reader.h"
#include "base/text/json_writer.h"
#include "base/text/path.h"
#include "base/value/collection.h"
#include "engine/assets/asset_file.h"
#include "engine/assets/asset_formats.h"
#include "engine/assets/bundle_file.h"
#include "engine/platform/files.h"
#include "resources/loading/resource_path.h"

namespace rail {

namespace fs = std::filesystem;
using engine::AssetFormats;
using engine::BundleContent;
using engine::Files;

namespace {

struct FileKind {
    std::string_view extension;
    ResType type;  // how the game requests the file
};
constexpr FileKind fileKinds[] = {
    {.extension = ".prefab", .type = ResType::Prefab},
    {.extension = ".fbx", .type = ResType::Prefab},
    {.extension = ResourcePath::sceneExtension, .type = ResType::Scene},
    {.extension = ".mat", .type = ResType::Material},
};

ResType TypeOf(std::string_view path) {
    const auto ends = [&](const FileKind& kind) { return path.ends_with(kind.extension); };
    const auto* const kind = std::ranges::find_if(fileKinds, ends);
    return kind == std::end(fileKinds) ? ResType::Other : kind->type;
}

// The path by which the game requests the file, usually without its extension.
std::string_view AddressOf(std::string_view path) {
    // A model such as "a/rock.fbx" is requested in full, but "a/notes.txt" as "a/notes", even if
    // text files count as plain.
    const bool isInFull = path.ends_with(".fbx") || (AssetFormats::Get().IsPlain(path) && !path.ends_with(".txt"));
    return isInFull ? path : WithoutExtension(path);
}

// Visits every {"asset": "..."} in a JSON tree.
void EachLink(const Value& tree, const std::function<void(std::string_view link)>& visit) {
    const Collection* members = tree.GetCollection();
    if (members == nullptr) return;
    members->Each([&](const Value& name, const Value& member) {
        if (name.TextView() == "asset" && !member.TextView().empty()) visit(member.TextView());
        // Recurses into every member, so links are found at any depth; a text value has no members
        // and ends the descent.
        EachLink(member, visit);
    });
}

}  // namespace

BundlePacker::BundlePacker(const std::string& from, std::string_view strategy, const Compiler& compile) : _from(from) {
    if (!fs::is_directory(from)) throw Exception("there is no folder " + from + " to pack");
    _names.LoadABStrategy(strategy);
    std::set<std::string> paths;  // sorted, so that packing is reproducible
    for (const auto& file : fs::recursive_directory_iterator(from)) {
        if (file.is_regular_file()) paths.insert(file.path().lexically_relative(from).generic_string());
    }
    for (const std::string& path : paths) {
        try {
            std::optional<CompiledFile> compiled = compile ? compile(from, path) : std::nullopt;
            // Stored before Add, which reads the file through Read and must find the compiled
            // bytes there.
            if (compiled) _compiled[compiled->path] = std::move(compiled->bytes);
            Add(compiled ? compiled->path : path);
        } catch (const Exception& error) {
            // Recorded under the source path, and the loop goes on, so one run can report the
            // faults of several files.
            _faults.push_back({.path = path, .text = path + ": " + error.what()});
        }
    }
    // Needs the finished _bundleOf: the sorted order puts "a.prefab" before a "z.mat" that it
    // links to, so a lookup during the first loop would miss it.
    for (auto& [name, bundle] : _bundles) {
        FindDependencies(name, bundle);
        CheckNames(name, bundle);
    }
}

void BundlePacker::Add(const std::string& path) {
    const std::string& bundle = _bundleOf[path] = _names.GetBundleName(AddressOf(path), TypeOf(path)).Str();
    _bundles[bundle].files.push_back(Examine(path));
}

std::string BundlePacker::Read(const std::string& path) const {
    const auto compiled = _compiled.find(path);
    return compiled != _compiled.end() ? compiled->second : Files::Read(_from + "/" + path);
}

BundlePacker::File BundlePacker::Examine(const std::string& path) const {
    const bool isTree = AssetFormats::Get().IsJson(path);
    // Only JSON is searched for links, so the bytes of other files aren't read at this point.
    const std::string bytes = isTree ? Read(path) : "";
    File file{.path = path, .classNames = AssetFormats::Get().ClassesOf(path, bytes)};
    if (isTree) {
        EachLink(ReadJson(bytes), [&](std::string_view link) { file.links.push_back(engine::LinkedPath(path, link)); });
    }
    return file;
}

void BundlePacker::FindDependencies(const std::string& name, Bundle& bundle) {
    // Starts with the bundle itself, so links within it add no dependency. Three links into one
    // other bundle add it once, at the place of the first.
    std::set<std::string_view> known{name};
    for (const File& file : bundle.files) {
        for (const std::string& link : file.links) {
            const auto target = _bundleOf.find(link);
            if (target == _bundleOf.end()) {
                _faults.push_back(
                    {.path = link, .text = Format("{0} links to {1}, which isn't there", file.path, link)});
            } else if (known.insert(target->second).second) {
                bundle.dependencies.push_back(target->second);
            }
        }
    }
}

// Assets are loaded by file name, so duplicate names would shadow each other.
void BundlePacker::CheckNames(const std::string& name, const Bundle& bundle) {
    std::map<std::pair<std::string, std::string_view>, std::string_view> known;
    for (const File& file : bundle.files) {
        const std::string assetName = ResourcePath::Normalise(engine::AssetNameOf(file.path));
        // Two files may share a name if they have no class in common, since the class is part of
        // the key.
        for (const std::string& className : file.classNames) {
            const auto [other, isNew] = known.try_emplace({assetName, className}, file.path);
            if (isNew) continue;
            _faults.push_back(
                {.path = file.path,
                 .text = Format("{0} has the name of {1}, in the same bundle {2}", file.path, other->second, name)});
            break;
        }
    }
}

void BundlePacker::Write(const std::string& folder) const {
    std::string texts;
    for (const Fault& fault : _faults) texts += fault.text + '\n';
    if (!_faults.empty()) throw FormatException(texts + "so nothing was packed");
    WriteValid(folder);
}

void BundlePacker::WriteValid(const std::string& folder) const {
    // A missing or empty folder is fine; one with contents must hold a manifest, the sign of an
    // earlier packing, because the swap ends with deleting the old contents.
    if (fs::exists(folder) && !fs::is_empty(folder) && !fs::exists(folder + "/" + std::string(BundleNames::manifest))) {
        throw Exception(folder + " isn't replaced: it contains files that aren't bundles");
    }
    // Beside the target, which normally keeps the renaming within one file system, and the old
    // bundles stay usable until the new ones are complete.
    const std::string packed = folder + ".new";
    fs::remove_all(packed);
    for (const auto& [name, bundle] : _bundles) {
        BundleContent content{.name = name, .dependencies = bundle.dependencies};
        for (const File& file : bundle.files) {
            content.files.push_back({.path = file.path, .classNames = file.classNames, .bytes = Read(file.path)});
        }
        engine::WriteBundle(packed + "/" + name, content);
    }
    WriteManifest(packed + "/" + std::string(BundleNames::manifest));
    // Swap atomically where the file system supports it, since a running game may be reading the bundles.
    if (::renameat2(AT_FDCWD, packed.c_str(), AT_FDCWD, folder.c_str(), RENAME_EXCHANGE) != 0) {
        // Also reached on the first packing, when there is no target to exchange with and removing
        // it does nothing.
        fs::remove_all(folder);
        fs::rename(packed, folder);
    }
    // After an exchange, this holds the old bundles; after the rename, it no longer exists.
    fs::remove_all(packed);
}

void BundlePacker::WriteManifest(const std::string& path) const {
    JsonWriter json;
    json.BeginObject();
    json.Key("class");
    json.WriteString("Engine.BundleManifest");
    json.Key("bundles");
    json.BeginObject();
    // Each bundle gets an entry, even without dependencies: if a needs b, the result is {"a":
    // ["b"], "b": []}.
    for (const auto& [name, bundle] : _bundles) {
        json.Key(name);
        json.BeginArray();
        for (const std::string& dependency : bundle.dependencies) json.WriteString(dependency);
        json.EndArray();
    }
    json.EndObject();
    json.EndObject();
    engine::WriteBundle(path, {.name = std::string(BundleNames::manifest),
                               .files = {{.path = std::string(BundleNames::manifest) + ".asset",
                                          .classNames = {"Engine.BundleManifest"},
                                          .bytes = json.Take()}}});
}

std::string BundlePacker::AtlasDictionary() const {
    std::string lines;
    for (const auto& [path, bundle] : _bundleOf) {
        if (!path.ends_with(".spriteatlas")) continue;
        // For "ui/main/icons.spriteatlas", the part after # is "ui/main".
        lines += Format("{0}#{1}\n", engine::AssetNameOf(path), path.substr(0, path.rfind('/')));
    }
    return lines;
}

}  // namespace rail
