#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

#include "base/object/ref.h"
#include "battle/weather/weather_base.h"
#include "engine/particles/particle_system.h"
#include "engine/scene/game_object.h"

namespace rail {
class ClassRegistry;
}

namespace rail::battle {

// A weather made of the particle systems of a template, which it keeps for its whole life. When stopped it lets its
// particles run out and then recycles itself. Without its template it shows nothing.
class WeatherParticle : public WeatherBase {
public:
    void Init() override;
    void InitParams() override;
    void RecyclePrivate() override;
    void Destroy() override;

    virtual void Update();
    void Play() override;
    void Pause(bool isPause) override;
    void CloseDeflection() override { DoDeflection(curLvIndex); }
    void SetPostion(engine::Vector3 pos) override;
    void SetLocalPostion(engine::Vector3 localPos) override;
    void SetParent(engine::Transform* parent) override;
    void SetActive(bool isActive) override;

    engine::GameObject* sceneObject() const { return _weather.Get(); }

    std::int32_t curLvIndex = -1;  // the row of the record's level list; -1 before the first

protected:
    using Layer = Ref<engine::ParticleSystem>;
    enum class LayerRole : bool {
        Falls,    // the weather lasts until this layer's particles are gone
        Follows,  // keeps emitting until then
    };

    Layer AddLayer(std::string_view path, LayerRole role = LayerRole::Falls);  // null, and logged, if it is missing
    Layer AddLayer(engine::Transform& child, LayerRole role = LayerRole::Falls);
    engine::Transform* Child(int index) const;  // null, and logged, if it is missing
    // The row for a level, clamped to the list. Nothing for an empty list or the current row.
    std::optional<std::int32_t> RowFor(std::int32_t level, std::size_t rowCount) const;

    void PlayWeather() override;
    void StopWeather() override;
    void AccelarateDuration() override;

    template <class Act>
    void EachLayer(const Act& act) const {
        for (const RoledLayer& layer : _layers) {
            if (layer.system) act(*layer.system, layer.role);
        }
    }

private:
    struct RoledLayer {
        Layer system;
        LayerRole role;
        float speed;  // the template's
    };

    Ref<engine::GameObject> _weather;
    std::vector<RoledLayer> _layers;
};

void DescribeParticleWeathers(ClassRegistry& classes);

}  // namespace rail::battle
