/*
 * Drives what a character does with furniture and carries, and keeps its group and its named
 * numbers. An ordered use enters through `SetOpData`. `OnUpdate` then brings the character to the
 * tile, puts it into the work state and asks the supervisor to stop once that state may be left.
 * While `opTile` is set, the character's own tree is held back, so an order has to end through
 * `EndUse`. Things in the hands are placed anew from the hand bones at each update.
 */
#include "home/characters/activity_parts.h"

#include <utility>

#include "engine/scene/layers.h"
#include "home/characters/character_supervisor.h"
#include "home/characters/home_character.h"
#include "home/furniture/home_furniture.h"
#include "home/rooms/home_manager.h"
#include "home/rooms/render_layer.h"
#include "resources/loading/held_assets.h"

namespace rail::home {

using engine::GameObject;
using engine::Transform;
using engine::Vector3;

constexpr bool leftHand = true, rightHand = false;  // for `isLeft`

// Reading a missing name must not create an entry, since `IsHaveTag` goes by the mere presence of
// a key.
static std::int32_t NumberOrZero(const std::map<String, std::int32_t>& numbers, const String& name) {
    const auto found = numbers.find(name);
    return found != numbers.end() ? found->second : 0;
}

// A recycled piece counts as an empty hand, so a new one can take its place without the old
// reference being cleared first.
static bool IsFull(const Ref<HomeFurniture>& hand) { return hand && !hand->isRecycled; }

void WorkPart::OnUpdate() {
    // Without an order, only a changed goal tile releases the piece here.
    if (!opTile.WasSet() && HasLeftForElsewhere()) SetWork(nullptr);
    if (!opTile.WasSet() || !curWork.WasSet()) return;
    // Both references were set, so a false test now means that the tile or the piece has ceased to
    // exist. Nothing is left to walk to, and the order is cancelled.
    if (!opTile || !curWork || curWork->isRecycled) {
        if (CharacterSupervisor* supervisor = CharacterSupervisor::Find()) supervisor->CancelOp(master);
        return;
    }
    StateMachine& states = master.stateMachine();
    if (!master.IsWorking() && opTile == master.curTile()) {
        // The walk may end off centre. The figure is placed on the middle of the tile before the
        // work state begins.
        master.tranPart().SetWorldPos(opTile->centerPosition);
        states.GotoState(enCharacterStates::work, curWork);
    } else if (!master.IsWorking() && !states.moveState.IsUnderWay() && states.curState().CanLeave(states.moveState)) {
        GoToOpTile();  // a chat or a script has interrupted its walk
    }
    // The state holds no piece if this one was moved while the character was on its way. The order still ends on time.
    const HomeFurniture* inUse = states.workState.homeFurniture();
    if (!master.IsWorking() || (inUse != nullptr && curWork != inUse)) return;
    // The work state decides when the use may end. Until it would give way to idle, the order runs
    // on and this is asked again at the next update.
    if (!states.workState.CanLeave(states.GetState(enCharacterStates::idle))) return;
    if (CharacterSupervisor* supervisor = CharacterSupervisor::Find()) supervisor->StopOp(&master);
}

// The same piece is added again, because leaving the work state takes the character off its list.
void WorkPart::SetWork(HomeFurniture* newWork) {
    if (curWork && curWork != newWork) curWork->RemoveUser(master);
    // A recycled character must not be entered as a user, or the piece would keep counting
    // somebody who is gone.
    curWork = master.isRecycled ? nullptr : newWork;
    if (curWork) curWork->AddUser(master);
}

// Setting one duration clears the other. After `SetOpTime(30)`, `SetWorkTime(10)` leaves
// `workTime` at 10 and `opTime` at 0.
void WorkPart::SetWorkTime(float time) {
    workTime = time;
    opTime = 0;
}

void WorkPart::SetLastWork(HomeFurniture* furniture) { lastWork = furniture; }

void WorkPart::WorkOver() {
    // Must be read before `EndUse`, which clears `opTile`. The tree can resume only afterwards,
    // because `CanUpdateAI` refuses while there is an order.
    const bool wasOrdered = opTile.WasSet();
    EndUse();
    workTime = 0;
    if (wasOrdered) master.ResumeTree();
}

// A null piece gives an empty id and releases the piece held before. `OnUpdate` then has nothing
// to start, but a tile that was passed still counts as an order.
void WorkPart::SetOpData(HomeFurniture* newWork, double startTime, float duringTime, TileVO* tile, std::int32_t index) {
    opUfId = newWork != nullptr ? newWork->ufid : String();
    opStartTime = startTime;
    opTile = tile;
    opIndex = index;
    SetOpTime(duringTime);
    SetWork(newWork);
}

void WorkPart::SetOpTime(float time) {
    opTime = time;
    workTime = 0;
}

// Unlike `WorkOver`, this doesn't resume the tree and leaves `workTime` alone.
void WorkPart::ResetOpData() {
    EndUse();
    opIndex = -1;
}

// Needs a living `opTile`, which `OnUpdate` has tested by then. The earlier walk is stopped in
// both cases, so that it can't lead the character away from the tile again.
void WorkPart::GoToOpTile() {
    const bool walks = master.StandsInView() && master.CanReach(*opTile);
    master.movePart().Stop();
    if (walks) {
        master.movePart().MovePos(opTile.Get());
    } else {
        master.SetCurTile(opTile.Get());
    }
}

// It was called away before it sat down, so the place is free again. Crew stays with its reception.
bool WorkPart::HasLeftForElsewhere() const {
    if (!curWork || master.IsCrew() || master.IsWorking()) return false;
    // Asks about the goal and not the current tile, so a character still on its way to the piece
    // keeps its place.
    return !curWork->IsUsedFrom(master.GoalTile());
}

void WorkPart::EndUse() {
    SetWork(nullptr);
    opTile = nullptr;
    opStartTime = opTime = 0;
}

void PickPart::OnUpdate() {
    constexpr float depth = 0.0001f;  // the left hand's load is drawn behind the figure, the right hand's in front
    if (leftPick && leftPick->container) Carry(leftPick->GetTran(), leftHand, depth);
    if (rightPick && rightPick->container) Carry(rightPick->GetTran(), rightHand, -depth);
    // Both loads get the positive depth, so they lie behind the figure in either hand. Their
    // rotation is left to others.
    if (leftPickTF) leftPickTF->SetPosition(HandPlace(leftHand, depth));
    if (rightPickTF) rightPickTF->SetPosition(HandPlace(rightHand, depth));

    const AnimePart& figure = master.animePart();
    const bool facesRight = figure.localScale.x > 0;
    // The dish moves only while `followBone` is set, whereas the drink follows the hand at every
    // update.
    if (foodObj && followBone) {
        HoldOrder(foodObj->GetTransform());
        foodObj->GetTransform().SetRotation(figure.GetBoneRot(facesRight));
    }
    if (dirnkObj) {
        HoldOrder(dirnkObj->GetTransform());
        // A mirrored figure turns the other way: a bone at 30 degrees gives -30 when it faces
        // left.
        dirnkObj->GetTransform().SetEulerAngles(figure.GetBoneEuler(leftHand) *
                                                Vector3{1, 1, facesRight ? 1.0f : -1.0f});
    }
}

Vector3 PickPart::HandPlace(bool isLeft, float depth) const {
    const Vector3 hand = master.animePart().GetBonePos(isLeft);
    // Only x and y come from the bone. Depth is counted from the view, so that the offset alone
    // decides what is in front.
    return {hand.x, hand.y, master.view->GetTransform().Position().z + depth};
}

void PickPart::Carry(Transform& thing, bool isLeft, float depth) const {
    const float side = master.view->GetTransform().LocalScale().x > 0 ? 1 : -1;
    thing.SetPosition(HandPlace(isLeft, depth));
    thing.SetEulerAngles(master.animePart().GetBoneEuler(isLeft) * Vector3{1, 1, side});
}

void PickPart::HoldOrder(Transform& order) const {
    order.SetPosition(master.animePart().GetBonePos(leftHand));
    // `GetBonePos` knows nothing of the figure's mirroring, so it is made up for here, around the
    // view's origin. Facing left, a local x of 0.3 becomes -0.3.
    if (!(master.animePart().localScale.x > 0)) order.SetLocalPosition(order.LocalPosition() * Vector3{-1, 1, 1});
}

// Furniture goes back to the room, while the dish and drink were spawned for this character and
// are destroyed.
void PickPart::OnDestroy() {
    PutDown(leftPick);
    PutDown(rightPick);
    leftPickTF = rightPickTF = nullptr;
    ReleaseOrderDrink();
    ReleaseOrderFood();
}

// Gives the piece back to the room. Otherwise it would hang in the air, and be missing from the room's list.
void PickPart::PutDown(Ref<HomeFurniture>& hand) {
    // The hand is emptied first, so it is free whichever way the method returns.
    const Ref<HomeFurniture> piece = std::exchange(hand, nullptr);
    const TileVO* tile = master.curTile();
    if (!piece || piece->isRecycled || tile == nullptr) return;
    RoomVO& room = tile->owner->owner->owner;
    const bool isBack = !piece->ufid.IsNullOrEmpty() && room.Manager().GetFurnitureByUfid(piece->ufid) != nullptr;
    if (isBack) return piece->Recycle();  // a layout that was loaded meanwhile has it too
    if (room.model) room.PutDown(*piece, *tile);
}

bool PickPart::SetPick(HomeFurniture& furniture) {
    // With the left hand full, the right one is chosen, and it may be full as well.
    Ref<HomeFurniture>& hand = IsFull(leftPick) ? rightPick : leftPick;
    if (IsFull(hand)) return false;
    hand = furniture;
    return true;
}

std::vector<HomeFurniture*> PickPart::Furniture() const {
    std::vector<HomeFurniture*> carried;
    for (const Ref<HomeFurniture>* hand : {&leftPick, &rightPick}) {
        if (IsFull(*hand)) carried.push_back(hand->Get());
    }
    return carried;
}

void PickPart::SetOrderFood(const String& path) {
    if (path.IsNullOrEmpty() || path == orderFoodPath) return;
    // Releasing comes before the new values are set, because it resets both the path and the walk
    // animation. It also clears `followBone`, so a replaced dish has to be told again to follow.
    if (foodObj) ReleaseOrderFood();
    foodObj = SpawnOrder(path);
    // Recorded only after the spawn. If that throws, the same path isn't taken for present and can
    // be tried again.
    orderFoodPath = path;
    afterTakeOrderWalkAnim = "dorm_walk_canpan";
}

void PickPart::SetOrderDrink(const String& path) {
    if (path.IsNullOrEmpty()) return;
    // The same path spawns a new drink, unlike with food.
    ReleaseOrderDrink();
    dirnkObj = SpawnOrder(path);
    orderDrinkPath = path;
}

GameObject& PickPart::SpawnOrder(const String& path) const {
    GameObject& order = Spawn(path, master, &master.view->GetTransform());
    SetLayerOfTree(order, engine::Layers::Find("Store"));
    // Starts at the view's origin. A dish that doesn't follow the hand stays there.
    order.GetTransform().SetLocalPosition({});
    order.GetTransform().SetLocalRotation({});
    return order;
}

void PickPart::ReleaseOrderFood() {
    // Cleared only along with a real dish, so a request to follow that was made before the first
    // dish arrives isn't lost.
    if (foodObj) followBone = false;
    GameObject::Destroy(std::exchange(foodObj, nullptr).Get());
    orderFoodPath = nullptr;
    afterTakeOrderWalkAnim = "dorm_walk";
}

void PickPart::ReleaseOrderDrink() {
    GameObject::Destroy(std::exchange(dirnkObj, nullptr).Get());
    orderDrinkPath = nullptr;
}

void GroupPart::OnDestroy() {
    GiveUpGroup();
    // `LeaveGroup` keeps the reference, so it is dropped here.
    group = nullptr;
}

// The temporary keeps the new group alive until `JoinGroup` has stored a reference of its own.
void GroupPart::MakeGroup() { JoinGroup(*MakeShared<HomeGroup>()); }

void GroupPart::JoinGroup(HomeGroup& grd) {
    // A leader that moves to another group breaks up its old one; a plain member just leaves.
    GiveUpGroup();
    group = Shared<HomeGroup>(&grd);
    grd.Join(master);
}

void GroupPart::LeaveGroup() {
    if (group) group->Leave(master);
}

// Without its leader's tree the others would wait for good.
void GroupPart::GiveUpGroup() { CheckIsLeader() ? BreakUpGroup() : LeaveGroup(); }

void GroupPart::BreakUpGroup() {
    // The part forgets the group before it breaks up, and `former` keeps the group alive until the
    // call returns.
    if (const Shared<HomeGroup> former = std::exchange(group, nullptr)) former->BreakUp();
}

std::int32_t FlagPart::GetFlag(const String& flag) const { return NumberOrZero(_flags, flag); }

void TagPart::Delete(const String& key) {
    // Adding a 0 for a missing key would make `IsHaveTag` true.
    if (IsHaveTag(key)) Add(key, 0);
}

// A deleted tag and a missing one both give 0; `IsHaveTag` tells them apart.
std::int32_t TagPart::Find(const String& key) const { return NumberOrZero(tagsDic, key); }

}  // namespace rail::home
