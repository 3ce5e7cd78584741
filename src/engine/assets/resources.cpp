/*
 * Forwards both calls to the shared `AssetStore`, and keeps no state here.
 */
#include "engine/assets/resources.h"

#include "engine/assets/asset_store.h"

namespace rail::engine {

Object* Resources::Load(std::string_view path, const Class* type) { return AssetStore::Get().LoadResource(path, type); }

void Resources::UnloadUnusedAssets() { AssetStore::Get().UnloadUnused(); }

}  // namespace rail::engine
