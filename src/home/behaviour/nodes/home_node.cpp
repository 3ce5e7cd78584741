/*
 * Gives the nodes that act on the home their shared checks and walking steps. The Need functions
 * turn a missing input into an exception that names it, so their callers can work with references.
 * Walking is spread over many calls: each one starts the walk or carries it on, and the node calls
 * again until it has arrived. A failed walk must be cleared before the next step, which GoToPlace
 * does itself and StepTowards leaves to its caller.
 */
#include "home/behaviour/nodes/home_node.h"

#include <algorithm>

#include "base/error/exception.h"
#include "base/text/format.h"
#include "engine/time/clock.h"
#include "records/furniture_tag_fvo.h"

namespace rail::home::ai {

// Without a variable name, "character" gives "it lacks its character". With one, the text quotes
// the variable, so the log shows which slot of the tree was empty.
void ThrowMissingInput(std::string_view what, std::string_view variable) {
    throw NullReferenceException(variable.empty() ? Format("it lacks its {0}", what)
                                                  : Format("its {0} \"{1}\" is empty", what, variable));
}

HomeCharacter& NeedOwner(const Node& node) {
    HomeCharacter* owner = node.GetOwner<HomeCharacter>();
    if (owner == nullptr || owner->isRecycled) ThrowMissingInput("character");
    return *owner;
}

TileVO& NeedTile(const HomeCharacter& character) {
    if (character.curTile() == nullptr) ThrowMissingInput("character's tile");
    return *character.curTile();
}

RoomVO& NeedRoom(const HomeCharacter& character) { return character.Home().RoomAt(NeedTile(character).roomIdx); }

bool HasSkinTag(const HomeFurniture& piece, int tagId) {
    return std::ranges::any_of(piece.skinCA().tagList, [&](const FurnitureTagFVO& tag) { return tag.id.id == tagId; });
}

double GameTime() { return engine::Clock::Get().Time(); }

void GoIdle(HomeCharacter& character) { character.stateMachine().GotoState(enCharacterStates::idle); }

void Emote(HomeCharacter& character, const String& animation, float holdTime) {
    character.stateMachine().GotoState(enCharacterStates::emoj, EmojState::Request(animation, holdTime));
}

// Idle stands in for whatever comes next: a state that can be left for idle counts as one that can
// be left.
bool MayLeaveState(HomeCharacter& character) {
    const StateMachine& states = character.stateMachine();
    return states.curState().CanLeave(states.GetState(enCharacterStates::idle));
}

bool IsBetweenEmotes(HomeCharacter& character) {
    const StateMachine& states = character.stateMachine();
    return states.IsIn(enCharacterStates::idle) || (states.IsIn(enCharacterStates::emoj) && MayLeaveState(character));
}

void KeepWalking(HomeCharacter& character, TileVO& tile) {
    MovePart& walk = character.movePart();
    if (walk.IsMoving()) {
        walk.MovePos();
    } else {
        // Only a standing character is handed the tile. One that is already walking keeps its
        // earlier goal, even if a different tile is passed.
        walk.MovePos(&tile);
    }
}

bool StepTowards(HomeCharacter& character, TileVO& tile) {
    MovePart& walk = character.movePart();
    const bool hasArrived = character.curTile() == &tile;
    if (hasArrived && walk.IsMoving()) walk.Stop();
    if (!hasArrived) KeepWalking(character, tile);
    return hasArrived;
}

bool AbandonFailedWalk(HomeCharacter& character) {
    if (!character.movePart().IsError()) return false;
    character.movePart().Stop();
    character.stateMachine().ForceIdle();
    return true;
}

enNodeState GoToPlace(HomeCharacter& character, HomeFurniture& piece, TileVO& wished) {
    MovePart& walk = character.movePart();
    if (AbandonFailedWalk(character)) {
        character.workPart().WorkOver();
        return enNodeState::failure;
    }
    if (walk.IsMoving()) {
        walk.MovePos();
        return enNodeState::running;
    }
    // Reached only while the character stands, so also after a walk has ended. Success then
    // requires ShareOut to name the tile it stands on; any other tile starts a further walk.
    TileVO* place = piece.ShareOut(character, wished);
    if (place == nullptr) return enNodeState::failure;
    if (character.curTile() == place) return enNodeState::success;
    // A character that was already in place has returned above, so only one that still has to walk
    // is set to work here.
    character.workPart().SetWork(&piece);
    walk.MovePos(place);
    return enNodeState::running;
}

}  // namespace rail::home::ai
