#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

#include "engine/animation/timeline_player.h"
#include "engine/scene/game_object.h"
#include "resources/scenes/render_settings_util.h"

namespace rail::train {

// Reports the destruction of a timeline's object.
class TimeLineLife final : public engine::Behaviour {
public:
    std::function<void()> callback;

protected:
    void OnDestroy() override;
};

// A loaded cut scene, which is also the key for its assets. While it runs, its sky and fog replace the scene's.
class TimeLine final : public Object {
public:
    using Callback = std::function<void()>;

    // Returns null if there is no such template, and throws if it has no timeline player.
    static Shared<TimeLine> Load(std::int32_t id, const String& path);

    void Start(Callback onEnd);
    void Stop();     // hides it and calls all callbacks that are left
    void Destroy();  // calls none
    // Removes all callbacks that are left. The result calls them.
    std::function<void()> TakeCallbacks();

    void SetTimeCallback(float time, Callback call);  // replaces one for the same time
    void UpdateTimeCallback();                        // calls the first one that is due
    void SetTimelineSpeed(float sp);

    // `Start` and `Stop` call these. However often the look is set, one restore brings back the scene's own.
    void SetRenderSettings();
    void RestoreRenderSettings();
    // Call after a change of the scene's own look. It shows once the running timelines have ended.
    static void KeepLooksInFront();

    const RenderSettingsData& Look() const { return _look; }
    bool IsTimer() const;  // whether it is running and will end by itself
    bool IsOver() const;

    std::int32_t Id = 0;  // in the scripts' "TimeLineFactory"
    String resPath;
    Ref<engine::GameObject> go;
    Ref<engine::TimelinePlayer> playableDirector;
    Ref<TimeLineLife> life;
    bool isRunning = false;

private:
    struct Cue {
        float time;
        Callback call;
    };

    void ReadLook();

    RenderSettingsData _look;
    std::optional<RenderSettingsData> PrevRenderSettingsData;  // set while its look is shown
    double duration = 0;
    std::vector<Cue> timeCallback;  // in the order they were set
    Callback callback;
};

}  // namespace rail::train
