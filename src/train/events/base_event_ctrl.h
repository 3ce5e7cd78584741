#pragma once

#include <cstdint>

#include "train/events/train_base_event.h"
#include "train/journey/ctrl_base.h"

namespace rail::train {

class EventCtrl;
class InnerTrainCtrl;
class StreamedEvent;

// The controller of one kind of route event. It owns the objects that it produces.
class BaseEventCtrl : public CtrlBase<EventCtrl> {
protected:
    BaseEventCtrl(EventCtrl& owner, std::string_view goName);

    // Returns null for a record of another kind, and throws for an unknown id.
    template <class T>
    T* Produce(std::int32_t id) const {
        TrainBaseEvent* object = ProduceAny(id);
        T* wanted = dynamic_cast<T*>(object);
        if (wanted == nullptr && object != nullptr) object->Destroy();
        return wanted;
    }
    static bool HasRecord(std::int32_t id);
    void DestroyStreamed(StreamedEvent* object) const;  // may be null
    InnerTrainCtrl& PlayersTrain() const;

    InternalTrainManager& Journey;

private:
    TrainBaseEvent* ProduceAny(std::int32_t id) const;
};

}  // namespace rail::train
