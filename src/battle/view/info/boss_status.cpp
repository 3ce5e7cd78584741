/*
 * Draws a boss's bar from stored shares and a template record that gives the look. The setters for
 * hit points and shield store a share in `_shares`, redraw the fills through `HpShieldHandler`,
 * and then send the trailing bar after them with `MoveTrail`. The image parts are looked up on
 * first use, so a path that touches them has to go through `Bind` first. The derived class adds
 * its own parts by extending three virtual steps: finding parts, applying a template and
 * redrawing.
 */
#include "battle/view/info/boss_status.h"

#include <algorithm>

#include "base/text/format.h"
#include "battle/flow/battle_peers.h"
#include "battle/view/effect_base.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "data/framework/find_record.h"
#include "engine/animation/animator.h"
#include "engine/log/log.h"
#include "engine/render/material.h"
#include "engine/tween/value_tween.h"
#include "engine/ui/image.h"
#include "engine/ui/rect_transform.h"
#include "engine/ui/text/label.h"
#include "records/battle_boss_hp_temp_ca.h"
#include "records/battle_config_ca.h"
#include "records/boss_hp_temp_fvo.h"
#include "resources/loading/held_assets.h"

namespace rail::battle {

namespace {

// The trail takes this long for a small step and a large one alike.
constexpr float bossTrailSeconds = 1;

}  // namespace

// `_hpTip` doubles as the mark that the parts have been found. The virtual call also finds the
// derived class's parts.
void BossHp::Bind() {
    if (!_hpTip.WasSet()) BindParts();
}

void BossHp::BindParts() {
    engine::Transform& root = GetTransform();
    _nameText = &RequireText(root, "Name/Text");
    _bossIcon = &RequirePart<engine::Image>(root, "Name/Icon");
    _hpBar = &RequirePart<engine::Image>(root, "Hp/Img_Bar");
    _hpTween = &RequirePart<engine::Image>(root, "Hp/Tween");
    _shieldBar = &RequirePart<engine::Image>(root, "Hp/Img_Bar/Shield");
    _subBarTemp = &RequirePart<engine::Image>(root, "Hp/Img_Bar/Group_SubBar/Img_SubBar");
    _energyBar = &RequirePart<engine::Image>(root, "Energy/Bar");
    _energy = _energyBar->GetTransform().Parent();
    _hpTip = &RequireNode(root, "Hp/Img_Bar/Origin");
    _animator = GetComponent<engine::Animator>();
    // Measured once, at binding. Without a rectangle it stays 0, and the tip then stays at its
    // origin whatever the hit points are.
    if (const auto* rectangle = _hpBar->GetComponent<engine::RectTransform>()) _width = rectangle->GetRect().width;
}

void BossHp::Destroy() {
    HOT_PATCH(BossHp, Destroy);
    // The running trail writes to `_hpTween` through a captured reference, so it ends before
    // anything is taken down.
    _trail.Stop();
    ReplaceFollowEffect(-1);
    // Emptying the member first means that a later redraw finds no destroyed layers in it.
    for (const Ref<engine::Image>& layer : std::exchange(_subBarList, {})) {
        if (layer) engine::GameObject::DestroyImmediate(&layer->Owner());
    }
    _tempCA = nullptr;
    // Forgetting the id lets the same template be applied again; otherwise `SetStatusTemp` would
    // take it as already done.
    _askedTempId = 0;
    ReleaseAllAssets(*this);
}

void BossHp::SetActive(bool isActive) {
    HOT_PATCH(BossHp, SetActive, isActive);
    // A repeated call changes nothing, so the entry animation doesn't start over on a bar that is
    // already visible.
    if (isActive == Owner().IsActiveSelf()) return;
    Owner().SetActive(isActive);
    if (!isActive) return;
    Bind();
    if (_animator) {
        // `Update` switched the animator off after the previous entry.
        _animator->SetEnabled(true);
        _animator->Play("Animation_bossHp_enter", 0, 0);
        _isPlayAni = true;
    }
    // The stored shares are unchanged here, so without a forced redraw both setters would return
    // early.
    ShowHp(_shares.hp, BarChange::Redraw);
    ShowShield(_shares.shield, BarChange::Redraw);
}

// The animator would keep overwriting the fills with its last frame.
void BossHp::Update() {
    if (!_isPlayAni || !_animator || _animator->CurrentState().normalizedTime < 1) return;
    _animator->SetEnabled(false);
    _isPlayAni = false;
}

void BossHp::SetName(const String& name) {
    Bind();
    _nameText->SetText(name);
}

void BossHp::SetStatusTemp(std::int32_t tempId) {
    HOT_PATCH(BossHp, SetStatusTemp, tempId);
    if (tempId < 1 && Peers().config != nullptr) tempId = Peers().config->defaultBossHPTemp.id;
    // The id is remembered before the lookup, so asking again for a missing template logs no
    // second error. An id that is still below 1 returns before the exchange and leaves the
    // remembered one alone.
    if (tempId < 1 || std::exchange(_askedTempId, tempId) == tempId) return;
    const auto* temp = FindCA<BattleBossHPTempCA>(*CBus::Instance().GetFactory("BattleInfoFactory"), tempId);
    if (temp == nullptr) return engine::Log::Error(Format("bossHpTemp: {0} is not a boss bar template", tempId));
    Bind();
    ApplyTemplate(*temp);
    // Set last, because `ApplyTemplate` compares the new record's effect with that of the previous
    // one.
    _tempCA = temp;
}

void BossHp::ApplyTemplate(const BattleBossHPTempCA& temp) {
    // `SetSpriteAndMaterial` leaves the material alone for an empty path, so the old one has to be
    // cleared here.
    for (engine::Image* image : {&*_hpBar, &*_shieldBar, &*_hpTween}) image->SetMaterial(nullptr);  // the last boss's
    SetSpriteAndMaterial(*_hpBar, temp.baseImgPath, temp.baseMatPath);
    SetSpriteAndMaterial(*_shieldBar, temp.shieldImgPath, temp.shieldMatPath);
    ApplyLayers(temp);
    _hpTween->Owner().SetActive(!temp.tweenImgPath.IsNullOrEmpty());
    SetSpriteAndMaterial(*_hpTween, temp.tweenImgPath, temp.tweenMatPath);
    _bossIcon->Owner().SetActive(!temp.bossTipPath.IsNullOrEmpty());
    SetSpriteAndMaterial(*_bossIcon, temp.bossTipPath, {});
    // Two templates that name the same effect let it run on without a restart. The first template
    // goes through this step in any case.
    if (!_tempCA || _tempCA->followEffect.id != temp.followEffect.id) ReplaceFollowEffect(temp.followEffect.id);
}

// An empty path keeps what the image has; the material "None" is the default one.
void BossHp::SetSpriteAndMaterial(engine::Image& image, const String& spritePath, const String& materialPath) {
    if (!spritePath.IsNullOrEmpty()) image.SetSprite(LoadForWidget<engine::Sprite>(*this, spritePath));
    if (materialPath.IsNullOrEmpty()) return;
    image.SetMaterial(materialPath == "None" ? nullptr : LoadForWidget<engine::Material>(*this, materialPath));
}

// Layers that a template doesn't need stay for later ones.
void BossHp::ApplyLayers(const BattleBossHPTempCA& temp) {
    while (_subBarList.size() < temp.subHPList.size()) {
        auto& layer = engine::GameObject::Instantiate(_subBarTemp->Owner(), _subBarTemp->GetTransform().Parent());
        // The copy shares the parent of the layer it was made from, and is put at that parent's
        // origin in natural size.
        layer.GetTransform().SetLocalScale({1, 1, 1});
        layer.GetTransform().SetLocalPosition({});
        AdoptUIComponents(layer);
        _subBarList.emplace_back(layer.GetComponent<engine::Image>());
    }
    for (std::size_t i = 0; i < _subBarList.size(); ++i) {
        engine::Image& layer = *_subBarList[i];
        // After a template with three layers, one with a single layer hides the layers at index 1
        // and 2.
        layer.Owner().SetActive(i < temp.subHPList.size());
        // A new or reshown layer has to match the bar now, as the next redraw may come much later.
        layer.SetFillAmount(_shares.ShownHp());
        if (i < temp.subHPList.size())
            SetSpriteAndMaterial(layer, temp.subHPList[i].imgPath, temp.subHPList[i].matPath);
    }
}

// Lets go of the old effect before making the new one. The new one hangs on the tip, so it travels
// with the end of the hit points.
void BossHp::ReplaceFollowEffect(std::int32_t effectId) {
    _followEffect.Reset();
    EffectBase* effect = CreateEffect(effectId);
    _followEffect = HeldEffect(effect);
    if (effect == nullptr) return;
    effect->SetParent(_hpTip.Get());
    effect->Excute();
}

// The fills grow from the right, so the tip and the shield move left with the hit points.
void BossHp::HpShieldHandler() {
    Bind();
    const float hp = _shares.ShownHp();
    _hpBar->SetFillAmount(hp);
    for (const Ref<engine::Image>& layer : _subBarList) layer->SetFillAmount(hp);
    // With a width of 8 and a shown share of 0.75 the tip stands at x = 2; at a full bar it stands
    // at 0.
    _hpTip->SetLocalPosition({_width * (1 - hp), 0, 0});
    // Written before the early return, so that a shield that has run out also empties its fill.
    _shieldBar->SetFillAmount(_shares.ShownShield());
    if (_shares.shield <= 0) return;
    _shieldBar->GetTransform().SetLocalPosition(_hpTip->LocalPosition());
    // Raises the trail at once and doesn't lower it. With hit points 0.5, shield 0.3 and a trail
    // at 0.6 it goes to 0.8; a trail at 0.9 stays.
    _hpTween->SetFillAmount(std::max(_hpTween->FillAmount(), std::min(1.0f, _shares.shield + _shares.hp)));
}

void BossHp::MoveTrail(float share, bool isNeedTween) {
    // Two tweens would otherwise write the same fill, and an old one would undo a value set at
    // once.
    _trail.Stop();
    engine::Image& trail = *_hpTween;
    if (!isNeedTween) return trail.SetFillAmount(share);
    _trail.Start(engine::TweenTo<float>(
        &trail, [&trail] { return trail.FillAmount(); }, [&trail](float now) { trail.SetFillAmount(now); }, share,
        bossTrailSeconds));
}

void BossHp::SetHpPercent(float percent, bool isNeedTween, bool isForceRefresh) {
    HOT_PATCH(BossHp, SetHpPercent, percent, isNeedTween, isForceRefresh);
    if (percent == _shares.hp && !isForceRefresh) return;
    // Stored before the redraw, which reads the share from `_shares` and takes no argument.
    _shares.hp = percent;
    HpShieldHandler();
    MoveTrail(_shares.ShownHp(), isNeedTween);
}

// The trail covers hit points and shield, and only ever animates downwards for a shield.
void BossHp::SetShieldPercent(float percent, bool isNeedTween, bool isForceRefresh) {
    HOT_PATCH(BossHp, SetShieldPercent, percent, isNeedTween, isForceRefresh);
    if (percent == _shares.shield && !isForceRefresh) return;
    _shares.shield = percent;
    HpShieldHandler();
    const float covered = std::min(1.0f, _shares.ShownHp() + _shares.ShownShield());
    // The redraw above has already lifted the trail over a grown shield. If the trail is at 1 and
    // 0.9 is covered, it glides down; if it is at 0.9 already, the value is just set.
    MoveTrail(covered, isNeedTween && covered < _hpTween->FillAmount());
}

void BossHp::SetEnergyBarActive(bool isActive) {
    Bind();
    _energy->Owner().SetActive(isActive);
}

// The fill jumps to the new share, whatever the caller passes as second argument.
void BossHp::SetEnergyBarPercent(float percent, bool) {
    Bind();
    if (_energyBar->FillAmount() != percent) _energyBar->SetFillAmount(percent);
}

void BossStatus::BindParts() {
    BossHp::BindParts();
    _banHealBar = &RequirePart<engine::Image>(GetTransform(), "Hp/Img_Bar/BanHeal");
    // Looked up without insisting, so a layout may leave the level out; `SetLevel` then does
    // nothing.
    if (const engine::Transform* level = GetTransform().Find("Name/TextLv"))
        _levelText = level->GetComponent<engine::TextGraphic>();
}

void BossStatus::ApplyTemplate(const BattleBossHPTempCA& temp) {
    BossHp::ApplyTemplate(temp);
    _banHealBar->SetMaterial(nullptr);
    SetSpriteAndMaterial(*_banHealBar, temp.banHealImgPath, temp.banHealMatPath);
}

// The base goes first because it binds the parts, `_banHealBar` among them.
void BossStatus::HpShieldHandler() {
    BossHp::HpShieldHandler();
    // With a width of 8 and a share of 0.25 this bar is placed at x = 2.
    _banHealBar->GetTransform().SetLocalPosition({_width * _shares.banHeal, 0, 0});
    _banHealBar->SetFillAmount(_shares.banHeal);
}

void BossStatus::SetLevel(std::int32_t level) {
    Bind();
    // The level starts at -1, so a first level of 0 is written too. An unchanged level skips the
    // formatting.
    if (_levelText && std::exchange(_level, level) != level) _levelText->SetText(Format("LV.{0}", level));
}

void BossStatus::SetBanHealPercent(float percent, bool isForceRefresh) {
    HOT_PATCH(BossStatus, SetBanHealPercent, percent, isForceRefresh);
    if (percent == _shares.banHeal && !isForceRefresh) return;
    _shares.banHeal = percent;
    // The trail is left where it is, since this share takes nothing from the hit points.
    HpShieldHandler();
}

}  // namespace rail::battle
