#pragma once

#include <cstdint>
#include <vector>

#include "battle/view/held_product.h"
#include "engine/scene/behaviour.h"

namespace rail::engine {
class Image;
class RectTransform;
}  // namespace rail::engine

namespace rail::battle {

class TeamData;

// The team's cost in whole units and as a fraction, with effects when a unit fills and while the bar is full.
class EnergyBar final : public engine::Behaviour {
public:
    void Init(std::int32_t initCost);

    void SetEnergyMax(std::int32_t energyMax);  // lays out the units and their dividers
    void SetCost(std::int32_t cost);
    void ShowEnergyUnitEffect(std::int32_t unitIndex);  // ignores an index outside the bar
    void SetEnergyTweenPercent(float percent);
    void SetEnergyBarPercent(float percent);
    void SetHighLightActive(bool isActive);           // the glint that sweeps a full bar
    void OpenPowerEffect() { SetPowerEffect(true); }  // the effects of a full bar
    void ClosePowerEffect() { SetPowerEffect(false); }
    void AddEffect(EffectBase& effect) const;

    float GetEnergyBarPercent() const;
    float barWidth() const { return _barWidth; }
    float costWidth() const { return _costWidth; }

    float _highLightSpeed = 10;  // per rendered frame
    std::int32_t _unitEffectMaskWidthOffset = 100;
    std::int32_t _unitEffectMaskHeight = 100;

private:
    void Update() override;
    void SetPowerEffect(bool isShown);
    float UnitCentre(std::int32_t unitIndex) const;

    Ref<engine::Image> _bar, _tween;
    Ref<engine::RectTransform> _highLight;
    Ref<engine::Transform> _aboveBarEffectLayer;
    // The first of each is the template of the others.
    std::vector<Ref<engine::RectTransform>> _partitionList, _unitEffectMaskList;
    HeldEffect _energyFullBarEffect, _energyFullAboveEffect;
    float _barWidth = 0;
    float _costWidth = 0;
    float _highLightEndX = 0;
    std::int32_t _unitCount = 0;
    std::int32_t _lastCost = 0;
    bool _isEnergyFullEffectShow = false;
};

// The current and the maximum cost, as sprite digits.
class EnergyBarSub final : public engine::Behaviour {
public:
    void SetEnergy(std::int32_t current, std::int32_t max);

private:
    std::int32_t _currentCost = -1;
    std::int32_t _currentCostMax = -1;
};

// Shows the team's cost on both, and marks on the bar what the pressed card would cost.
class CostView {
public:
    explicit CostView(engine::Transform& cardArea);

    void RefreshMaxCost(const TeamData& team);
    void RefreshCostView(const TeamData& team);
    void SetCostUseSign(bool isActive, std::int32_t cost = 0) const;
    EnergyBar& energyBar() const { return *_energyBar; }

private:
    Ref<EnergyBar> _energyBar;
    Ref<EnergyBarSub> _energyBarSub;
    Ref<engine::Transform> _costSign, _signMiddle, _signRight;
    std::int32_t _shownMax = -1;
};

}  // namespace rail::battle
