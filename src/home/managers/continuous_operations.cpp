#include "base/error/exception.h"
#include "base/text/format.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/time/clock.h"
#include "home/furniture/home_furniture.h"
#include "home/managers/home_character_manager.h"
#include "home/rooms/home_manager.h"

namespace rail::home {

namespace {

TileVO* OrderedUseTile(const HomeFurniture* furniture, std::int32_t opIndex) {
    if (furniture == nullptr) return nullptr;
    const std::vector<TileVO*> tiles = furniture->GetOpTileVoAry();
    return opIndex >= 0 && opIndex < std::ssize(tiles) ? tiles[static_cast<std::size_t>(opIndex)] : nullptr;
}

// Shows the character at work without any transition. Returns its use position, which may be null.
const HomeFurnitureOpPosVO* PutToWork(HomeCharacter& character, HomeFurniture& furniture, TileVO& tile) {
    character.SetCurTile(&tile);
    character.tranPart().SetWorldPos(tile.centerPosition);
    character.stateMachine().ForceInitWorkState(furniture);
    const HomeFurnitureOpPosVO* position = character.UsePositionAt(furniture);
    if (position != nullptr) character.animePart().SetLocalPosition(WorkOffset(*position));
    return position;
}

// Pauses the character's tree for an order, and ends its group, which would go on moving it or wait for it.
void PrepareForOrder(HomeCharacter& character) {
    if (character.stateMachine().IsIn(enCharacterStates::pick)) {  // out of the player's hand
        character.Home().drag.SetMoveCharacter(nullptr);
        character.aiPart().nextTree = AIPart::NoneAI;
    }
    character.view->SetActive(true);
    character.talkPart().HideBubble();
    character.aiPart().Pause();
    character.groupPart().BreakUpGroup();
}

}  // namespace

void HomeCharacterManager::InitContinuousOp(HomeCharacter* owner, const String& ufid, std::int32_t opIndex,
                                            float time) {
    HOT_PATCH(HomeCharacterManager, InitContinuousOp, owner, ufid, opIndex, time);
    HomeFurniture* furniture = Home().GetFurnitureByUfid(ufid);
    TileVO* tile = OrderedUseTile(furniture, opIndex);
    if (owner == nullptr || tile == nullptr) return;
    PrepareForOrder(*owner);
    owner->movePart().Stop();
    owner->workPart().SetOpData(furniture, engine::Clock::Get().Time(), time, tile, opIndex);
    if (const HomeFurnitureOpPosVO* position = PutToWork(*owner, *furniture, *tile)) {
        owner->flipPart().SetFlip(!position->horizontalFlip);
        owner->animePart().Play(position->actionName);
    }
    owner->tagPart().Add(uninterruptibleTag, 1);
}

void HomeCharacterManager::StartOp(HomeCharacter* owner, const String& ufid, std::int32_t opIndex, float time) {
    HOT_PATCH(HomeCharacterManager, StartOp, owner, ufid, opIndex, time);
    HomeFurniture* furniture = Home().GetFurnitureByUfid(ufid);
    if (owner == nullptr || furniture == nullptr) return;
    TileVO* tile = OrderedUseTile(furniture, opIndex);
    if (tile == nullptr) throw OutOfRangeException(Format("The furniture {0} has no use position {1}", ufid, opIndex));
    WorkPart& work = owner->workPart();
    if (work.curWork == furniture && work.opTile == tile && work.opIndex == opIndex) {
        if (!owner->StandsInView()) work.GoToOpTile();
        return;
    }

    PrepareForOrder(*owner);
    owner->inClickNav = false;
    if (work.curWork && owner->IsWorking()) {
        const auto afterwards = [character = Ref(owner)] {
            if (!character || !character->workPart().HasOrder()) return;
            // Leaving took it off the old piece's users, which may be the new piece too.
            if (const Ref<HomeFurniture>& piece = character->workPart().curWork) piece->AddUser(*character);
            character->workPart().GoToOpTile();
        };
        const Ref<HomeFurniture> old = work.curWork;
        work.SetOpData(furniture, engine::Clock::Get().Time(), time, tile, opIndex);
        owner->stateMachine().GotoState(enCharacterStates::idle, old, true, afterwards);
    } else {
        // Otherwise an emote or a use that can't be left would refuse the walk.
        owner->stateMachine().ForceIdle();
        work.SetOpData(furniture, engine::Clock::Get().Time(), time, tile, opIndex);
        work.GoToOpTile();
    }
    owner->tagPart().Add(uninterruptibleTag, 1);
}

void HomeCharacterManager::StopOp(HomeCharacter* owner) {
    HOT_PATCH(HomeCharacterManager, StopOp, owner);
    if (owner == nullptr || !owner->IsWorking()) return;
    const TileVO* tile = owner->curTile();
    if (tile != nullptr && !tile->homeFurniture().empty()) {
        TileVO* freeTile = Home().RoomAt(tile->roomIdx).floorMap().GetEmptyTile();
        if (freeTile == nullptr || !owner->CanReach(*freeTile)) return;
        owner->tranPart().SetWorldPos(freeTile->centerPosition);
        owner->SetCurTile(freeTile);
        owner->stateMachine().ForceIdle();
        owner->ResumeTree();
    } else {
        owner->stateMachine().GotoState(enCharacterStates::idle, owner->workPart().curWork, true,
                                        [character = Ref(owner)] {
                                            if (character && !character->isRecycled) character->ResumeTree();
                                        });
    }
    owner->workPart().ResetOpData();
}

void HomeCharacterManager::CancelOp(HomeCharacter& owner) {
    owner.workPart().ResetOpData();
    owner.stateMachine().ForceIdle();
    owner.ResumeTree();
}

void HomeCharacterManager::ChangeOpTime(HomeCharacter& owner, float time) {
    HOT_PATCH(HomeCharacterManager, ChangeOpTime, owner, time);
    owner.workPart().SetOpTime(time);
}

void HomeCharacterManager::ChangeOpFurniture(std::int32_t characterId, const String& ufid, std::int32_t opIndex) {
    HOT_PATCH(HomeCharacterManager, ChangeOpFurniture, characterId, ufid, opIndex);
    HomeCharacter* character = GetCharacterById(characterId);
    HomeFurniture* furniture = Home().GetFurnitureByUfid(ufid);
    if (character == nullptr || !character->workPart().HasOrder() || furniture == nullptr) return;
    character->view->SetActive(true);
    TileVO* tile = OrderedUseTile(furniture, opIndex);
    if (tile == nullptr) return;
    if (character->IsWorking()) {
        PutToWork(*character, *furniture, *tile);
    } else {
        character->movePart().Stop();
        character->movePart().MovePos(tile);
    }
    WorkPart& work = character->workPart();
    work.SetOpData(furniture, work.opStartTime, work.opTime, tile, opIndex);
}

void HomeCharacterManager::AddOrReduceSitNum(const HomeFurniture* furniture, bool add) {
    HOT_PATCH(HomeCharacterManager, AddOrReduceSitNum, furniture, add);
    if (furniture != nullptr && IsSeat(*furniture)) curPassengerSitNum += add ? 1 : -1;
}

}  // namespace rail::home
