#pragma once

// The numbers and words that pop up over a unit, rise, and return to their pool by themselves.

#include <cstdint>
#include <vector>

#include "battle/view/battle_infos.h"
#include "battle/view/widget_parts.h"
#include "data/framework/factory_base.h"
#include "data/framework/product_use.h"

namespace rail {
class BattleInfoBaseCA;
class BattleInfoComboNumberCA;
class BattleInfoNumberCA;
class BattleInfoTextCA;
}  // namespace rail

namespace rail::battle {

class BattleTextBase;

// Its life is counted in fixed steps, also while the battle is paused; its animations take seconds.
class BattleInfoBase : public ProductOf<BattleInfoBaseCA, FloatingInfo> {
public:
    void Init() override;
    void InitParams() override;
    void RecyclePrivate() override;
    void Destroy() override;
    virtual void Update();

    void SetParent(engine::Transform* parent) { Node().SetParent(parent, engine::Placement::KeepLocal); }
    void SetPosition(float x, float y, float z);  // plus this use's random offset
    void SetPositionSN(std::int64_t x_SN, std::int64_t y_SN, std::int64_t z_SN) override;  // always in front
    void SetScale(float x, float y, float z) { Node().SetLocalScale({x, y, z}); }
    void ShowUp();
    void StartMove();
    void StartDoScale(float times, float durationTime);  // swells and shrinks back

    engine::Transform& Node() const { return _container->GetTransform(); }

protected:
    // Null, after a line in the log, when the id names no glyph.
    BattleTextBase* ProduceGlyph(std::int32_t id, engine::Transform& parent);

    std::int32_t _durationFrame = 0;
    std::int32_t _moveStartFrame = 0;
    std::int32_t _durationIndex = 0;  // steps of this use

private:
    engine::Vector3 DrawOffset() const;
    void KeepClearAt(engine::Vector3 place);
    void ShowGrowth(float part);
    void ShowRise(float part);

    Ref<engine::GameObject> _container;
    Ref<FactoryBase> _battleTextFactory;
    std::int32_t _scaleStartFrame = 0;
    engine::Vector3 _offset;
    bool _isOffsetChosen = false;  // with regard to the numbers around
    float _y = 0;                  // with the offset, before it rises
    float _risesFrom = 0;
    engine::Vector3 _growsFrom;
    ReusedTween _growing, _rising;
    TweenSlot _swelling;
};

class BattleInfoText final : public ProductOf<BattleInfoTextCA, BattleInfoBase> {
public:
    void Init() override;
    void Destroy() override;

private:
    ProductUse<BattleTextBase> _battleText;
};

class BattleInfoNumber : public ProductOf<BattleInfoNumberCA, BattleInfoBase> {
public:
    void Init() override;
    void InitParams() override;
    void RecyclePrivate() override;
    void Destroy() override;

    void SetNumber(std::int64_t number) override;  // replaces the digits, which grow to the right
    void ClearNumber();

    const std::vector<ProductUse<BattleTextBase>>& digits() const { return _numList; }

private:
    std::int32_t GlyphOf(char digit) const;

    Ref<engine::Transform> _numArea, _tagArea;
    ProductUse<BattleTextBase> _tag;
    std::vector<ProductUse<BattleTextBase>> _numList;
};

// A running total, whose digits hop one after the other when it grows.
class BattleInfoComboNumber final : public ProductOf<BattleInfoComboNumberCA, BattleInfoNumber> {
public:
    void InitParams() override;
    void RecyclePrivate() override;
    void Update() override;

    void AddNum(std::int32_t num);  // also starts its time again
    void ChangeNumEffect();
    void StartDisappear();

    String comboId;  // its key in the manager; empty once it leaves

private:
    void LeaveManager();

    std::int64_t _number = 0;
    std::size_t _nextHop = 0;
    bool _isHopping = false;
};

}  // namespace rail::battle
