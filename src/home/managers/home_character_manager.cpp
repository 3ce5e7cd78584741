#include "home/managers/home_character_manager.h"

#include <algorithm>
#include <limits>
#include <map>
#include <utility>

#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/log/log.h"
#include "home/behaviour/behavior_tree_mgr.h"
#include "home/furniture/home_furniture.h"
#include "home/rooms/home_manager.h"

namespace rail::home {

namespace {

bool IsHeldByPlayer(HomeCharacter& character) { return character.stateMachine().IsIn(enCharacterStates::pick); }

void RecycleIfFound(HomeCharacter* character) {
    if (character != nullptr) character->Recycle();
}

}  // namespace

void HomeCharacterManager::Clear() {
    HOT_PATCH(HomeCharacterManager, Clear);
    RecycleAll();
    _idCounter = 0;
    ManagerBase::Clear();
}

void HomeCharacterManager::RemoveCharacter(HomeCharacter& character) {
    HOT_PATCH(HomeCharacterManager, RemoveCharacter, character);
    for (CharacterList* list : Residents()) list->Remove(character);
    _performRoles.Remove(character);
    _rolesByRoom[character.RoomIdx].Remove(character);
    character.needRecycle = true;
}

void HomeCharacterManager::RecycleCharacterById(std::int32_t id) {
    HOT_PATCH(HomeCharacterManager, RecycleCharacterById, id);
    for (const CharacterList* list : {&_performRoles, &_roles, &_spRoles}) RecycleIfFound(list->FindByRecord(id));
}

void HomeCharacterManager::RecyclePet(const String& u_pet) {
    HOT_PATCH(HomeCharacterManager, RecyclePet, u_pet);
    RecycleIfFound(_pets.FindByUid(u_pet));
}

void HomeCharacterManager::RecyclePassenger(const String& uId) {
    HOT_PATCH(HomeCharacterManager, RecyclePassenger, uId);
    RecycleIfFound(GetPassenger(uId));
}

void HomeCharacterManager::ClearPerformRoles() {
    HOT_PATCH(HomeCharacterManager, ClearPerformRoles);
    _performRoles.RecycleAll();
}

void HomeCharacterManager::RecycleAll() {
    HOT_PATCH(HomeCharacterManager, RecycleAll);
    for (CharacterList* list : Residents()) list->RecycleAll();
    ClearPerformRoles();
    _rolesByRoom.clear();
    _hideRoles.Clear();
    _filterHideIdList.clear();
    if (ai::BehaviorTreeMgr::IsExist()) ai::BehaviorTreeMgr::instance()->Clear();
    bRecyleAll = true;
}

void HomeCharacterManager::StopAll() {
    HOT_PATCH(HomeCharacterManager, StopAll);
    for (const CharacterList* list : Residents()) {
        list->Each([](HomeCharacter& character) {
            character.isStop = true;
            character.movePart().Stop();
            character.workPart().WorkOver();
        });
    }
}

void HomeCharacterManager::HideAll() {
    HOT_PATCH(HomeCharacterManager, HideAll);
    const CharacterList wereHidden = std::exchange(_hideRoles, {});
    for (const CharacterList* list : Residents()) {
        list->Each([&](HomeCharacter& character) {
            if (!character.view || std::ranges::count(_filterHideIdList, character.ca().id) > 0) return;
            if (!character.IsVisible() && !wereHidden.Contains(character)) return;
            if (IsHeldByPlayer(character)) {  // a hidden one would not hear of its release
                Home().drag.SetMoveCharacter(nullptr);
                character.effectPart().Drop();
            }
            _hideRoles.Add(character).view->SetActive(false);
        });
    }
}

void HomeCharacterManager::ReShowAll(bool isResetPos) {
    HOT_PATCH(HomeCharacterManager, ReShowAll, isResetPos);
    std::map<std::int32_t, std::vector<HomeCharacter*>> movedByRoom;
    std::exchange(_hideRoles, {}).Each([&](HomeCharacter& character) {
        if (!character.view) return;
        character.view->SetActive(true);
        character.isStop = false;
        if (isResetPos && character.IsCrew()) return ReturnToPost(character);
        if (!isResetPos || character.workPart().curWork) return;
        character.SetCurTile(nullptr);
        movedByRoom[character.RoomIdx].push_back(&character);
    });
    for (const auto& [roomIdx, characters] : movedByRoom) Scatter(characters);
}

// The reception may have been moved or replaced meanwhile.
void HomeCharacterManager::ReturnToPost(HomeCharacter& crew) {
    const WorkPart& work = crew.workPart();
    if (Home().rooms.empty() || work.HasOrder() || (work.curWork && crew.UsePositionAt(*work.curWork) != nullptr))
        return;
    crew.stateMachine().ForceIdle();
    crew.ResetRandomTile();
    crew.ResetAIPart();
}

// The last character gets its tile first.
void HomeCharacterManager::Scatter(const std::vector<HomeCharacter*>& characters) {
    RoomVO* room = Home().GetRoom(characters.front()->RoomIdx);
    std::vector<std::int32_t> freeTiles;
    if (room != nullptr) freeTiles = room->floorMap().GetEmptyTiles();
    for (auto character = characters.rbegin(); character != characters.rend(); ++character) {
        if (freeTiles.empty()) {
            RemoveCharacter(**character);
        } else {
            // It may be walking from its old tile, or sitting there.
            (*character)->stateMachine().ForceIdle();
            (*character)->ResumeTree();
            (*character)->SetTile(TakeRandomTile(*room, freeTiles));
        }
    }
}

void HomeCharacterManager::RefreshRoleInCoachSkin(std::int32_t id, const String& resPath) {
    HOT_PATCH(HomeCharacterManager, RefreshRoleInCoachSkin, id, resPath);
    if (HomeCharacter* character = GetCharacterById(id)) character->animePart().SetSkin(resPath);
}

void HomeCharacterManager::InitSceneCharacterSkin(std::int32_t id, const String& takeOnSkinJson) {
    HOT_PATCH(HomeCharacterManager, InitSceneCharacterSkin, id, takeOnSkinJson);
    HomeCharacter* character = GetCharacterById(id);
    if (character != nullptr && !takeOnSkinJson.IsNullOrEmpty()) character->animePart().InitSkin(takeOnSkinJson);
}

HomeCharacter* HomeCharacterManager::GetCharacterById(std::int32_t id) const {
    for (const CharacterList* list : {&_performRoles, &_roles, &_spRoles}) {
        if (HomeCharacter* found = list->FindByRecord(id)) return found;
    }
    return nullptr;
}

HomeCharacter* HomeCharacterManager::GetHomeCharactersByIdx(std::int32_t runningId) const {
    const auto hasId = [&](const HomeCharacter& character) { return character.id == runningId; };
    HomeCharacter* found = _roles.FindIf(hasId);
    return found != nullptr ? found : _spRoles.FindIf(hasId);
}

std::int32_t HomeCharacterManager::GetRoleCountByRoomIdx(std::int32_t roomIdx) const {
    std::int32_t count = RolesIn(roomIdx).Count();
    _spRoles.Each([&](const HomeCharacter& character) { count += character.RoomIdx == roomIdx; });
    return count;
}

HomeCharacter* HomeCharacterManager::GetCloseRole(const TileVO* vo, const std::vector<Ref<HomeCharacter>>& except,
                                                  const std::vector<String>& checkTags,
                                                  const std::vector<String>& filterTags) const {
    if (vo == nullptr) return nullptr;
    HomeCharacter* nearest = nullptr;
    int fewestSteps = std::numeric_limits<int>::max();
    RolesIn(vo->roomIdx).Each([&](HomeCharacter& character) {
        const TileVO* tile = character.curTile();
        if (tile == nullptr || tile == vo) return;
        const int steps = std::abs(tile->x - vo->x) + std::abs(tile->y - vo->y);
        const bool isNearer = steps < fewestSteps || (steps == fewestSteps && character.id < nearest->id);
        if (!isNearer || IsHeldByPlayer(character) || _hideRoles.Contains(character)) return;
        const auto hasTag = [&](const String& tag) { return character.tagPart().IsHaveTag(tag); };
        if (!std::ranges::all_of(checkTags, hasTag) || std::ranges::any_of(filterTags, hasTag)) return;
        if (std::ranges::count(except, &character, &Ref<HomeCharacter>::Get) > 0) return;
        nearest = &character;
        fewestSteps = steps;
    });
    return nearest;
}

HomeCharacter* HomeCharacterManager::GetRoleByFlag(const String& flag, std::int32_t n, const HomeCharacter* except,
                                                   const HomeCharacter* source, enOrderRole orderType) const {
    if (source == nullptr) return nullptr;
    const auto matches = [&](HomeCharacter& character) {
        const std::int32_t count = character.GetFlag(flag);
        return &character != except && !IsHeldByPlayer(character) && (n == -1 ? count != 0 : count == n);
    };
    if (orderType == enOrderRole::normal) return _roles.FindIf(matches);
    HomeCharacter* best = nullptr;
    float lowestKey = std::numeric_limits<float>::max();
    _roles.Each([&](HomeCharacter& character) {
        if (!matches(character)) return;
        const float key = OrderRole(*source, character, orderType);
        if (key >= lowestKey) return;
        best = &character;
        lowestKey = key;
    });
    return best;
}

float HomeCharacterManager::OrderRole(const HomeCharacter& source, const HomeCharacter& target,
                                      enOrderRole orderType) const {
    if (orderType == enOrderRole::normal) return std::numeric_limits<float>::lowest();
    if (orderType == enOrderRole::closest) return source.DistanceSq(target);
    engine::Log::Error(Format("未知的类型:{0}", static_cast<int>(orderType)));
    return 0;
}

void HomeCharacterManager::OnRoomChanged(HomeCharacter& character, std::int32_t oldRoomIdx) {
    if (_rolesByRoom[oldRoomIdx].Remove(character)) _rolesByRoom[character.RoomIdx].Add(character);
}

const CharacterList& HomeCharacterManager::RolesIn(std::int32_t roomIdx) const {
    static const CharacterList nobody;
    const auto found = _rolesByRoom.find(roomIdx);
    return found != _rolesByRoom.end() ? found->second : nobody;
}

HomeManager& HomeCharacterManager::Home() const { return CBus::Instance().Get<HomeManager>(); }

}  // namespace rail::home
