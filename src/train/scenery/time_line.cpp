#include "train/scenery/time_line.h"

#include <algorithm>
#include <utility>

#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "core/lua/lua_manager.h"
#include "core/util/class_extend.h"
#include "engine/time/notify.h"
#include "resources/loading/held_assets.h"

namespace rail::train {

void TimeLineLife::OnDestroy() { engine::Notify(callback); }

Shared<TimeLine> TimeLine::Load(std::int32_t id, const String& path) {
    const auto timeline = MakeShared<TimeLine>();
    timeline->Id = id;
    timeline->resPath = path;
    timeline->ReadLook();
    timeline->go = TrySpawn(path, *timeline);
    if (!timeline->go) return nullptr;
    timeline->playableDirector = timeline->go->GetComponent<engine::TimelinePlayer>();
    if (!timeline->playableDirector) {
        timeline->Destroy();
        throw ArgumentException(Format("the template \"{0}\" has no timeline player", path));
    }
    timeline->duration = timeline->playableDirector->Duration() - 0.1;  // ends while its last clips still show
    timeline->life = ClassExtend::AddComponentIfNoExist<TimeLineLife>(*timeline->go);
    return timeline;
}

void TimeLine::ReadLook() {
    const Shared<engine::LuaTable> record = CBus::Instance().Get<LuaManager>("LuaManager").GetCA(Id, "TimeLineFactory");
    if (!record) return;
    _look = {.SkyboxMaterial = LoadAsset<engine::Material>(record->GetOr<String>("skybox", {}), *this),
             .IsChangeFog = record->GetOr("isChangeFog", false),
             .FogEnable = record->GetOr("isOpenFog", false),
             .StrFogColor = record->GetOr<String>("fogColorStr", {}),
             .StrFogMode = record->GetOr<String>("fogMode", {}),
             .Density = record->GetOr("density", 0.0f)};
}

void TimeLine::Start(Callback onEnd) {
    go->SetActive(true);
    playableDirector->time = 0;
    playableDirector->Play();
    callback = std::move(onEnd);
    isRunning = true;
    SetRenderSettings();
}

void TimeLine::Stop() {
    if (go) go->SetActive(false);
    RestoreRenderSettings();
    if (!std::exchange(isRunning, false)) return;
    // Taken out first: a callback may start this timeline again.
    const Callback onEnd = std::exchange(callback, nullptr);
    for (const Cue& cue : std::exchange(timeCallback, {})) engine::Notify(cue.call);
    engine::Notify(onEnd);
}

void TimeLine::Destroy() {
    isRunning = false;
    timeCallback.clear();
    callback = nullptr;
    if (life) life->callback = nullptr;
    _look = {};
    PrevRenderSettingsData.reset();
    ReleaseAllAssets(*this);
    engine::GameObject::Destroy(std::exchange(go, nullptr).Get());
}

void TimeLine::SetTimeCallback(float time, Callback call) {
    const auto found = std::ranges::find(timeCallback, time, &Cue::time);
    if (found == timeCallback.end()) {
        timeCallback.push_back({time, std::move(call)});
    } else {
        found->call = std::move(call);
    }
}

void TimeLine::UpdateTimeCallback() {
    if (!playableDirector) return;
    const auto due =
        std::ranges::find_if(timeCallback, [&](const Cue& cue) { return cue.time < playableDirector->time; });
    if (due == timeCallback.end()) return;
    const Callback call = std::move(due->call);
    timeCallback.erase(due);
    engine::Notify(call);
}

void TimeLine::SetTimelineSpeed(float sp) {
    if (playableDirector && playableDirector->IsStarted()) playableDirector->speed = sp;
}

void TimeLine::SetRenderSettings() {
    if (!PrevRenderSettingsData) PrevRenderSettingsData = RenderSettingsUtil::GetCurrentRenderSettingsData();
    RenderSettingsUtil::SetRenderSettings(_look);
}

void TimeLine::RestoreRenderSettings() {
    const std::optional<RenderSettingsData> before = std::exchange(PrevRenderSettingsData, std::nullopt);
    if (!before) return;
    if (_look.SkyboxMaterial) RenderSettingsUtil::SetSkybox(before->SkyboxMaterial);
    if (_look.IsChangeFog) RenderSettingsUtil::SetFog(*before);
}

bool TimeLine::IsTimer() const {
    return isRunning && !(playableDirector && playableDirector->wrapMode == engine::TimelineWrap::Loop);
}

bool TimeLine::IsOver() const {
    return !playableDirector || !playableDirector->IsStarted() || playableDirector->time > duration;
}

}  // namespace rail::train
