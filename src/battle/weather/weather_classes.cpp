#include "battle/weather/weather_classes.h"

#include "base/registry/class_builder.h"
#include "battle/buffs/buff_base.h"
#include "battle/buffs/carrier_members.h"
#include "battle/units/snapshot.h"
#include "battle/units/unit.h"
#include "battle/weather/environment_base.h"
#include "battle/weather/weather_manager.h"
#include "data/describe_data.h"

namespace rail::battle {

namespace {

using WeatherSlot = WeatherManager::Slot;

// Scripts know each operation on a slot under two names, one for each slot.
template <WeatherSlot slot>
struct SlotForScripts {
    static WeatherBase* Current(const WeatherManager& manager) { return manager.Current(slot); }
    static std::int32_t Id(WeatherManager& manager) { return manager.CurrentId(slot); }
    static bool IsDefaultRunning(const WeatherManager& manager) { return manager.IsDefaultRunning(slot); }

    // Passes the call on to the slot's weather, if there is one.
    template <auto operation, class... A>
    static void Forward(WeatherManager& manager, A... arguments) {
        if (WeatherBase* weather = manager.Current(slot)) (weather->*operation)(arguments...);
    }
};

void DescribeWeatherManager(ClassRegistry& classes) {
    using First = SlotForScripts<WeatherSlot::Primary>;
    using Second = SlotForScripts<WeatherSlot::Second>;
    using engine::Vector3;
    ClassBuilder<WeatherManager> weather = classes.Add<WeatherManager, ManagerBase>("WeatherManager");
    AddCarrierMembers(weather);
    weather.Property("curWeather", First::Current)
        .Property("curSecondWeather", Second::Current)
        .Property("defaultWeatherRunning", First::IsDefaultRunning)
        .Property("defaultSecondWeatherRunning", Second::IsDefaultRunning)
        .Property("envList", &WeatherManager::envList)
        .Method("GetCurWeatherId", First::Id)
        .Method("GetCurSecondWeatherId", Second::Id)
        .Method("CreateWeather", &WeatherManager::CreateWeather)
        .Method("ChangeWeather", &WeatherManager::ChangeWeather)
        .Method("ChangeSecondWeather", &WeatherManager::ChangeSecondWeather)
        .Method("StopWeather", &WeatherManager::StopWeather)
        .Method("StopSecondWeather", &WeatherManager::StopSecondWeather)
        .Method("SetDefaultWeather", &WeatherManager::SetDefaultWeather)
        .Method("SetDefaultSecondWeather", &WeatherManager::SetDefaultSecondWeather)
        .Method("Play", First::Forward<&WeatherBase::Play>)
        .Method("PlaySecond", Second::Forward<&WeatherBase::Play>)
        .Method("Setlevel", &WeatherManager::Setlevel)
        .Method("SetSecondlevel", Second::Forward<&WeatherBase::SetWeatherLevel, std::int32_t, std::int32_t>)
        .Method("SetSpeed", First::Forward<&WeatherBase::SetSpeed, float>)
        .Method("SetSecondSpeed", Second::Forward<&WeatherBase::SetSpeed, float>)
        .Method("OpenDeflection", First::Forward<&WeatherBase::Deflection, std::int32_t>)
        .Method("OpenSecondDeflection", Second::Forward<&WeatherBase::Deflection, std::int32_t>)
        .Method("CloseDeflection", First::Forward<&WeatherBase::CloseDeflection>)
        .Method("CloseSecondDeflection", Second::Forward<&WeatherBase::CloseDeflection>)
        .Method("SetPostiton", First::Forward<&WeatherBase::SetPostion, Vector3>)
        .Method("SetSecondPostiton", Second::Forward<&WeatherBase::SetPostion, Vector3>)
        .Method("SetLocalPostion", First::Forward<&WeatherBase::SetLocalPostion, Vector3>)
        .Method("SetSecondLocalPostion", Second::Forward<&WeatherBase::SetLocalPostion, Vector3>)
        .Method("RegEnv", &WeatherManager::RegEnv)
        .Method("UnregEnv", &WeatherManager::UnregEnv)
        .Method("RemoveAllEnv", &WeatherManager::RemoveAllEnv)
        .Method("UpdateEnvAtOnce", &WeatherManager::UpdateEnvAtOnce)
        .Method("GetEnvCountByID", &WeatherManager::GetEnvCountByID)
        .Method("CreateSysUnit", &WeatherManager::CreateSysUnit)
        .Method(
            "AddBuffToUnit", +[](WeatherManager& manager, std::int32_t buffId, bool isSkill, std::int64_t xSN,
                                 std::int64_t radiusSN, Snapshot* snapshot, bool isToTeam1, bool isToTeam2,
                                 bool isToTeam3, bool isSecond, std::int32_t ownerId) {
                manager.AddBuffToUnit(
                    {buffId, isSkill, xSN, radiusSN, snapshot, isToTeam1, isToTeam2, isToTeam3, isSecond, ownerId});
            });
}

}  // namespace

void DescribeWeather(ClassRegistry& classes) {
    classes.Include(DescribeData);
    DescribeWeatherManager(classes);
    classes.Add<EnvironmentBase, Product>("EnvironmentBase")
        .Field("intervalIndex", &EnvironmentBase::intervalIndex)
        .Field("intervalAtOnce", &EnvironmentBase::intervalAtOnce)
        .Field("durationIndex", &EnvironmentBase::durationIndex)
        .Field("battleNO", &EnvironmentBase::battleNO)
        .Field("isToTeam1", &EnvironmentBase::isToTeam1)
        .Field("isToTeam2", &EnvironmentBase::isToTeam2)
        .Field("isToTeam3", &EnvironmentBase::isToTeam3)
        .Field("isShowDisapperEffect", &EnvironmentBase::isShowDisapperEffect)
        .Property("snapshot", &EnvironmentBase::snapshot, &EnvironmentBase::SetSnapshot)
        .Property("Owner", &EnvironmentBase::Owner, &EnvironmentBase::SetOwner)
        .Property("xSN", &EnvironmentBase::xSN)
        .Method("SetPosition", &EnvironmentBase::SetPosition)
        .Method("SetDuration", &EnvironmentBase::SetDuration)
        .Method("Excute", &EnvironmentBase::Excute)
        .Method("Disappear", &EnvironmentBase::Disappear);
}

}  // namespace rail::battle
