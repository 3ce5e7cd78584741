/*
 * Runs a single cut scene from loading to release, and layers its sky and fog over the scene's.
 * `Load` builds it, `Start` plays it, `Stop` hides it and calls what is still waiting, and
 * `Destroy` lets go of its object and assets. Each timeline saves the settings it replaced, and a
 * shared list keeps the order of these changes, so that timelines can end in any order. Callbacks
 * are moved out of the members before they run, because they may come back into the same timeline.
 */
#include "train/scenery/time_line.h"

#include <algorithm>
#include <utility>

#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "core/lua/lua_manager.h"
#include "core/util/class_extend.h"
#include "core/util/one_instance.h"
#include "engine/time/notify.h"
#include "resources/loading/held_assets.h"

namespace rail::train {

namespace {

// The timelines whose sky and fog are shown, in the order in which they began.
struct ShownLooks {
    // A timeline enters with its first `SetRenderSettings` and leaves in `RestoreRenderSettings`
    // or `Destroy`. Readers still check each reference and its saved settings.
    std::vector<Ref<TimeLine>> timelines;
};

}  // namespace

// `TimeLine::Destroy` clears `callback` beforehand, so this reports an object that was destroyed
// by something else.
void TimeLineLife::OnDestroy() { engine::Notify(callback); }

Shared<TimeLine> TimeLine::Load(std::int32_t id, const String& path) {
    const auto timeline = MakeShared<TimeLine>();
    timeline->Id = id;
    timeline->resPath = path;
    timeline->ReadLook();
    timeline->go = TrySpawn(path, *timeline);
    if (!timeline->go) return nullptr;
    timeline->playableDirector = timeline->go->GetComponent<engine::TimelinePlayer>();
    // `Destroy` gives back the spawned object and the assets held under this key before the
    // exception leaves.
    if (!timeline->playableDirector) {
        timeline->Destroy();
        throw ArgumentException(Format("the template \"{0}\" has no timeline player", path));
    }
    timeline->duration = timeline->playableDirector->Duration() - 0.1;  // ends while its last clips still show
    timeline->life = ClassExtend::AddComponentIfNoExist<TimeLineLife>(*timeline->go);
    return timeline;
}

void TimeLine::ReadLook() {
    const Shared<engine::LuaTable> record = CBus::Instance().Get<LuaManager>().GetCA(Id, "TimeLineFactory");
    // Without a record `_look` keeps its defaults, and the cut scene still loads.
    if (!record) return;
    _look = {.SkyboxMaterial = LoadAsset<engine::Material>(record->GetOr<String>("skybox", {}), *this),
             .IsChangeFog = record->GetOr("isChangeFog", false),
             .FogEnable = record->GetOr("isOpenFog", false),
             .StrFogColor = record->GetOr<String>("fogColorStr", {}),
             .StrFogMode = record->GetOr<String>("fogMode", {}),
             .Density = record->GetOr("density", 0.0f)};
}

// Needs a live `go` and player. The rewind lets a timeline that stayed loaded after `Stop` play
// from the beginning again.
void TimeLine::Start(Callback onEnd) {
    go->SetActive(true);
    playableDirector->time = 0;
    playableDirector->Play();
    callback = std::move(onEnd);
    isRunning = true;
    SetRenderSettings();
}

void TimeLine::Stop() {
    // The object may be gone already, when its destruction is what led here.
    if (go) go->SetActive(false);
    RestoreRenderSettings();
    // The look is restored above even if the timeline isn't running, since `SetRenderSettings` can
    // be called on its own. Clearing the flag before the callbacks makes a nested `Stop` return
    // here.
    if (!std::exchange(isRunning, false)) return;
    const std::function<void()> callAll = TakeCallbacks();  // first, because one may start this timeline again
    callAll();
}

std::function<void()> TimeLine::TakeCallbacks() {
    // The members are emptied now, not when the result is called. Cues run in the order they were
    // set, then the end callback: cues set for 3 and then 1 run as 3, 1, end.
    return [cues = std::exchange(timeCallback, {}), onEnd = std::exchange(callback, nullptr)] {
        for (const Cue& cue : cues) engine::Notify(cue.call);
        engine::Notify(onEnd);
    };
}

void TimeLine::Destroy() {
    isRunning = false;
    timeCallback.clear();
    callback = nullptr;
    // Otherwise the destruction below would report back by path, and could hit a newer timeline
    // loaded under the same path.
    if (life) life->callback = nullptr;
    _look = {};
    // Drops the saved settings without applying them. Call `Stop` first if the scene's look must
    // come back.
    PrevRenderSettingsData.reset();
    if (auto* shown = OneInstance<ShownLooks>::Find()) std::erase(shown->timelines, Ref(this));
    ReleaseAllAssets(*this);
    engine::GameObject::Destroy(std::exchange(go, nullptr).Get());
}

void TimeLine::SetTimeCallback(float time, Callback call) {
    // Times match only if exactly equal. A replaced cue keeps its place in the order.
    const auto found = std::ranges::find(timeCallback, time, &Cue::time);
    if (found == timeCallback.end()) {
        timeCallback.push_back({time, std::move(call)});
    } else {
        found->call = std::move(call);
    }
}

void TimeLine::UpdateTimeCallback() {
    if (!playableDirector) return;
    // Takes one cue per call, by order of setting rather than by time. With cues set for 2 and
    // then 1 and the player at 2.5, this call runs the cue for 2 and the next call the one for 1.
    const auto due =
        std::ranges::find_if(timeCallback, [&](const Cue& cue) { return cue.time < playableDirector->time; });
    if (due == timeCallback.end()) return;
    // Moved out and erased before the call, because the callback may change `timeCallback`.
    const Callback call = std::move(due->call);
    timeCallback.erase(due);
    engine::Notify(call);
}

void TimeLine::SetTimelineSpeed(float sp) {
    if (playableDirector && playableDirector->IsStarted()) playableDirector->speed = sp;
}

void TimeLine::SetRenderSettings() {
    // Saves just once; a second save would take this timeline's own look for the scene's.
    if (!PrevRenderSettingsData) {
        PrevRenderSettingsData = RenderSettingsUtil::GetCurrentRenderSettingsData();
        OneInstance<ShownLooks>::Get().timelines.emplace_back(*this);
    }
    RenderSettingsUtil::SetRenderSettings(_look);
}

// Say A starts over scene S and saves S, then B starts and saves A's look. If A ends first, the
// screen must keep B's look, so S is written into B's saved settings, and B's end brings back S.
// Sky and fog are passed on separately, since B may change just one of them.
void TimeLine::RestoreRenderSettings() {
    const std::optional<RenderSettingsData> before = std::exchange(PrevRenderSettingsData, std::nullopt);
    if (!before) return;
    // A timeline that began later has saved this one's look. It must restore what was there before both.
    ShownLooks* shown = OneInstance<ShownLooks>::Find();
    const auto findLater = [&](const auto& changes) -> RenderSettingsData* {
        if (shown == nullptr) return nullptr;
        const auto isMeant = [&](const Ref<TimeLine>& other) {
            return other && other->PrevRenderSettingsData && changes(other->_look);
        };
        // The search starts at this timeline's own entry, which can't match because its saved
        // settings were taken above. The entry must therefore stay listed until the end.
        const auto own = std::ranges::find(shown->timelines, Ref(this));
        const auto later = std::find_if(own, shown->timelines.end(), isMeant);
        return later == shown->timelines.end() ? nullptr : &*(*later)->PrevRenderSettingsData;
    };
    if (_look.SkyboxMaterial) {
        RenderSettingsData* later = findLater([](const auto& look) { return static_cast<bool>(look.SkyboxMaterial); });
        if (later == nullptr) {
            RenderSettingsUtil::SetSkybox(before->SkyboxMaterial);
        } else {
            later->SkyboxMaterial = before->SkyboxMaterial;
        }
    }
    if (_look.IsChangeFog) {
        RenderSettingsData* later = findLater([](const auto& look) { return look.IsChangeFog; });
        if (later == nullptr) {
            RenderSettingsUtil::SetFog(*before);
        } else {
            // The copy brings the fog over but would also overwrite the sky, which the step above
            // has already settled.
            const Shared<engine::Material> sky = later->SkyboxMaterial;
            *later = *before;
            later->SkyboxMaterial = sky;
        }
    }
    if (shown != nullptr) std::erase(shown->timelines, Ref(this));
}

void TimeLine::KeepLooksInFront() {
    const ShownLooks* shown = OneInstance<ShownLooks>::Find();
    if (shown == nullptr) return;
    // Rebuilds the chain from the oldest on. For a new scene look N with A and B running, A saves
    // N and shows its own look, then B saves A's and shows its own.
    for (const Ref<TimeLine>& timeline : shown->timelines) {
        if (!timeline || !timeline->PrevRenderSettingsData) continue;
        timeline->PrevRenderSettingsData = RenderSettingsUtil::GetCurrentRenderSettingsData();
        RenderSettingsUtil::SetRenderSettings(timeline->_look);
    }
}

// A looping timeline gives false, so the manager neither calls its cues nor ends it. A running one
// whose player is gone gives true, and `IsOver` then lets it be removed.
bool TimeLine::IsTimer() const {
    return isRunning && !(playableDirector && playableDirector->wrapMode == engine::TimelineWrap::Loop);
}

// For a player length of 5, `duration` is about 4.9: a time of 4.8 isn't over, 4.95 is.
bool TimeLine::IsOver() const {
    return !playableDirector || !playableDirector->IsStarted() || playableDirector->time > duration;
}

}  // namespace rail::train
