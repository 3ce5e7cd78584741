/*
 * Builds, splits and measures stacks of furniture. A stack has no object of its own: each piece's
 * furGroup lists the other members but not itself, and PosZ is its level, counted from 0 at the
 * bottom. A join or a split therefore has to update the lists on both sides, then the levels, and
 * then let SettleStack turn levels into heights. Joins and departures through SetPileUpLayer end
 * with an event, from which the click buttons rebuild their ids.
 */
#include <algorithm>
#include <utility>

#include "core/bus/cbus.h"
#include "core/events/event_manager.h"
#include "core/hotpatch/hot_patch.h"
#include "core/lua/lua_manager.h"
#include "home/furniture/home_furniture.h"
#include "home/rooms/home_manager.h"
#include "records/pile_up_furniture.h"

namespace rail::home {

namespace {

FurnitureList SortedByLevel(FurnitureList pieces) {
    std::ranges::stable_sort(pieces, {}, [](const Ref<HomeFurniture>& piece) { return piece->PosZ; });
    return pieces;
}

// Searches the other members only, so falling back to the piece covers the case where it holds the
// level itself, and also the case where nobody does.
HomeFurniture& StackMemberAt(HomeFurniture& piece, std::int32_t level) {
    const auto found = std::ranges::find(piece.furGroup, level, [](const auto& member) { return member->PosZ; });
    return found == piece.furGroup.end() ? piece : **found;
}

void AnnounceStackChange() { CBus::Instance().Get<EventManager>().Broadcast(Events::FurnitureFurGroupChange); }

}  // namespace

FurnitureList HomeFurniture::WholeStack() {
    FurnitureList stack{this};
    stack.insert(stack.end(), furGroup.begin(), furGroup.end());
    return stack;
}

bool HomeFurniture::IsStackedWith(const HomeFurniture& other) const {
    return &other == this || std::find(furGroup.begin(), furGroup.end(), &other) != furGroup.end();
}

std::int32_t HomeFurniture::GetMaxPileUpLayer() const {
    std::int32_t most = ca().maxPileUpCount;
    for (const Ref<HomeFurniture>& member : furGroup) most = std::max(most, member->ca().maxPileUpCount);
    return most;
}

// Levels start at 0, so the top of three layers is level 2.
HomeFurniture& HomeFurniture::GetHighestFurniture() { return StackMemberAt(*this, GetCurFurPileUpLayer() - 1); }
HomeFurniture& HomeFurniture::GetLowestFurniture() { return StackMemberAt(*this, 0); }

bool HomeFurniture::MayStandOn(const HomeFurniture& support) const {
    return std::ranges::any_of(ca().pileUpList,
                               [&](const PileUpFurniture& allowed) { return allowed.id.id == support.ca().id; });
}

bool HomeFurniture::CanPileUp(HomeFurniture& target) {
    HOT_PATCH(HomeFurniture, CanPileUp, target);
    // Both stacks count in full: two layers put on two need a limit of at least 4, and a limit of
    // 3 refuses them.
    if (target.GetMaxPileUpLayer() < GetCurFurPileUpLayer() + target.GetCurFurPileUpLayer()) return false;
    // Only the two pieces that would touch are compared, the bottom of this stack and the top of
    // the target's.
    return GetLowestFurniture().MayStandOn(target.GetHighestFurniture());
}

void HomeFurniture::SetPileUpLayer(HomeFurniture* target, bool withoutChangePosZ) {
    HOT_PATCH(HomeFurniture, SetPileUpLayer, target, withoutChangePosZ);
    if (target == nullptr) {
        LeaveStack();
        // Must follow LeaveStack, which compares the others with this piece's old level.
        PosZ = 0;
        ShowBase();
        return AnnounceStackChange();
    }
    if (IsStackedWith(*target) || target->isRecycled) return;

    RoomVO& room = target->Room();
    // Both lists are taken before any furGroup changes. Read later, they would already contain
    // pieces from the other side.
    const FurnitureList upper = WholeStack(), lower = target->WholeStack();
    // If the target's top is at level 1, this is 2, and moving pieces at levels 0 and 1 end at 2
    // and 3. With withoutChangePosZ the levels are taken to be right already.
    const std::int32_t levelsBelow = withoutChangePosZ ? 0 : target->GetHighestFurniture().PosZ + 1;
    for (const Ref<HomeFurniture>& piece : upper) {
        if (piece->_room == &room) {
            piece->LoadBuild(target->PosX, target->PosY, room.index, &room);
        } else {
            room.MoveFurniture(*piece, {target->PosX, target->PosY}, false);
        }
    }
    for (const Ref<HomeFurniture>& piece : upper) {
        piece->PosZ += levelsBelow;
        piece->furGroup.insert(piece->furGroup.end(), lower.begin(), lower.end());
    }
    for (const Ref<HomeFurniture>& piece : lower)
        piece->furGroup.insert(piece->furGroup.end(), upper.begin(), upper.end());
    target->SettleStack();
    AnnounceStackChange();
    Manager().editor.RefreshTiles(roomIdx);
}

void HomeFurniture::JoinByLevel(FurnitureList pieces) {
    pieces = SortedByLevel(std::move(pieces));
    // Joins from the top down: for levels 0, 1 and 2, the third goes on the second, then both go
    // on the first. Fewer than two pieces need no joining.
    for (std::size_t i = pieces.size(); i > 1; --i) pieces[i - 1]->SetPileUpLayer(pieces[i - 2].Get(), true);
}

void HomeFurniture::ClearFurGroup() {
    HOT_PATCH(HomeFurniture, ClearFurGroup);
    // The own list is emptied first, and then this piece is struck from each former member's list,
    // so neither side still names the other.
    for (const Ref<HomeFurniture>& member : std::exchange(furGroup, {})) {
        if (member) std::erase(member->furGroup, this);
    }
}

void HomeFurniture::ReleaseFurniture(bool onlyRelease) {
    HOT_PATCH(HomeFurniture, ReleaseFurniture, onlyRelease);
    HomeFurniture* target = std::exchange(tempPileUpFur, nullptr).Get();
    if (target == nullptr) return;
    Manager().drag.DestoryTempPileUpObj();
    // The pending target and its temporary object are gone by now, even when no join follows.
    if (onlyRelease || target->isRecycled) return;
    SetPileUpLayer(target);
    Manager().Scripts().FurniturePileUp();
}

// Heights come from the colliders once the models have loaded, so this runs again then.
void HomeFurniture::SettleStack() {
    const HomeFurniture* below = nullptr;
    for (const Ref<HomeFurniture>& piece : SortedByLevel(WholeStack())) {
        // A piece without a view has no height yet, so it and what stands above it wait for a
        // later run.
        if (!piece->view) return;
        if (below != nullptr) {
            if (piece->viewPart.baseView) piece->viewPart.baseView->SetActive(false);
            // With the piece below at height 0.5, its own height 1 and an offset of 0.1, this
            // piece stands at 1.6. Going up level by level matters, as each height builds on the
            // one before.
            piece->SetViewHeight(below->ViewHeight() + below->GetSelfHeight() +
                                 static_cast<float>(below->skinCA().pileUpOffsetZ));
        } else if (piece->PosZ == 0 && !piece->skinCA().baseResList.empty()) {
            piece->ShowBase();
        } else if (piece->PosZ == 0) {
            piece->ResetPileUpPos();
        }
        below = piece.Get();
    }
}

float HomeFurniture::GetSelfHeight(bool containsBase) const {
    // Until there are colliders to measure, the height given by the skin is used.
    const float own = viewPart.boxColliders.empty() ? static_cast<float>(skinCA().furHeight) : BoxBounds().Size().y;
    return containsBase ? own + GetBaseHeight() : own;
}

float HomeFurniture::GetBaseHeight() const {
    return viewPart.baseBoxColliders.empty() ? static_cast<float>(skinCA().furBaseHeight) : BaseBoxBounds().Size().y;
}

float HomeFurniture::GetHigherHeight() const {
    float height = 0;
    for (const Ref<HomeFurniture>& member : furGroup) {
        if (member->PosZ > PosZ) height += member->GetSelfHeight();
    }
    return height;
}

float HomeFurniture::GetLowerHeight(bool containsBase) const {
    float height = 0;
    for (const Ref<HomeFurniture>& member : furGroup) {
        // Only the bottom piece can add its base, since the bases of higher pieces are hidden.
        if (member->PosZ < PosZ) height += member->GetSelfHeight(containsBase && member->PosZ == 0);
    }
    return height;
}

void HomeFurniture::HideBase() {
    if (viewPart.baseView) viewPart.baseView->SetActive(false);
    // Works from the current height and so undoes one ShowBase, which sets the height outright.
    SetViewHeight(ViewHeight() - GetBaseHeight());
}

void HomeFurniture::ShowBase() {
    if (viewPart.baseView) viewPart.baseView->SetActive(true);
    SetViewHeight(GetBaseHeight());
}

// What stood on this piece drops by one level.
void HomeFurniture::LeaveStack() {
    if (!IsPileUp()) return;
    // A copy is needed because ClearFurGroup empties furGroup. If level 1 leaves a stack of 0, 1
    // and 2, the piece at 2 drops to 1 and the one at 0 stays.
    const FurnitureList rest = furGroup;
    ClearFurGroup();
    for (const Ref<HomeFurniture>& member : rest) {
        if (member->PosZ > PosZ) --member->PosZ;
    }
    // Any remaining member will do, as SettleStack goes through its whole stack. During clearing
    // the heights are not worked out again.
    if (!CBus::Instance().IsClearing) rest.front()->SettleStack();
}

void HomeFurniture::SetViewHeight(float height) {
    engine::Transform& place = view->GetTransform();
    place.SetLocalPosition({place.LocalPosition().x, height, place.LocalPosition().z});
}

}  // namespace rail::home
