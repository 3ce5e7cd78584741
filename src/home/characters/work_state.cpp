/*
 * Keeps a character at work on a piece of furniture, from taking its place to giving it up.
 * Enter() moves the character and passes on to Do(), which holds the furniture and starts the
 * animations; their callbacks set flags, and Update() then shifts or resets the model. CanLeave()
 * tells when the work may end. Leave() without a callback ends it at once, while the other one
 * first plays the closing animations, and _isClosing keeps Do() and CanLeave() out meanwhile.
 */
#include <utility>

#include "engine/time/clock.h"
#include "home/characters/character_supervisor.h"
#include "home/characters/home_character.h"
#include "home/furniture/home_furniture.h"

namespace rail::home {

bool WorkState::CanLeave(const CharacterState&) const {
    if (_isClosing) return false;
    // WasSet() tells furniture that has gone from furniture that was never held.
    if (_furniture.WasSet() && (!_furniture || _furniture->isRecycled)) return true;  // it has been put away
    // Or moved. An order waits for the scripts to move the character too.
    if (posVo && _furniture && !master.workPart().HasOrder() && !master.UsePositionAt(*_furniture)) return true;
    // With a passengerSitNum of 4, nobody may get up while 4 or fewer sit; from 5 on the times
    // below decide.
    if (_seatCounter && _seatCounter->curPassengerSitNum <= _seatCounter->passengerSitNum) return false;
    const WorkPart& work = master.workPart();
    const double now = engine::Clock::Get().Time();
    // An order's own time goes before workTime: started at 100 with an opTime of 30, it lets the
    // character leave after 130. A negative opTime has no end, and 0 falls through to workTime.
    if (work.opStartTime > 0 && work.opTime > 0) return now - work.opStartTime > work.opTime;
    if (work.opTime < 0) return false;
    return now - startTime >= work.workTime && !work.workPause;
}

void WorkState::Enter(const Value& param) {
    const auto* piece = dynamic_cast<HomeFurniture*>(param.GetObject());
    if (piece == nullptr) return;
    // Set before the position is looked up, so CanLeave() has a start to count from even if there
    // is no place to work.
    startTime = engine::Clock::Get().Time();
    posVo = master.UsePositionAt(*piece);
    if (!posVo) return;
    master.tranPart().SetWorldPos(master.curTile()->centerPosition);  // it may have been stopped between two coaches
    FitCollider();
    Do(param);
}

void WorkState::Do(const Value& param) {
    if (_isClosing) return;
    Hold(dynamic_cast<HomeFurniture*>(param.GetObject()));
    // Enter() has already set the position; it is looked up here when Do() is called without it.
    if (!posVo && _furniture) posVo = master.UsePositionAt(*_furniture);
    if (!posVo) return;
    master.flipPart().SetFlip(!posVo->horizontalFlip);
    StartAnimations();
}

// With only one opening animation the figure keeps that one's last pose, and is not shifted.
void WorkState::StartAnimations() {
    AnimePart& figure = master.animePart();
    // Without opening animations the work animation starts at once. Otherwise the first opening
    // one leads to the second and that to the work animation, and the shift is requested when the
    // second starts.
    if (!figure.CheckHasBeforeAnim(_furniture.Get())) {
        nextFrameDo = true;
        return figure.Play(posVo->actionName);
    }
    figure.PlayOnce(posVo->actionBeforeName1, [this, &figure, position = posVo] {
        // The state may have been left while the animation played, and then it must not go on.
        if (!IsCur() || !figure.ContainsAnimationName(position->actionBeforeName2)) return;
        nextFrameDo = true;
        figure.PlayOnce(position->actionBeforeName2, [&figure, position] { figure.Play(position->actionName); });
    });
}

void WorkState::Update() {
    // Taking the flag and clearing it in one step applies each requested shift once.
    if (std::exchange(nextFrameDo, false) && posVo) master.animePart().SetLocalPosition(WorkOffset(*posVo));
    if (std::exchange(nextFrameAfterDo, false)) master.animePart().ResetModelPosition();
    // A pause moves the start along, so the full workTime runs again afterwards: with 30 to work
    // and a pause after 20, another 30 follow it.
    if (master.workPart().workPause) startTime = engine::Clock::Get().Time();
}

void WorkState::Leave() {
    if (_isClosing) master.tagPart().Delete(uninterruptibleTag);  // which the end of the animations would have done
    StandUp();
    Vacate();
}

void WorkState::Leave(std::function<void()> callBack) {
    StandUp();
    // Every path below ends here, so the callback is called even without closing animations.
    // Vacate() is skipped if another state has taken over, because it would reset that state's
    // model.
    const auto finish = [this, callBack = std::move(callBack)] {
        if (IsCur()) Vacate();
        if (callBack) callBack();
    };
    if (!posVo) return finish();
    _isClosing = true;
    AnimePart& figure = master.animePart();
    figure.PlayOnce(posVo->actionAfterName1, [this, &figure, position = posVo, finish] {
        if (!IsCur() || !figure.ContainsAnimationName(position->actionAfterName2)) return finish();
        nextFrameAfterDo = true;
        figure.PlayOnce(position->actionAfterName2, finish);
    });
}

void WorkState::OnDestroy() {
    if (_furniture) _furniture->RemoveUser(master);
    Reset();
}

// Changes the furniture without restarting the animations or the time. If the new piece has no
// position for the character, the old one stays.
void WorkState::TakeOver(HomeFurniture& piece) {
    Hold(&piece);
    const HomeFurnitureOpPosVO* position = master.UsePositionAt(piece);
    if (position == nullptr) return;
    posVo = position;
    FitCollider();
}

HomeFurniture* WorkState::homeFurniture() const { return _furniture.Get(); }

void WorkState::Hold(HomeFurniture* piece) {
    _isClosing = false;
    // The old seat is given up before a new one is counted, so holding the same seat again leaves
    // the count as it was: 3, 2, 3.
    LeaveSeat();
    _furniture = piece;
    if (piece == nullptr || !CharacterSupervisor::IsSeat(*piece)) return;
    _seatCounter = CharacterSupervisor::Find();
    if (_seatCounter) ++_seatCounter->curPassengerSitNum;
}

void WorkState::LeaveSeat() {
    // Emptying _seatCounter first lets Hold() and StandUp() both call this while the seat is
    // counted down once.
    if (const Ref<CharacterSupervisor> counter = std::exchange(_seatCounter, nullptr)) --counter->curPassengerSitNum;
}

void WorkState::FitCollider() const {
    // Callers make sure that posVo is set.
    if (!posVo->changeBoxCollider) return;
    master.ChangeBoxColiider(static_cast<float>(posVo->boxCenterX), static_cast<float>(posVo->boxCenterY),
                             static_cast<float>(posVo->boxCenterZ), static_cast<float>(posVo->boxSizeX),
                             static_cast<float>(posVo->boxSizeY));
}

void WorkState::StandUp() {
    LeaveSeat();
    master.workPart().lastWork = _furniture;
    master.ResetBoxCollider();
}

void WorkState::Vacate() {
    OnDestroy();
    // A shift still waiting must not move the model after it has been put back.
    nextFrameDo = nextFrameAfterDo = false;
    master.animePart().ResetModelPosition();
}

}  // namespace rail::home
