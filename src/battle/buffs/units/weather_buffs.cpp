// The buffs that change the weather, or start and change environments.

#include <algorithm>
#include <cstdlib>

#include "base/text/format.h"
#include "battle/buffs/buff_kind.h"
#include "battle/buffs/units/unit_buffs.h"
#include "battle/flow/battle_peers.h"
#include "battle/levels/level_manager.h"
#include "battle/teams/team_data.h"
#include "battle/units/unit.h"
#include "battle/weather/environment_base.h"
#include "battle/weather/weather_manager.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "data/framework/find_record.h"
#include "data/framework/product_rows.h"
#include "records/buff_add_env_ca.h"
#include "records/buff_change_weather_ca.h"
#include "records/buff_clear_env_by_id_ca.h"
#include "records/buff_env_add_duration_ca.h"
#include "records/buff_env_add_duration_fvo.h"
#include "records/buff_env_at_once_ca.h"
#include "records/buff_special_weather_resistance_ca.h"
#include "records/buff_stop_weather_by_id_ca.h"
#include "records/environment_base_ca.h"
#include "records/weather_base_ca.h"

namespace rail::battle {

namespace {

// Chooses between the Primary and the Second slot, so that starting and stopping a weather turn
// their flag into a slot by the same rule.
WeatherManager::Slot WeatherSlotOf(bool isSecond) {
    return isSecond ? WeatherManager::Slot::Second : WeatherManager::Slot::Primary;
}

}  // namespace

// Only a marker, for dispels and card AI conditions to find.
class BuffSpecialWeatherResistance
    : public LastingBuff<BuffSpecialWeatherResistanceCA, SpecialEffect::WeatherResistance> {};

// Changes the weather as soon as the buff starts. The slot comes from the weather's own record and
// not from the buff's, so that record must be found before `Change` is called. An id that names no
// weather is reported, and the current weather stays.
class BuffChangeWeather : public InstantBuff<BuffChangeWeatherCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffChangeWeather, OnStart, target);
        BuffBase::OnStart(target);
        const std::int32_t id = ca().weatherId.id;
        if (const auto* weather = FindCA<WeatherBaseCA>(*Peers().weatherFactory, id)) {
            Peers().weather->Change(WeatherSlotOf(weather->isSecond), id, ca().weatherLv, ca().durationFrame);
        } else {
            ReportMistake(Format("weatherId {0} is not a weather", id));
        }
        return branch::all;
    }
};

// Stops a weather by its id. Here the slot comes from the buff's record, as no weather record is
// looked up.
class BuffStopWeatherById : public InstantBuff<BuffStopWeatherByIdCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffStopWeatherById, OnStart, target);
        BuffBase::OnStart(target);
        const WeatherManager::Slot slot = WeatherSlotOf(ca().isSecond);
        // The id must match what the slot holds now: if the buff names 12 but 15 has taken the
        // slot since, 15 goes on. An id of 0 or less stops nothing.
        if (ca().envId.id > 0 && Peers().weather->CurrentId(slot) == ca().envId.id) Peers().weather->Stop(slot);
        return branch::all;
    }
};

// Puts one environment into the battle. `ProduceEnvironment` decides whether there may be one, and
// `Start` then gives it its owner, place, duration and sides.
class BuffAddEnv : public InstantBuff<BuffAddEnvCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffAddEnv, OnStart, target);
        BuffBase::OnStart(target);
        if (EnvironmentBase* env = ProduceEnvironment()) Start(*env);
        return branch::all;
    }

    // Returns null for an unknown id, for a full battle and for a buff that has been recycled. The
    // first two are reported, the last is passed over silently.
    EnvironmentBase* ProduceEnvironment() const {
        // Environments whose buff starts more of them would multiply without end. Replays depend on this number.
        constexpr std::size_t maxEnvironments = 200;
        const std::int32_t id = ca().envId.id;
        if (FindCA<EnvironmentBaseCA>(*Peers().weatherFactory, id) == nullptr) {
            ReportMistake(Format("envId {0} is not an environment", id));
        } else if (Peers().weather->envList().size() >= maxEnvironments) {
            // With 199 environments in the list one more is still produced, with 200 none is.
            ReportMistake(Format("a battle holds at most {0} environments", maxEnvironments));
        } else if (!isRecycled) {
            return Peers().weatherFactory->Produce<EnvironmentBase>(id);
        }
        return nullptr;
    }

    // Snapshot, owner and position are set before `Excute`, the duration and the team flags after
    // it. A new setting that `Excute` has to see belongs above that call.
    void Start(EnvironmentBase& env) const {
        const std::int32_t duration = WholeParamOr(ca().durationTag, ca().duration);
        // Without an owner or its team data this is false, so the flags are dealt out as for an
        // owner outside team 1.
        const bool isOfTeam1 =
            owner() != nullptr && owner()->teamData != nullptr && owner()->teamData->GetTeamNO() == 1;
        const PointSN at = Place();
        env.SetSnapshot(snapshot());
        env.SetOwner(owner());
        env.SetPosition(at.x_SN, at.y_SN, at.z_SN);
        env.Excute();
        env.SetDuration(duration);
        // The record speaks of ally and enemy, the environment of fixed teams. With `isToAlly`
        // true and `isToEnemy` false, an owner in team 1 gives true for team 1 and false for team
        // 2, and any other owner the reverse. The flag for team 3 does not depend on the owner.
        env.isToTeam1 = isOfTeam1 ? ca().isToAlly : ca().isToEnemy;
        env.isToTeam2 = isOfTeam1 ? ca().isToEnemy : ca().isToAlly;
        env.isToTeam3 = ca().isToTeam3;
    }

    // Either the middle of the fight area or the place of the buff, shifted along x. The shift
    // from the middle ignores where the owner faces.
    PointSN Place() const {
        if (ca().isAtBattleCenter) {
            return {Peers().levels->GetFightAreaCenterX_SN() + ca().offsetXSN, 0, Peers().setting->battleZCenterSN};
        }
        const int sign = owner() == nullptr ? 1 : Sign(owner()->direction());
        // A shift of 300 from x 1000 leads to 1300 with sign 1 and to 700 with sign -1.
        return {positionSN.x_SN + sign * ca().offsetXSN, positionSN.y_SN, positionSN.z_SN};
    }
};

// Lengthens the listed environments that reach to within its own radius, those of earlier waves too.
class BuffEnvAddDuration : public InstantBuff<BuffEnvAddDurationCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffEnvAddDuration, OnStart, target);
        BuffBase::OnStart(target);
        for (EnvironmentBase* env : Peers().weather->envList()) EnvAddFrame(*env);
        return branch::all;
    }

    void EnvAddFrame(EnvironmentBase& env) const {
        const auto namesIt = [&](const BuffEnvAddDurationFVO& item) { return item.envId.id == env.ca().id; };
        // Only the distance along x counts. With radii of 1000 and 1500, an environment 2400 away
        // is near, while one exactly 2500 away is not.
        const bool isNear = std::abs(env.xSN() - positionSN.x_SN) < env.ca().radiusSN + ca().radiusSN;
        // An id that is listed twice still adds the frames once, as `any_of` only asks whether it
        // is there.
        if (isNear && std::any_of(ca().envList.begin(), ca().envList.end(), namesIt))
            env.durationIndex += ca().frameAdd;
    }
};

// Works on the battle's environments through the weather manager; the target only goes to
// `BuffBase::OnStart`.
class BuffClearEnvById : public InstantBuff<BuffClearEnvByIdCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffClearEnvById, OnStart, target);
        BuffBase::OnStart(target);
        Peers().weather->ExpireEnv(ca().envId.id, ca().isEndEffect);
        return branch::all;
    }
};

class BuffEnvAtOnce : public InstantBuff<BuffEnvAtOnceCA> {
    std::int32_t OnStart(BuffCarrier& target) override {
        HOT_PATCH_UPPER(BuffEnvAtOnce, OnStart, target);
        BuffBase::OnStart(target);
        Peers().weather->UpdateEnvAtOnce(ca().env.id, ca().interval);
        return branch::all;
    }
};

// The classes are defined in this source alone, so they can be registered only here. A new kind
// has to join the list.
void DescribeWeatherBuffs(ClassRegistry& classes) {
    AddProducts<BuffSpecialWeatherResistance, BuffChangeWeather, BuffStopWeatherById, BuffAddEnv, BuffEnvAddDuration,
                BuffClearEnvById, BuffEnvAtOnce>(classes);
}

}  // namespace rail::battle
