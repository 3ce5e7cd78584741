// The weathers that are shown by a camera filter or by effects, and the list of all kinds.

#include "battle/view/weather/weather_views.h"

#include "base/registry/class_builder.h"
#include "battle/flow/battle_peers.h"
#include "battle/view/battle_camera.h"
#include "battle/view/weather/weather_particle.h"
#include "battle/weather/standing_effects.h"
#include "core/hotpatch/hot_patch.h"
#include "data/describe_data.h"
#include "data/framework/product_rows.h"
#include "engine/render/camera.h"
#include "engine/scene/transform.h"
#include "records/weather_post_effect_ca.h"
#include "records/weather_with_effect_ca.h"
#include "resources/effects/post_process_base.h"
#include "resources/effects/post_process_lookup.h"

namespace rail::battle {

// Does nothing without a battle camera, or when the record names no filter.
class WeatherPostEffect : public ProductOf<WeatherPostEffectCA, WeatherBase> {
    void InitParams() override {
        HOT_PATCH(WeatherPostEffect, InitParams);
        WeatherBase::InitParams();
        _use = {};
        engine::Camera* camera = Peers().camera == nullptr ? nullptr : Peers().camera->mainCamera();
        _postEffect = camera == nullptr ? nullptr : GetPostProcess(camera->Owner(), ca().postEffectName.View());
        if (!_postEffect) return;
        if (!_postEffect->Initialized) _postEffect->Init();
        _postEffect->SetPropertyFloats(ca().floatValueList);
    }

    void PlayWeather() override {
        HOT_PATCH(WeatherPostEffect, PlayWeather);
        _use = PostProcessUse(_postEffect.Get());
    }

    void StopWeather() override {
        HOT_PATCH(WeatherPostEffect, StopWeather);
        _use = {};
    }

    Ref<PostProcessBase> _postEffect;
    PostProcessUse _use;
};

class WeatherWithEffect : public ProductOf<WeatherWithEffectCA, WeatherBase> {
    void InitParams() override {
        HOT_PATCH(WeatherWithEffect, InitParams);
        RequireBattle(ca());
        WeatherBase::InitParams();
    }

    void RecyclePrivate() override {
        HOT_PATCH(WeatherWithEffect, RecyclePrivate);
        _effects.Reset();
        WeatherBase::RecyclePrivate();
    }

    void SetPostion(engine::Vector3 pos) override {
        const PointSN at = PointSN::FromVector3(pos);
        _effects.MoveTo({at.x_SN + ca().offsetXSN, at.y_SN + ca().offsetYSN, at.z_SN + ca().offsetZSN});
    }

    void PlayWeather() override {
        HOT_PATCH(WeatherWithEffect, PlayWeather);
        if (isRecycled) return;
        _effects.Play(ca().startEffectId.id);
        _effects.PlayLasting(ca().effectId.id);
    }

    void StopWeather() override {
        HOT_PATCH(WeatherWithEffect, StopWeather);
        if (!isRecycled) _effects.Play(ca().endEffectId.id);
    }

    StandingEffects _effects;
};

void DescribeWeatherViews(ClassRegistry& classes) {
    classes.Include(DescribeData);
    classes.Add<WeatherBase, Product>("WeatherBase")
        .ReadOnlyField("stoppingWeather", &WeatherBase::stoppingWeather)
        .Method("SetWeatherLevel", &WeatherBase::SetWeatherLevel)
        .Method("Play", &WeatherBase::Play)
        .Method("PlayOnOpenning", &WeatherBase::PlayOnOpenning)
        .Method("Stop", &WeatherBase::Stop)
        .Method("ChangeWeather", &WeatherBase::Stop)
        .Method("Pause", &WeatherBase::Pause)
        .Method("Deflection", &WeatherBase::Deflection)
        .Method("Deflection", &WeatherBase::CloseDeflection)
        .Method("SetSpeed", &WeatherBase::SetSpeed)
        .Method("SetPostion", &WeatherBase::SetPostion)
        .Method("SetLocalPostion", &WeatherBase::SetLocalPostion)
        .Method("SetParent", &WeatherBase::SetParent)
        .Method("SetActive", &WeatherBase::SetActive);
    DescribeParticleWeathers(classes);
    AddProducts<WeatherPostEffect, WeatherWithEffect>(classes);
}

}  // namespace rail::battle
