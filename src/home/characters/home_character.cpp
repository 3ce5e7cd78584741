/*
 * Builds a character's view and parts, updates them, and moves the character between tiles, rooms
 * and trees. Its place is kept on both sides, as `_curTile` here and in the tile's `homeCharacter`
 * list, and `SetCurTile` keeps the two in step. Moving it elsewhere first ends a walk that is
 * under way, then sets the tile; a change of room also takes over the room's layer and restarts
 * the default tree. A tap by the player goes through `WalkToTap`, which clears tree, group and
 * work before the walk starts.
 */
#include "home/characters/home_character.h"

#include <utility>

#include "base/text/format.h"
#include "core/bus/cbus.h"
#include "core/frame/oef.h"
#include "core/hotpatch/hot_patch.h"
#include "engine/physics/collider.h"
#include "engine/scene/layers.h"
#include "engine/time/clock.h"
#include "home/camera/home_camera.h"
#include "home/characters/character_supervisor.h"
#include "home/characters/find_path.h"
#include "home/furniture/home_furniture.h"
#include "home/rooms/home_manager.h"
#include "resources/loading/res_manager.h"

namespace rail::home {

using engine::GameObject;
using engine::Vector3;

std::string CharacterPart::ToText() const { return Format("{0}/{1}", master.ToString(), type); }

float CharacterPart::StepTime() { return engine::Clock::Get().fixedDeltaTime; }

void HomeCharacter::InitParams() {
    HOT_PATCH(HomeCharacter, InitParams);
    Product::InitParams();
    if (view.WasSet()) return;  // characters are never reused
    _homeManager = _cbus->Get<HomeManager>();
    view = Home().homeTran ? GameObject::Create(ca().idCN, *Home().homeTran) : GameObject::Create(ca().idCN);
    OEF::Instance().AddUnscalable(*this, {"HomeCharacter.Update", [this] { Update(); }});
    // Three full passes, so that in `OnInit` a part can count on `OnCreate` having run for the
    // others, and in `OnPostInit` on their `OnInit`.
    for (CharacterPart* part : _parts) part->OnCreate(*view);
    for (CharacterPart* part : _parts) part->OnInit();
    for (CharacterPart* part : _parts) part->OnPostInit();
}

void HomeCharacter::RecyclePrivate() {
    HOT_PATCH(HomeCharacter, RecyclePrivate);
    // Parts go in reverse order of creation and before the view, which they hold references into.
    for (auto part = _parts.rbegin(); part != _parts.rend(); ++part) (*part)->OnDestroy();
    SetCurTile(nullptr);
    uId = "";
    GameObject::Destroy(view.Get());
    Product::RecyclePrivate();
}

void HomeCharacter::Destroy() {
    HOT_PATCH(HomeCharacter, Destroy);
    if (_cbus && !_cbus->IsClearing) resManager().ReleaseGCKey(this, ResType::Other);
    Product::Destroy();
}

// A part may recycle the character, through a script or a callback.
void HomeCharacter::Update() {
    HOT_PATCH(HomeCharacter, Update);
    // Comes before the `isStop` test, so a stopped character can still be recycled.
    if (needRecycle || !view) return Recycle();
    if (isStop) return;
    for (auto part = _parts.rbegin(); part != _parts.rend() && !isRecycled; ++part) (*part)->OnUpdate();
}

void HomeCharacter::SetCurTile(TileVO* tile) {
    // Removing before adding keeps a single entry when the same tile is set again.
    if (TileVO* old = _curTile.Get()) std::erase(old->homeCharacter, this);
    // After recycling, a late call cannot put the character back into a tile's list.
    _curTile = isRecycled ? nullptr : tile;
    // Without a tile, the coordinates and `RoomIdx` keep their last values.
    if (!_curTile) return;
    x_SN = tile->x;
    y_SN = tile->y;
    // The supervisor may be told in here, at a moment when `_curTile` is new but the tile's list
    // does not hold the character yet.
    EnterRoom(tile->roomIdx);
    tile->homeCharacter.emplace_back(this);
}

void HomeCharacter::SetTile(TileVO* vo) {
    HOT_PATCH(HomeCharacter, SetTile, vo);
    if (vo == nullptr) return;
    EndWalk();
    view->GetTransform().SetLocalPosition(
        {vo->centerPosition.x, Home().measures.characterDefaultHeight, vo->centerPosition.z});
    SetCurTile(vo);
}

void HomeCharacter::SetRoom(std::int32_t index, bool autoSetTile) {
    HOT_PATCH(HomeCharacter, SetRoom, index, autoSetTile);
    TakeLayerOf(*Ref(Home().GetRoom(index)));
    EndWalk();
    EnterRoom(index);
    // Any other character keeps its old tile while `RoomIdx` is already the new one, so the caller
    // has to place it.
    if (IsCrew() || autoSetTile) ResetRandomTile();
    ResetAIPart();
}

// `RoomIdx` must already be that of `room`, because `ResetRandomTile` looks the room up by it.
void HomeCharacter::SetRoom(const RoomVO& room) {
    TakeLayerOf(room);
    EndWalk();
    ResetRandomTile();
    ResetAIPart();
}

// It was moved on its way. Its tree starts over, because the tree's nodes would send it back to the old goal.
void HomeCharacter::EndWalk() {
    if (!_stateMachine.IsIn(enCharacterStates::move)) return;
    _stateMachine.ForceIdle();
    // A tree that is not playing stays as it is, so a character that is being held does not set
    // off.
    if (_ai.IsPlaying()) _ai.Restart(_ai.curTree);
}

void HomeCharacter::EnterRoom(std::int32_t index) {
    const std::int32_t old = std::exchange(RoomIdx, index);
    // `SetRoom` and then `SetCurTile` both come here, but one move is reported once: going from
    // room 2 to 3, the first call reports the old index 2, and the second finds 3 already set.
    if (old == index) return;
    if (CharacterSupervisor* supervisor = CharacterSupervisor::Find()) supervisor->OnRoomChanged(*this, old);
}

void HomeCharacter::TakeLayerOf(const RoomVO& room) {
    if (!room.modelLayer.IsNullOrEmpty()) SetLayer(engine::Layers::Find(room.modelLayer));
}

void HomeCharacter::ResetRandomTile() {
    HOT_PATCH(HomeCharacter, ResetRandomTile);
    const RoomVO& room = *Ref(Home().GetRoom(RoomIdx));
    // If there is no empty tile and null comes back, `SetTile` ignores it and the character stays
    // where it was.
    IsCrew() ? StandAtReception(room) : SetTile(room.floorMap().GetEmptyTile());
}

void HomeCharacter::StandAtReception(const RoomVO& room) {
    HomeFurniture* reception = room.GetReception();
    if (reception == nullptr) return;
    const HomeFurniture::UsePositions places = reception->GetTrainManOpTileVoAndActionDic();
    if (!places.empty()) {
        TileVO* free = reception->ShareOut(*this, *places.front().first);
        // When no place is shared out to it, it takes the first one, even if somebody else stands
        // there.
        SetTile(free != nullptr ? free : places.front().first);
    }
    _work.SetWork(reception);
    // Looks the position up by the current tile, so it has to follow `SetTile`. The offset goes to
    // the anime part and leaves the tile unchanged.
    if (const HomeFurnitureOpPosVO* position = UsePositionAt(*reception))
        _anime.SetLocalPosition(WorkOffset(*position));
}

void HomeCharacter::ResetAIPart() {
    HOT_PATCH(HomeCharacter, ResetAIPart);
    _ai.Restart(DefaultTree());
}

void HomeCharacter::ResumeTree() {
    _tag.Delete(uninterruptibleTag);
    if (_ai.BehaviorTree().IsTreeAcitve()) return _ai.RePlay(true);
    ResetAIPart();  // a tap had stopped the tree before the order came
}

void HomeCharacter::SetLayer(std::int32_t idx) {
    HOT_PATCH(HomeCharacter, SetLayer, idx);
    _anime.SetLayer(idx);
    _effect.SetLayer(idx);
}

void HomeCharacter::SetLocalPositionNoY(Vector3 pos) {
    engine::Transform& place = view->GetTransform();
    place.SetLocalPosition({pos.x, place.LocalPosition().y, pos.z});
}

void HomeCharacter::ChangeBoxColiider(float centerX, float centerY, float centerZ, float sizeX, float sizeY) {
    HOT_PATCH(HomeCharacter, ChangeBoxColiider, centerX, centerY, centerZ, sizeX, sizeY);
    auto* box = view ? view->GetComponent<engine::BoxCollider>() : nullptr;
    if (box == nullptr) return;
    box->center = {centerX, centerY, centerZ};
    box->size = {sizeX, sizeY, 0};
}

HomeManager& HomeCharacter::Home() const { return *_homeManager; }

TileVO* HomeCharacter::GetTile(float x, float y) const {
    // Searches only the map of the room it is in now.
    return Ref(Home().GetRoom(RoomIdx))->floorMap().GetTileVOFromVector2({x, y});
}

// Compare it with a squared limit: a tile 3 across and 4 up gives 25, for a distance of 5.
float HomeCharacter::DistanceSq(const TileVO& tile) const {
    return SquaredLength(GetPos() - engine::Vector2{static_cast<float>(tile.x), static_cast<float>(tile.y)});
}

// Crew ignore `aiTree`. For others it takes precedence over the tree in the record.
String HomeCharacter::DefaultTree() const {
    if (IsCrew()) return ca().trainmanTree;
    return aiTree.IsNullOrEmpty() ? ca().aiTree : aiTree;
}

const HomeFurnitureOpPosVO* HomeCharacter::UsePositionAt(const HomeFurniture& piece) const {
    if (piece.isRecycled || !piece.isOnGround()) return nullptr;
    for (const auto& [tile, position] : piece.GetUsePositions(IsCrew())) {
        if (tile == curTile()) return position;
    }
    return nullptr;
}

// During a walk this is where it will end up, otherwise where it stands, which may be null.
TileVO* HomeCharacter::GoalTile() const {
    const MoveState& walk = _stateMachine.moveState;
    return walk.IsUnderWay() ? walk.finalTile.Get() : curTile();
}

bool HomeCharacter::StandsInView() const {
    const Ref<HomeCamera>& camera = Home().cam;
    return camera && curTile() != nullptr && camera->IsPointInCamera(curTile()->centerPosition, 0);
}

bool HomeCharacter::CanReach(TileVO& tile) {
    static thread_local TilePath path;
    TileVO* start = curTile();
    // Its own tile does not count as reachable, since `GetPath` then succeeds with an empty path.
    // The search also overwrites this character's `safeFurniture1` and `safeFurniture2`. The
    // buffer is shared by all characters on the thread, so its contents last only until the next
    // call.
    return start != nullptr && FindPath::GetPath(this, *start->owner, *start, tile, 0, path) && !path.empty();
}

void HomeCharacter::WalkToTap(TileVO& tile) {
    HOT_PATCH(HomeCharacter, WalkToTap, tile);
    if (_ai.IsPlaying()) _ai.Stop();
    _group.BreakUpGroup();  // its other members would wait for this one's tree
    _work.ResetOpData();
    _tag.Delete(uninterruptibleTag);
    // Set before the early return, so that a walk already heading for this tile counts as a tapped
    // one from now on, without being started again.
    inClickNav = true;
    if (_move.IsMoving() && _stateMachine.moveState.finalTile == &tile) return;
    _move.target = tile;
    _stateMachine.GotoState(enCharacterStates::move, &tile, true);
}

CharacterPart* HomeCharacter::GetPart(enPart type) const {
    // The enum value is the index into `_parts`, so the two orders must match. A negative value
    // becomes a huge slot and also gives null.
    const auto slot = static_cast<std::size_t>(type);
    return isRecycled || slot >= _parts.size() ? nullptr : _parts[slot];
}

Vector3 WorkOffset(const HomeFurnitureOpPosVO& position) {
    return {static_cast<float>(position.workOffsetX), static_cast<float>(position.workOffsetY),
            static_cast<float>(position.workOffsetZ)};
}

}  // namespace rail::home
