/*
 * Keeps the loaded cut scenes in a list, finds them by path and drives them step by step.
 * `AddTimeLine` loads a template or reuses a loaded one and starts it; `Update` then calls due
 * cues and stops timelines that are over, which leaves them loaded for another run. Callbacks can
 * add or remove timelines, so methods hold a shared pointer or work on a copy while they run.
 */
#include "train/scenery/timeline_manager.h"

#include <algorithm>
#include <utility>

#include "base/text/format.h"
#include "base/text/path.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/log/log.h"
#include "engine/scene/transform.h"

namespace rail::train {

void TimelineManager::InitParams() {
    HOT_PATCH(TimelineManager, InitParams);
    // This link is what drives `Update`. Without it no cue would come due and no timeline would
    // end by itself.
    OEF::Instance().AddCantPauseLink(*this, {"TimelineManager.Update", [this] { Update(); }});
}

void TimelineManager::Clear() {
    HOT_PATCH(TimelineManager, Clear);
    // The list is emptied before anything is destroyed, so a lookup made meanwhile finds no
    // half-destroyed timeline. Waiting callbacks are dropped here, unlike in `ClearRes`.
    for (const Shared<TimeLine>& timeline : std::exchange(data, {})) timeline->Destroy();
    ManagerBase::Clear();
}

void TimelineManager::AddTimeLine(std::int32_t id, std::string_view path, engine::Vector3 pos,
                                  TimeLine::Callback callback) {
    HOT_PATCH(TimelineManager, AddTimeLine, id, path, pos, callback);
    Shared<TimeLine> timeline(GetTimeLineByPath(path));
    if (!timeline || !timeline->go) {
        // The entry has outlived its object. It is taken out first, so that the path stays unique
        // in `data`.
        if (timeline) Take(path)->Destroy();
        timeline = TimeLine::Load(id, WithSlashes(std::string(path)));
        if (!timeline) {
            engine::Log::Error(Format("the timeline \"{0}\" has no template", path));
            return CallNextStep(std::move(callback));
        }
        data.push_back(timeline);
        // Runs if something else destroys the object. It holds its own copy of the path and checks
        // `self`, since the manager may be gone by then.
        timeline->life->callback = [self = Ref(*this), own = timeline->resPath] {
            if (self) self->CompleteRemoveTimeLine(own);
        };
    }
    // Placed before `Start` activates it, so it never shows at its former position.
    timeline->go->GetTransform().SetLocalPosition(pos);
    timeline->Start(std::move(callback));
}

void TimelineManager::RemoveTimeLine(std::string_view path) {
    HOT_PATCH(TimelineManager, RemoveTimeLine, path);
    // The shared pointer keeps the timeline alive if a callback in `Stop` removes it from `data`.
    if (const Shared<TimeLine> timeline{GetTimeLineByPath(path)}) timeline->Stop();
}

void TimelineManager::CompleteRemoveTimeLine(std::string_view path) {
    HOT_PATCH(TimelineManager, CompleteRemoveTimeLine, path);
    // Taken out of the list before `Stop`: a callback that adds the same path again then loads a
    // new timeline instead of reusing the one destroyed next.
    if (const Shared<TimeLine> timeline = Take(path)) {
        timeline->Stop();
        timeline->Destroy();
    }
}

void TimelineManager::ClearRes() {
    HOT_PATCH(TimelineManager, ClearRes);
    for (const Shared<TimeLine>& timeline : std::exchange(data, {})) {
        // Must come before `Destroy`, which would discard the callbacks.
        if (timeline->isRunning) CallNextStep(timeline->TakeCallbacks());
        timeline->Destroy();
    }
}

// Whoever waits for a timeline that can't play goes on. Not at once, since scripts don't expect an answer before
// `AddTimeLine` returns, or while the scene changes.
void TimelineManager::CallNextStep(TimeLine::Callback callback) {
    if (callback) OEF::Instance().DelayCanPauseCall(0, std::move(callback));
}

void TimelineManager::SetTimeLineTimeCallback(std::string_view timeLinePath, float time, TimeLine::Callback callback) {
    HOT_PATCH(TimelineManager, SetTimeLineTimeCallback, timeLinePath, time, callback);
    // A cue for a timeline that isn't loaded is dropped without a word, whereas `AddTimelineSpeed`
    // throws.
    if (TimeLine* timeline = GetTimeLineByPath(timeLinePath)) timeline->SetTimeCallback(time, std::move(callback));
}

void TimelineManager::AddTimelineSpeed(std::string_view path, float sp) {
    HOT_PATCH(TimelineManager, AddTimelineSpeed, path, sp);
    TimeLine* timeline = GetTimeLineByPath(path);
    if (timeline == nullptr) throw MissingKeyException(Format("the timeline \"{0}\" isn't loaded", path));
    timeline->SetTimelineSpeed(sp);
}

void TimelineManager::SetRenderSettings(TimeLine& timeline) {
    HOT_PATCH(TimelineManager, SetRenderSettings, timeline);
    timeline.SetRenderSettings();
}

void TimelineManager::RestoreRenderSettings(std::string_view timelinePath) {
    HOT_PATCH(TimelineManager, RestoreRenderSettings, timelinePath);
    if (TimeLine* timeline = GetTimeLineByPath(timelinePath)) timeline->RestoreRenderSettings();
}

void TimelineManager::Update() {
    HOT_PATCH(TimelineManager, Update);
    // Saves the copy below while nothing is playing towards an end.
    if (std::ranges::none_of(data, [](const auto& timeline) { return timeline->IsTimer(); })) return;
    for (const Shared<TimeLine>& timeline : std::vector(data)) {  // a copy: callbacks add and remove timelines
        if (timeline->IsTimer()) timeline->UpdateTimeCallback();
        // Asks `IsTimer` again because the cue just called may have stopped this timeline. Cues
        // still left when it is over are called by `Stop`.
        if (timeline->IsTimer() && timeline->IsOver()) RemoveTimeLine(timeline->resPath);
    }
}

TimeLine* TimelineManager::GetTimeLineByPath(std::string_view path) const {
    // `resPath` is stored in the same form, so "a\b" and "a/b" find the same timeline.
    const std::string wanted = WithSlashes(std::string(path));
    const auto found = std::ranges::find_if(data, [&](const auto& timeline) { return timeline->resPath == wanted; });
    return found == data.end() ? nullptr : found->Get();
}

Shared<TimeLine> TimelineManager::Take(std::string_view path) {
    const Shared<TimeLine> timeline(GetTimeLineByPath(path));
    // For an unknown path the pointer is null and nothing is erased, since `AddTimeLine` stores no
    // null entries.
    std::erase(data, timeline);
    return timeline;
}

}  // namespace rail::train
