#pragma once

#include <cstdint>
#include <vector>

#include "core/bus/peers.h"
#include "engine/scene/scene_manager.h"
#include "train/environment/train_effect_manager.h"
#include "train/environment/weather.h"

namespace rail::train {

// Switches the fog on or off as the section says. An unknown fog mode keeps the current one.
void ApplySectionFog(const TrainRoadMsgCA& section);

// Gives the train map the look of the current road section: scenery, sky, fog, light, water, effect colours, weather.
class TrainEnvirParamManager : public TrainLights {
public:
    void InitParams() override;
    void Clear() override;

    // Applies the section with that id, or as soon as the train map is the active scene. Throws for an unknown id.
    void SetSpline(std::int32_t id);
    void SetDistance(std::int32_t, float) {}  // a no-op, kept for scripts that call it
    void TravelReset() { lastPathID = 0; }    // the same section will be applied again
    void Update();
    void Unload();
    void SetLightShadow(int quality) override;

    // Effects that load before the first section get their look when it is set.
    void SetCA(TrainRoadMsgCA& ca);
    void CrunkLoad(const engine::Scene& s);
    void SetEffectColor(TrainEffectData* data);
    void SetMapEffectValue(engine::GameObject* root);

    void SetRoadEffects(const TrainRoadMsgCA& ca, const engine::GameObject& root);
    void CloseEffects(const TrainRoadMsgCA& ca, const engine::GameObject& root);  // reopens those of every root first
    static void SetWaterColorFar(const TrainRoadMsgCA& ca, const engine::GameObject& root);
    void ClearRoadEffectList();

    const TrainEnvirWeatherController& Weather() const { return _weatherController; }

    Ref<TrainRoadMsgCA> curCA;
    Ref<engine::GameObject> go_sceneObj;  // the section's scenery, with its light and height fog
    std::int32_t lastPathID = 0;          // the section that is applied
    std::int32_t nextSpline = 0;          // the section that waits for the train map

private:
    void Apply(TrainRoadMsgCA& ca, engine::GameObject& camera);
    void ApplyToEffects(TrainRoadMsgCA& ca);
    void SwitchEffect(engine::GameObject& effect, bool isActive) const;
    void CloseMoreEffects(const TrainRoadMsgCA& ca, const engine::GameObject& root);
    void LoadProfile(const String& path, const engine::GameObject& camera);
    void LoadScenery(const String& path, const engine::GameObject& camera);
    void LoadSky(const TrainRoadMsgCA& ca);
    void Tint(const engine::GameObject& effect, const RoadEffectFVO& color);

    Ref<const Object> spline;  // the front coach's, when the section was applied
    String sceneObjPath, skyBoxPath, cubeMapPath, processPath;
    RainbowController _rainbowController;
    TrainEnvirWeatherController _weatherController;
    std::vector<Ref<engine::GameObject>> _closedEffectList;
    std::vector<Ref<engine::Renderer>> _tinted;
    std::vector<Ref<TrainEffectData>> _onCACallbackList;
    std::vector<Ref<engine::GameObject>> waitCAMapEffectList;
};

}  // namespace rail::train
