/*
 * Keeps effects placed along the track and loads or unloads their objects by their distance from
 * the front coach. `Start` hooks the check into the frame loop and `ShutDown` unhooks it and drops
 * the effects. An effect's data lives in a dictionary by id, whether or not its object is loaded,
 * and an effect whose template can't be found is removed.
 */
#include "train/environment/train_effect_manager.h"

#include <utility>

#include "base/text/format.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "core/util/util.h"
#include "engine/log/log.h"
#include "engine/spline/spline_follower.h"
#include "resources/loading/held_assets.h"
#include "train/world/main_manager.h"
#include "train/world/player_train.h"

namespace rail::train {

void TrainEffectManager::Clear() {
    HOT_PATCH(TrainEffectManager, Clear);
    ShutDown();
    ManagerBase::Clear();
}

void TrainEffectManager::Start() {
    HOT_PATCH(TrainEffectManager, Start);
    // Zero makes the very first update do a check.
    curLoadTime = 0;
    OEF::Instance().Add(*this, {"TrainEffectManager.Update", [this] { Update(); }});
}

void TrainEffectManager::ShutDown() {
    HOT_PATCH(TrainEffectManager, ShutDown);
    // Comes before the ids start again at 0, so no old entry is left to clash with a new one.
    ClearAll();
    effectid = 0;
    OEF::Instance().Remove(*this);
}

void TrainEffectManager::Update() {
    HOT_PATCH(TrainEffectManager, Update);
    // With `checkLoadTime` at 10 a check runs on every tenth update; at 1 or less, on each one.
    if (--curLoadTime > 0) return;
    curLoadTime = checkLoadTime;
    const engine::SplineFollower* coach = FrontCoachFollower();
    if (coach == nullptr) return;
    const engine::Vector3 train = coach->GetTransform().Position();
    // By key, because a callback may add and remove effects.
    for (auto next = TrainEffectDataDic.begin(); next != TrainEffectDataDic.end();) {
        // Copies the shared pointer, so the data outlives its removal by a callback.
        const auto [id, data] = *next;
        // Both calls do nothing if the effect is already in the wanted state.
        Util::CheckOutOfDistance2D(train, data->position, data->distance) ? UnloadEffect(*data) : LoadEffect(*data);
        next = TrainEffectDataDic.upper_bound(id);
    }
}

Shared<TrainEffectData> TrainEffectManager::AddEffect(const String& path, const String& fatherName, engine::Vector3 pos,
                                                      float distance, TrainEffectData::Callback cb) {
    HOT_PATCH(TrainEffectManager, AddEffect, path, fatherName, pos, distance, cb);
    const auto data = MakeShared<TrainEffectData>();
    data->id = effectid++;
    data->path = path;
    data->position = pos;
    data->distance = distance;
    data->fatherName = fatherName;
    data->callback = std::move(cb);
    TrainEffectDataDic[data->id] = data;
    // Without slice loading the effect appears at once, whatever its distance. If that fails, the
    // data returned is no longer in the dictionary.
    if (!MainManager::isSliceLoad()) LoadEffect(*data);
    return data;
}

void TrainEffectManager::RemoveEffect(std::int32_t id) {
    HOT_PATCH(TrainEffectManager, RemoveEffect, id);
    if (const auto removed = TrainEffectDataDic.extract(id)) UnloadEffect(*removed.mapped());
}

void TrainEffectManager::RemoveEffect(TrainEffectData& data) {
    HOT_PATCH(TrainEffectManager, RemoveEffect, data);
    UnloadEffect(data);
    // After a `ShutDown` its id may be another effect's.
    const auto found = TrainEffectDataDic.find(data.id);
    if (found != TrainEffectDataDic.end() && found->second.Get() == &data) TrainEffectDataDic.erase(found);
}

void TrainEffectManager::ClearAll() {
    HOT_PATCH(TrainEffectManager, ClearAll);
    // The dictionary is emptied first, so the loop runs over a list that nothing else can change.
    for (const auto& [id, data] : std::exchange(TrainEffectDataDic, {})) UnloadEffect(*data);
}

void TrainEffectManager::LoadEffect(TrainEffectData& data) {
    HOT_PATCH(TrainEffectManager, LoadEffect, data);
    if (data.go) return;
    data.go = TrySpawn(data.path, data);
    if (!data.go) {
        engine::Log::Error(Format("the train effect \"{0}\" has no template", data.path));
        // Kept in the dictionary, it would fail and be logged again at every check in range.
        RemoveEffect(data);
        return;
    }
    data.go->GetTransform().SetPosition(data.position);
    // Called through a copy, which stays valid if the callback replaces or clears the one in
    // `data`.
    if (const TrainEffectData::Callback callback = data.callback) callback(&data);
}

void TrainEffectManager::UnloadEffect(TrainEffectData& data) {
    HOT_PATCH(TrainEffectManager, UnloadEffect, data);
    // Asks whether an object was ever assigned, not whether it still exists: if it was destroyed
    // elsewhere, the template still has to be released.
    if (!data.go.WasSet()) return;
    engine::GameObject::Destroy(std::exchange(data.go, nullptr).Get());
    ReleaseTemplate(data.path, data);
}

}  // namespace rail::train
