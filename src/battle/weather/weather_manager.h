#pragma once

#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

#include "battle/buffs/buff_carrier.h"
#include "battle/units/property.h"
#include "battle/weather/weather_base.h"
#include "data/framework/manager_base.h"
#include "data/framework/product_use.h"

namespace rail::battle {

class EnvironmentBase;
class Snapshot;

// Gives a buff to the units of some sides, on behalf of a weather or an environment.
struct AreaBuff {
    std::int32_t buffId = -1;
    bool isSkill = false;
    std::int64_t xSN = 0;
    std::int64_t radiusSN = -1;    // along x; negative: no limit
    Snapshot* snapshot = nullptr;  // null: the system unit's
    bool isToTeam1 = true;
    bool isToTeam2 = true;
    bool isToTeam3 = true;
    bool isSecond = false;      // the slot whose interval starts anew
    std::int32_t ownerId = -1;  // the unit record that the statistics credit
};

// The primary and the secondary weather of a battle, and its ground environments. Their buffs are cast by a system
// unit that belongs to no team. Each battle gets a new one.
//
// The operations that only change a weather's look do nothing for an empty slot.
class WeatherManager : public ManagerBase, public BuffCarrier {
public:
    static constexpr std::string_view busName = "WeatherManager";

    enum class Slot : bool { Primary, Second };

    WeatherManager();
    ~WeatherManager() override;
    void InitParams() override;
    void Clear() override;
    void Destroy() override;

    void Update();  // one battle step

    // The record decides the slot. Whatever is in that slot isn't stopped.
    void CreateWeather(std::int32_t id, std::int32_t level, bool isOpenning);
    // After `durationFrame` steps the slot returns to its default weather, or is emptied.
    void ChangeWeather(std::int32_t id, std::int32_t lv, std::int32_t durationFrame);
    void ChangeSecondWeather(std::int32_t id, std::int32_t lv, std::int32_t durationFrame);
    void Change(Slot slot, std::int32_t id, std::int32_t lv, std::int32_t durationFrame);
    void StopWeather();  // a timed change still counts down
    void StopSecondWeather();
    void Stop(Slot slot);
    void SetDefaultWeather(std::int32_t weatherId, std::int32_t weatherLv);
    void SetDefaultSecondWeather(std::int32_t weatherId, std::int32_t weatherLv);
    void Setlevel(std::int32_t level, std::int32_t waitFrame);  // of the primary weather
    void Pause(bool isPause);                                   // both weathers
    void Follow(engine::Vector3 position);                      // likewise

    WeatherBase* Current(Slot slot) const { return StateOf(slot).weather.Get(); }  // null for an empty slot
    std::int32_t CurrentId(Slot slot) const;                                       // -1 for an empty slot
    std::int32_t GetCurWeatherId() const { return CurrentId(Slot::Primary); }
    bool IsDefaultRunning(Slot slot) const { return !StateOf(slot).isTimed; }

    // Environments. Those that name a record count only the current wave's.
    void RegEnv(EnvironmentBase& env);
    void UnregEnv(EnvironmentBase& env);
    void RemoveAllEnv();  // without their end effects
    // Gives the applications that are left a new interval, once.
    void UpdateEnvAtOnce(std::int32_t envID, std::int32_t interval);
    void ExpireEnv(std::int32_t envID, bool isShowDisapperEffect);  // they disappear in the next step
    std::int32_t GetEnvCountByID(std::int32_t envID) const;
    const std::vector<EnvironmentBase*>& envList() const { return _envList; }  // oldest first

    void AddBuffToUnit(const AreaBuff& area);
    void CreateSysUnit();  // at the first buff, because it takes a random draw; does nothing the second time

    // As a carrier of buffs. Nothing updates them.
    Property& property() final { return _property; }
    const Property& property() const { return _property; }
    BuffSystem& buffSystem() final { return *_buffSystem; }
    const BuffSystem& buffSystem() const { return *_buffSystem; }
    // The dispel effects always run.
    std::int32_t DispelByBuffType(std::int32_t buffTypeId, std::int32_t dispelTime, bool) override {
        return BuffCarrier::DispelByBuffType(buffTypeId, dispelTime, true);
    }
    std::int32_t GetTeamNO() const final;

private:
    struct DefaultWeather {
        std::int32_t weatherId = 0;
        std::int32_t weatherLv = 0;
        bool hasDefault = false;
    };
    struct SlotState {
        ProductUse<WeatherBase> weather;
        DefaultWeather fallback;
        bool isTimed = false;
        std::int32_t frameCounter = 0;   // steps left of a timed change
        std::int32_t intervalFrame = 0;  // steps since the last buff
    };

    SlotState& StateOf(Slot slot) { return _slots[static_cast<std::size_t>(slot)]; }
    const SlotState& StateOf(Slot slot) const { return _slots[static_cast<std::size_t>(slot)]; }
    void ChangeIn(Slot slot, std::int32_t id, std::int32_t lv, std::int32_t durationFrame);
    void StopIn(Slot slot);
    void RequireOwnBattle() const;
    bool IsOfThisWave(const EnvironmentBase& env, std::int32_t envID) const;
    void UpdateEnvironment(EnvironmentBase& env);
    bool RestoreWhenDue(Slot slot);
    void UpdateWeatherBuff(Slot slot);
    void AddBuffToSide(const AreaBuff& area, std::int32_t selfMask, Snapshot& snapshot);

    SlotState _slots[2];
    std::vector<EnvironmentBase*> _envList;
    Unit* _sysUnit = nullptr;
    bool _isGameOver = false;  // the clean-up has run
    Property _property;
    std::unique_ptr<BuffSystem> _buffSystem;
};

}  // namespace rail::battle
