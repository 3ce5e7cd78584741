/*
 * Builds the home train from skin ids, lines its coaches up along the local x axis of a root, and
 * slides that root for arrivals and departures. `trains` holds the coaches in reverse, with
 * `Index` 0 at the back, so loops that need train order run backwards. Another scene may borrow
 * the train: `trainTran` is then its root, `recordParent` keeps the home root, and Update pauses
 * the slide until ResetParent. Loading or clearing a train ends a running slide.
 */
#include "train/bodies/home_train_manager.h"

#include <algorithm>
#include <utility>

#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_manager.h"
#include "data/framework/factory_base.h"
#include "engine/scene/layers.h"
#include "engine/time/clock.h"

namespace rail::train {

void HomeTrainManager::InitParams() {
    HOT_PATCH(HomeTrainManager, InitParams);
    OEF::Instance().Add(*this, {"HomeTrainManager.Update", [this] { Update(); }});
}

void HomeTrainManager::Clear() {
    HOT_PATCH(HomeTrainManager, Clear);
    ManagerBase::Clear();
    // Emptied before ClearTrain, so that the end callback of a running slide is dropped and not
    // reported.
    _slide = {};
    // Must precede the reset of the two fields below, because EndSlide uses them to find the root
    // it puts back.
    ClearTrain();
    trainTran = nullptr;
    isOtherUse = false;
}

void HomeTrainManager::Start() {
    HOT_PATCH(HomeTrainManager, Start);
    recordParent = trainTran;
    trainTran->SetLocalPosition({});
}

void HomeTrainManager::LoadTrains(const std::vector<std::int32_t>& skinIds, float height, bool isAutoAddCollider) {
    HOT_PATCH(HomeTrainManager, LoadTrains, skinIds, height, isAutoAddCollider);
    trainHeight = height;
    ClearTrain();
    FactoryBase& skins = *_cbus->GetFactory("HomeCoachSkinFactory");
    for (std::size_t i = skinIds.size(); i-- > 0;) {
        const Ref<HomeCoachSkin> coach = skins.Produce<HomeCoachSkin>(skinIds[i]);
        // Set before InitView, which fetches the weapons by this index and loads none while it is
        // -1.
        coach->Index = static_cast<std::int32_t>(i);
        // Listed before the model loads, so that ClearTrain can recycle the coach even if InitView
        // throws.
        trains.push_back(coach);
        coach->InitView({.loadWeapon = true, .isAutoAddCollider = isAutoAddCollider});
        coach->SetRightDir();
        coach->SetLayer(engine::Layers::Find("BGTrain"));
    }
    const auto& lua = _cbus->Get<LuaManager>();
    std::int32_t rooms = 0;
    for (const Ref<HomeCoachSkin>& coach : std::vector(trains.rbegin(), trains.rend())) {
        // Counts in train order and skips stop carriages: of three coaches with a stop carriage in
        // the middle, the outer two get 0 and 1.
        if (!lua.IsStopCarriage(coach->ca().id)) coach->InnerIndex = rooms++;
    }
    ResetCoachPos();
}

void HomeTrainManager::ReloadTrains() {
    HOT_PATCH(HomeTrainManager, ReloadTrains);
    EachCoach([](HomeCoachSkin& coach) {
        coach.ReloadView();
        // The reloaded model has neither orientation nor place, so both are set anew, here and by
        // ResetCoachPos.
        coach.SetRightDir();
    });
    ResetCoachPos();
}

void HomeTrainManager::ClearTrain() {
    HOT_PATCH(HomeTrainManager, ClearTrain);
    EachCoach(&HomeCoachSkin::Recycle);
    trains.clear();
    EndSlide();
}

// Also puts the root back, or the next train would stand where the slide was cut short.
void HomeTrainManager::EndSlide() {
    // The exchange stands first so that the flag is cleared even when a slide is running. The root
    // is also away from its origin when a slide has ended and Update hasn't yet put it back.
    const bool isAway = std::exchange(nextFrameDo, false) || _slide.maxSpeed != 0;
    // Slides move only the home root. While the train is borrowed, that is `recordParent`, and the
    // borrower's root must stay put.
    const Ref<engine::Transform>& root = isOtherUse ? recordParent : trainTran;
    if (isAway && root) root->SetLocalPosition({});
    ReportEnd(std::exchange(_slide, {}));
}

// In the next step: the script may ask for another train or slide.
void HomeTrainManager::ReportEnd(Slide cutShort) {
    if (cutShort.onEnd) OEF::Instance().DelayCall(0, std::move(cutShort.onEnd));
}

void HomeTrainManager::ResetCoachPos() {
    HOT_PATCH(HomeTrainManager, ResetCoachPos);
    float x = 0;
    for (const Ref<HomeCoachSkin>& coach : std::vector(trains.rbegin(), trains.rend())) {
        // Coach 0 stands at 0, and each later one is shifted by the left distance of its neighbour
        // plus its own right distance. With 6 and 4 on two coaches, the second stands at -10 and
        // trainLeftX becomes -16.
        if (coach != trains.back()) x -= coach->RightConnectX;
        coach->SetPosition({x, trainHeight, 0});
        x -= coach->leftConnectX;
    }
    trainLeftX = x;
    trainRightX = trains.empty() ? 0 : static_cast<float>(trains.front()->ca().skinSize) * 0.5f;
}

void HomeTrainManager::SetTarget(engine::GameObject* target) {
    HOT_PATCH(HomeTrainManager, SetTarget, target);
    EachCoach([&](HomeCoachSkin& coach) { coach.SetTarget(target); });
}

void HomeTrainManager::AllTrainBreakDown() {
    HOT_PATCH(HomeTrainManager, AllTrainBreakDown);
    EachCoach(&HomeCoachSkin::BreakDown);
}

void HomeTrainManager::AllTrainRevert() {
    HOT_PATCH(HomeTrainManager, AllTrainRevert);
    EachCoach(&HomeCoachSkin::Revert);
}

void HomeTrainManager::AllTrainShowLight(bool isShow) {
    HOT_PATCH(HomeTrainManager, AllTrainShowLight, isShow);
    EachCoach([&](HomeCoachSkin& coach) { coach.ShowLight(isShow); });
}

void HomeTrainManager::EnabledCoachSkinClick(bool enabled) {
    HOT_PATCH(HomeTrainManager, EnabledCoachSkinClick, enabled);
    EachCoach([&](HomeCoachSkin& coach) { coach.EnabledClick(enabled); });
}

void HomeTrainManager::SetTrainParent(engine::Transform& tran) {
    HOT_PATCH(HomeTrainManager, SetTrainParent, tran);
    if (trainTran == &tran) return;
    // Only the first borrower records the home root; if a second takes over directly, ResetParent
    // still leads home.
    if (!std::exchange(isOtherUse, true)) recordParent = trainTran;
    MoveUnder(&tran);
}

void HomeTrainManager::ResetParent() {
    HOT_PATCH(HomeTrainManager, ResetParent);
    if (std::exchange(isOtherUse, false)) MoveUnder(recordParent.Get());
}

void HomeTrainManager::MoveUnder(engine::Transform* root) {
    trainTran = root;
    EachCoach([&](HomeCoachSkin& coach) {
        if (!coach.view) return;
        // Changing the parent may alter the local scale, so it is carried over by hand.
        const engine::Vector3 scale = coach.view->GetTransform().LocalScale();
        coach.SetParent(root);
        coach.view->GetTransform().SetLocalScale(scale);
    });
    ResetCoachPos();
}

void HomeTrainManager::MoveTrain(float maxSpeed, float addSpeed, float moveTime, float delayTime,
                                 std::function<void()> moveStartCallBack, std::function<void()> moveEndCallBack) {
    HOT_PATCH(HomeTrainManager, MoveTrain, maxSpeed, addSpeed, moveTime, delayTime, moveStartCallBack, moveEndCallBack);
    // A slide that is replaced still reports its end, one step later, so its caller isn't left
    // waiting.
    ReportEnd(_slide);
    // The current speed carries over, so a slide replaced midway goes on without a jolt. Both
    // times count from this call: a delay of 1 and a moveTime of 3 leave 2 for the movement.
    _slide = {.speed = _slide.speed,
              .acceleration = addSpeed,
              .maxSpeed = maxSpeed,
              .startTime = delayTime,
              .endTime = moveTime,
              .onStart = std::move(moveStartCallBack),
              .onEnd = std::move(moveEndCallBack)};
}

void HomeTrainManager::Update() {
    HOT_PATCH(HomeTrainManager, Update);
    if (isOtherUse || !trainTran) return;
    // Puts the root back one update after a slide ended, and before a slide started by the end
    // callback makes its first move.
    if (std::exchange(nextFrameDo, false)) trainTran->SetLocalPosition({});
    // A maximum speed of 0 means that there is no slide.
    if (_slide.maxSpeed == 0) return;
    _slide.time += engine::Clock::Get().DeltaTime();
    if (_slide.time < _slide.startTime) return;

    // Taken out of the slide as it is called, so it runs once.
    if (const auto onStart = std::exchange(_slide.onStart, nullptr)) onStart();
    // Speed is distance per update and isn't scaled by the frame time: an acceleration of 0.1 and
    // a maximum of 0.25 give steps of 0.1, 0.2 and 0.25.
    _slide.speed = std::min(_slide.speed + _slide.acceleration, _slide.maxSpeed);
    trainTran->SetLocalPosition(trainTran->LocalPosition() + engine::Vector3::right * _slide.speed);
    if (_slide.time < _slide.endTime) return;

    nextFrameDo = true;
    // The slide is emptied before the call; done afterwards, that would wipe out a slide the
    // callback had just set up.
    if (const auto onEnd = std::exchange(_slide, {}).onEnd) onEnd();  // may start the next slide
}

// Reads the coach with the highest `Index` and takes it for the whole train. 0 means no coaches,
// or no dirt limit matched.
std::int32_t HomeTrainManager::GetCoachSkinState() const { return trains.empty() ? 0 : trains.front()->state; }

HomeCoachSkin* HomeTrainManager::GetTrainByIndex(std::int32_t index) const {
    // Searches by `Index`, since positions in `trains` run the other way.
    const auto found = std::ranges::find_if(trains, [&](const auto& coach) { return coach && coach->Index == index; });
    return found == trains.end() ? nullptr : found->Get();
}

void HomeTrainManager::EachCoach(const std::function<void(HomeCoachSkin&)>& visit) const {
    for (const Ref<HomeCoachSkin>& coach : std::vector(trains)) {  // a copy: scripts may load another train meanwhile
        if (coach) visit(*coach);
    }
}

}  // namespace rail::train
