#include "battle/view/product_assets.h"

#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "data/framework/ca_base.h"
#include "engine/log/log.h"
#include "engine/scene/game_object.h"
#include "resources/loading/res_manager.h"

namespace rail::battle {

namespace {

ResManager* FindResources() { return CBus::Instance().Find<ResManager>("ResManager"); }

template <class Load>
auto LoadOrLog(const Product& user, std::string_view column, std::string_view path, const Load& load) {
    ResManager* resources = FindResources();
    auto* asset = resources == nullptr || path.empty() ? nullptr : load(*resources);
    if (asset == nullptr && resources != nullptr) LogMissingAsset(user, column, path);
    return asset;
}

}  // namespace

void LogMissingAsset(const Product& user, std::string_view column, std::string_view name) {
    engine::Log::Error(Format("{0} {1}: \"{2}\" was not found", user.ca().DebugName(), column, name));
}

Object* LoadAsset(Product& user, std::string_view column, std::string_view path, const Class& type) {
    return LoadOrLog(user, column, path, [&](ResManager& resources) { return resources.GetRes(path, type, user); });
}

engine::SkeletonData* LoadSkeleton(Product& user, std::string_view path, std::string_view column) {
    return LoadOrLog(user, column, path, [&](ResManager& resources) { return resources.GetSkeletonData(path, user); });
}

engine::GameObject* InstantiateTemplate(Product& user, std::string_view column, std::string_view path,
                                        engine::Transform* parent) {
    const auto* original = LoadOrLog(
        user, column, path, [&](ResManager& resources) { return resources.GetRes<engine::GameObject>(path, user); });
    return original == nullptr ? nullptr : &engine::GameObject::Instantiate(*original, parent);
}

void UnloadAsset(Product& user, std::string_view path) {
    if (ResManager* resources = FindResources(); resources && !path.empty()) resources->UnloadRes(path, false, user);
}

void UnloadTemplate(Product& user, std::string_view path) {
    if (ResManager* resources = FindResources(); resources && !path.empty()) resources->UnloadRes(path, true, user);
}

}  // namespace rail::battle
