#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "battle/flow/point_sn.h"
#include "data/framework/product.h"

namespace rail {
class StateEffectFVO;
class StateEventFVO;
class StateSoundFVO;
class UnitSpineFrameFVO;
class UnitStateCA;
class UnitStateTransitionCA;
}  // namespace rail

namespace rail::battle {

class FrameEventBase;
class Unit;
class UnitAction;

// A stretch of an action: one animation, and the events, effects and sounds at its frames. It belongs to one action
// object for life; `InitParams` runs each time the action enters it.
class UnitState : public ProductOf<UnitStateCA> {
public:
    void Init() override;
    void InitParams() override;
    void Destroy() override;
    bool IsPart() const override { return true; }

    void SetAction(UnitAction* owningAction) { action = owningAction; }
    void HandleSnapShot(bool isCrit);  // prepares the lists for a new use of the action
    void SetIsSkill(bool isSkill) { _isSkill = isSkill; }
    void ClearFrameEventList();

    // These run all that is due up to the frame, including what a faster playback has skipped.
    void ExcuteFrameEvent(std::int32_t currentFrame);
    void ExcuteSound(std::int32_t currentFrame);
    void ExcuteEffect(std::int32_t currentFrame);
    void ExcuteFrameEventByIndex(std::int32_t index);
    void ExcuteAllFrameEvent(std::int32_t currentFrame);  // at the state's end: those that haven't fired yet
    void SetOffsetSN(std::int32_t curFrame);              // remembers where the view's root bone is

    Unit* owner() const;  // the action's
    virtual std::int32_t GetActionLevel() const;
    virtual bool CheckActionId(std::int32_t actionId) const;  // whether it plays after that action
    std::int32_t GetTotalFrame() const;
    bool IsFinish(std::int32_t currentFrame) const { return GetTotalFrame() < currentFrame; }
    std::int64_t GetSpeedSN(std::int32_t currentFrame) const;
    std::int64_t GetOffsetYSN(std::int32_t currentFrame) const;
    PointSN GetOffsetSN(std::int32_t frame) const;

    // How far the animation's root bone has moved the unit. Both axes share one cached frame number, so the axis that
    // is asked second for a frame returns its previous value. Recorded battles depend on that.
    std::int64_t GetZeroXOffset(std::int32_t curFrame);
    std::int64_t GetZeroYOffset(std::int32_t curFrame);
    PointSN PeekZeroOffset(std::int32_t curFrame) const;  // both axes, bypassing the cache

    UnitAction* action = nullptr;
    bool bPlayAni = false;  // set on entering; the view clears it when it starts the animation

private:
    // An entry of one of the record's lists; each timeline is sorted by trigger frame.
    template <class Entry>
    struct Cue {
        const Entry* entry = nullptr;
        bool isCritOnly = false;
        bool isEnabled = false;  // in this use
    };
    struct StateEventVO : Cue<StateEventFVO> {
        FrameEventBase* frameEvent = nullptr;  // made when first needed, then kept for all uses
        std::int32_t excuteTimes = 0;
    };
    struct Pass {
        std::size_t nextEvent = 0;
        std::size_t nextSound = 0;
        std::size_t nextEffect = 0;
        std::int32_t offsetFrame = 0;
        std::int64_t offsetX_SN = 0;
        std::int64_t offsetY_SN = 0;
    };

    void Fire(const StateEventVO& event);
    std::int64_t KeyFrameValue(std::int32_t frame, std::int64_t UnitSpineFrameFVO::*axis) const;

    std::vector<StateEventVO> _events;
    std::vector<Cue<StateEffectFVO>> _effects;
    std::vector<Cue<StateSoundFVO>> _sounds;
    Pass _pass;
    bool _isSkill = false;
    std::unordered_map<std::int32_t, PointSN> _zeroBonePos;
};

// A state that only plays after certain actions, such as getting up after a fall.
class UnitStateTransition : public ProductOf<UnitStateTransitionCA, UnitState> {
public:
    std::int32_t GetActionLevel() const override;
    bool CheckActionId(std::int32_t actionId) const override;
};

}  // namespace rail::battle
