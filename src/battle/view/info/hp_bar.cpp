/*
 * Draws a unit's small bar as four rows, each with a fill that takes a new value at once and a
 * trail that can glide after it. The setters for hit points, shield and ban-heal store the raw
 * share in _shares, HpShieldHandler lays out all three segments from it, and CatchUp then moves
 * the trail of the row that changed. Energy keeps its own value and touches the rest only by
 * keeping the bar visible. The setters need the nodes that Bind finds, so Awake and Init both call
 * it.
 */
#include "battle/view/info/hp_bar.h"

#include <algorithm>

#include "battle/flow/battle_peers.h"
#include "battle/replay/replay_manager.h"
#include "core/hotpatch/breaks_at.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "engine/render/sprite_renderer.h"
#include "engine/tween/value_tween.h"
#include "resources/loading/held_assets.h"

namespace rail::battle {

namespace {

constexpr float hpBarTrailSeconds = 1;
constexpr std::string_view hpBarFillPath = "UI/Battle/Hpbar/Bar_White";
constexpr std::string_view hpBarBackPath = "UI/Battle/Hpbar/Bg";

}  // namespace

void HpBar::Row::Bind(engine::Transform& bar, std::string_view name) {
    node = &RequireNode(bar, name);
    fill = &RequirePart<engine::SpriteRenderer>(*node, "Bar");
    trail = &RequirePart<engine::SpriteRenderer>(*node, "Tween");
}

// The sprites grow from their left edge.
void HpBar::Row::Fill(float share) const { fill->GetTransform().SetLocalScale({share, 1, 1}); }

// The share is kept beside the scale because CatchUp compares with it and a glide starts from it.
void HpBar::Row::Trail(float share) {
    trailShare = share;
    if (trail) trail->GetTransform().SetLocalScale({share, 1, 1});
}

void HpBar::Bind() {
    // Awake and Init both come here, and the first to arrive does the work.
    if (_hp.node) return;
    engine::Transform& root = GetTransform();
    _hp.Bind(root, "Hp");
    _shield.Bind(root, "Shield");
    _banHeal.Bind(root, "BanHeal");
    _energy.Bind(root, "Energy");

    const auto white = LoadForWidget<engine::Sprite>(*this, hpBarFillPath);
    for (const Row* row : {&_hp, &_shield, &_banHeal, &_energy}) row->fill->sprite = row->trail->sprite = white;
    const auto back = LoadForWidget<engine::Sprite>(*this, hpBarBackPath);
    for (const char* path : {"Bg", "Energy/Bg"}) RequirePart<engine::SpriteRenderer>(root, path).sprite = back;
    // Measured after the sprite is assigned, since the bounds come from it. HpShieldHandler turns
    // shares into positions with it.
    _width = _shield.fill->LocalBounds().Size().x;
}

void HpBar::Init() {
    HOT_PATCH(HpBar, Init);
    Bind();
    // Cleared first, because SetEnergyActive may lay out the bar from these shares. The Redraw
    // calls below then get past the check for equal values and stop glides left from the last use.
    _shares = {};
    SetEnergyActive(false);
    ShowBanHeal(0, BarChange::Redraw);
    ShowHp(1, BarChange::Redraw);
    ShowShield(0, BarChange::Redraw);
    ShowEnergy(0, BarChange::Redraw);
}

void HpBar::Destroy() {
    HOT_PATCH(HpBar, Destroy);
    for (Row* row : {&_hp, &_shield, &_banHeal, &_energy}) row->catchingUp.Stop();
    ReleaseAllAssets(*this);
}

// Each of the three shares moves the segments of the others.
void HpBar::HpShieldHandler() {
    // A patch can switch off the squeezing here. Otherwise hit points 0.8, shield 0.4 and ban-heal
    // 0.25 give 0.8 / 1.2 * 0.75 = 0.5 and 0.25, which with the 0.25 fill the bar exactly.
    _shares.isBanHealCounted = !BreaksAt("HpBar", "BeforeHpShieldHandler_CountBanHeal", this);
    const float hp = _shares.ShownHp();
    // This tests the squeezed share, so a unit with full hit points still shows its bar when
    // ban-heal is 0.2, as 0.8 is below 1.
    SetActive((hp > 0 && hp < 1) || _isUseEnergy);
    _hp.Fill(hp);
    _shield.Fill(_shares.ShownShield());
    _shield.node->SetLocalPosition({_width * hp, 0, 0});
    _banHeal.Fill(_shares.banHeal);
    _banHeal.node->SetLocalPosition({_width * (1 - _shares.banHeal), 0, 0});
    if (_shares.shield > 0) CatchUp(_hp, hp, false);  // the shield stands where the trail would be
}

// Stopping comes first, so that an old glide can't overwrite the new share. The row is captured by
// reference, which holds because rows are members of the bar.
void HpBar::CatchUp(Row& row, float share, bool isNeedTween) {
    row.catchingUp.Stop();
    if (!isNeedTween || row.trailShare == share) return row.Trail(share);
    // It starts where the trail stands now: if a hit to 0.4 comes while the trail is at 0.8 on its
    // way to 0.6, it goes from 0.8 to 0.4 in a full new second.
    row.catchingUp.Start(engine::TweenTo<float>(
        this, [&row] { return row.trailShare; }, [&row](float now) { row.Trail(now); }, share, hpBarTrailSeconds));
}

void HpBar::SetHpPercent(float percent, bool isForceRefresh, bool isNeedTween) {
    HOT_PATCH(HpBar, SetHpPercent, percent, isForceRefresh, isNeedTween);
    if (percent == _shares.hp && !isForceRefresh) return;
    _shares.hp = percent;
    HpShieldHandler();
    CatchUp(_hp, _shares.ShownHp(), isNeedTween);
}

void HpBar::SetShieldPercent(float percent, bool isForceRefresh, bool isNeedTween) {
    HOT_PATCH(HpBar, SetShieldPercent, percent, isForceRefresh, isNeedTween);
    if (percent == _shares.shield && !isForceRefresh) return;
    _shares.shield = percent;
    HpShieldHandler();
    // The shield's trail begins where the hit points end, so it is first cut to the room they
    // leave: with hit points at 0.7, a trail of 0.5 becomes 0.3.
    _shield.Trail(std::min(_shield.trailShare, 1 - _shares.hp));
    CatchUp(_shield, _shares.ShownShield(), isNeedTween);
}

void HpBar::SetBanHealPercent(float percent, bool isForceRefresh, bool isNeedTween) {
    HOT_PATCH(HpBar, SetBanHealPercent, percent, isForceRefresh, isNeedTween);
    if (percent == _shares.banHeal && !isForceRefresh) return;
    _shares.banHeal = percent;
    HpShieldHandler();
    CatchUp(_banHeal, percent, isNeedTween);
}

void HpBar::SetEnergyPercent(float percent, bool isForceRefresh, bool isNeedTween) {
    HOT_PATCH(HpBar, SetEnergyPercent, percent, isForceRefresh, isNeedTween);
    if (percent == _energyPercent && !isForceRefresh) return;
    _energyPercent = percent;
    _energy.Fill(percent);
    // A rising fill covers its trail, and energy rises in every step.
    CatchUp(_energy, percent, isNeedTween && percent < _energy.trailShare);
}

void HpBar::SetEnergyActive(bool isActive) {
    _energy.node->Owner().SetActive(isActive);
    // Energy in use keeps the bar visible on an unhurt unit, so a change here has to decide the
    // visibility again.
    if (std::exchange(_isUseEnergy, isActive) != isActive) HpShieldHandler();
}

void HpBar::SetEnergyBarColor(const String& colorStr) {
    HOT_PATCH(HpBar, SetEnergyBarColor, colorStr);
    if (colorStr == _energyColor) return;
    // Text that can't be parsed gives white, and is remembered too, so it isn't parsed again in
    // the next step.
    _energy.fill->color = engine::Color::ParseHtml(colorStr).value_or(engine::Color::white);
    _energyColor = colorStr;
}

void HpBar::SetSide(Enum_Unit::Side side) {
    HOT_PATCH(HpBar, SetSide, side);
    if (side == _side) return;
    const GameSetting& colors = GameSetting::Instance();
    const bool isNeutral = side == Enum_Unit::Side::Team3;
    // Without a replay manager no side counts as the ally, and all but Team3 get the enemy
    // colours.
    const bool isAlly = Peers().replays != nullptr && static_cast<std::int32_t>(side) == Peers().replays->playerTeamNO;
    _hp.fill->color = isNeutral ? colors.hpBarColorNeutral : isAlly ? colors.hpBarColorAlly : colors.hpBarColorEnemy;
    _hp.trail->color = isNeutral ? colors.hpTweenColorNeutral
                       : isAlly  ? colors.hpTweenColorAlly
                                 : colors.hpTweenColorEnemy;
    _shield.fill->color = colors.barColorShield;
    _shield.trail->color = colors.tweenColorShield;
    _side = side;
}

void HpBar::SetPosition(engine::Vector3 position) {
    // The sprites grow from the left edge, so the bar starts half its length before the middle: at
    // scale 2, a middle of x = 5 puts it at 4.
    position.x -= 0.5f * GetTransform().LocalScale().x;
    GetTransform().SetPosition(position);
}

}  // namespace rail::battle
