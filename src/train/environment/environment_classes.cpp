/*
 * Makes the train effects and the environment manager known to the class registry, with the fields
 * and methods that may be reached by name. The strings are the names used for lookup, so renaming
 * a C++ member leaves them valid, while changing a string breaks whoever asks for it.
 */
#include "base/registry/class_builder.h"
#include "train/describe.h"
#include "train/environment/train_envir_param_manager.h"

namespace rail::train {

void DescribeEnvironment(ClassRegistry& classes) {
    // `id` is the key in the manager's dictionary and `path` is needed to release the template, so
    // both are read-only. A new `position` or `distance` counts from the next distance check, but
    // an object that is already loaded moves only when it is loaded again.
    classes.Add<TrainEffectData>("TrainEffectData")
        .ReadOnlyField("id", &TrainEffectData::id)
        .ReadOnlyField("path", &TrainEffectData::path)
        .ReadOnlyField("go", &TrainEffectData::go)
        .ReadOnlyField("fatherName", &TrainEffectData::fatherName)
        .Field("position", &TrainEffectData::position)
        .Field("distance", &TrainEffectData::distance);
    // A new `checkLoadTime` applies once the running countdown has ended. `RemoveEffect` is
    // overloaded, so each version gets its own lambda, which the plus sign turns into a plain
    // function pointer.
    classes.Add<TrainEffectManager, ManagerBase>("TrainEffectManager")
        .Field("checkLoadTime", &TrainEffectManager::checkLoadTime)
        .Method("Start", &TrainEffectManager::Start)
        .Method("ShutDown", &TrainEffectManager::ShutDown)
        .Method("AddEffect", &TrainEffectManager::AddEffect)
        .Method(
            "RemoveEffect", +[](TrainEffectManager& effects, std::int32_t id) { effects.RemoveEffect(id); })
        .Method(
            "RemoveEffect", +[](TrainEffectManager& effects, TrainEffectData& data) { effects.RemoveEffect(data); })
        .Method("ClearAll", &TrainEffectManager::ClearAll)
        .Method("LoadEffect", &TrainEffectManager::LoadEffect)
        .Method("UnloadEffect", &TrainEffectManager::UnloadEffect);
    classes.Add<TrainEnvirParamManager, ManagerBase>("oriv.home.TrainEnvirParamManager")
        .ReadOnlyField("curCA", &TrainEnvirParamManager::curCA)
        .ReadOnlyField("go_sceneObj", &TrainEnvirParamManager::go_sceneObj)
        .ReadOnlyField("lastPathID", &TrainEnvirParamManager::lastPathID)
        .ReadOnlyField("nextSpline", &TrainEnvirParamManager::nextSpline)
        .Method("SetSpline", &TrainEnvirParamManager::SetSpline)
        .Method("SetDistance", &TrainEnvirParamManager::SetDistance)
        .Method("TravelReset", &TrainEnvirParamManager::TravelReset)
        .Method("Unload", &TrainEnvirParamManager::Unload)
        .Method("SetLightShadow", &TrainEnvirParamManager::SetLightShadow)
        .Method("SetCA", &TrainEnvirParamManager::SetCA)
        .Method("CrunkLoad", &TrainEnvirParamManager::CrunkLoad)
        .Method("SetEffectColor", &TrainEnvirParamManager::SetEffectColor)
        .Method("SetMapEffectValue", &TrainEnvirParamManager::SetMapEffectValue)
        .Method("SetRoadEffects", &TrainEnvirParamManager::SetRoadEffects)
        .Method("CloseEffects", &TrainEnvirParamManager::CloseEffects)
        .Method("ClearRoadEffectList", &TrainEnvirParamManager::ClearRoadEffectList)
        .Static("SetWaterColorFar", &TrainEnvirParamManager::SetWaterColorFar);
}

}  // namespace rail::train
