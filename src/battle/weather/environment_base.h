#pragma once

#include <cstdint>

#include "battle/weather/standing_effects.h"
#include "data/framework/product.h"

namespace rail {
class EnvironmentBaseCA;
}

namespace rail::battle {

class Snapshot;
class Unit;

// The plain values of an environment, as each use of a pooled one starts.
struct EnvironmentFields {
    std::int32_t intervalIndex = 0;    // its buff is applied when this goes below 0
    std::int32_t intervalAtOnce = -1;  // replaces the record's interval once it has been sped up
    std::int32_t durationIndex = 0;    // it disappears when this is below 0
    std::int32_t battleNO = 0;         // the wave in which it started; it gives no buff in any other

    bool isToTeam1 = false;
    bool isToTeam2 = false;
    bool isToTeam3 = false;
    bool isShowDisapperEffect = true;
};

// A timed zone on the ground that gives a buff to the units near it. The weather manager runs its counters.
// Its creator sets the snapshot, the owner and the position, and then calls `Excute`.
class EnvironmentBase : public ProductOf<EnvironmentBaseCA>, public EnvironmentFields {
public:
    void InitParams() override;
    void RecyclePrivate() override;

    void SetSnapshot(const Snapshot& source);  // copies it
    void SetOwner(Unit* unit);                 // the unit is not reused while an environment names it
    void SetPosition(std::int64_t x_SN, std::int64_t y_SN, std::int64_t z_SN);
    void SetDuration(std::int32_t duration) { durationIndex = duration; }
    void Excute();
    void Disappear();  // its lasting effect stays for the record's recycle delay

    Snapshot* snapshot() const { return _snapshot; }  // null once recycled
    Unit* Owner() const { return _owner; }
    std::int64_t xSN() const { return _effects.position().x_SN; }
    std::int32_t CreditedUnitId() const;  // the record of its owner, or of the owner's first summoner; -1 for none

private:
    void Update();
    void Unregister();
    std::int32_t OwnersEffectId(std::int32_t effectId) const;

    StandingEffects _effects;
    Snapshot* _snapshot = nullptr;
    Unit* _owner = nullptr;
    std::int32_t _recycleDelayIndex = 0;
    bool _isRegistered = false;
};

}  // namespace rail::battle
