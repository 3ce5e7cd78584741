#pragma once

#include <cstdint>

#include "base/object/ref.h"
#include "battle/units/unit_enums.h"
#include "data/framework/product.h"
#include "engine/math/color.h"
#include "engine/math/vector.h"
#include "records/enum_cards.h"

namespace rail {
class EffectCA;
}

namespace rail::engine {
class GameObject;
class Transform;
}  // namespace rail::engine

namespace rail::battle {

class Unit;

// The base of all visual effects; the kinds are in view/effects. A caller produces one, gives it an owner and a facing,
// places it, and calls `Excute`. It recycles itself when it is over, at times within `Excute`, so keep it as a
// `ProductUse`. No effect changes the battle, and a battle that shows nothing produces none.
//
// Its container stands on the ground and carries the facing; the view inside it carries height, rotation and scale.
// The record's offsets, scale and rotation are applied on top of what the caller sets.
class EffectBase : public ProductOf<EffectCA> {
public:
    void Init() override;
    void InitParams() override;
    void RecyclePrivate() override;
    void Destroy() override;

    virtual void SetOwner(Unit* owner);
    virtual void SetDirection(Direction facing);
    virtual void SetLocalPosition(float x, float y, float z);
    void SetPosition(float x, float y, float z);  // in world space
    void Centre();                                // in front of the camera
    virtual void SetScale(float x, float y, float z);
    void SetRotation(float degrees);
    void SetParent(engine::Transform* parent);  // keeps its local placement
    void SetActive(bool isActive);
    // These count from the next placement on.
    void SetOffsetX(float metres) { _use.offset.x = metres; }
    void SetOffsetY(float metres) { _use.offset.y = metres; }
    void SetOffsetZ(float metres) { _use.offset.z = metres; }
    void AddOffsetX(float metres) { _use.offset.x += metres; }
    void AddOffsetY(float metres) { _use.offset.y += metres; }
    void AddOffsetZ(float metres) { _use.offset.z += metres; }

    void SetDelayFrame(std::int32_t iDelayFrame);  // before `Excute`; it then starts in update `iDelayFrame` + 1
    virtual void Excute();                         // starts it, unless its record's throttle recycles it
    void OnEnd() { _use.isEnd = true; }            // it is recycled in its next update

    // Each of these means something to a few kinds only.
    virtual void SetTotalFrame(std::int32_t /*totalFrame*/) {}  // skeletons and particles
    virtual void SetScaleTween(std::int32_t /*startFrame*/, std::int32_t /*endFrame*/, float /*startScale*/,
                               float /*endScale*/) {}
    virtual void SetColor(engine::Color /*color*/) {}                   // skeletons and area signs
    virtual void SetOrder(std::int32_t /*order*/) {}                    // area signs
    virtual void ChangeByCardColor(Enum_Cards::Color /*cardColor*/) {}  // the selection ring
    virtual void EndAsTrail() { Recycle(); }                            // its bullet is gone; particles stay a while
    virtual void BulletTime(float /*speedFactor*/) {}
    virtual void PlayParticle() {}
    virtual void PauseParticle() {}
    virtual void UnpauseParticle() {}

    bool isEnd() const { return _use.isEnd; }
    bool isExcute() const { return _use.isExcute; }
    Unit* GetOwner() const;
    // Whether the effect is placed higher by the vertical offset of its owner's action.
    bool isCountStateY() const;
    // Fade-outs and freezes redraw their owner's view, so they must end when it is replaced.
    virtual bool DrawsOwnerView() const { return false; }
    virtual bool CoversScreen() const { return false; }  // wherever it is placed
    // Both are null once they were destroyed together with their parent. The effect's next use creates new ones.
    engine::GameObject* container() const;
    engine::GameObject* view() const;

    Direction direction = Direction::right;
    bool isCantPauseByEffectPause = false;  // it is updated once per fixed step, also during a pause

protected:
    struct Use {
        engine::Vector3 offset, scaleFactor;  // the record's, with their random parts
        float rotationOffset = 0;
        engine::Vector3 position, scale;  // the last that were set; `scale` with its factor
        float rotation = 0;

        std::int32_t delayFrame = 0;
        bool isDelay = false;
        bool isExcute = false;
        bool isEnd = false;
    };

    virtual void ExcutePrivate() {}
    virtual void UpdatePrivate();            // once started, in every step; this one follows the owner
    virtual void UpdateUIEffectPrivate() {}  // in every fixed step, also before the start and during a pause

    // `base` plus a random part of `span`. It takes nothing from the battle's random streams.
    static float AddRandom(double base, double span);
    void PlaceObjects(float x, float height, float z);
    void TurnView(float degrees);
    void HangUnderCamera();
    engine::Vector3 WorldPoint() const;  // of the container, at the view's height

    Use _use;

private:
    void Update();
    void UpdateUIEffect();
    void Step();
    bool PassesThrottle();
    void MoveUnderCanvas();
    engine::Vector2 AnchorOffset() const;

    Ref<engine::GameObject> _container;
    Ref<engine::GameObject> _view;
    Ref<Unit> _owner;
};

// From the 0 to 255 of tables.
constexpr engine::Color ColorOfBytes(std::int32_t r, std::int32_t g, std::int32_t b, std::int32_t a = 255) {
    const auto part = [](std::int32_t value) { return static_cast<float>(value) / 255; };
    return {part(r), part(g), part(b), part(a)};
}

// Shakes a unit's view sideways when it is hit.
class RoleShake : public EffectBase {
public:
    virtual void SetParams(std::int32_t /*halfPeriod*/, float strength) { xPerFrame = strength; }

    float xPerFrame = 0;  // its strength
    float xOffSet = 0;    // how far the view is displaced now
};

// Returns null for an id below 1 and in a battle that shows nothing; also, with a line in the log, for an unknown id.
EffectBase* CreateEffect(std::int32_t id);

}  // namespace rail::battle
