#pragma once

#include <optional>

#include "battle/view/info/health_shares.h"
#include "battle/view/widget_parts.h"
#include "engine/scene/behaviour.h"
#include "records/enum_unit.h"

namespace rail::engine {
class SpriteRenderer;
}

namespace rail::battle {

// The small bar above a unit: hit points, shield, the share that can't be healed and perhaps energy. Without an energy
// row it hides while the unit is unhurt. Its view feeds it every step, so a value that hasn't changed costs nothing.
class HpBar final : public engine::Behaviour {
public:
    void Init();  // for each use
    void Destroy();

    void ShowHp(float share, BarChange change) {
        SetHpPercent(share, change == BarChange::Redraw, change == BarChange::Glide);
    }
    void ShowShield(float share, BarChange change) {
        SetShieldPercent(share, change == BarChange::Redraw, change == BarChange::Glide);
    }
    void ShowBanHeal(float share, BarChange change) {
        SetBanHealPercent(share, change == BarChange::Redraw, change == BarChange::Glide);
    }
    void ShowEnergy(float share, BarChange change) {
        SetEnergyPercent(share, change == BarChange::Redraw, change == BarChange::Glide);
    }
    // The same for scripts and patches.
    void SetHpPercent(float percent, bool isForceRefresh, bool isNeedTween);
    void SetShieldPercent(float percent, bool isForceRefresh, bool isNeedTween);
    void SetBanHealPercent(float percent, bool isForceRefresh, bool isNeedTween);
    void SetEnergyPercent(float percent, bool isForceRefresh, bool isNeedTween);
    void SetEnergyActive(bool isActive);
    void SetEnergyBarColor(const String& colorStr);
    void SetSide(Enum_Unit::Side side);

    void SetPosition(engine::Vector3 position);  // of its middle
    void SetName(const String& name) { Owner().name = name; }
    void SetParent(engine::Transform* parent) { GetTransform().SetParent(parent, engine::Placement::KeepLocal); }
    void SetActive(bool isActive) { Owner().SetActive(isActive); }
    float GetPositionZ() const { return GetTransform().LocalPosition().z; }

private:
    // A fill, and a second one behind it that catches up with it.
    struct Row {
        void Bind(engine::Transform& bar, std::string_view name);
        void Fill(float share) const;
        void Trail(float share);

        Ref<engine::Transform> node;
        Ref<engine::SpriteRenderer> fill, trail;
        float trailShare = 0;
        TweenSlot catchingUp;
    };

    void Awake() override { Bind(); }
    void Bind();
    void HpShieldHandler();
    void CatchUp(Row& row, float share, bool isNeedTween);

    Row _hp, _shield, _banHeal, _energy;
    HealthShares _shares;
    float _energyPercent = 0;
    float _width = 0;  // of a full fill
    bool _isUseEnergy = false;
    std::optional<Enum_Unit::Side> _side;
    String _energyColor;
};

}  // namespace rail::battle
