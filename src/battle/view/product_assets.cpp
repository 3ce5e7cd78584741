/*
 * Loads assets for battle products and reports those that can't be found. The loaders go through
 * LoadOrLog, which skips assets already known to be missing, asks the resource manager and, on
 * failure, logs and remembers the path. That memory lives in the battle screen, so a missing path
 * is reported once per screen and type; without a screen each failed try is reported again.
 * BindSkeleton and PlaySkeleton put loaded skeleton data into a player and start its motions.
 */
#include "battle/view/product_assets.h"

#include "base/text/format.h"
#include "battle/buffs/buff_factory.h"
#include "battle/flow/battle_peers.h"
#include "battle/view/battle_screen.h"
#include "core/bus/cbus.h"
#include "data/framework/ca_base.h"
#include "engine/log/log.h"
#include "engine/scene/game_object.h"
#include "engine/skeleton/skeleton_player.h"
#include "resources/loading/res_manager.h"

namespace rail::battle {

namespace {

ResManager* FindResources() { return CBus::Instance().Find<ResManager>(); }

template <class Load>
auto LoadOrLog(const Product& user, std::string_view column, std::string_view path, const Class& type, const Load& load)
    -> decltype(load(*FindResources())) {
    ResManager* resources = FindResources();
    // Without a resource manager the result is null and nothing is logged.
    if (resources == nullptr || IsKnownMissing(path, type)) return nullptr;
    // An empty path isn't looked up but counts as missing. RememberMissing skips it, so it is
    // logged on each call.
    if (auto* asset = path.empty() ? nullptr : load(*resources)) return asset;
    LogMissingAsset(user, column, path);
    RememberMissing(path, type);
    return nullptr;
}

}  // namespace

void LogViewMistake(std::string message) {
    if (Peers().buffFactory == nullptr) return engine::Log::Error(message);
    Peers().buffFactory->ReportMistake(std::move(message));
}

void LogMissingAsset(const Product& user, std::string_view column, std::string_view name) {
    LogViewMistake(Format("{0} {1}: \"{2}\" was not found", user.ca().DebugName(), column, name));
}

bool IsKnownMissing(std::string_view path, const Class& type) {
    const BattleScreen* screen = Peers().screen;
    // The type is part of the key: a path missing as one type can still be tried as another.
    // Testing for an empty set first saves building the string key.
    return screen != nullptr && !screen->missingAssets.empty() &&
           screen->missingAssets.contains({std::string(path), &type});
}

void RememberMissing(std::string_view path, const Class& type) {
    if (Peers().screen != nullptr && !path.empty()) Peers().screen->missingAssets.emplace(path, &type);
}

Object* LoadAsset(Product& user, std::string_view column, std::string_view path, const Class& type) {
    return LoadOrLog(user, column, path, type,
                     [&](ResManager& resources) { return resources.GetRes(path, type, user); });
}

engine::SkeletonData* LoadSkeleton(Product& user, std::string_view path, std::string_view column) {
    return LoadOrLog(user, column, path, ClassIn(slotOf<engine::SkeletonData>),
                     [&](ResManager& resources) { return resources.GetSkeletonData(path, user); });
}

engine::GameObject* InstantiateTemplate(Product& user, std::string_view column, std::string_view path,
                                        engine::Transform* parent) {
    const auto* original = LoadAsset<engine::GameObject>(user, column, path);
    return original == nullptr ? nullptr : &engine::GameObject::Instantiate(*original, parent);
}

void BindSkeleton(Product& user, engine::SkeletonPlayer& player, std::string_view path) {
    engine::SkeletonData* data = LoadSkeleton(user, path);
    // On failure the player keeps the data it had.
    if (data == nullptr) return;
    player.data = Shared<engine::SkeletonData>(data);
    player.Initialize(engine::Overwrite::Yes);
    player.Tracks().defaultMix = 0;
}

void PlaySkeleton(const Product& user, engine::SkeletonPlayer& player, const String& aniName, bool isLoop) {
    // An invalid player is passed over silently, while an unknown motion is logged on each call,
    // as it isn't remembered.
    if (!player.IsValid()) return;
    const engine::SkeletonMotion* motion = player.data->FindMotion(aniName);
    if (motion == nullptr) return LogMissingAsset(user, "aniName", aniName);
    // A pooled product mostly plays the same one again, and rewinding allocates nothing.
    const Shared<engine::TrackEntry> current = player.Tracks().Current(0);
    // The entry is rewound only if both motion and loop agree. A motion that was playing once and
    // should now loop is set anew.
    if (current && current->motion.Get() == motion && current->loop == isLoop) {
        current->time = 0;
    } else {
        player.Tracks().Set(0, aniName, isLoop);
    }
}

}  // namespace rail::battle
