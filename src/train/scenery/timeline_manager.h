#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "data/framework/manager_base.h"
#include "train/scenery/time_line.h"

namespace rail::engine {
class SkeletonAnimation;
}

namespace rail::train {

// Plays cut scenes for scripts. A timeline is named by the path of its template, with either kind of slash.
class TimelineManager : public ManagerBase {
public:
    static constexpr std::string_view busName = "TimelineManager";

    void InitParams() override;
    void Clear() override;

    // Starts it from the beginning. `callback` runs when it ends or is removed, or if there is no such template.
    void AddTimeLine(std::int32_t id, std::string_view path, engine::Vector3 pos, TimeLine::Callback callback);
    void RemoveTimeLine(std::string_view path);  // keeps it loaded
    void CompleteRemoveTimeLine(std::string_view path);
    void ClearRes();  // removes all; their callbacks run in the next step
    void SetTimeLineTimeCallback(std::string_view timeLinePath, float time, TimeLine::Callback callback);
    void AddTimelineSpeed(std::string_view path, float sp);  // sets it; throws for an unknown timeline
    void SetRenderSettings(TimeLine& timeline);              // shows its sky and fog
    void RestoreRenderSettings(std::string_view timelinePath);
    void Update();

    RenderSettingsData GetRenderSettingsData(const TimeLine& timeline) const { return timeline.Look(); }
    TimeLine* GetTimeLineByPath(std::string_view path) const;  // null unless it is loaded

    // The characters of a running timeline (timeline_actors.cpp). `path` is separated by '/', `characterGoPath` by '.'.
    void ReplaceActor(std::string_view timeLinePath, std::string_view path, std::string_view actor);
    void ReplaceAllActors(std::string_view timeLinePath, const std::vector<String>& path,
                          const std::vector<String>& actor);
    void ReplaceConductor(std::string_view timeLinePath, std::string_view characterGoPath,
                          std::string_view skeletonDataPath);
    void ChangeSkeletonSkin(std::string_view path, std::string_view characterGoPath, std::string_view skinJson,
                            bool takeOn);
    void ChangeSkeletonAttachment(std::string_view path, std::string_view characterGoPath,
                                  std::string_view attachmentsJson, bool takeOn);
    void RefreshSkin(std::string_view timeLinePath, std::string_view characterGoPath, std::string_view takeOnSkinJson,
                     std::string_view takeOffSkinJson);
    void InitSceneCharacterSkin(std::string_view timeLinePath, std::string_view characterGoPath,
                                std::string_view takeOnSkinJson);

private:
    Shared<TimeLine> Take(std::string_view path);
    static void CallNextStep(TimeLine::Callback callback);
    engine::GameObject* FindCharacter(std::string_view timeLinePath, std::string_view characterGoPath) const;
    engine::SkeletonAnimation* FindFigure(std::string_view timeLinePath, std::string_view characterGoPath) const;

    std::vector<Shared<TimeLine>> data;  // in load order
};

}  // namespace rail::train
