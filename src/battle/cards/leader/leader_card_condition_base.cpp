#include "battle/cards/leader/leader_card_condition_base.h"

#include <utility>

#include "battle/events.h"
#include "battle/flow/battle_control_manager.h"
#include "battle/flow/battle_peers.h"
#include "core/events/event_manager.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "core/settings/game_setting.h"
#include "records/leader_card_condition_base_ca.h"

namespace rail::battle {

void LeaderCardConditionBase::InitParams() {
    HOT_PATCH(LeaderCardConditionBase, InitParams);
    Product::InitParams();
    RequireBattle(ca());
    teamData = nullptr;
    isFinished = _isProgressing = false;
    _progress = 0;
    AddListener();
    Peers().events->AddListener(Events::LeaderAddProcessById, *this, &LeaderCardConditionBase::BuffAddProgress);
    if (CountsSeconds()) OEF::Instance().Add(*this, {"CountSecond", [this] { CountSecond(); }});
}

void LeaderCardConditionBase::RecyclePrivate() {
    HOT_PATCH(LeaderCardConditionBase, RecyclePrivate);
    Product::RecyclePrivate();
    RemoveListener();
    Peers().events->RemoveListener(Events::LeaderAddProcessById, *this, &LeaderCardConditionBase::BuffAddProgress);
}

void LeaderCardConditionBase::Start(std::function<void(bool)> finishCallBack) {
    HOT_PATCH(LeaderCardConditionBase, Start, finishCallBack);
    isFinished = false;
    _finishCallBack = std::move(finishCallBack);
    _isProgressing = true;
    _progress = 0;
    _startFrame = Peers().control->GetBattleFrame();
}

// A recycled condition is still called by a broadcast that was already under way.
void LeaderCardConditionBase::AddProgress(std::int32_t add) {
    HOT_PATCH(LeaderCardConditionBase, AddProgress, add);
    if (!_isProgressing || isRecycled) return;
    _progress += add;
    if (_progress >= ca().progressMax) Finish(true);
}

void LeaderCardConditionBase::SetProgress(std::int32_t progress) {
    HOT_PATCH(LeaderCardConditionBase, SetProgress, progress);
    if (!_isProgressing || isRecycled) return;
    _progress = progress;
    Finish(progress >= ca().progressMax);
}

void LeaderCardConditionBase::Finish(bool isFinish) {
    HOT_PATCH(LeaderCardConditionBase, Finish, isFinish);
    isFinished = isFinish;
    // A copy: the callback may start the next cycle, which replaces it.
    if (const std::function<void(bool)> callback = _finishCallBack) callback(isFinish);
    Peers().events->Broadcast(Events::LeaderChargeOver, isFinish);
}

void LeaderCardConditionBase::BuffAddProgress(std::int32_t leaderId, std::int32_t progress) {
    if (leaderId < 0 || leaderId == ca().id) AddProgress(progress);
}

// A counted second is one frame longer than a real one. The seconds of a ban are lost.
void LeaderCardConditionBase::CountSecond() {
    // In bullet time the frame advances several steps before the units do. Wait for them, as a playback does.
    if (Peers().control->IsStepSkipped()) return;
    const std::int32_t frame = Peers().control->GetBattleFrame();
    if (frame - _startFrame <= Peers().setting->fps) return;
    _startFrame = frame;
    AddProgress(1);
}

float LeaderCardConditionBase::GetProgressPercent() const {
    if (ca().progressMax == 0) return isFinished ? 1 : 0;
    return static_cast<float>(_progress) / static_cast<float>(ca().progressMax);
}

}  // namespace rail::battle
