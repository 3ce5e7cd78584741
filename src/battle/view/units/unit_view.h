#pragma once

#include <cstdint>
#include <deque>
#include <vector>

#include "base/object/ref.h"
#include "battle/flow/point_sn.h"
#include "battle/view/effect_base.h"
#include "battle/view/info/boss_status.h"
#include "battle/view/info/hp_bar.h"
#include "battle/view/unit_view_base.h"
#include "data/framework/product_use.h"
#include "engine/math/color.h"
#include "engine/render/sprite.h"
#include "resources/scenes/layer_manager.h"

namespace rail {
class UnitStateCA;
namespace engine {
class Transform;
}  // namespace engine
}  // namespace rail

namespace rail::battle {

class BattleTag;

// A unit's body on the screen, with its shadow, health display and badges. It copies its unit's state in every step.
// The figure itself is drawn by the kinds.
//
// The container sits on the unit's hit point, so that the body turns about that point, and is mirrored for the facing.
// The inner view is offset back to the unit's feet, and has the body scale.
class UnitView : public UnitViewBase, public ISetSortOrder {
public:
    void Init() override;
    void InitParams() override;
    void RecyclePrivate() override;
    void Destroy() override;

    void Update();              // with the battle's steps
    virtual void UpdateView();  // once per fixed step, also while paused

    void SetOwner(Unit& owner) override;
    void SetHitPoint(std::int64_t xSN, std::int64_t ySN, std::int64_t zSN) override;
    void SetParent(engine::Transform* parent);
    void SetPosition(float x, float y, float z) override;
    void SetDirection(Direction direction) override;
    void SetRotation(float x, float y, float z) override;
    void ShakeView(double offsetx) override { shakeOffsetX = offsetx; }
    void SetScaleSN(std::int64_t scaleSN, bool needTween);
    void SetSortOrder(std::int32_t order) override;
    void UpdateShadowScale(std::int64_t ySN) override;
    void ResetShadowScale() override { UpdateShadowScale(0); }

    // Health and badges, see unit_view_status.cpp.
    void hideBossStatus(bool isShowView) override;
    void SetDelayBarActive(bool isActive) override;
    void AddBattleTagId(std::int32_t id) override;

    Unit* Owner() const;
    engine::Vector3 GetPosition() const;
    float GetPositionZ() const override;
    engine::Vector3 GetCurrentPos() const override;
    engine::Vector3 GetSustainEffectPoint() const override;
    engine::Transform& GetTransform() const;  // of the inner view
    HpBar* hpBar() const { return _hpBar.Get(); }
    BossStatus* bossStatus() const { return _bossStatus.Get(); }

    Shared<engine::Sprite> faceSp;  // null when the record has no face
    double shakeOffsetX = 0;

protected:
    // A colour, and how strongly it shows.
    struct Tint {
        engine::Color color;
        float phase;

        friend bool operator==(const Tint&, const Tint&) = default;
    };

    // The figure of a kind.
    virtual void PlayAnimation(const UnitStateCA& /*state*/) {}
    virtual void AdvanceAnimation(float /*seconds*/) {}
    virtual void SortFigure(std::int32_t /*order*/) {}

    Tint BuffTint(float plainPhase) const;  // of the newest colour buff, else white
    // The tint of a unit that was just hit.
    template <class Record>
    static Tint HitTint(const Record& record) {
        return record.useSpecialBeHitColor ? Tint{ColorOfBytes(record.r, record.g, record.b, record.a), 1}
                                           : PlainHitTint();
    }
    const UnitStateCA* CurrentState() const;  // null without an owner or an action

private:
    static Tint PlainHitTint();

    void UpdateScale();
    void UpdatePosition();
    void UpdatePrivate();
    void CreateShadow();
    void ShowShadow(bool mayShow);

    void CreateHpBar();
    void ClaimHealthDisplay();
    void UpdateHpBar();
    void FeedBossStatus(BarChange change);
    void FeedHpBar();
    void PlaceStatus(engine::Vector3 at);
    void UpdateBattleTag();
    void AddBattleTagView(std::int32_t id);
    static float FreeHeight(const engine::Transform& area, const engine::Transform& badge, engine::Vector2 at);
    float BattleTagX() const;
    void ClearBattleTagList();

    Ref<Unit> _owner;
    Ref<engine::GameObject> _container, _view;
    Ref<LayerManager> _layerManager;
    engine::Vector3 _containerOffset;  // the owner's hit point
    engine::Vector3 _angles;
    PointSN _hitPointCA;
    std::int64_t _scaleSN = 0;
    float _currentScale = 1;
    ProductUse<EffectBase> _shadowEffect;

    Ref<HpBar> _hpBar;
    Ref<BossStatus> _bossStatus;
    engine::Vector3 _hpOffset, _battleTagOffset;
    std::deque<std::int32_t> _battleTagIdQueue;  // waiting to be shown
    std::vector<ProductUse<BattleTag>> _battleTagList;
    std::int32_t _battleTagShowFrame = 0;     // steps until the next may appear
    std::int32_t _battleTagIdClearFrame = 0;  // steps until those that wait are dropped
};

}  // namespace rail::battle
