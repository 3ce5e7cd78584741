#pragma once

#include "base/object/ref.h"
#include "engine/scene/behaviour.h"

namespace rail {

// Keeps the desktop window's aspect ratio by adjusting its height to its width.
class WindowRatioAdjustComp final : public engine::Behaviour {
public:
    static inline Ref<WindowRatioAdjustComp> Instance;

    void Run() { _enabled = true; }
    void Stop() { _enabled = false; }
    bool IsRunning() const { return _enabled; }
    void SetRatio(float value);  // also stored for the next start
    float Ratio() const;         // width / height

protected:
    void Awake() override;

private:
    void Update() override;

    float _ratio = 0;  // 0 or less for the stored one
    bool _enabled = true;
};

// Forwards to the component. Does nothing on phones, which have none.
class WindowRatioAdjustHelper {
public:
    static WindowRatioAdjustComp* GetInstance();
    static void Run();
    static void Stop();
    static void SetRatio(float value);
};

}  // namespace rail
