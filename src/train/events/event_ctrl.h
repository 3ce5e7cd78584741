#pragma once

#include "train/events/box_ctrl.h"
#include "train/events/click_level_ctrls.h"
#include "train/events/level_ctrl.h"
#include "train/events/needle_event_ctrl.h"

namespace rail::train {

// Everything that stands along the route and acts on the journey, with one controller for each kind.
class EventCtrl final : public CtrlBase<InternalTrainManager> {
public:
    explicit EventCtrl(InternalTrainManager& journey);
    void OnUpdate() override;
    void Dispose() override;
    void ClearRouteEvents();  // of the segments; the others belong to the map
    // An event here is yet to be settled, so the journey neither leaves its segment nor arrives.
    bool HoldsSegment() const {
        return LevelCtrl.IsTrainHeld() || LevelCtrl.IsAtEvent() || NeedleEventCtrl.IsAtEvent();
    }
    OpenEvent* NextStop();  // the event or stop point that the train comes to first; null if there is none
    void Arrive();          // the train is at `NextStop`
    void Leave();           // it goes on, perhaps without an answer

    // What scripts answer to an event.
    void LevelEventFinish() { LevelCtrl.EventFinish(); }
    void LevelEventNotFinish() { LevelCtrl.EventNotFinish(); }
    void LevelEventMaybeFinish() { LevelCtrl.EventMaybeFinish(); }
    void NeedleEventFinish() { NeedleEventCtrl.EventFinish(); }
    void DeleteBoxByIndex(int index) { BoxCtrl.DeleteBoxByIndex(index); }
    void MaskAllEvent(bool isMask) { IsMaskEvent = isMask; }

    train::BoxCtrl BoxCtrl{*this};
    train::LevelCtrl LevelCtrl{*this};
    train::ResidentClickLevelCtrl ResidentClickLevelCtrl{*this};
    train::PolluteClickEventCtrl PolluteClickEventCtrl{*this};
    train::DungeonClickEventCtrl DungeonClickEventCtrl{*this};
    train::NeedleEventCtrl NeedleEventCtrl{*this};
    bool IsMaskEvent = false;  // taps are ignored; everything else goes on

private:
    void ReportNext();
    void Report(const OpenEvent& open) const;
};

}  // namespace rail::train
