#include "home/characters/states.h"

#include "engine/time/clock.h"
#include "home/camera/home_camera.h"
#include "home/characters/home_character.h"
#include "home/rooms/home_manager.h"

namespace rail::home {

// A character in the player's hand is drawn over the others.
constexpr std::int32_t standingQueue = 3000, heldQueue = 3001;

void EmptyState::Do(const Value&) { master.animePart().Play(master.ca().dorm_walk); }

void LeaveState::Do(const Value&) { master.animePart().Play(master.ca().dorm_walk); }

void WaitState::Enter(const Value&) { master.animePart().Play("dorm_default"); }

void IdleState::Enter(const Value&) {
    master.animePart().Play(master.ca().dorm_stand);
    recoverAiStartTime = engine::Clock::Get().Time();
}

void IdleState::Update() {
    if (!master.FollowsTap()) return;
    if (engine::Clock::Get().Time() - recoverAiStartTime < recoverAiTime) return;
    master.inClickNav = false;
    master.ResetAIPart();
}

Value EmojState::Request(const String& animation, float holdTime) {
    return MakeShared<ValueList>(std::vector<Value>{animation, holdTime});
}

void EmojState::Do(const Value& param) {
    isEnd = true;  // a bad request must not trap the character
    const Collection* request = param.GetCollection();
    if (request == nullptr || request->Count() != 2) {
        throw ArgumentException("an emote needs a list of an animation and a time, not " + Describe(param));
    }
    const auto animation = Convert<String>::Unbox(request->At(0));
    still = Convert<float>::Unbox(request->At(1));
    isEnd = still == untilLeft;
    if (still != once) return master.animePart().Play(animation);
    master.animePart().PlayOnce(animation, [this] { AnimeOver(); });
}

void EmojState::Update() {
    if (still >= 0 && (still -= engine::Clock::Get().fixedDeltaTime) < 0) AnimeOver();
}

// Its animation may outlast the state, if the next one plays none.
void EmojState::AnimeOver() {
    isEnd = true;
    if (IsCur()) master.stateMachine().GotoState(enCharacterStates::idle);
}

// The trees of others may not take it out of the player's hand.
bool PickState::CanLeave(const CharacterState& nextState) const {
    return nextState.staType == enCharacterStates::normal || nextState.staType == enCharacterStates::idle;
}

void PickState::Enter(const Value& param) {
    master.animePart().Play(master.ca().catchWalk);
    Do(param);
}

void PickState::Do(const Value&) {
    HomeCharacter* partner = master.targetCharacter.Get();
    if (partner != nullptr && !partner->isRecycled && partner->aiPart().curTree.IsNullOrEmpty()) {
        partner->aiPart().RePlay(true);
    }
    master.TempOldTile = master.curTile();
    master.groupPart().BreakUpGroup();  // it would go on moving the character, or wait for it
    master.workPart().WorkOver();
    master.tagPart().Delete(uninterruptibleTag);
    master.aiPart().Pause();
    master.aiPart().SafeStop();
    master.animePart().SetRenderQueue(heldQueue);
    master.animePart().SetLocalPosition(engine::Vector3::up);

    HomeManager& home = master.Home();
    home.drag.LastCharacterPos = master.tranPart().GetWorldPos();
    home.drag.LastMousePositionY = 0;
    if (home.cam) home.drag.LastCharacterScreenPos = home.cam->Lens().WorldToScreenPoint(home.drag.LastCharacterPos);
    home.drag.SetMoveCharacter(&master);
}

void PickState::Leave() {
    master.animePart().SetRenderQueue(standingQueue);
    master.animePart().ResetModelPosition();
}

// Without a tree of its own for this, the character goes back to its usual one, which may begin with a pause.
void NormalState::Do(const Value&) {
    const bool hasOwnTree = !master.ca().catchTree.IsNullOrEmpty();
    master.aiPart().nextTree = hasOwnTree ? master.ca().catchTree : master.DefaultTree();
    if (!hasOwnTree) master.animePart().Play(master.ca().dorm_stand);
}

}  // namespace rail::home
