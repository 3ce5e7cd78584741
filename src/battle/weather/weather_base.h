#pragma once

#include <cstdint>

#include "data/framework/product.h"
#include "engine/math/vector.h"

namespace rail {
class WeatherBaseCA;
}

namespace rail::engine {
class Transform;
}

namespace rail::battle {

// A weather as its manager sees it. This class shows nothing, and is also the kind whose record only gives a buff;
// the kinds that can be seen are in view/weather. Levels count from 1.
class WeatherBase : public ProductOf<WeatherBaseCA> {
public:
    void InitParams() override;

    void SetWeatherLevel(std::int32_t level, std::int32_t frame) { SetLevel(level, frame); }
    virtual void Play() { PlayWeather(); }
    void PlayOnOpenning() { AccelarateDuration(); }  // starts it in full swing
    void Stop() { StopWeather(); }
    virtual void Pause(bool /*isPause*/) {}

    void Deflection(std::int32_t level) { DoDeflection(level - 1); }  // only takes that level's speeds
    virtual void CloseDeflection() {}                                 // back to those of its own level
    void SetSpeed(float rate) { SetWeatherSpeed(rate); }

    virtual void SetPostion(engine::Vector3 /*pos*/) {}
    virtual void SetLocalPostion(engine::Vector3 /*localPos*/) {}
    virtual void SetParent(engine::Transform* /*parent*/) {}
    virtual void SetActive(bool /*isActive*/) {}

    bool stoppingWeather = false;  // stopped, and will recycle itself when it has faded out

protected:
    virtual void SetLevel(std::int32_t /*level*/, std::int32_t /*waitFrame*/) {}
    virtual void SetWeatherSpeed(float /*rate*/) {}
    virtual void PlayWeather() {}
    virtual void StopWeather() {}
    virtual void AccelarateDuration() { PlayWeather(); }
    virtual void DoDeflection(std::int32_t /*index*/) {}
};

inline void WeatherBase::InitParams() {
    Product::InitParams();
    stoppingWeather = false;
}

}  // namespace rail::battle
