#pragma once

#include <cstdint>
#include <vector>

#include "battle/view/held_product.h"
#include "battle/view/info/health_shares.h"
#include "battle/view/widget_parts.h"
#include "engine/scene/behaviour.h"

namespace rail {
class BattleBossHPTempCA;
namespace engine {
class Animator;
class Image;
class Sprite;
class TextGraphic;
}  // namespace engine
}  // namespace rail

namespace rail::battle {

// A boss's wide bar with its name, shield and energy. A template record gives it its look. The train battle uses this
// class; the card battle uses `BossStatus`.
class BossHp : public engine::Behaviour {
public:
    void Destroy();

    void SetActive(bool isActive);  // it plays its entry animation when it appears
    void SetName(const String& name);
    void SetHead(const Shared<engine::Sprite>&) {}  // no template has a place for one
    void SetStatusTemp(std::int32_t tempId);        // below 1: the battle configuration's

    void ShowHp(float share, BarChange change) {
        SetHpPercent(share, change == BarChange::Glide, change == BarChange::Redraw);
    }
    void ShowShield(float share, BarChange change) {
        SetShieldPercent(share, change == BarChange::Glide, change == BarChange::Redraw);
    }
    // The same for scripts and patches.
    void SetHpPercent(float percent, bool isNeedTween, bool isForceRefresh);
    void SetShieldPercent(float percent, bool isNeedTween, bool isForceRefresh);
    void SetEnergyBarActive(bool isActive);
    void SetEnergyBarPercent(float percent, bool /*isNeedTween*/);

protected:
    void Bind();  // on first use: the screen may start with it hidden
    virtual void BindParts();
    virtual void ApplyTemplate(const BattleBossHPTempCA& temp);
    virtual void HpShieldHandler();
    void SetSpriteAndMaterial(engine::Image& image, const String& spritePath, const String& materialPath);

    HealthShares _shares;
    float _width = 0;  // of the bar

private:
    void Update() override;
    void ApplyLayers(const BattleBossHPTempCA& temp);
    void ReplaceFollowEffect(std::int32_t effectId);
    void MoveTrail(float share, bool isNeedTween);

    Ref<engine::TextGraphic> _nameText;
    Ref<engine::Image> _bossIcon, _hpBar, _hpTween, _shieldBar, _energyBar, _subBarTemp;
    Ref<engine::Transform> _hpTip, _energy;
    Ref<engine::Animator> _animator;
    std::vector<Ref<engine::Image>> _subBarList;  // decoration layers, filled like the bar
    Ref<const BattleBossHPTempCA> _tempCA;
    std::int32_t _askedTempId = 0;
    HeldEffect _followEffect;
    TweenSlot _trail;
    bool _isPlayAni = false;
};

// The same with the boss's level and the share that can't be healed. A unit's view claims one from the battle screen.
class BossStatus final : public BossHp {
public:
    void SetLevel(std::int32_t level);
    void SetBanHealPercent(float percent, bool isForceRefresh);

    bool isUsed = false;

private:
    void BindParts() override;
    void ApplyTemplate(const BattleBossHPTempCA& temp) override;
    void HpShieldHandler() override;

    Ref<engine::TextGraphic> _levelText;  // optional
    Ref<engine::Image> _banHealBar;
    std::int32_t _level = -1;
};

}  // namespace rail::battle
