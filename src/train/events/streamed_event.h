#pragma once

#include <cstdint>

#include "train/events/train_base_event.h"

namespace rail::train {

enum class ObjState : std::int32_t { ReadyLoad, Loaded, UnLoad };

// A route event that the player taps. Its holder always exists; `StreamCtrl` loads the model while the camera is near.
class StreamedEvent : public TrainBaseEvent {
public:
    void Init() override;
    void LoadRes() override;  // logs a failure
    void UnLoadRes() override;
    virtual void OnUpdate() = 0;  // once for each pass of the stream controller
    virtual void OnClickDown(const Value& obj) = 0;

    // Both are false between the two ranges, so that an object at the edge doesn't load and unload in turn.
    bool IsInCamera() const;
    bool IsOutCamera() const;
    engine::Transform* UI() const { return _instance ? _ui.Get() : nullptr; }  // the model's floating label
    void ShowUI(bool isShown) const;

    std::int32_t Index = 0;
    train::ObjState ObjState = train::ObjState::UnLoad;

protected:
    void LoadAndConnect();

private:
    virtual void LoadModel() = 0;

    Ref<engine::Transform> _ui;
};

}  // namespace rail::train
