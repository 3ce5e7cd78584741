#pragma once

#include <vector>

#include "train/events/streamed_event.h"
#include "train/journey/ctrl_base.h"

namespace rail::train {

// Paces work that is done once per `eventUpdateTime` of game time instead of in every step.
class EventPassTimer {
public:
    bool IsDue();  // true starts the next interval

private:
    double _currTime = 0;
};

// Loads the objects that the event controllers hand to it, updates them and unloads those that the camera has left.
// All this happens in one pass per interval, and only on the train map. It owns none of the objects.
class StreamCtrl final : public CtrlBase<InternalTrainManager> {
public:
    using CtrlBase::CtrlBase;
    void OnUpdate() override;
    void Dispose() override;

    void Push(StreamedEvent& obj);
    void PushIfSeen(StreamedEvent& obj);  // unless it is pushed or loaded already
    void Pop(StreamedEvent& obj);         // also postpones a pass that is due in this step

private:
    void RunPass();

    std::vector<Ref<StreamedEvent>> _loadingObjs, _loadedObjs;
    EventPassTimer _timer;
    bool _isPop = false;
};

}  // namespace rail::train
