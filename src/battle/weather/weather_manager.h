#pragma once

#include <cstdint>

#include "data/framework/manager_base.h"

namespace rail::battle {

// The weather of a battle and its ground environments. So far there is neither: only what the flow calls is here.
class WeatherManager : public ManagerBase {
public:
    virtual void CreateWeather(std::int32_t /*id*/, std::int32_t /*level*/, bool /*isOpenning*/) {}
    virtual void SetDefaultWeather(std::int32_t /*id*/, std::int32_t /*level*/) {}
    virtual void SetDefaultSecondWeather(std::int32_t /*id*/, std::int32_t /*level*/) {}
    virtual std::int32_t GetCurWeatherId() const { return -1; }
    virtual std::int32_t GetEnvCountByID(std::int32_t /*id*/) const { return 0; }
    virtual void RemoveAllEnv() {}
    virtual void Pause(bool /*isPause*/) {}  // both current weathers
};

}  // namespace rail::battle
