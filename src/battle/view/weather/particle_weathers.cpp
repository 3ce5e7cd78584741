// Rain, fog, dust storms and snow.

#include <cstdlib>

#include "battle/view/weather/weather_particle.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/product_rows.h"
#include "engine/scene/game_object.h"
#include "engine/scene/transform.h"
#include "records/weather_dust_storm_ca.h"
#include "records/weather_dust_storm_fvo.h"
#include "records/weather_fog_ca.h"
#include "records/weather_fog_fvo.h"
#include "records/weather_rain_ca.h"
#include "records/weather_rain_fvo.h"
#include "records/weather_snow_ca.h"
#include "records/weather_snow_fvo.h"

namespace rail::battle {

using engine::ParticleSystem;

// A kind whose level changes at once, to a row of the list `levels`.
template <class Record, class Row, RecordList<Row> Record::*levels>
class SteppedWeather : public ProductOf<Record, WeatherParticle> {
    // The wait is ignored, as these kinds have no states between two levels.
    void SetLevel(std::int32_t level, std::int32_t /*waitFrame*/) final {
        const RecordList<Row>& rows = this->ca().*levels;
        const std::optional<std::int32_t> row = this->RowFor(level, rows.size());
        // No row means an empty list or the row already shown, and in both cases the particles
        // stay as they are.
        if (!row) return;
        this->curLvIndex = *row;
        Show(rows[static_cast<std::size_t>(*row)]);
    }
    virtual void Show(const Row& row) = 0;
};

class WeatherRain : public SteppedWeather<WeatherRainCA, WeatherRainFVO, &WeatherRainCA::rainLevel> {
    void Init() override {
        WeatherParticle::Init();
        _rainFront = AddLayer("ParticleFront");
        _rainBack = AddLayer("ParticleBack");
        // The splashes only accompany the rain: they neither lose their rate in StopWeather nor
        // hold up the recycling in Update.
        _rainSplash = AddLayer("ParticleSplash", LayerRole::Follows);
    }

    void Show(const WeatherRainFVO& row) override {
        // Each layer is tested by itself, so a template that lacks one still shows the others.
        if (_rainFront) SetRateAndWind(*_rainFront, row.rateOverTimeFront, row.windForce);
        if (_rainBack) SetRateAndWind(*_rainBack, row.rateOverTimeBack, row.windForce);
        if (_rainSplash) _rainSplash->rateOverTime = static_cast<float>(row.rateOverTimeSplash);
    }

    // The emitter moves against the wind, so that the rain still falls on the field.
    static void SetRateAndWind(ParticleSystem& layer, std::int32_t rate, std::int32_t windForce) {
        layer.rateOverTime = static_cast<float>(rate);
        // Both ends of the range are equal, which gives every drop the same push.
        layer.forceX = {static_cast<float>(windForce), static_cast<float>(windForce)};
        engine::Transform& emitter = layer.Owner().GetTransform();
        const engine::Vector3 place = emitter.LocalPosition();
        // Half the wind in whole numbers: a force of 5 puts the emitter at x = -2, a force of -4
        // at x = 2.
        emitter.SetLocalPosition({static_cast<float>(-(windForce / 2)), place.y, place.z});
    }

    Layer _rainFront, _rainBack, _rainSplash;
};

class WeatherFog : public SteppedWeather<WeatherFogCA, WeatherFogFVO, &WeatherFogCA::fogLevel> {
    void Init() override {
        WeatherParticle::Init();
        // The fog is the template's first child, whatever its name; without it the weather has no
        // layer to change.
        if (engine::Transform* child = Child(0)) AddLayer(*child);
    }

    void Show(const WeatherFogFVO& row) override {
        EachLayer([&](ParticleSystem& fog, LayerRole) { fog.rateOverTime = static_cast<float>(row.rateOverTime); });
    }
};

class WeatherDustStorm
    : public SteppedWeather<WeatherDustStormCA, WeatherDustStormFVO, &WeatherDustStormCA::dustStormLevel> {
    void Init() override {
        WeatherParticle::Init();
        AddLayer("Storms/ParticleFront");
        AddLayer("Storms/ParticleBack");
    }

    // The probability goes back to 1 with each new level, since StopWeather may have set it to 0.
    void Show(const WeatherDustStormFVO& row) override { Emit(static_cast<float>(row.rateOverTime), 1); }

    void StopWeather() override {
        HOT_PATCH(WeatherDustStorm, StopWeather);
        WeatherParticle::StopWeather();
        // Bursts don't depend on the rate that the base class sets to 0. They have to be silenced
        // too, or the layers might never run empty and the weather would not be recycled.
        Emit(0, 0);
    }

    void Emit(float rate, float burstProbability) {
        EachLayer([=](ParticleSystem& layer, LayerRole) {
            layer.rateOverTime = rate;
            for (ParticleSystem::Burst& burst : layer.bursts) burst.probability = burstProbability;
        });
    }
};

// The template's first child holds the layers of snow, its second those of fog. A change of level may take time: it
// then passes through every level between, and the flakes' speed and the fog's opacity move smoothly.
class WeatherSnow : public ProductOf<WeatherSnowCA, WeatherParticle> {
    void Init() override {
        WeatherParticle::Init();
        // A missing child gives an empty list, and the loops over that list then do nothing.
        _snow = AddLayersOf(Child(0));
        _fog = AddLayersOf(Child(1));
    }

    void InitParams() override {
        WeatherParticle::InitParams();
        // A change left over from an earlier use must not go on in the next.
        _change = {};
    }

    void SetLevel(std::int32_t level, std::int32_t waitFrame) override {
        HOT_PATCH(WeatherSnow, SetLevel, level, waitFrame);
        // A negative level is ignored here, where RowFor would have raised it to the first row.
        const std::optional<std::int32_t> row = level < 0 ? std::nullopt : RowFor(level, ca().snowLevel.size());
        if (!row) return;
        _change = {};
        // Without a current level, as after a recycling, there is nothing to move from, so the
        // wait is ignored.
        if (waitFrame == 0 || curLvIndex < 0) return SetStatusImmdiate(*row);
        // The frames are shared out among the levels on the way: from row 0 to row 2 in 60 frames
        // gives 30 for each. The divisor can't be 0, because RowFor returns nothing for the
        // current row.
        _change = {.isUnderWay = true, .finalLvIndex = *row, .frameAverage = waitFrame / std::abs(*row - curLvIndex)};
    }

    void Update() override {
        HOT_PATCH(WeatherSnow, Update);
        // The step comes before the base update, as that one may recycle this weather.
        if (_change.isUnderWay) StepLevelChange();
        WeatherParticle::Update();
    }

    void StopWeather() override {
        HOT_PATCH(WeatherSnow, StopWeather);
        _change = {};  // its next level would start the snowfall again
        WeatherParticle::StopWeather();
    }

    void SetWeatherSpeed(float rate) override {
        // Overwrites the speeds of the template; InitParams puts them back for the next use.
        EachLayer([rate](ParticleSystem& layer, LayerRole) { layer.simulationSpeed = rate; });
    }

    // Gives the snow the sideways speed of another row, without changing the current level, the
    // rate or the opacity. `index` counts rows from 0, unlike the level passed to SetLevel.
    void DoDeflection(std::int32_t index) override {
        HOT_PATCH(WeatherSnow, DoDeflection, index);
        const WeatherSnowFVO* row = FindRow(index);
        if (row == nullptr) return;
        for (const Layer& layer : _snow) {
            if (layer) layer->velocityX = SnowSpeed(*layer, *row);
        }
        // The first two rows leave the speed of the fog as it is.
        if (index >= 2) SetFogSpeed(*row);
    }

    void StepLevelChange() {
        // Always the neighbouring row, so a change from row 0 to row 3 passes through 1 and 2.
        const std::int32_t next = curLvIndex + (_change.finalLvIndex > curLvIndex ? 1 : -1);
        const WeatherSnowFVO *from = FindRow(curLvIndex), *to = FindRow(next);
        // With a `frameAverage` of 30, thirty updates each add a thirtieth of the difference and
        // the 31st sets the row itself. If there are fewer frames than levels it is 0, so each
        // update moves on a whole level and the division below isn't reached.
        if (from != nullptr && to != nullptr && _change.framesDone++ < _change.frameAverage) {
            return SetStatusWithLerp(*from, *to, 1 / static_cast<float>(_change.frameAverage));
        }
        _change.framesDone = 0;
        // The next level starts its count from 0; the change ends at the final row or where a row
        // is missing.
        _change.isUnderWay = to != nullptr && next != _change.finalLvIndex;
        // Writing the exact row removes the rounding left by the small additions, and brings the
        // values that don't move smoothly, such as rates and emitter positions.
        SetStatusImmdiate(next);
    }

    void SetStatusImmdiate(std::int32_t index) {
        const WeatherSnowFVO* row = FindRow(index);
        if (row == nullptr) return;
        curLvIndex = index;
        for (const Layer& layer : _snow) {
            if (layer) ShowSnow(*layer, *row);
        }
        for (const Layer& layer : _fog) {
            if (layer) layer->rateOverTime = static_cast<float>(row->fogRate);
        }
        SetFogSpeed(*row);
        // The row holds the opacity from 0 to 255: 51 becomes 0.2.
        SetFogAlpha(static_cast<float>(row->alpha) / 255);
    }

    // Adds that part of the difference between two levels.
    void SetStatusWithLerp(const WeatherSnowFVO& from, const WeatherSnowFVO& to, float part) {
        for (const Layer& layer : _snow) {
            if (!layer) continue;
            // Only the difference between the rows is used, added to what the layer has now, so
            // the calls must start from the values of `from`.
            const engine::FloatRange start = SnowSpeed(*layer, from), end = SnowSpeed(*layer, to);
            layer->velocityX.min += (end.min - start.min) * part;
            layer->velocityX.max += (end.max - start.max) * part;
        }
        // From 51 to 102, a part of 0.1 adds 0.02 to the opacity.
        SetFogAlpha(_fogAlpha + static_cast<float>(to.alpha - from.alpha) * part / 255);
    }

    static void ShowSnow(ParticleSystem& layer, const WeatherSnowFVO& row) {
        // A row can name one layer that it switches off. That layer keeps its other values, which
        // don't matter while it emits nothing.
        const bool isOff = layer.Owner().name == row.invalidParticle;
        layer.rateOverTime = isOff ? 0 : static_cast<float>(row.rate);
        if (isOff) return;
        layer.shapePosition = {static_cast<float>(row.EmissionPosX), 0, 0};
        layer.velocityX = SnowSpeed(layer, row);
        if (IsSide(layer)) layer.noiseStrength = static_cast<float>(row.noiseStrength);
    }

    void SetFogSpeed(const WeatherSnowFVO& row) {
        for (const Layer& layer : _fog) {
            if (!layer) continue;
            // The front fog moves twice as fast as the rest: a range of 1 to 1.5 becomes 2 to 3.
            const double factor = layer->Owner().name == "FogFront" ? 2 : 1;
            layer->startSpeed = RangeOf(row.fogSpeedMin * factor, row.fogSpeedMax * factor);
        }
    }

    void SetFogAlpha(float alpha) {
        static const engine::ShaderProperty tintColor("_TintColor");
        // Kept because SetStatusWithLerp adds to the last opacity instead of reading it back from
        // a renderer.
        _fogAlpha = alpha;
        _block.SetColor(tintColor, {0.5f, 0.5f, 0.5f, alpha});
        for (const Layer& layer : _fog) {
            auto* renderer = layer ? layer->GetComponent<engine::Renderer>() : nullptr;
            if (renderer != nullptr) renderer->SetPropertyBlock(_block);
        }
    }

    std::vector<Layer> AddLayersOf(engine::Transform* group) {
        std::vector<Layer> layers;
        for (int i = 0; group != nullptr && i < group->ChildCount(); ++i)
            layers.push_back(AddLayer(group->GetChild(i)));
        return layers;
    }

    const WeatherSnowFVO* FindRow(std::int32_t index) const {
        // A negative index turns into a huge unsigned number, so the one comparison below rejects
        // it as well.
        const auto at = static_cast<std::size_t>(index);
        return at < ca().snowLevel.size() ? &ca().snowLevel[at] : nullptr;
    }
    static bool IsSide(const ParticleSystem& layer) { return layer.Owner().name == "Side"; }
    static engine::FloatRange RangeOf(double min, double max) {
        return {static_cast<float>(min), static_cast<float>(max)};
    }
    static engine::FloatRange SnowSpeed(const ParticleSystem& layer, const WeatherSnowFVO& row) {
        return IsSide(layer) ? RangeOf(row.sideVelocityMin, row.sideVelocityMax)
                             : RangeOf(row.mainVelocityMin, row.mainVelocityMax);
    }

    // The default value means that no change is under way, so assigning `{}` cancels one.
    struct LevelChange {
        bool isUnderWay = false;
        std::int32_t finalLvIndex = 0;
        std::int32_t frameAverage = 0;  // smooth frames from one level to the next
        std::int32_t framesDone = 0;
    };

    std::vector<Layer> _snow, _fog;
    engine::PropertyBlock _block;
    float _fogAlpha = 1;
    LevelChange _change;
};

void DescribeParticleWeathers(ClassRegistry& classes) {
    // Enters the four kinds as products under their common base, WeatherParticle.
    AddProducts<WeatherParticle, WeatherRain, WeatherFog, WeatherDustStorm, WeatherSnow>(classes);
}

}  // namespace rail::battle
