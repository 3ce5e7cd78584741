/*
 * Turns an asset path into a loaded asset. A request goes from the path to a bundle name, then to
 * the ABUnit recorded under that name in _units, then through LoadAssetBundle, which opens the
 * file along with its dependencies and puts the caller's key on it, and last to the asset inside.
 * The constructor reads the manifest, which gives the units their dependency lists, and the
 * packing strategy, which decides how paths become names. The path caches, _loaded and the
 * dependency lists hold bare pointers into _units, which owns the units.
 */
#include "resources/loading/bundle_loader.h"

#include <algorithm>
#include <filesystem>

#include "base/error/exception.h"
#include "base/registry/class.h"
#include "base/text/format.h"
#include "base/text/path.h"
#include "core/bus/cbus.h"
#include "core/files/file_tool.h"
#include "core/files/hotfix_setting.h"
#include "core/files/installed_files.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "core/util/util.h"
#include "engine/assets/asset_bundle.h"
#include "engine/assets/asset_file.h"
#include "engine/assets/bundle_manifest.h"
#include "engine/assets/sprite_atlas.h"
#include "engine/log/log.h"
#include "engine/render/material.h"
#include "engine/render/shader.h"
#include "engine/render/sprite.h"
#include "engine/time/main_queue.h"
#include "resources/loading/patched.h"
#include "resources/loading/preload_order.h"
#include "resources/loading/res_manager.h"
#include "resources/loading/resource_path.h"
#include "resources/loading/split_package_controller.h"
#include "resources/lod/vjm_simple_mesh.h"

namespace rail {

using engine::AssetBundle;
using engine::Log;

namespace {

// Used by all scenes, so never unloaded.
constexpr std::string_view shaderPaths[] = {
    "Shader/BuiltinShaders/Standard",         "Shader/BuiltinShaders/AutoDeskInteractive",
    "Shader/BuiltinShaders/StandardSpecular", "Shader/BuiltinShaders/Particle Standard Unlit",
    "Shader/BuiltinShaders/Particle Add",     "Shader/BuiltinShaders/Mobile-Diffuse",
    "Shader/Skeleton/SkeletonTint",           "Shader/Skeleton/SkeletonTintOutline",
};

// A derived class gets the same kind as its base. Scene and AssetBundle never come out of here; a
// caller who needs them passes the kind to LoadAssetBundleByType.
ResType ResTypeOf(const Class& type) {
    if (type.IsA(ClassIn(slotOf<engine::GameObject>))) return ResType::Prefab;
    return type.IsA(ClassIn(slotOf<engine::Material>)) ? ResType::Material : ResType::Other;
}

// Missing assets are expected while only the guide package is installed.
void ReportMissing(const std::string& text) {
    if (!SplitPackageController::CurrentPhase().IsGuideAsset) {
        Log::Error(text);
    } else if (GameSetting::Instance().logSwitch_hotfix) {
        Log::Info(text);
    }
}

// Until the hot update is over, only packaged files: its own screens must work even if the last download is damaged.
std::string FindFile(FileType type, std::string_view name) {
    return GameSetting::Instance().isDownloadingFinish ? HotfixSetting::Instance().GetFilePath(type, name)
                                                       : HotfixSetting::PackagedPath(type, name);
}

std::string PackagedBundle(std::string_view name) { return HotfixSetting::PackagedPath(FileType::Asset, name); }

// What is damaged in a downloaded bundle comes from the packaged one, and the next start downloads the bundle again.
AssetBundle* OpenBundle(const std::string& path, std::string_view bundleName) {
    const std::string packaged = PackagedBundle(bundleName);
    // A packaged file has nothing to fall back on, so null can come back from here.
    if (path == packaged) return AssetBundle::LoadFromFile(path);
    // The posted task may run after this call has returned, so it owns a copy of the name, which
    // bundleName only views.
    const auto report = [file = Format("Asset/{0}", bundleName)] {
        engine::MainQueue::Get().Post([file] { InstalledFiles::Get().ReportBroken(file); });
    };
    AssetBundle* bundle = AssetBundle::LoadFromFile(path, {.path = packaged, .onDamage = report});
    if (bundle != nullptr) return bundle;
    report();
    return AssetBundle::LoadFromFile(packaged);
}

// Null if it is damaged.
const engine::BundleManifest* FindManifest(AssetBundle* bundle) {
    return bundle == nullptr ? nullptr : bundle->LoadAsset<engine::BundleManifest>(BundleNames::manifest);
}

std::string MissingBundleText(const std::string& file, std::string_view iPath) {
    return Format(
        "加载AB资源路径不存在: {0}\n缺少资源路径: {1}\n"
        "这通常是XML配置错误或者增量打包时修改打包策略packingStrategy导致，通过修正错误配置和全量打包可修复。"
        "在编辑器开发时此项不一定造成致命错误但可能出现白块或紫块",
        file, iPath.empty() ? "NULL" : iPath);
}

// Null and undefined mean that the patch answers with no asset. Anything else must be an object of
// the requested class or this throws, because OnAtlasRequested casts the result of GetRes without
// a check.
Object* SuppliedByPatch(const Class& type) {
    const Value& supplied = BDHUManager::SaveRt();
    if (supplied.IsNull() || supplied.IsUndefined()) return nullptr;
    Object* asset = supplied.GetObject();
    if (asset == nullptr || !asset->GetClass().IsA(type)) {
        throw InvalidCastException(Format("a patch gave {0} for a {1}", supplied, type.ShortName()));
    }
    return asset;
}

}  // namespace

ResLoaderBundle::ResLoaderBundle() {
    // -1 lets the loader choose.
    if (VJMSimpleMesh::WIP_USE_ASYNC == -1) VJMSimpleMesh::WIP_USE_ASYNC = 1;
    ReadManifest();
    // The link captures this, so it must not outlive the loader; Destroy removes it.
    OEF::Instance().AddCantPauseLink(*this, {.name = "ResLoaderBundle.Update", .run = [this] { Update(); }});

    const GameSetting& setting = GameSetting::Instance();
    const std::string strategyPath = FindFile(FileType::Config, setting.packingStrategy);
    const auto strategy = FileTool::Read(strategyPath);
    if (!strategy) throw Exception("the packing strategy is missing, which names the bundles: " + strategyPath);
    _names.LoadABStrategy(*strategy);

    // These keys stay with the bundle names, so Open can put them on whenever such a bundle is
    // loaded.
    for (const String& name : setting.persistentABList) {
        AssignPersistentKey(name, GCKeyStruct::Hard("#persistentABList"));
    }
    if (setting.IsUseAtlasData) ReadAtlasDictionary();
}

ResLoaderBundle::~ResLoaderBundle() = default;

void ResLoaderBundle::ReadManifest() {
    const std::string path = FindFile(FileType::Asset, BundleNames::manifest);
    AssetBundle* bundle = OpenBundle(path, BundleNames::manifest);
    const engine::BundleManifest* manifest = FindManifest(bundle);
    // A bundle can open and still yield no manifest. It is then closed and the packaged copy is
    // tried.
    if (manifest == nullptr) {
        if (bundle != nullptr) bundle->Unload(true);
        bundle = AssetBundle::LoadFromFile(PackagedBundle(BundleNames::manifest));
        manifest = FindManifest(bundle);
    }
    if (manifest == nullptr) throw Exception("ResLoader::加载失败，请检查以下路径：\n" + path);
    for (const auto& [name, direct] : manifest->bundles) {
        ABUnit& unit = UnitOf(name);
        // The list is already flat: if A needs B and B needs C, A gets both, so LoadDependency
        // doesn't have to recurse. The reference to A's unit survives new entries in _units, since
        // the map holds the units by pointer.
        for (const std::string& needed : manifest->AllDependencies(name)) unit.dependencies.push_back(&UnitOf(needed));
    }
    // This comes last because the manifest was loaded from this bundle and is read up to here.
    bundle->Unload(true);
}

void ResLoaderBundle::ReadAtlasDictionary() {
    const std::string path = FindFile(FileType::Config, GameSetting::Instance().atlasData);
    const auto text = FileTool::Read(path);
    if (!text) throw Exception("找不到atlasDic，该文件是打包AB时的副产品，描述各种图集所在位置，应位于:\n" + path);
    // The qualifier is needed: the method of the same name hides the free function that parses the
    // text.
    _atlasDic = rail::ReadAtlasDictionary(*text);
}

// Returns the setting itself, so assigning to the result switches the logging.
bool& ResLoaderBundle::echoOn() { return GameSetting::Instance().logSwitch_resLoader; }

// Forgets which bundle each path led to, so names are worked out afresh. The units and their open
// bundles stay.
void ResLoaderBundle::Clear() {
    HOT_PATCH(ResLoaderBundle, Clear);
    StopPreload(true);
    assetBundleNameDic_prefab.Clear();
    assetBundleNameDic_other.Clear();
}

// The link goes first, so that Update isn't called on an emptied loader. The caches and _loaded
// are cleared together with _units because they point into it.
void ResLoaderBundle::Destroy() {
    HOT_PATCH(ResLoaderBundle, Destroy);
    OEF::Instance().Remove(*this);
    assetBundleNameDic_prefab.Clear();
    assetBundleNameDic_other.Clear();
    _loaded.clear();
    _units.Clear();
    AssetBundle::UnloadAll(true);
}

// A name that isn't in the manifest gets a unit too, without dependencies. Nothing is opened here.
ABUnit& ResLoaderBundle::UnitOf(std::string_view bundleName) {
    if (const auto* known = _units.Find(bundleName)) return **known;
    return *_units.Add(bundleName, std::make_unique<ABUnit>(bundleName));
}

String ResLoaderBundle::GetBundleName(std::string_view resPath, ResType resType) {
    HOT_PATCH(ResLoaderBundle, GetBundleName, resPath, resType);
    return _names.GetBundleName(resPath, resType);
}

String ResLoaderBundle::GetBundleName(std::string_view resPath, ResType resType, bool isGuideFile) {
    String name = GetBundleName(resPath, resType);
    // A caller who passes a bundle name already has the final one, so only derived names get the
    // guide package's prefix.
    return isGuideFile && resType != ResType::AssetBundle ? String(SplitPackageController::Prefix(), name) : name;
}

ABUnit& ResLoaderBundle::BundleOf(std::string_view resPath, ResType resType, bool isGuideFile) {
    const auto find = [&]() -> ABUnit& { return UnitOf(GetBundleName(resPath, resType, isGuideFile)); };
    // Not cached while patched: a patch may return a different name each time.
    const bool isPatched = PatchPoint::isAnyPatched.load(std::memory_order_relaxed);
    if (isPatched || resType == ResType::Scene || resType == ResType::AssetBundle) return find();
    auto& known = resType == ResType::Prefab ? assetBundleNameDic_prefab : assetBundleNameDic_other;
    ABUnit*& bundle = known[resPath][isGuideFile ? 1 : 0];
    if (bundle == nullptr) bundle = &find();
    return *bundle;
}

// Opens nothing, though an unknown name leaves a new unit in _units.
ABUnit* ResLoaderBundle::FindAssetBundle(std::string_view url, ResType resType, bool isGuideFile) {
    ABUnit& unit = BundleOf(url, resType, isGuideFile);
    return unit.IsLoaded() ? &unit : nullptr;
}

std::vector<String> ResLoaderBundle::GetDepends(std::string_view bundleName) const {
    std::vector<String> names;
    // Unlike UnitOf, this adds no unit: an unknown name gives an empty list.
    if (const auto* unit = _units.Find(bundleName)) {
        for (const ABUnit* dependency : (*unit)->dependencies) names.push_back(dependency->bundleName);
    }
    return names;
}

// A null parent marks the bundle that was asked for. A dependency comes with the unit that needs
// it as its parent, and gets neither a key nor a walk through its own dependencies, as the root's
// list covers them.
ABUnit* ResLoaderBundle::LoadAssetBundle(ABUnit& wanted, const ResKey& gcKey, const ABUnit* parent,
                                         std::string_view iPath) {
    // Set even if the bundle is already open, so that the next periodic collection isn't skipped.
    assetChangedFlag_oneoff = true;
    ABUnit* unit = &wanted;
    // Patches are asked only about a bundle that isn't open. If one supplies another unit, that
    // unit is opened, keyed and returned instead; any other answer is ignored.
    if (!unit->IsLoaded() && IsInterceptedByPatch("ResLoaderBundle", "beforeGetABUnit", *this, unit)) {
        if (auto* supplied = dynamic_cast<ABUnit*>(BDHUManager::SaveRt().GetObject())) unit = supplied;
    }
    // A bundle that fails to open gets no key, which would pin its dependencies forever.
    if (!unit->IsLoaded() && !Open(*unit, gcKey, parent, iPath)) return nullptr;
    if (parent == nullptr) {
        // Right after Open this usually returns at once because of the token. It does the work if
        // the bundle was already open, or if Open held the dependencies back.
        LoadDependency(*unit, iPath);
        AssignGCKeyOnAB(unit, gcKey);
    }
    return unit;
}

bool ResLoaderBundle::Open(ABUnit& unit, const ResKey& gcKey, const ABUnit* parent, std::string_view iPath) {
    const std::string path = FindFile(FileType::Asset, unit.bundleName);
    std::error_code ignored;
    // In the guide phase the file may not have arrived, and its dependencies then wait until the
    // bundle has really opened. With the error_code overload a failed check doesn't throw and
    // counts as a missing file.
    const bool isStillToCome =
        SplitPackageController::CurrentPhase().IsGuideAsset && !std::filesystem::exists(path, ignored);
    if (parent == nullptr && !isStillToCome) LoadDependency(unit, iPath);
    unit.assetBundle = OpenBundle(path, unit.bundleName);
    if (!unit.IsLoaded()) {
        ReportMissing(MissingBundleText(path, iPath));
        return false;
    }
    if (std::ranges::find(_loaded, &unit) == _loaded.end()) _loaded.push_back(&unit);
    // Keys assigned to the name outlast the open bundle, so each load has to put them back.
    for (const GCKeyStruct& key : unit.nameKeys) AssignGCKeyOnAB(&unit, key);
    if (echoOn()) {
        Log::Info(Format("ResLoader::LoadAssetBundle({0}, {1}, {2}) = {3}", unit.bundleName,
                         gcKey.IsNone() ? "" : gcKey.ToRecord().ToString(),
                         parent == nullptr ? String("root") : parent->bundleName, unit.SizeText()));
    }
    return true;
}

void ResLoaderBundle::LoadDependency(ABUnit& aBUnit, std::string_view iPath) {
    HOT_PATCH(ResLoaderBundle, LoadDependency, aBUnit, iPath);
    // Walks the list once per collection period. With the counter at 5, the first request stores 5
    // and later ones return here; once a collection has raised it to 6, the next request walks the
    // list again.
    if (aBUnit.dependencyLoadedToken >= gcExepmtToken_inc) return;
    aBUnit.dependencyLoadedToken = gcExepmtToken_inc;
    for (ABUnit* dependency : aBUnit.dependencies) {
        // Passing this unit as the parent is what stops the recursion.
        if (ABUnit* loaded = LoadAssetBundle(*dependency, nullptr, &aBUnit, iPath)) {
            loaded->gcToken = gcExepmtToken_inc;
            continue;
        }
        // A missing dependency doesn't stop the others. As the token is already stored, this unit
        // won't try it again before the next collection.
        ReportMissing(
            Format("{0}依赖的{1}文件不存在，这可能是增量打包时修改打包策略packingStrategy导致。"
                   "开发时此项不一定造成致命错误但是可能紫块白块。全量打包可解决",
                   aBUnit.bundleName, dependency->bundleName));
    }
}

// An empty path gives null, but a bundle that can't be opened throws, where GetRes would return
// null.
AssetBundle* ResLoaderBundle::LoadAssetBundleByType(std::string_view iPath, ResType resType, const ResKey& gcKey,
                                                    bool isGuideFile) {
    HOT_PATCH(ResLoaderBundle, LoadAssetBundleByType, iPath, resType, gcKey, isGuideFile);
    if (iPath.empty()) return nullptr;
    // GetBundleName hands back an AssetBundle name as it stands, so the path must be normalised
    // here.
    const ABUnit* unit =
        LoadAssetBundle(BundleOf(ResourcePath::Normalise(iPath), resType, isGuideFile), gcKey, nullptr, iPath);
    if (unit == nullptr) throw Exception("场景名称拼接失败：" + std::string(iPath));
    return unit->assetBundle.Get();
}

// Closes and reopens a loaded bundle in place. The unit keeps its keys and its position in
// _loaded, unless the file no longer opens; then it loses both, so that it doesn't pass for a
// loaded one.
void ResLoaderBundle::ReloadAB(ABUnit& ab) {
    HOT_PATCH(ResLoaderBundle, ReloadAB, ab);
    if (!ab.IsLoaded()) return;
    ab.Destroy(ABUnit::Unload::KeepAssets);
    const std::string path = FindFile(FileType::Asset, ab.bundleName);
    ab.assetBundle = OpenBundle(path, ab.bundleName);
    if (ab.IsLoaded()) return;
    ReportMissing(MissingBundleText(path, ""));
    ab.keys.clear();
    std::erase(_loaded, &ab);
}

// Returns null for an empty path, a bundle that doesn't open or an asset that isn't in it. A
// beforeGetRes patch replaces all of this, including the count.
Object* ResLoaderBundle::GetRes(std::string_view iPath, const Class& type, const ResKey& gcKey, bool isGuideFile) {
    if (IsInterceptedByPatch("ResLoader", "beforeGetRes", *this, iPath)) return SuppliedByPatch(type);
    if (iPath.empty()) return nullptr;
    CountGetRes();
    ABUnit& bundle = BundleOf(iPath, ResTypeOf(type), isGuideFile);
    ABUnit* unit = LoadAssetBundle(bundle, gcKey, nullptr, iPath);
    if (unit == nullptr) {
        if (echoOn()) Log::Warning(Format("AB包不存在：{0}", bundle.bundleName));
        return nullptr;
    }
    // Compares the class itself, not its bases: only a request for exactly Sprite goes through the
    // atlases and the sprite cache.
    const bool isSprite = &type == &ClassIn(slotOf<engine::Sprite>);
    const std::string_view name = engine::AssetNameOf(iPath);
    Object* asset = isSprite ? TakeSprite(*unit, iPath) : unit->assetBundle->LoadAsset(name, &type);
    if (asset == nullptr && echoOn()) {
        Log::Warning(Format("无法从AB包{0}找到类型{1}的素材{2}", unit->bundleName, type.ShortName(),
                            engine::AssetNameOf(iPath)));
    }
    IsInterceptedByPatch("ResLoader", "afterGetRes", *this, asset);
    return asset;
}

// Sprites are usually in their folder's atlas; large ones have their own.
Object* ResLoaderBundle::TakeSprite(ABUnit& unit, std::string_view iPath) {
    if (Object* known = unit.GetSpriteFromCache(iPath)) return known;
    const std::string_view name = engine::AssetNameOf(iPath);
    // This overload adds no guide prefix, so atlas names are the same for both packages.
    const std::string bundle = GetBundleName(iPath, ResType::Other).Str();
    const std::string folder = Util::GetAtlasName(WithoutExtension(bundle));
    Object* sprite = nullptr;
    // If the folder part is "icon", the sprite "sword" is looked for in iconAtlas, then in
    // iconswordAtlas, and below as an asset of its own.
    for (const std::string& atlasName : {folder + "Atlas", folder + std::string(name) + "Atlas"}) {
        const auto* atlas = unit.assetBundle->LoadAsset<engine::SpriteAtlas>(atlasName);
        if (atlas != nullptr) sprite = atlas->GetSprite(name);
        if (sprite != nullptr) break;
    }
    if (sprite == nullptr) sprite = unit.assetBundle->LoadAsset<engine::Sprite>(name);
    // Only a sprite that was found is cached; a missing one is searched for again on the next
    // request.
    if (sprite != nullptr) unit.CacheSprite(iPath, *sprite);
    return sprite;
}

// The first request in a new frame restarts the count.
void ResLoaderBundle::CountGetRes() {
    const std::int32_t now = OEF::Instance().currentFrame;
    if (now != debug_lastSampleTimeStamp) {
        debug_lastSampleTimeStamp = now;
        debug_getResCounter = 0;
    }
    ++debug_getResCounter;
}

std::int32_t ResLoaderBundle::debug_numGetResInFrame() const {
    // The count holds for its own frame and the next, so it can be read before that frame's first
    // request. Five requests in frame 100 still read as 5 in frame 101, and as 0 in frame 102.
    return OEF::Instance().currentFrame - debug_lastSampleTimeStamp < 2 ? debug_getResCounter : 0;
}

void ResLoaderBundle::OnAtlasRequested(std::string_view name, const ProvideAtlas& callback) {
    HOT_PATCH(ResLoaderBundle, OnAtlasRequested, name, callback);
    if (!_atlasDic) return;
    const String* folder = _atlasDic->Find(name);
    if (folder == nullptr) {
        Log::Error(Format("ResLoaderBundle::OnAtlasRequested虽然开启但是无法找到为{0}分配的图集", name));
        return;
    }
    Object* atlas = GetRes(Format("{0}/{1}", *folder, name), ClassIn(slotOf<engine::SpriteAtlas>), nullptr, false);
    // The callback isn't called at all if the atlas can't be loaded.
    if (atlas != nullptr) callback(static_cast<engine::SpriteAtlas&>(*atlas));
}

void ResLoaderBundle::OnLogin() {
    HOT_PATCH(ResLoaderBundle, OnLogin);
    // The list is filled by the first login, so later ones do nothing.
    if (!persistentShaders.empty()) return;
    const GCKeyStruct key = GCKeyStruct::Hard("#persistentShaders");
    const Class& shader = ClassIn(slotOf<engine::Shader>);
    for (const std::string_view path : shaderPaths) {
        persistentShaders.emplace_back(GetRes(path, shader, key, ResManager::IsGuideFile(path, shader)));
    }
}

}  // namespace rail
